/*
 * Scrolls the current match towards the middle of the screen and has the marks drawn again.
 * ShowMatch gives sheet documents to ShowCell unless the single bitmap flag is set; for the rest,
 * PlaceOfMatch supplies a rectangle in pixels and ScrollToHit turns each axis into a scroll
 * position. The match is read from the document's search state and refers to items of
 * context.page.
 */
#include "engine/viewer/match_view.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/viewer/cell_text_place.h"
#include "engine/viewer/context.h"
#include "engine/viewer/doc_state.h"
#include "engine/viewer/grid_scroll.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/page_layout_view.h"
#include "engine/viewer/text_paint.h"
#include "engine/viewer/tile_cache.h"
#include "engine/viewer/turned_view.h"
#include "engine/viewer/zoom.h"

namespace kx {

namespace {

// In pixels of the page.
VxRect PlaceOfMatch(const EngineContext& context) {
    MemoSearchState& search = context.document->search;
    MemoElement& item = context.page->getItem(static_cast<size_t>(search.match.item));
    // A text block is measured before firstHit is read. For other items firstHit becomes a line of
    // no height along the top edge.
    if (auto* block = item.as<MemoTextBlock>())
        MeasureTextBlock(context, *block);
    else
        search.firstHit = {item.getX(), item.getY(), WrapAdd(item.getX(), item.getWidth()), item.getY()};
    const auto pixels = [&](int32_t twips) { return TwipsToPixels(twips, context.dpi, context.zoom); };
    const VxRect& place = search.firstHit;
    return {pixels(place.left), pixels(place.top), pixels(place.right), pixels(place.bottom)};
}

// Where a page of this length begins when the stretch stands in the middle of the screen, or near it.
int32_t ScrollToHit(int32_t first, int32_t last, int32_t page, int32_t screen) {
    // A stretch from 900 to 940 on a screen of 800 gives (1840 - 800) / 2 = 520. On a page of 1200
    // this is cut to 400, the last position that still fills the screen; a page shorter than the
    // screen gives 0.
    return std::clamp((first + last - screen) / 2, 0, std::max(page - screen, 0));
}

}  // namespace

void ShowMatch(EngineContext& context) {
    if (!context.document || !context.page || !context.document->search.match) return;
    const MemoPlace& match = context.document->search.match;
    if (GetDocumentType() == DocumentType::xls && !context.hasFlag(PageView::kSingleBitmap)) {
        ShowCell(context, {match.item, match.paragraph});
    } else {
        const VxRect place = PlaceOfMatch(context);
        const VxPoint screen = ScreenSizeOf(context);
        const VxPoint page{PageWidthAtZoom(context, context.zoom), PageHeightAtZoom(context, context.zoom)};
        const VxPoint scroll{ScrollToHit(place.left, place.right, page.x, screen.x),
                             ScrollToHit(place.top, place.bottom, page.y, screen.y)};
        // A single canvas is moved through ScrollGridTo instead of by setting context.scroll here.
        if (IsSingleCanvasView(context))
            ScrollGridTo(context, scroll);
        else
            context.scroll = scroll;
    }
    // The strip first follows the scroll position, and then gets the page object that carries the
    // marks for its current entry. The other way round, the refresh could replace that page.
    if (context.isContinuous()) {
        context.layout->refresh(context.scroll);
        context.layout->setPage(context.currentPage, context.page);
    }
    RedrawMarks(context);
}

void RedrawMarks(EngineContext& context) {
    if (context.isContinuous())
        context.layout->invalidateSheetTiles();
    else if (context.tiles)
        context.tiles->markNotReady();
}

}  // namespace kx
