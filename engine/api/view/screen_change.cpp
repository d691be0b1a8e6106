#include "engine/api/view/screen_change.h"

#include "engine/api/loop/document_driver.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/navigation.h"
#include "engine/common/screen.h"
#include "engine/common/task.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_buffers.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// A search goes through the layout that ends here.
void LeaveOldLayout(EngineContext& context) {
    const SearchState search = Status().search.state;
    if (search == SearchState::begun || search == SearchState::searching)
        AbortTaskSlot(TaskSlot::job, kJobCancelled);
    ApplySlideLayoutMode(context);
}

// How the page lay on the screen before.
class PageFit {
public:
    explicit PageFit(const EngineContext& context)
        : m_zoom(context.zoom), m_wasFitted(context.zoom == ComputeFitZoom(context, FitMode::page)) {}
    void restore(EngineContext& context, bool turned) const {
        context.zoom = ChooseZoomAfterReset(context, m_zoom, m_wasFitted, turned);
        ScrollView(context, 0, 0);
    }

private:
    int32_t m_zoom;
    bool m_wasFitted;
};

}  // namespace

// ---- For good

void ChangeScreen(EngineContext& context, const EngineMessage& message) {
    const auto& screen = message.record.as<ScreenEvent>();
    Globals().viewMode = screen.viewMode;
    const bool turned = std::exchange(Globals().landscape, screen.landscape) != screen.landscape;
    if (turned) LeaveOldLayout(context);
    if (context.isContinuous()) {
        context.layout->handleScreenMessage(message, turned);
        context.layout->requestRender(message);
        return;
    }
    EndDrawing();
    const PageFit before(context);
    const bool resized = (screen.angle != 0 || !IsSameScreenSize(screen.width, screen.height)) &&
                         ResizeScreenAction(screen.width, screen.height, screen.angle);
    if (context.isEdited()) {
        if (!resized) return;
        XwpOnViewResize(context, turned);
        RepaintXwpView(context, false);
    }
    SendScreenSizeResult(message, resized);
    if (context.kind != DocumentKind::pages) {
        if (resized && context.kind == DocumentKind::sheet) RefitAndRenderView(context);
        RunEngineLoopStep(message);
        return;
    }
    if (resized) {
        before.restore(context, turned);
        SendZoomDraw(message);
        NoteScrollRatio(context);
        if (context.hasFlag(EngineContext::kSingleBitmap)) ClearFittedCopy(context);
    }
    StartEngineTask(message);
}

// ---- While the device turns

namespace {

// While a document loads or is printed its view cannot be laid out anew.
bool MayPivot() {
    if (!IsProgressShown() || Globals().viewMode == 1) return true;
    return GetProgressKind() == ProgressKind::save || GetProgressKind() == ProgressKind::search;
}

bool PivotPage(EngineContext& context, int32_t width, int32_t height, bool turned) {
    const PageFit before(context);
    if (!ResizeScreenAction(width, height, 0) || !MayPivot()) return false;
    if (context.isEdited())
        XwpOnScreenPivot(context);
    else
        before.restore(context, turned);
    return true;
}

// The page itself is drawn for the new screen by a job.
void RequestRedraw(EngineContext& context, int32_t width, int32_t height, Dispatcher dispatcher) {
    if (IsProgressShown()) return;
    NoteScrollRatio(context);
    const bool posted = EngineMessagePost({MessageCode::redraw, Number(EventCode::pivotScreen), dispatcher,
                                           ScreenEvent{.width = width, .height = height}});
    if (!posted || IsTaskSlotActive(TaskSlot::messagePump)) return;
    if (!Status().suspended) NotifyThreadSuspend(true, dispatcher);
    StartMessagePump();
}

PictureResult Pivot(int32_t landscape, int32_t width, int32_t height, Dispatcher dispatcher) {
    const bool turned = std::exchange(Globals().landscape, landscape) != landscape;
    EngineContext* context = GetEngineContext();
    if (!context || context->isOpening || context->hasFlag(EngineContext::kCaptionTicker)) return {};
    if (!IsScreenSize(width, height)) return {};
    DocumentWork work;
    if (turned && !IsProgressShown()) LeaveOldLayout(*context);
    EndDrawing();
    const bool pivoted = context->isContinuous() ? context->layout->pivotScreen(width, height, turned)
                                                 : PivotPage(*context, width, height, turned);
    PictureResult picture;
    if (pivoted) picture = Driver().currentPicture();
    RequestRedraw(*context, width, height, dispatcher);
    return picture;
}

}  // namespace

PictureResult VxPivotScreen(int32_t landscape, int32_t width, int32_t height,
                            Dispatcher dispatcher) noexcept {
    return Answer(PictureResult{}, [&] { return Pivot(landscape, width, height, dispatcher); });
}

}  // namespace kx
