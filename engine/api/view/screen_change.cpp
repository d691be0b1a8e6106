/*
 * Carries a new screen size or orientation into the open view at two moments. During the rotation,
 * VxPivotScreen lays the view out at once, returns a preview picture and posts a redraw message
 * for the final drawing. Afterwards ChangeScreen executes the queued message and hands it to the
 * view. Both exchange the same landscape value in Globals(), so the call that comes first sees the
 * turn, and a later one with the same value passes turned as false.
 */
#include "engine/api/view/screen_change.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

namespace {

// Cancels a running search, because it depends on the old layout.
void LeaveOldLayout(EngineContext& context) {
    const SearchState search = Status().search.state;
    const bool isSearching = search == SearchState::begun || search == SearchState::searching;
    // A replacement of all matches is also in one of these search states, but it is left running.
    if (isSearching && !IsReplacingAll())
        AbortTaskSlot(TaskSlot::job, kJobCancelled);
    ApplySlideLayoutMode(context);
}

}  // namespace

// ---- After the rotation

void ChangeScreen(EngineContext& context, const EngineMessage& message) {
    const auto& screen = message.record.as<ScreenEvent>();
    Globals().viewMode = screen.viewMode;
    const bool turned = std::exchange(Globals().landscape, screen.landscape) != screen.landscape;
    if (turned) LeaveOldLayout(context);
    context.view().changeScreen(message, turned);
}

// ---- During the rotation

namespace {

// Starts a job that draws the page for the new screen.
void RequestRedraw(int32_t width, int32_t height, Dispatcher dispatcher) {
    if (IsProgressShown()) return;
    const bool posted = EngineMessagePost({MessageCode::redraw, Number(EventCode::pivotScreen), dispatcher,
                                           ScreenEvent{.width = width, .height = height}});
    // An active message pump is left to deal with the posted message; otherwise one is started
    // below.
    if (!posted || IsTaskSlotActive(TaskSlot::messagePump)) return;
    if (!Status().suspended) NotifyThreadSuspend(AppTimer::running, dispatcher);
    StartMessagePump();
}

PictureResult Pivot(int32_t landscape, int32_t width, int32_t height, Dispatcher dispatcher) {
    const bool turned = std::exchange(Globals().landscape, landscape) != landscape;
    EngineContext* context = GetEngineContext();
    // The orientation is already stored here, so it counts even if one of these checks returns an
    // empty picture.
    if (!context || context->isOpening || context->hasFlag(EngineContext::kCaptionTicker)) return {};
    if (!IsScreenSize(width, height)) return {};
    DocumentWork work;
    EndGlide();
    // While progress is shown, neither the search nor the slide layout is touched.
    if (turned && !IsProgressShown()) LeaveOldLayout(*context);
    // Render jobs must end before pivotScreen changes the layout they draw from.
    AbortRenderJobs();
    PictureResult picture;
    // If the view declines, the picture stays empty, but the redraw is requested all the same.
    if (context->view().pivotScreen(width, height, turned)) picture = Driver().currentPicture();
    RequestRedraw(width, height, dispatcher);
    return picture;
}

}  // namespace

PictureResult VxPivotScreen(int32_t landscape, int32_t width, int32_t height,
                            Dispatcher dispatcher) noexcept {
    return Answer(PictureResult{}, [&] { return Pivot(landscape, width, height, dispatcher); });
}

}  // namespace kx
