/*
 * Brings the current page into the state that the view mode needs, and bridges the wait with a
 * scaled thumbnail. NeedsPagePreparation compares the page with the mode, and PrepareCurrentPage
 * acts on the answer by loading or reflowing. FillTilesFromThumbnail puts a thumbnail into the
 * context's tiles only if the request allows it and no tile has a picture yet.
 */
#include "engine/viewer/view/page_preparation.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

PageNeeds NeedsPagePreparation(const EngineContext& context) {
    if (!context.hasCurrentPage()) {
        return context.kind == DocumentKind::pages ? PageNeeds::loading : PageNeeds::nothing;
    }
    if (context.hasFlag(EngineContext::kSingleBitmap)) {
        return IsReflowCurrent(context) ? PageNeeds::nothing : PageNeeds::bitmap;
    }
    // A page that was reflowed is loaded again before it is shown as a whole page.
    return WasReflowed(context) ? PageNeeds::loading : PageNeeds::nothing;
}

bool PrepareCurrentPage(EngineContext& context) {
    switch (NeedsPagePreparation(context)) {
        case PageNeeds::loading:
            if (!LoadDocumentPage(context, context.currentPage)) return false;
            ShowNotedLine(context);
            break;
        case PageNeeds::bitmap:
            ReflowShownPage(context);
            break;
        case PageNeeds::nothing:
            break;
    }
    // Also false for a document of another kind than `pages` that has no page, since nothing is
    // loaded for it.
    return context.hasCurrentPage();
}

// Some requests change the content of the page, so that its thumbnail would be wrong.
bool SkipThumbnailPlaceholders(const EngineContext& context, const EngineMessage& request) {
    if (!ThumbnailsInUse(context)) return true;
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

void FillTilesFromThumbnail(EngineContext& context, const EngineMessage& request) {
    UpdateCurrentPageSize(context);
    Globals().zoomRange = GetZoomRange(context);
    context.zoom = std::max(context.zoom, Globals().zoomRange.minimum);

    if (!context.tiles || SkipThumbnailPlaceholders(context, request)) return;
    FitPageBitmap(context);
    if (context.tiles->hasPictures()) return;
    // A thumbnail 80 pixels wide, for a page that is 800 wide at zoom 100, gets the zoom 100 * 80
    // / 800 = 10.
    auto picture = NewBitmapFromStore(context, context.currentPage);
    if (!picture) return;
    // The zoom of the thumbnail, computed from its width. The tiles scale it to the current zoom.
    const int32_t zoom = MulDivRound(context.zoom, picture->width(), PageWidthAtZoom(context, context.zoom));
    *context.tiles = PageTileCache::fromPageImage(std::move(*picture), zoom);
}

}  // namespace kx
