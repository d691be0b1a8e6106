/*
 * Runs the engine's longer work as tasks in three slots: the message pump, the job and the page
 * task. A job first settles with the page task, by cancelling it or waiting for it, then does the
 * work of its message and shows the result. Page tasks load more of the document or prepare pages,
 * and have the view reloaded where needed. Two shared events wake waiting code, which then looks
 * at the task slots again.
 */
#include "engine/api/loop/jobs.h"

#include "engine/api/loop/actions_document.h"
#include "engine/api/loop/dispatch.h"
#include "engine/api/loop/end_notifiers.h"
#include "engine/api/loop/job_steps.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/task/task.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

namespace {

// Waiting code must check its condition again, because a signal may be an old one.
TaskEvent pumpEvent;  // for the message pump, or the main task if it executes the queue
TaskEvent jobEvent;

// Must be declared first in a task's run: it is then destroyed last, so waiting code is woken
// after the other clean-up, also when an exception ends the task.
struct SignalAtEnd {
    bool forJob = false;
    ~SignalAtEnd() {
        if (forJob) jobEvent.signal();
        pumpEvent.signal();
    }
};

// On the main task the loop also ends when no task is ready to run, so the slot may still be
// active on return. Other tasks wait until the slot is free.
void WaitWhileActive(TaskSlot slot, TaskEvent& event) {
    while (IsTaskSlotActive(slot) && (!IsOnMainTask() || AreTasksReady())) event.wait();
    DocumentWork::check();
}

// ---- The message pump

class MessagePumpTask : public VxTask {
public:
    MessagePumpTask() : VxTask(TaskSlot::messagePump) {}

private:
    void run() override {
        // The message stays in the queue during the yield and may be purged meanwhile, so the
        // dequeue can come back empty.
        while (EngineMessagePeekLast()) {
            YieldToMainTask();
            if (auto message = EngineMessageDequeue()) DispatchAlone(*message);
        }
    }
};

// ---- Jobs

class EngineTask : public VxTask {
public:
    explicit EngineTask(EngineMessage message) : VxTask(TaskSlot::job), m_message(std::move(message)) {}

    const EngineMessage& message() const { return m_message; }

private:
    void run() override {
        SignalAtEnd signal;
        YieldToMainTask();
        settlePageTask();
        // Created only after the page task is settled, so an exception before that leaves the job
        // state alone. A state other than working is kept.
        struct End {
            ~End() {
                JobState& state = Status().job.state;
                if (state == JobState::working) state = JobState::finished;
            }
        } end;
        if (RunEngineJob(m_message)) ShowJobResult(m_message, [] { pumpEvent.signal(); });
    }

    void settlePageTask();

    EngineMessage m_message;
};

// ---- Page tasks

class PageTask : public VxTask {
public:
    explicit PageTask(const EngineMessage& message)
        : VxTask(TaskSlot::pageTask),
          m_page(message.record.as<PageMessage>().page),
          m_dispatcher(message.dispatcher) {}

    int32_t page() const { return m_page; }

protected:
    EngineMessage answerTo(EventCode event, MessageCode code = MessageCode::timer) const {
        return {code, Number(event), m_dispatcher, {}};
    }

    int32_t m_page;
    Dispatcher m_dispatcher;
};

// Loads more of the document.
class PageLoaderTask : public PageTask {
public:
    using PageTask::PageTask;

private:
    void run() override;
    void readOn();
    bool reportWhenLoaded();
};

// Makes thumbnails, or executes the next background step for the pages near the view.
class PageStepTask : public PageTask {
public:
    using PageTask::PageTask;

private:
    void run() override {
        SignalAtEnd signal{.forJob = true};
        YieldToMainTask();
        const int32_t fitBefore = stripFitZoom();
        SetPageStepDue(false);  // in case it fails: not again at every tick
        SetPageStepDue(PageThumbnailAction(m_page, m_dispatcher) == BackgroundStep::more);
        // A visible slide may have been loaded, or a page larger than all others, which changes the gap
        // between pages.
        if (GetDocumentKind() == DocumentKind::slides || stripFitZoom() != fitBefore)
            GetEngineContext()->view().afterReload(answerTo(EventCode::redraw, MessageCode::afterReload),
                                                   false);
    }

    // Outside the continuous view this is 0 both before and after a step, so the comparison in run
    // finds no change.
    static int32_t stripFitZoom() {
        const EngineContext* context = GetEngineContext();
        return context && context->isContinuous() ? context->layout->fitZoom() : 0;
    }
};

void EngineTask::settlePageTask() {
    // The cast is unchecked, so this slot must hold only tasks derived from PageTask.
    const auto* pageTask = static_cast<const PageTask*>(ActiveTask(TaskSlot::pageTask));
    const EngineContext* context = GetEngineContext();
    if (!pageTask || !context) return;
    // For a PDF the page task is always cancelled. Otherwise the job waits if a draw is pending
    // or, outside the continuous view, if the task is for the current page: with page 7 current, a
    // task for page 7 is awaited, and one for page 8 is cancelled unless a draw is pending.
    const bool isWanted = !context->isContinuous() && pageTask->page() == context->currentPage;
    if (GetFileFormat() == FileFormat::pdf || (!IsViewDrawPending() && !isWanted))
        AbortTaskSlot(TaskSlot::pageTask, kJobCancelled);
    else
        WaitWhileActive(TaskSlot::pageTask, jobEvent);
}

void PageLoaderTask::run() {
    SignalAtEnd signal{.forJob = true};
    YieldToMainTask();
    readOn();
    const bool isIdle = reportWhenLoaded();

    const EngineMessage reload = answerTo(EventCode::redraw, MessageCode::afterReload);
    GetEngineContext()->view().afterReload(reload, isIdle);
}

// If a part cannot be read, the document stays open with the pages loaded so far.
void PageLoaderTask::readOn() {
    ResetLoadError();
    const int32_t before = Globals().document.pageCount;
    EngineContext& context = *GetEngineContext();
    try {
        context.loadingFailed = Driver().loadNextPage(m_page) == 0;
    } catch (const std::exception& error) {
        // A cancellation must end the task, not be recorded as a document that cannot be read.
        if (ErrorCodeOf(error) == kJobCancelled) throw;
        NoteCaughtError("job");
        Status().error = ErrorCodeOf(error);
        context.loadingFailed = true;
    }
    const int32_t pageCount = Globals().document.pageCount;
    const EngineMessage answer = answerTo(EventCode::timer);
    const bool isTold = TellIfReadInPart(answer);
    // With 12 pages before and after, no failure and more left to load, there is nothing to
    // report. With 14 pages after, or when loading is complete, the result is sent unless isTold
    // is set.
    if (pageCount == before && !context.loadingFailed && !Driver().isFullyLoaded()) return;
    const int32_t status = TakeLoadError(LoadPhase::afterwards);
    context.isPartTold |= status == kStatusLoaderShortOfMemory;
    if (!isTold) SendPageMoveResult(answer, status, context.currentPage, pageCount);
}

// Returns true if loading is complete, and the view may be redrawn.
bool PageLoaderTask::reportWhenLoaded() {
    if (!GetEngineContext()->loadingFailed && !Driver().isFullyLoaded()) return false;
    SetDrawPending(false);
    SendTotalLoadResult(m_dispatcher);
    return Status().search.state == SearchState::idle && !GetEngineContext()->isEdited();
}

template <typename Task>
void StartPageTask(const EngineMessage& message) {
    if (!IsTaskSlotActive(TaskSlot::pageTask)) StartTask(std::make_unique<Task>(message));
}

}  // namespace

bool StartEngineTask(const EngineMessage& message) {
    // Checked before the abort, so that a refused message leaves the running job alone.
    if (!CanStartEngineJob()) return false;
    AbortTaskSlot(TaskSlot::job, kJobCancelled);
    StartTask(std::make_unique<EngineTask>(message), EndNotifierOf(message));
    return true;
}

void StartMessagePump() { StartTask(std::make_unique<MessagePumpTask>()); }
void StartPageLoader(const EngineMessage& message) { StartPageTask<PageLoaderTask>(message); }
void StartPageStep(const EngineMessage& message) { StartPageTask<PageStepTask>(message); }

void WaitForJob() { WaitWhileActive(TaskSlot::job, pumpEvent); }
void WaitForPageTask() { WaitWhileActive(TaskSlot::pageTask, pumpEvent); }

bool IsReplacingAll() {
    const auto isFor = [](const EngineMessage* message) {
        return message && message->code == MessageCode::search && ReplacesAll(message->record);
    };
    // A queued request counts before its job exists. An empty queue gives null, which isFor treats
    // as no.
    if (isFor(EngineMessagePeekLast())) return true;
    const auto* job = dynamic_cast<const EngineTask*>(ActiveTask(TaskSlot::job));
    // The job may still be showing its result after the search state is done; it no longer counts
    // then.
    return job && isFor(&job->message()) && Status().search.state != SearchState::done;
}

void FinishWork() {
    // The pump comes first, so that a job started by one of its messages is waited for too.
    WaitWhileActive(TaskSlot::messagePump, pumpEvent);
    WaitForJob();
}

bool IsUnfinishedViewWanted() {
    if (!HasOpenDocument() || !IsTaskSlotActive(TaskSlot::job) || IsProgressShown()) return false;
    if (Globals().drawing.startTick == 0 || !CanStartEngineJob()) return false;
    // With a single bitmap only the drawing state decides. Otherwise everything qualifies except a
    // sheet document on the sheet canvas.
    if (GetEngineContext()->hasFlag(EngineContext::kSingleBitmap)) return !Globals().drawing.done;
    return !IsSheetCanvas() || GetDocumentKind() != DocumentKind::sheet;
}

}  // namespace kx
