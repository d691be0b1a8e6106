/*
 * Finds out what the current page needs before it can be shown, and provides it by loading the
 * page or reflowing it into a bitmap. Apart from that, a stored small picture can fill the tile
 * cache, so that there is something to show before the page is drawn in full.
 */
#include "engine/api/page_preparation.h"

#include "engine/api/actions_document.h"
#include "engine/common/numbers.h"
#include "engine/viewer/context.h"
#include "engine/viewer/page_store.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/tile_cache.h"
#include "engine/viewer/zoom.h"

namespace kx {

PageNeeds NeedsPagePreparation(const EngineContext& context) {
    if (!context.hasCurrentPage()) {
        return context.kind == DocumentKind::pages ? PageNeeds::loading : PageNeeds::nothing;
    }
    if (context.hasFlag(EngineContext::kSingleBitmap)) {
        return IsReflowCurrent(context) ? PageNeeds::nothing : PageNeeds::bitmap;
    }
    // A page left over from reflow does not fit the normal view, so it is loaded again once the
    // single bitmap is switched off.
    return WasReflowed(context) ? PageNeeds::loading : PageNeeds::nothing;
}

// After loading, the loader's own result counts. Otherwise the answer is whether there is a
// current page, so it is false for a document of another kind than pages that has none.
bool PrepareCurrentPage(EngineContext& context) {
    switch (NeedsPagePreparation(context)) {
        case PageNeeds::loading:
            return LoadDocumentPage(context, context.currentPage);
        case PageNeeds::bitmap:
            ReflowCurrentPage(context);
            break;
        case PageNeeds::nothing:
            break;
    }
    return context.hasCurrentPage();
}

namespace {

// The request changes what the page shows, so its small picture would be wrong.
bool NeedsFreshPage(const EngineMessage& request) {
    switch (request.code) {
        case MessageCode::animationStep:
        case MessageCode::search:
        case MessageCode::findWord:
        case MessageCode::afterReload:
        case MessageCode::speechText:
            return true;
        case MessageCode::refresh:
            return request.event == Number(EventCode::thumbnails);
        default:
            return false;
    }
}

}  // namespace

bool FillTilesFromThumbnail(EngineContext& context, const EngineMessage& request) {
    // The page size, the zoom range and the raised zoom are set even if the function then returns
    // false, so callers can rely on them either way.
    UpdateCurrentPageSize(context);
    Globals().zoomRange = GetZoomRange(context);
    context.zoom = std::max(context.zoom, Globals().zoomRange.minimum);

    if (!context.tiles || !ThumbnailsInUse(context) || NeedsFreshPage(request)) return false;
    FitPageBitmap(context);
    if (context.tiles->hasPictures()) return false;
    auto picture = NewBitmapFromStore(context, context.currentPage);
    if (!picture) return false;

    const int32_t pageWidth = PageWidthAtZoom(context, context.zoom);
    // Taken before the picture is moved into the tiles.
    const PixelSize size = picture->getSize();
    const bool isExact = size.width == pageWidth && size.height == PageHeightAtZoom(context, context.zoom);
    // The zoom at which the page would be as wide as the picture: 300 pixels for a page of 1200 at
    // zoom 10000 give 2500.
    const int32_t zoom = MulDivRound(context.zoom, size.width, pageWidth);
    *context.tiles = PageTileCache::fromPageImage(std::move(*picture), zoom, isExact);
    // The small pictures are made for the smallest zoom. One that does not fit there is made anew.
    if (!isExact && context.zoom == Globals().zoomRange.minimum) {
        ReleasePageStoreEntry(context, context.currentPage, true);
    }
    return isExact;
}

}  // namespace kx
