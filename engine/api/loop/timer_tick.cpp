/*
 * Spreads background work over the ticks of a timer, so that a tick does one limited step and
 * returns. HandleTimer gives ready tasks a time slice; if none is ready, ContinueView turns to a
 * running gesture, to PDF work or to document work, and the order of the checks there is the
 * priority of the work. Steps are usually posted as engine messages, but gestures and the caption
 * ticker advance within the tick. What is due is read anew from the shared state at each tick, so
 * no plan is carried over.
 */
#include "engine/api/loop/timer_tick.h"

#include <algorithm>

#include "engine/api/loop/actions_document.h"
#include "engine/api/loop/document_requests.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/pdf/pdf_requests.h"
#include "engine/api/view/thumbnails.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

namespace {

constexpr uint32_t kTimedDisplay = 3000;  // milliseconds
constexpr uint32_t kLongestDrawPeriod = 800;

uint32_t SinceLastActivity() { return BGetElapsedTime(Globals().lastActivity); }

RequestOutcome Post(MessageCode code, EventCode event, Dispatcher dispatcher, AnyRecord record = {}) {
    return {.posted = EngineMessagePost({code, Number(event), dispatcher, std::move(record)})};
}

RequestOutcome StopTimer(Dispatcher dispatcher) {
    NotifyThreadSuspend(AppTimer::stopped, dispatcher);
    return {};
}

// View mode 1 counts as showing no progress, so it also keeps the short slice of 20 ms.
bool ReportsProgress() { return IsProgressShown() && Globals().viewMode != 1; }

// The time slice is longer for documents that take long.
int SliceLength() {
    constexpr uint32_t kUsual = 20, kLongest = 250, kSoon = 500;  // milliseconds
    if (!ReportsProgress()) return kUsual;
    const uint32_t elapsed = SinceLastActivity();
    // Grows by 20 ms for each full 100 ms: an elapsed time of 50 gives 20, 250 gives 60 and 500
    // gives 120.
    if (elapsed <= kSoon) return static_cast<int>((elapsed / 100 + 1) * kUsual);
    // The division comes first, so only full seconds count: 900 ms give 100, 2500 give 200, and
    // from 3000 on the limit of 250 holds.
    return static_cast<int>(std::min(elapsed / 1000 * 50 + 100, kLongest));
}

void EndTimedDisplay() {
    EngineContext* context = GetEngineContext();
    // A startTick of 0 means that the time is not running yet, so the display stays.
    if (!context || !context->timedDisplay.enabled || context->timedDisplay.startTick == 0) return;
    if (BGetElapsedTime(context->timedDisplay.startTick) > kTimedDisplay)
        context->timedDisplay.showing = false;
}

// Periodically shows the partly drawn page.
void ShowUnfinishedView(const EngineMessage& tick) {
    DrawingProgress& drawing = Globals().drawing;
    if (!IsUnfinishedViewWanted() || BGetElapsedTime(drawing.startTick) < drawing.period) return;
    drawing.startTick = BGetTickCount();
    // Each picture lengthens the wait for the next, so a long drawing is interrupted less often:
    // 300 becomes 400, and 750 becomes 800, not 850.
    drawing.period = std::min(drawing.period + 100, kLongestDrawPeriod);
    SendUnfinishedDraw(tick);
}

void RunTasks(Dispatcher dispatcher) {
    // Not queued: it lends its codes and dispatcher to the progress and the partial picture sent
    // below.
    const EngineMessage tick{MessageCode::timer, Number(EventCode::timer), dispatcher, {}};
    if (ReportsProgress()) SendProgressResult(tick, GetProgressKind(), -1);
    RunTasksFor(SliceLength());
    EndTimedDisplay();
    // The flags are read after the slice, so an error raised during it already prevents the
    // partial picture.
    if (!Globals().fatalError && !Globals().failedLoad) ShowUnfinishedView(tick);
}

bool IsThumbnailWaiting() { return IsThumbnailDue() && Globals().properties.makeThumbnails; }

// Serves a thumbnail batch, PDF work ahead and a due redraw alike. The PageMessage is a default
// one, so no page is chosen here.
RequestOutcome PostPageStep(Dispatcher dispatcher) {
    return {.posted = EngineMessagePost({MessageCode::pageStep, kNoEvent, dispatcher, PageMessage{}})};
}

RequestOutcome PostThumbnail(Dispatcher dispatcher) {
    if (IsThumbnailBatchDue()) return PostPageStep(dispatcher);
    const ThumbnailStatus& thumbnails = Status().thumbnails;
    return Post(MessageCode::pageThumbnail, EventCode::pageThumbnail, dispatcher,
                PageThumbnailEvent{.page = thumbnails.secondPage,
                                   .width = thumbnails.width,
                                   .height = thumbnails.height,
                                   .option = thumbnails.option});
}

RequestOutcome ContinuePdf(Dispatcher dispatcher) {
    switch (DuePdfWork()) {
        case PdfWork::animation:
            return Post(MessageCode::pdfAnimationStep, EventCode::timer, dispatcher);
        case PdfWork::drawing:
            return Post(MessageCode::redraw, EventCode::redraw, dispatcher);
        case PdfWork::ahead:
            return PostPageStep(dispatcher);
        case PdfWork::none:
            break;
    }
    // Reached only when no PDF work is due, so thumbnails never delay an animation or a drawing.
    return IsThumbnailWaiting() ? PostThumbnail(dispatcher) : StopTimer(dispatcher);
}

// Needs context.captionTicker to be set; the caller relies on the kCaptionTicker flag for that.
// The loop step runs even in the tick that stops the timer, so the last state still gets its step.
RequestOutcome ContinueCaptionTicker(EngineContext& context, Dispatcher dispatcher) {
    const EngineMessage request{MessageCode::changeScreen, Number(EventCode::captionTicker), dispatcher, {}};
    if (!CaptionTickerTick(context)) NotifyThreadSuspend(AppTimer::stopped, dispatcher);
    const auto state = context.captionTicker->state();
    if (state == CaptionTickerState::State::ready || state == CaptionTickerState::State::finished) {
        SendCaptionTickerResult(request);
    }
    RunEngineLoopStep(request);
    return {};
}

// Starts the first step that is due; the others follow at the next ticks.
RequestOutcome ContinueDocument(EngineContext& context, Dispatcher dispatcher) {
    if (context.animationPending && context.playsAnimation && !context.isLoading) {
        // Has to be read before lastActivity is reset, or the animation would be told that no time
        // has passed.
        const auto elapsed = static_cast<uint16_t>(SinceLastActivity());
        Globals().lastActivity = BGetTickCount();
        return Post(MessageCode::animationStep, EventCode::timer, dispatcher, AnimationMessage{elapsed});
    }
    if (context.hasFlag(EngineContext::kCaptionTicker)) return ContinueCaptionTicker(context, dispatcher);
    // Drawing or editing may have loaded the rest of the document: the loader must still report that.
    const bool isLoading =
        !context.loadingFailed && (context.isLoading || GetTickPageCount() == DocumentDriver::kStillLoading);
    // A sheet canvas whose document is already held asks for no page, even while loading, and goes
    // on to the checks below.
    if (isLoading && !(IsSheetCanvas() && Status().holdsDocument)) {
        return Post(MessageCode::loadPage, EventCode::timer, dispatcher,
                    PageMessage{GetAvailablePageCount() + 1});
    }
    if (IsRedrawDue()) return PostPageStep(dispatcher);
    if (IsThumbnailWaiting()) return PostThumbnail(dispatcher);
    // A waiting save is tried again only at a tick that has no page to load, no redraw and no
    // thumbnail due.
    if (Status().save.state == SaveState::waiting) return RepeatSave();
    // isLoading is tested again because a sheet canvas with a held document gets past the loading
    // step above.
    if (IsSheetCanvas() && !context.chartSheetsLoaded && !context.isLoading) {
        return Post(MessageCode::loadChartSheet, EventCode::timer, dispatcher);
    }
    return StopTimer(dispatcher);
}

void ContinueMovement(Dispatcher dispatcher) {
    if (!HasOpenDocument()) return;
    // Made only once a document is known to be open, as in HandleTimer, and kept until the step
    // has run.
    DocumentWork work;
    if (AnimationStep()) RunEngineLoopStep({MessageCode::movement, Number(EventCode::timer), dispatcher, {}});
}

// Continues gestures and animations while no task runs.
RequestOutcome ContinueView(Dispatcher dispatcher) {
    // posted is true whatever GestureTick answers, and no PDF or document step starts while the
    // gesture runs.
    if (Globals().gesture.isRunning()) return {.answer = GestureTick(dispatcher), .posted = true};
    if (IsPdfDocument()) return ContinuePdf(dispatcher);
    return ContinueDocument(*GetEngineContext(), dispatcher);
}

}  // namespace

RequestOutcome HandleTimer(const TimerEvent& timer, Dispatcher dispatcher) {
    if (timer.kind == TimerEvent::kAnimationStep) ContinueMovement(dispatcher);
    if (timer.kind != TimerEvent::kTick) return {};

    // Stands before the check for an open document, so tasks get their slice even while none is
    // open.
    if (AreTasksReady()) {
        RunTasks(dispatcher);
        return {};
    }
    // A tick from within the answer that starts the timer: the request itself has not begun yet.
    if (EngineMessagePeekLast()) return {.posted = true};
    if (!HasOpenDocument()) return StopTimer(dispatcher);
    DocumentWork work;
    try {
        return ContinueView(dispatcher);
    } catch (const std::exception&) {
        NoteCaughtError("timer tick");
        // Otherwise it would fail again at every tick.
        Globals().gesture.clear();
        return StopTimer(dispatcher);
    }
}

}  // namespace kx
