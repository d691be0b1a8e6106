// Sends the engine's answers. May be called from any task: the dispatcher runs on the main one, and the app
// can do everything there, close the document included.
//
// While a call on a closed note runs, the app is notified only of the engine's start and end, the timer, a
// load that ended, and of what it edits; the other answers are dropped.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/progress_report.h"

namespace kx {

// ---- The two ways in which all of them go

void SendResult(const EngineMessage& request, ResultCode code, int32_t value = 0, AnyRecord data = {});
void SendUnlessMuted(const EngineMessage& request, ResultCode code, int32_t value = 0, AnyRecord data = {});

// While one of these lives on the main task, an answer during which the app closed the document throws
// TaskEnd::kReset: nothing that the work refers to is there any more. Other tasks are ended with their
// document and need none.
class DocumentWork {
public:
    DocumentWork();
    ~DocumentWork();
    DocumentWork(const DocumentWork&) = delete;
    DocumentWork& operator=(const DocumentWork&) = delete;

    static bool isRunning();
    // After a call that may have let the app in by another way.
    static void check();

private:
    bool m_isOnMain;
    DocumentWork* m_outer;
    uint32_t m_document;
};

// ---- Life and load

void SendInitResult(int32_t status, Dispatcher dispatcher);
void SendFinalizeResult(Dispatcher dispatcher);
void SendCloseResult(EventCode event, Dispatcher dispatcher);
void SendTerminateResult(Dispatcher dispatcher);
void SendCancelResult(Dispatcher dispatcher);
void SendTotalLoadResult(Dispatcher dispatcher);

void SendProgressStart(const EngineMessage& request, ProgressKind kind);
// Only when the share has changed; see ComputeProgressPercent.
void SendProgressResult(const EngineMessage& request, ProgressKind kind, int32_t percent);

// Asks the app to start or stop its timer. A start is sent once, a stop each time.
void NotifyThreadSuspend(bool run, Dispatcher dispatcher);

// ---- Pages and prints. The answers that need the view are in viewer/view/view_senders.h.

void SendPageMoveResult(const EngineMessage& request, int32_t status, int32_t page, int32_t pageCount);
void SendWaitResult(const EngineMessage& request, uint16_t query, int32_t value);
void SendPrintResult(const EngineMessage& request);
// One printed page.
void SendPrintImageResult(PrintResult page, Dispatcher dispatcher);
// How far a PDF has become a note. `kind`: 0 a page, 1 a thumbnail, 2 the end.
void SendPreviewResult(int32_t kind, const PdfImportResult& progress, Dispatcher dispatcher);
// Globals().foundObjects, which are gone then.
void SendObjectSearchResult(const EngineMessage& request, int32_t mode);

}  // namespace kx
