/*
 * Brings the current match onto the screen and has the changed marks drawn. ShowMatch leaves
 * sheets in page view to ShowCell; otherwise it turns the match's rectangle from twips into pixels
 * and passes a centred position to ScrollPageTo, which limits it to the page. The match comes from
 * the document's m_Search, and its item index is valid only for the page in context.page.
 */
#include "engine/viewer/find/match_view.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/find/cell_text_place.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/grid_scroll.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// In pixels of the page.
VxRect PlaceOfMatch(const EngineContext& context) {
    MemoSearchState& search = context.document->m_Search;
    MemoElement& item = context.page->getItem(static_cast<size_t>(search.match.item));
    // The rectangle of a text block is read from firstHit after measuring. Any other item gets a
    // line along its top edge, so its top is what ends up in the middle.
    if (auto* block = item.as<MemoTextBlock>())
        MeasureTextBlock(context, *block);
    else
        search.firstHit = {item.getX(), item.getY(), WrapAdd(item.getX(), item.getWidth()), item.getY()};
    const auto pixels = [&](int32_t twips) { return TwipsToPixels(twips, context.dpi, context.zoom); };
    const VxRect& place = search.firstHit;
    return {pixels(place.left), pixels(place.top), pixels(place.right), pixels(place.bottom)};
}

}  // namespace

void ShowMatch(EngineContext& context) {
    if (!context.document || !context.page || !context.document->m_Search.match) return;
    const MemoPlace& match = context.document->m_Search.match;
    if (IsSheetPageView(context)) {
        ShowCell(context, {match.item, match.paragraph});
    } else {
        const VxRect place = PlaceOfMatch(context);
        const VxPoint screen = ScreenSizeOf(context);
        // A match from 300 to 340 on a screen 400 wide gives (640 - 400) / 2 = 120, which puts its
        // centre, 320, at 200 on the screen.
        ScrollPageTo(context,
                     {(place.left + place.right - screen.x) / 2, (place.top + place.bottom - screen.y) / 2});
    }
    RedrawMarks(context);
}

void ScrollPageTo(EngineContext& context, VxPoint pixel) {
    const VxPoint screen = ScreenSizeOf(context);
    const VxPoint page{PageWidthAtZoom(context, context.zoom), PageHeightAtZoom(context, context.zoom)};
    // The inner max keeps the upper limit from going below 0, which std::clamp does not allow. A
    // page smaller than the screen therefore stays at 0.
    const VxPoint scroll{std::clamp(pixel.x, 0, std::max(page.x - screen.x, 0)),
                         std::clamp(pixel.y, 0, std::max(page.y - screen.y, 0))};
    if (IsSingleCanvasView(context))
        ScrollGridTo(context, scroll);
    else
        context.scroll = scroll;
    if (context.isContinuous()) {
        // Keeps the marked page, because the marks would be lost if the strip read it again, and only this page
        // tells how long its text is when it is fitted to the screen.
        const std::shared_ptr<MemoPage> marked = context.page;
        context.layout->refresh();
        // Set before the refresh that scrolls and once more after it, in case the strip has
        // replaced its entry. The local shared pointer keeps the page alive meanwhile.
        context.layout->setEntryPageObject(context.currentPage, marked);
        context.layout->refresh(scroll);
        context.layout->setEntryPageObject(context.currentPage, marked);
        context.page = marked;
    }
}

void RedrawMarks(EngineContext& context) {
    // Without a tile cache there is nothing to redraw.
    if (context.isContinuous())
        context.layout->invalidateSheetTiles();
    else if (context.tiles)
        context.tiles->markNotReady();
}

}  // namespace kx
