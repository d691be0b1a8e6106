/*
 * Moves the scroll position within the page and reports in which directions there is still room.
 * ScrollDelta turns a request into pixels, and ScrollView adds pixels to context.scroll and clamps
 * the result. GetViewScrollBits gets the room left from the source that fits the kind of view, and
 * CanScroll and GetScrollAvailability read its bits. ScrollRange depends on the current zoom and
 * screen size, so a position has to be clamped again when either changes.
 */
#include "engine/viewer/view/scroll.h"

#include <algorithm>
#include <optional>

#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/grid_scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

namespace {

VxPoint CurrentSizeAtZoom(const PageView& view) {
    return {PageWidthAtZoom(view, view.zoom), PageHeightAtZoom(view, view.zoom)};
}

// How far the page can be scrolled, at least 0.
VxPoint ScrollRange(const PageView& view) {
    const VxPoint page = CurrentSizeAtZoom(view), screen = ScreenSizeOf(view);
    return {std::max(page.x - screen.x, 0), std::max(page.y - screen.y, 0)};
}

}  // namespace

void ScrollView(EngineContext& context, int32_t dx, int32_t dy) {
    if (context.kind == DocumentKind::sheet) return;
    if (IsSingleCanvasView(context)) return ScrollGridBy(context, {dx, dy});
    const VxPoint page = CurrentSizeAtZoom(context), screen = ScreenSizeOf(context);
    const bool isCentred = context.isEdited() && !IsXwpWebLayout(context);
    const auto move = [&](int32_t scroll, int32_t delta, int32_t pageSide, int32_t screenSide) {
        // A page smaller than the screen takes a fixed position and ignores the delta. If centred,
        // it gets a negative scroll: 600 pixels on a screen of 800 give -100, so the page begins
        // 100 pixels in. Past this line the upper limit of the clamp cannot be negative, as
        // std::clamp requires.
        if (pageSide < screenSide) return isCentred ? -((screenSide - pageSide) / 2) : 0;
        // Added in 64 bits, so that a large delta cannot overflow. From 1100, a delta of 300 on a
        // page of 2000 with a screen of 800 stops at 1200.
        return static_cast<int32_t>(std::clamp<int64_t>(int64_t{scroll} + delta, 0, pageSide - screenSide));
    };
    context.scroll = {move(context.scroll.x, dx, page.x, screen.x),
                      move(context.scroll.y, dy, page.y, screen.y)};
}

VxPoint ScrollDelta(const PageView& view, const ScrollMessage& scroll) {
    constexpr int32_t kFurthest = ScrollMessage::kToEdge;

    // Only keys use `unit` and the line step; other requests carry their own distance.
    if (scroll.kind != ScrollMessage::Kind::byKey)
        return {std::clamp(scroll.dx, -kFurthest, kFurthest), std::clamp(scroll.dy, -kFurthest, kFurthest)};
    const bool isSideways = scroll.key == ScrollMessage::kLeft || scroll.key == ScrollMessage::kRight;
    int32_t step = Globals().lineScrollStep;
    if (scroll.unit == ScrollMessage::Unit::screen)
        step = isSideways ? ScreenSizeOf(view).x : ScreenSizeOf(view).y;
    if (scroll.unit == ScrollMessage::Unit::toEnd) step = kFurthest;
    switch (scroll.key) {
        case ScrollMessage::kUp:
            return {0, -step};
        case ScrollMessage::kDown:
            return {0, step};
        case ScrollMessage::kLeft:
            return {-step, 0};
        case ScrollMessage::kRight:
            return {step, 0};
        default:
            return {};
    }
}

// ---- Positions on the page

void EnsureScrollAtLeast(EngineContext& context, VxPoint position) {
    const VxPoint range = ScrollRange(context);
    // The lower limit is cut to the range, since std::clamp needs it not to exceed the upper one.
    // With a range of 300, position 500 scrolls to 300, while a view at 200 that needs at least 50
    // stays at 200.
    context.scroll = {std::clamp(context.scroll.x, std::min(position.x, range.x), range.x),
                      std::clamp(context.scroll.y, std::min(position.y, range.y), range.y)};
}

namespace {

// The space to show above an item; no value for an item without a position.
std::optional<int32_t> RoomAbove(const MemoElement& item, int32_t zoom) {
    constexpr int32_t kRoom = 10, kAboveText = 30, kAboveLargeText = 50;

    switch (item.getKind()) {
        case MemoKind::textBlock:  // its y is the lower edge
            return zoom <= 100 ? kAboveText : kAboveLargeText;
        case MemoKind::polyline:
            if (item.as<MemoPolyline>()->m_nOperation != MemoPolyline::kDraw) return {};
            return kRoom;
        case MemoKind::picture:
        case MemoKind::pictureEx:
        case MemoKind::pictureRef:
        case MemoKind::styledBox:
        case MemoKind::placedText:
        case MemoKind::shape:
        case MemoKind::shapeGroup:
        case MemoKind::reference:
            return kRoom;
        default:
            return {};
    }
}

VxPoint ItemPosition(const PageView& view, const MemoElement& item) {
    const bool isLaidOut = view.hasFlag(PageView::kSingleBitmap);
    return {TwipsToPixels(item.getX(isLaidOut), view.dpi, view.zoom),
            TwipsToPixels(item.getY(isLaidOut), view.dpi, view.zoom)};
}

// Reduces `origin` to the first item of the page, with some space before it.
void GetPageItemsOrigin(const PageView& view, const MemoPage& page, VxPoint& origin) {
    constexpr int32_t kRoomBefore = 10;

    for (const auto& item : page.m_Items) {
        const auto roomAbove = RoomAbove(*item, view.zoom);
        if (!roomAbove) continue;
        const VxPoint position = ItemPosition(view, *item);
        // The two sides shrink independently, so x and y may come from different items. Starting
        // from y = 65535, a text block at 200 with zoom 100 gives 170, and a picture at 120 then
        // gives 110.
        origin = {std::clamp(position.x - kRoomBefore, 0, origin.x),
                  std::clamp(position.y - *roomAbove, 0, origin.y)};
    }
}

// 0 in a direction in which the page fits the screen.
VxPoint GetContentStart(const EngineContext& context) {
    constexpr int32_t kNowhere = 0xFFFF;

    const VxPoint range = ScrollRange(context);
    // The start of a search for the smallest position. A side that needs no scrolling starts at 0
    // and stays there, because GetPageItemsOrigin only lowers it.
    const VxPoint furthest{range.x == 0 ? 0 : kNowhere, range.y == 0 ? 0 : kNowhere};
    if (furthest == VxPoint{}) return {};
    VxPoint start = furthest;
    if (context.isEdited()) {
        start = ClampToContentStart(context, furthest);
    } else if (context.page) {
        GetPageItemsOrigin(context, *context.page, start);
        const MemoPage* under = context.document->findMasterPage(context.page->m_Header.m_nLinkId);
        if (under) GetPageItemsOrigin(context, *under, start);
    }
    // Unchanged means that no item was found; the page is then shown from its corner, not from its
    // far end.
    return start == furthest ? VxPoint{} : start;
}

}  // namespace

void ScrollToContentStart(EngineContext& context) {
    if (context.keepsPosition || IsSingleCanvasView(context) || context.hasFlag(PageView::kSingleBitmap))
        return;
    EnsureScrollAtLeast(context, GetContentStart(context));
}

// ---- Scroll range

namespace {

uint32_t DirectionBits(VxPoint before, VxPoint after) {
    return (before.x > 0 ? kCanScrollLeft : 0u) | (before.y > 0 ? kCanScrollUp : 0u) |
           (after.x > 0 ? kCanScrollRight : 0u) | (after.y > 0 ? kCanScrollDown : 0u);
}

uint32_t BitsForRoom(const EngineContext& context, VxPoint before, VxPoint after) {
    uint32_t bits = DirectionBits(before, after);
    // A neighbouring page is reported only when the view has reached the edge towards it. At the
    // top of page 3 of 5, with room below and none sideways, the result is 16 + 8 = 24.
    if (!(bits & kCanScrollUp) && context.currentPage > 1) bits |= kHasPreviousPage;
    if (!(bits & kCanScrollDown) && context.currentPage < Globals().document.pageCount) bits |= kHasNextPage;
    return bits;
}

}  // namespace

uint32_t GetViewScrollBits(const EngineContext& context) {
    if (!context.hasDocument()) return 0;
    if (IsPdfModuleOpen()) {
        const PdfScrollRoom room = GetPdfScrollRoom();
        return BitsForRoom(context, room.back, room.ahead);
    }
    if (context.isEdited()) {
        const XwpScrollRoom room = GetXwpScrollRoom(context);
        return BitsForRoom(context, room.back, room.ahead);
    }
    if (context.kind == DocumentKind::sheet) return GetSheetScrollBits(context);
    if (IsSingleCanvasView(context)) return GetGridScrollBits(context);
    if (context.isContinuous()) {
        // Probes the layout with one pixel each way: what it does not clamp away is room. The bits
        // for neighbouring pages are not set here.
        const VxPoint back = context.layout->clampScrollDelta({-1, -1});
        return DirectionBits({-back.x, -back.y}, context.layout->clampScrollDelta({1, 1}));
    }
    if (!context.hasCurrentPage()) return 0;
    const VxPoint range = ScrollRange(context), scroll = context.scroll;
    return BitsForRoom(context, scroll, {range.x - scroll.x, range.y - scroll.y});
}

bool CanScroll(const EngineContext& context, VxPoint way) {
    const uint32_t bits = GetViewScrollBits(context);
    // For a diagonal movement, room in one of its two directions is enough.
    return (way.x < 0 && bits & kCanScrollLeft) || (way.x > 0 && bits & kCanScrollRight) ||
           (way.y < 0 && bits & kCanScrollUp) || (way.y > 0 && bits & kCanScrollDown);
}

uint32_t GetScrollAvailability(const EngineContext& context) {
    constexpr uint32_t kDirections = kCanScrollLeft | kCanScrollUp | kCanScrollRight | kCanScrollDown;

    const uint32_t bits = GetViewScrollBits(context);
    uint32_t directions = bits & kDirections;
    // The bits are in the order left, up, right, down, so a quarter turn moves the four bits round
    // by one place. At 90 degrees kCanScrollDown, 8, becomes 16 | 1, and the mask leaves 1,
    // kCanScrollLeft. A PDF document keeps its bits as they are.
    for (int32_t angle = 0; angle < context.rotation && !IsPdfDocument(); angle += 90)
        directions = ((directions << 1) | (directions >> 3)) & kDirections;
    return directions | (bits & ~kDirections);
}

int32_t GetScrollStepCount(const EngineContext& context, ScrollAxis axis) {
    if (IsSingleCanvasView(context))
        return axis == ScrollAxis::horizontal ? context.grid.count.column : context.grid.count.row;
    const VxPoint range = ScrollRange(context);
    const int32_t beyond = axis == ScrollAxis::horizontal ? range.x : range.y;
    // Adding 1 counts the starting position too: 400 pixels beyond the screen with a step of 40
    // give 11.
    return DivOrZero(beyond, Globals().lineScrollStep) + 1;
}

}  // namespace kx
