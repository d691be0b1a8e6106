#include "engine/api/view/actions_view.h"

#include <algorithm>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/viewer/edit_xwp/held_touch.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/find_workbook.h"

namespace kx {

// ---- Pages, zoom and position

int32_t GoToPageAction(const GoToPageMessage& target) {
    if (!HasOpenDocument()) return 0;
    EngineContext& context = *GetEngineContext();
    const bool keepsPlace = target.place == GoToPageMessage::Place::keep;
    if (!GoToPage(context, target.page, keepsPlace ? ScrollOnPage::asBefore : ScrollOnPage::toTop)) return 0;
    if (target.place == GoToPageMessage::Place::end) ScrollView(context, 0, ScrollMessage::kToEdge);
    if (target.top != 0) {
        context.scroll.y = TwipsToPixels(target.top, context.dpi, context.zoom);
        ScrollView(context, 0, 0);
    }
    return context.currentPage;
}

int32_t ZoomAction(const ChangeViewMessage& change) {
    if (!HasOpenDocument()) return 0;
    EngineContext& context = *GetEngineContext();
    switch (change.kind) {
        case ChangeViewMessage::Kind::fit:
            return ZoomToFit(context, change.fit) ? context.zoom : 0;
        case ChangeViewMessage::Kind::zoom:
            return SetZoom(context, change.zoom) ? context.zoom : 0;
        case ChangeViewMessage::Kind::other:
            break;
    }
    return 0;
}

void ToggleTextFitAction() {
    if (HasOpenDocument() && !GetEngineContext()->held) ToggleTextFitMode(*GetEngineContext());
}

void TogglePageBitmapAction() {
    if (HasOpenDocument() && !GetEngineContext()->held) TogglePageBitmapMode(*GetEngineContext());
}

int32_t RotateToAction(int32_t angle) {
    if (!HasOpenDocument() || angle % 90 != 0) return -1;
    EngineContext& context = *GetEngineContext();
    angle = TurnAngle(0, angle);
    if (angle == context.rotation) return -1;
    AbortRenderJobs();
    TurnView(context, angle);
    return angle;
}

bool ResizeScreenAction(int32_t width, int32_t height, int32_t angle) {
    return HasOpenDocument() && GetEngineContext()->view().resize(width, height, angle);
}

void HoldViewStateAction(bool hold) {
    if (!HasOpenDocument()) return;
    EngineContext& context = *GetEngineContext();
    if (hold) {
        context.held = {context.rotation, context.zoom, context.scroll};
    } else if (const auto held = std::exchange(context.held, std::nullopt)) {
        context.rotation = held->rotation;
        context.zoom = held->zoom;
        context.scroll = held->scroll;
        context.zoomCentre = {-1, -1};
        ScrollView(context, 0, 0);
    }
}

// ---- Search and marks

namespace {

// A workbook is searched in its cells, even in the viewer.
SearchOutcome Search(EngineContext& context, const EngineMessage& request) {
    if (IsSheetCanvas()) return FindInWorkbook(context, request);
    return context.view().search(request);
}

}  // namespace

void SearchAction(const EngineMessage& request) {
    // Needed also if the search is cancelled, because otherwise no other one could start.
    struct Done {
        ~Done() { Status().search.state = SearchState::done; }
    } done;
    if (!HasOpenDocument()) return;
    if (Status().search.state != SearchState::stopping) Status().search.state = SearchState::searching;
    Status().search.result = Search(*GetEngineContext(), request);
}

void StopSearchAction() {
    if (HasOpenDocument()) GetEngineContext()->view().leaveSearch();
}

bool AddLineMarkAction(const LineMarkEvent& mark, Dispatcher dispatcher) {
    constexpr int32_t kIsInTwips = 0x10, kIsInTwipsMask = 0xF0;
    constexpr int32_t kDrawsItself = 0x100, kDrawsItselfMask = 0xF00;

    if (!HasOpenDocument() || !GetEngineContext()->hasCurrentPage()) return false;
    EngineContext& context = *GetEngineContext();
    std::copy(std::begin(mark.attributes), std::end(mark.attributes), Status().open.viewSettings);

    const bool isInTwips = (mark.flags & kIsInTwipsMask) == kIsInTwips;
    PagePoint from{context.page.get(), context.currentPage, {mark.x1, mark.y}};
    int32_t end = mark.x2;
    if (!isInTwips) {
        from = ScreenPointToPage(context, from.point);
        const VxRect page = context.layout->findLayoutPageRect(from.number);
        const int32_t width = PixelsToTwips(page.right - page.left, context.dpi, context.zoom);
        end = std::clamp(PointOnPage(context, {mark.x2, mark.y}, from.number).x, 0, width);
    }
    const int32_t y = from.point.y;
    const VxRect line(std::min(from.point.x, end), y, std::max(from.point.x, end), y);
    auto& [marks, lastNumber] = context.marks;
    const bool isKnown = std::ranges::any_of(
        marks, [&](const LineMark& known) { return known.page == from.number && known.rect == line; });
    if (isKnown) return false;
    marks.push_back({++lastNumber, from.number, line});
    if (!isInTwips)
        SendResult({MessageCode::lineMark, Number(EventCode::lineMark), dispatcher, {}}, ResultCode::lineMark,
                   0, LineMarkResult{line});
    return (mark.flags & kDrawsItselfMask) != kDrawsItself;
}

// ---- Animations of text and slides

bool AnimationStep() {
    if (!HasOpenDocument() || !GetEngineContext()->isEdited()) return false;
    EngineContext& context = *GetEngineContext();
    switch (Globals().gesture.kind) {
        case EventCode::flick:
            return XwpFlingStep(context);
        case EventCode::pageAnimation:
            return XwpPageSlideStep(context);
        case EventCode::touch:
            return XwpHeldTouchStep(context);
        default:
            return XwpTransitionStep(context);
    }
}

}  // namespace kx
