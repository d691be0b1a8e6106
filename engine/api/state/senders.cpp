#include "engine/api/state/senders.h"

#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"

namespace kx {

// ---- Delivery

namespace {

// These two are only used on the main task.
DocumentWork* innermostWork = nullptr;
int runningWorks = 0;

// Requests that the app makes in the dispatcher are not part of the work that sends the result.
void Deliver(Dispatcher dispatcher, const ResultRecord& record) {
    struct AppsTurn {
        DocumentWork* outer = std::exchange(innermostWork, nullptr);
        ~AppsTurn() { innermostWork = outer; }
    } turn;
    dispatcher(record);
}

EngineMessage RequestOf(EventCode event, Dispatcher dispatcher) {
    return {MessageCode::timer, Number(event), dispatcher, {}};
}

}  // namespace

DocumentWork::DocumentWork()
    : m_isOnMain(IsOnMainTask()), m_outer(innermostWork), m_document(Globals().documentNumber) {
    if (!m_isOnMain) return;
    innermostWork = this;
    ++runningWorks;
}
DocumentWork::~DocumentWork() {
    if (!m_isOnMain) return;
    innermostWork = m_outer;
    --runningWorks;
}
bool DocumentWork::isRunning() { return runningWorks > 0; }
void DocumentWork::check() {
    if (!IsOnMainTask() || !innermostWork) return;
    if (innermostWork->m_document != Globals().documentNumber) throw TaskEnd(TaskEnd::kReset);
}

void SendResult(const EngineMessage& request, ResultCode code, int32_t value, AnyRecord data) {
    if (!request.dispatcher) return;
    RunOnMainTask([dispatcher = request.dispatcher, record = ResultRecord{request.event, code, value, data}] {
        Deliver(dispatcher, record);
    });
    DocumentWork::check();
}

void SendUnlessMuted(const EngineMessage& request, ResultCode code, int32_t value, AnyRecord data) {
    if (!Globals().containerOperation) SendResult(request, code, value, std::move(data));
}

// ---- Life and load

void SendInitResult(int32_t status, Dispatcher dispatcher) {
    SendResult(RequestOf(EventCode::initialise, dispatcher), ResultCode::initialised, 0, InitResult{status});
}
void SendFinalizeResult(Dispatcher dispatcher) {
    SendResult(RequestOf(EventCode::finalise, dispatcher), ResultCode::finalised);
}
void SendCloseResult(EventCode event, Dispatcher dispatcher) {
    SendUnlessMuted(RequestOf(event, dispatcher), ResultCode::closed);
}
void SendTerminateResult(Dispatcher dispatcher) {
    SendResult(RequestOf(EventCode::timer, dispatcher), ResultCode::terminated);
}
void SendCancelResult(Dispatcher dispatcher) {
    SendUnlessMuted(RequestOf(EventCode::cancel, dispatcher), ResultCode::cancelled, 0, ValueResult{1});
}

void SendTotalLoadResult(Dispatcher dispatcher) {
    SendUnlessMuted(RequestOf(EventCode::loadingEnded, dispatcher), ResultCode::totalLoadComplete);
}

void SendProgressStart(const EngineMessage& request, ProgressKind kind) {
    SendUnlessMuted(request, ResultCode::progressStart, 0, ProgressResult{static_cast<int32_t>(kind)});
}

void SendProgressResult(const EngineMessage& request, ProgressKind kind, int32_t percent) {
    if (Globals().containerOperation) return;
    if (percent != -1) {
        CurrentProgress().done = percent;
        CurrentProgress().total = 100;
    }
    const auto report = ComputeProgressPercent(percent);
    if (!report) return;
    SendResult(request, ResultCode::progress, 0,
               ProgressResult{static_cast<int32_t>(kind), report->value, report->percent});
}

void NotifyThreadSuspend(AppTimer timer, Dispatcher dispatcher) {
    // Each channel has its own timer. Only the timer of the last request runs, because the other channels may
    // be inactive.
    static Dispatcher runningChannel;
    const auto tell = [](Dispatcher channel, ResultCode what) {
        SendResult({MessageCode::timer, 0, channel, {}}, what);
    };
    const bool run = timer == AppTimer::running;
    const bool wasRunning = std::exchange(Globals().timerRunning, run);
    const Dispatcher before = std::exchange(runningChannel, dispatcher);
    if (wasRunning && before != dispatcher) tell(before, ResultCode::stopTimer);
    if (!run || !wasRunning || before != dispatcher)
        tell(dispatcher, run ? ResultCode::startTimer : ResultCode::stopTimer);
}

// ---- Pages and prints

namespace {

// The app expects a document of one page until it hears of others.
constexpr PageMoveResult kFirstPage{.page = 1, .pageCount = 1};

PageMoveResult lastPageMove = kFirstPage;

}  // namespace

void SendPageMoveResult(const EngineMessage& request, int32_t status, int32_t page, int32_t pageCount) {
    lastPageMove = {status, page, pageCount};
    SendUnlessMuted(request, ResultCode::pageMoved, 0, lastPageMove);
}

const PageMoveResult& LastPageMove() { return lastPageMove; }

void ForgetPageMove() { lastPageMove = kFirstPage; }

void SendWaitResult(const EngineMessage& request, uint16_t query, int32_t value) {
    EngineMessage wait = request;
    wait.event = Number(EventCode::waitForPage);
    SendUnlessMuted(wait, ResultCode::waited, query, ValueResult{value});
}

void SendPrintResult(const EngineMessage& request) {
    const PrintStatus& print = Status().print;
    const int32_t kind = print.error != 0 ? PrintResult::kPageCount : 0;
    SendUnlessMuted(request, ResultCode::printed, static_cast<int32_t>(print.state),
                    PrintResult{.kind = kind, .page = print.currentPage});
}

void SendPrintImageResult(PrintResult page, Dispatcher dispatcher) {
    constexpr int32_t kPixels = 1;  // the app takes them under this value only
    const int32_t value = page.pixels ? kPixels : Status().print.mode;
    SendResult(RequestOf(EventCode::print, dispatcher), ResultCode::printed, value, std::move(page));
}

void SendPreviewResult(int32_t kind, const PdfImportResult& progress, Dispatcher dispatcher) {
    SendResult(RequestOf(EventCode::pdfImport, dispatcher), ResultCode::pdfImport, kind, progress);
}

void SendObjectSearchResult(const EngineMessage& request, int32_t mode) {
    ObjectSearchResult found = std::exchange(Globals().foundObjects, {});
    found.mode = mode;
    SendUnlessMuted(request, ResultCode::objectsFound, 0, std::move(found));
}

}  // namespace kx
