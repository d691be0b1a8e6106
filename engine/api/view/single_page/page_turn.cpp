/*
 * Decides whether a flick turns the page, and animates the turn. PageTurnOf picks the event from
 * the direction of the flick; once the page has changed, AnimatePageChange reads that event from
 * Globals().gesture.kind, so the gesture must not be cleared before. It takes the old tiles out of
 * the context, loads the new page, and sends frames in which both pages move together. At the end
 * it stores the scroll position that matches the landing place.
 */
#include "engine/api/view/single_page/page_turn.h"

#include <algorithm>
#include <cmath>

#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/task/task.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/page_preparation.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_images.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

EventCode PageTurnOf(const EngineContext& context, VxPoint velocity) {
    constexpr uint32_t kFlicksTurnPages = 8;
    constexpr double kSlant = 1.7320508075688772;  // the tangent of 60 degrees

    const uint32_t bits = GetViewScrollBits(context);
    if (!(FilterPageFlags(context, bits, Globals().properties.scrollType) & kFlicksTurnPages)) return {};
    // Flicks within 30 degrees of the horizontal turn no page: (180, 100) is rejected because 180
    // > 173.2, while (170, 100) passes.
    if (std::abs(1.0 * velocity.x) > std::abs(kSlant * velocity.y)) return {};
    if (velocity.y < 0 && bits & kHasPreviousPage) return EventCode::previousPage;
    if (velocity.y > 0 && bits & kHasNextPage) return EventCode::nextPage;
    return {};
}

namespace {

// The initial position on the new page: at its beginning, or at its end when going back.
VxRect LandingPlace(const EngineContext& context, bool isForward) {
    const VxPoint size = PageSizeAtZoom(context, context.zoom, context.currentPage);
    const VxPoint screen = ScreenSizeOf(context);
    VxPoint corner = PageLayoutView::centredPosition(size, screen);
    // Keeps the horizontal scroll position, but not beyond the right edge: with a page of 1000, a
    // screen of 600 and a scroll of 500, the corner is max(-500, -400) = -400.
    if (size.x >= screen.x) corner.x = std::max(-context.scroll.x, screen.x - size.x);
    if (size.y >= screen.y) corner.y = isForward ? 0 : screen.y - size.y;
    return RectAt(corner, size);
}

int32_t GapBetweenPages(const EngineContext& context) {
    // The gap grows with the zoom: an edge width of 2 gives max(6, 8) = 8, which becomes 16 at
    // twice the zoom that fits the page.
    const int32_t gap = std::max(3 * Globals().properties.pageEdgeWidth, 8);
    return MulDivRound(gap, context.zoom, ComputeFitZoom(context, FitMode::page));
}

bool LoadIncomingPage(EngineContext& context, const EngineMessage& message) {
    try {
        if (!PrepareCurrentPage(context)) return false;
        FillTilesFromThumbnail(context, message);
        return true;
    } catch (const EngineError&) {
        return false;  // the drawing job will report the error
    }
}

}  // namespace

bool AnimatePageChange(EngineContext& context, const EngineMessage& message, const VxRect& oldPlace) {
    constexpr int32_t kShareOfStep = 5;

    const EventCode turn = Globals().gesture.kind;
    const bool isForward = turn == EventCode::nextPage;
    if (turn != EventCode::nextPage && turn != EventCode::previousPage) return false;
    if (IsSheetCanvas() || context.hasFlag(PageView::kSingleBitmap)) return false;
    // Leaves the context with empty tiles for the new page, while the old ones live on here for
    // the frames.
    PageTileCache oldTiles = std::exchange(*context.tiles, {});
    NoYield noYield;
    if (!LoadIncomingPage(context, message)) return false;

    const VxRect landing = LandingPlace(context, isForward);
    const int32_t gap = GapBetweenPages(context);
    // The signed distance the new page has to travel. Going forward, it starts one gap below the
    // old page; going back, it ends one gap above it, and the distance is negative.
    int32_t rest = isForward ? oldPlace.bottom + gap - landing.top : oldPlace.top - gap - landing.bottom;
    EngineMessage frame = message;
    frame.event = Number(EventCode::pageAnimation);
    VxRect leaving = oldPlace, coming = landing;
    coming.offset(0, rest);
    while (rest != 0) {
        // Each frame covers a fifth of the rest, so the movement slows down: 808 gives a step of
        // 161 and leaves 647. Below 5 the division yields 0, and the whole rest is taken so that
        // the loop ends.
        const int32_t step = rest / kShareOfStep != 0 ? rest / kShareOfStep : rest;
        rest -= step;
        leaving.offset(0, -step);
        coming.offset(0, -step);
        RenderPageTiles(context, TileArea::seen, coming);
        const EngineBitmap* picture = DrawTileTransition(context, oldTiles, leaving, coming);
        // Without a picture the animation stops early, but the final scroll position is still set.
        if (!picture) break;
        SendResult(frame, ResultCode::drawn, 1, ShowBitmap(picture));
    }
    // A centred page has a positive corner, which means no scrolling; a negative corner becomes
    // the scroll offset.
    context.scroll = {std::max(-landing.left, 0), std::max(-landing.top, 0)};
    return true;
}

}  // namespace kx
