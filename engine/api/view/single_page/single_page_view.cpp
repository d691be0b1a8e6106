/*
 * Handles the requests for a view of one page, whose content is kept in tiles. Most requests
 * follow one pattern: stop the render jobs, change zoom or scroll in the context, send a quick
 * picture from what is there, then start a task for the sharp one. Gestures go through scrollStep,
 * zoomStep and continueFlick, which share Globals().gesture; their last step clears it and starts
 * the task. The task's work is done by preparePage, render and renderAhead. Whatever depends on
 * the old page or screen must be read before the change.
 */
#include "engine/api/view/single_page/single_page_view.h"

#include <algorithm>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/navigation.h"
#include "engine/api/view/single_page/page_turn.h"
#include "engine/api/view/view_changes.h"
#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/viewer/find/find_pages.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/page_preparation.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/view_buffers.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/view/zoom_preview.h"

namespace kx {

// ---- Pages

void SinglePageView::goToPage(const EngineMessage& request) {
    using Place = GoToPageMessage::Place;

    if (!CanStartEngineJob()) return;
    AbortTaskSlot(TaskSlot::job, kJobCancelled);
    const auto& [page, place, top] = request.record.as<GoToPageMessage>();
    // Read before currentPage changes, because the animation needs the place the old page had.
    const VxRect oldPlace = m_context.layout->findLayoutPageRect(m_context.currentPage);
    // A page shown whole stays whole: the zoom is computed again below, after the size of the new
    // page is known, since pages may differ in size.
    const bool wasWhole = m_context.zoom == ComputeFitZoom(m_context, FitMode::page);
    m_context.currentPage = page;
    ReleaseCurrentPage(m_context);
    UpdateCurrentPageSize(m_context);
    if (wasWhole) m_context.zoom = ComputeFitZoom(m_context, FitMode::page);
    ClearFittedCopy(m_context);
    if (place != Place::keep) m_context.scroll = {};
    ScrollView(
        m_context, 0,
        place == Place::end ? ScrollMessage::kToEdge : TwipsToPixels(top, m_context.dpi, m_context.zoom));

    // Without an animation the tiles may still show the old page, so they are emptied and filled
    // from the thumbnail as a placeholder.
    if (!AnimatePageChange(m_context, request, oldPlace)) {
        m_context.tiles->clear();
        FillTilesFromThumbnail(m_context, request);
    }
    // Must follow AnimatePageChange, which reads the direction of the turn from the gesture.
    Globals().gesture.clear();
    SendPageMoveResult(request, 1, m_context.currentPage, Globals().document.pageCount);
    SendZoomDraw(request);
    YieldToMainTask();
    StartEngineTask(request);
}

// ---- Zooming

void SinglePageView::changeView(const EngineMessage& request) {
    AbortRenderJobs();
    const bool wasSingleBitmap = m_context.hasFlag(PageView::kSingleBitmap);
    const bool modeChanged = ChangeZoom(request).modeChanged;
    const bool isSingleBitmap = m_context.hasFlag(PageView::kSingleBitmap);
    // When the single-bitmap mode was switched on or off, no quick picture is sent, and the result
    // waits for the task.
    if (isSingleBitmap == wasSingleBitmap) SendZoomDraw(request);
    if (modeChanged || isSingleBitmap) ClearFittedCopy(m_context);
    StartEngineTask(request);
}

bool SinglePageView::setZoom(int32_t zoom) {
    // The zoom may be limited, so the scaling below uses the stored value and not the argument.
    const int32_t before = std::exchange(m_context.zoom, LimitZoom(m_context, zoom));
    if (IsSingleCanvasView(m_context)) {
        VxPoint& offset = m_context.grid.offset;
        // The offset scales with the zoom: 300 at a zoom of 100 becomes 450 at 150.
        offset = {MulDivRound(offset.x, m_context.zoom, before),
                  MulDivRound(offset.y, m_context.zoom, before)};
    } else {
        KeepCentreOnZoom(m_context, before, m_context.zoom);
    }
    // A scroll by zero lets ScrollView settle the position for the new page size.
    ScrollView(m_context, 0, 0);
    return true;
}

void SinglePageView::zoomStep(const EngineMessage& request) {
    const auto& step = request.record.as<ZoomStepMessage>();
    // The last step carries no new zoom; it just ends the gesture.
    if (step.isLast) {
        AbortRenderJobs();
        return endZooming(request);
    }
    const int32_t zoom = NextZoom(m_context, static_cast<EventCode>(request.event), step.zoom);
    const bool isPinch = request.event == Number(EventCode::setZoom);
    // A pinch that leaves the zoom unchanged still gets its picture, while other zoom events end
    // here without one.
    if (zoom == m_context.zoom) return isPinch ? showZoomStep(request) : void();
    AbortRenderJobs();
    if (SetZoom(m_context, zoom)) showZoomStep(request);
}

void SinglePageView::showZoomStep(const EngineMessage& request) {
    // For plain text the seen tiles are rendered at each step, before the picture is sent.
    if (GetFileFormat() == FileFormat::plainText) followScrollStep();
    SendZoomDraw(request);
}

void SinglePageView::endZooming(const EngineMessage& request) {
    SendZoomDraw(request);  // at once; the sharp picture takes longer
    Globals().gesture.clear();
    forgetFittedCopy();
    // Marks the tiles as not ready, so that the task started below draws them again.
    if (m_context.hasFlag(PageView::kSingleBitmap) || GetFileFormat() == FileFormat::sms) {
        m_context.tiles->markNotReady();
    }
    StartEngineTask(request);
}

// ---- Scrolling

VxPoint SinglePageView::scrollBy(VxPoint delta) {
    const VxPoint before = m_context.scroll;
    ScrollView(m_context, delta.x, delta.y);
    // Returns the distance really moved, which can be smaller than delta, so callers can tell when
    // an edge is reached.
    return {m_context.scroll.x - before.x, m_context.scroll.y - before.y};
}

bool SinglePageView::canScroll(VxPoint way) const { return CanScroll(m_context, way); }

void SinglePageView::scroll(const EngineMessage& request) {
    AbortRenderJobs();
    scrollBy(ScrollDelta(m_context, request.record.as<ScrollMessage>()));
    // If no task could be started, a loop step handles the request right away.
    if (!StartEngineTask(request)) RunEngineLoopStep(request);
}

void SinglePageView::scrollStep(const EngineMessage& request) {
    const auto& step = request.record.as<ScrollMessage>();
    AbortRenderJobs();
    // The last step ends the gesture and starts the drawing; its dx and dy are not applied.
    if (step.isLast) {
        Globals().gesture.clear();
        StartEngineTask(request);
        return;
    }
    const VxPoint moved = scrollBy(ScrollDelta(m_context, step));
    // An axis that did not move keeps its former direction: after a move of (0, -12), travel.x is
    // unchanged.
    if (moved.x != 0) m_context.travel.x = moved.x;
    if (moved.y != 0) m_context.travel.y = moved.y;
    followScrollStep();
    SendZoomDraw(request);
}

void SinglePageView::followScrollStep() {
    if (IsSheetCanvas() && !m_context.hasFlag(PageView::kSingleBitmap)) return;
    // Held while the page is prepared and the seen tiles are drawn, so that this is not
    // interrupted by a yield.
    NoYield noYield;
    if (PrepareCurrentPage(m_context)) RenderPageTiles(m_context, TileArea::seen);
}

// ---- Flicks

void SinglePageView::flick(const EngineMessage& request) {
    const EventCode turn = PageTurnOf(m_context, FlickVelocity(m_context, request));
    if (turn == EventCode{}) return startGliding(request);
    Globals().gesture.clear();
    // Set after the clearing above, and just if the page change was accepted; goToPage later uses
    // it to choose the animation.
    if (PageMoveRequest({turn, {}}, request.dispatcher) == kRequestTaken) Globals().gesture.kind = turn;
}

void SinglePageView::startGliding(const EngineMessage& request) {
    constexpr double kFirstStep = 0.03;  // seconds

    GestureState& gesture = Globals().gesture = {.kind = EventCode::flick};
    FlickStart(gesture, FlickVelocity(m_context, request));
    // The first step pretends that 0.03 seconds have passed, so the page moves at once instead of
    // at the next tick.
    const VxPoint delta = FlickStep(gesture, kFirstStep);
    const ScrollMessage step{.kind = ScrollMessage::Kind::byAmount, .dx = delta.x, .dy = delta.y};
    GestureStep(m_context, {MessageCode::gestureStep, request.event, request.dispatcher, step});
}

int32_t SinglePageView::continueFlick(Dispatcher dispatcher) {
    GestureState& gesture = Globals().gesture;
    const uint32_t elapsed = BGetElapsedTime(gesture.startTick);
    gesture.startTick += elapsed * 1000;

    const auto sign = [](double value) { return value > 0 ? 1 : value < 0 ? -1 : 0; };
    // At an edge just the blocked axis stops, and the glide goes on along the other one. If both
    // are blocked, the speed is zero and the step below is marked as the last.
    if (!canScroll({sign(gesture.velocity.x), 0})) gesture.velocity.x = 0;
    if (!canScroll({0, sign(gesture.velocity.y)})) gesture.velocity.y = 0;

    const VxPoint delta = FlickStep(gesture, elapsed / 1000.0);
    const bool goesOn = GetFlickSpeed(gesture) > 0;
    // Less than a pixel so far: no step is posted, but the flick stays alive.
    if (goesOn && delta == VxPoint{}) return kRequestTaken;
    return PostGestureStep(
        dispatcher, {.kind = ScrollMessage::Kind::byAmount, .dx = delta.x, .dy = delta.y, .isLast = !goesOn});
}

// ---- The screen

namespace {

// What was seen before the change: whether the page was fitted to the screen, and the place on it.
class PageFit {
public:
    // Has to be constructed before the screen is resized, as the check for a fitted zoom depends
    // on the screen size.
    explicit PageFit(const EngineContext& context)
        : m_zoom(context.zoom), m_wasFitted(IsZoomFitted(context)), m_scroll(context.scroll) {}
    void restore(EngineContext& context, bool turned) const {
        context.zoom = m_zoom;
        context.scroll = m_scroll;
        // If LayOutForScreen handles the change, the old zoom and scroll values stay. Otherwise a
        // zoom is chosen for the new screen, and the scroll position is converted to it, so the
        // same place on the page remains in view.
        if (!LayOutForScreen(context)) {
            context.zoom = ChooseZoomAfterReset(context, m_zoom, m_wasFitted, turned);
            context.scroll = AtZoom(m_scroll, m_zoom, context.zoom);
        }
        ScrollView(context, 0, 0);
    }

private:
    int32_t m_zoom;
    bool m_wasFitted;
    VxPoint m_scroll;
};

}  // namespace

void SinglePageView::rotate(const EngineMessage& request) {
    // With -1 the request ends here, with neither a picture nor a task.
    if (RotateView(request) == -1) return;
    SendZoomDraw(request);
    redraw(request);
}

bool SinglePageView::resize(int32_t width, int32_t height, int32_t angle) {
    return ResizeScreen(m_context, width, height, angle);
}

bool SinglePageView::resizeFor(const EngineMessage& request) {
    const auto& screen = request.record.as<ScreenEvent>();
    // A rotation angle counts as a change even if width and height are the same.
    return (screen.angle != 0 || !IsSameScreenSize(screen.width, screen.height)) &&
           ResizeScreenAction(screen.width, screen.height, screen.angle);
}

void SinglePageView::changeScreen(const EngineMessage& request, bool turned) {
    AbortRenderJobs();
    const PageFit before(m_context);
    const bool resized = resizeFor(request);
    SendScreenSizeResult(request, resized);
    if (resized) {
        before.restore(m_context, turned);
        SendZoomDraw(request);
        forgetFittedCopy();
    }
    // Runs even when the size did not change, so the request still leads to a drawing.
    StartEngineTask(request);
}

bool SinglePageView::mayPivot() {
    if (!IsProgressShown() || IsPageBitmapMode()) return true;
    // While saving or searching, the new layout is allowed; other kinds of progress refuse it
    // unless the page bitmap mode is on.
    return GetProgressKind() == ProgressKind::save || GetProgressKind() == ProgressKind::search;
}

bool SinglePageView::pivotScreen(int32_t width, int32_t height, bool turned) {
    const PageFit before(m_context);
    if (!ResizeScreenAction(width, height, 0) || !mayPivot()) return false;
    before.restore(m_context, turned);
    return true;
}

// ---- Search

SearchOutcome SinglePageView::search(const EngineMessage& request) {
    if (request.record.as<SearchEvent>().text.empty()) return SearchOutcome::nothing;
    return SearchPageObjects(m_context, request);
}

void SinglePageView::leaveSearch() { ResetViewState(m_context); }

// ---- Drawing

void SinglePageView::forgetFittedCopy() {
    if (m_context.hasFlag(PageView::kSingleBitmap)) ClearFittedCopy(m_context);
}

void SinglePageView::redraw(const EngineMessage& request) {
    forgetFittedCopy();
    StartEngineTask(request);
}

void SinglePageView::refresh(const EngineMessage& request, bool pagesChanged) {
    if (pagesChanged) {
        if (m_context.tiles) m_context.tiles->markNotReady();
        StartEngineTask(request);
    } else if (!IsTaskSlotActive(TaskSlot::job) && !Globals().gesture.isRunning()) {
        RunEngineLoopStep(request);
    }
}

void SinglePageView::afterReload(const EngineMessage& request, bool isComplete) {
    if (!isComplete) return;
    // A web page or plain text is one long page, which has grown meanwhile.
    if (m_context.kind == DocumentKind::pages) {
        // The page is released so that the next preparation loads it with the added content, and
        // its tiles have to be drawn again.
        ReleaseCurrentPage(m_context);
        m_context.tiles->markNotReady();
    }
    StartEngineTask(request);
}

bool SinglePageView::preparePage(const EngineMessage&) { return PrepareCurrentPage(m_context); }

void SinglePageView::render(const EngineMessage& request) {
    // Placeholders from the thumbnail come first; the real rendering then replaces them.
    FillTilesFromThumbnail(m_context, request);
    RefitAndRenderView(m_context);
}

void SinglePageView::renderAhead(const EngineMessage&) { RenderPageTiles(m_context, TileArea::around); }

const EngineBitmap* SinglePageView::picture() { return DrawCurrentView(m_context); }

const EngineBitmap* SinglePageView::zoomPreview() { return DrawZoomPreviewBitmap(m_context); }

}  // namespace kx
