// Sends the engine's results. May be called from any task: the dispatcher runs on the main task, where the
// app can make any call, including closing the document.
//
// While a call on a closed note runs, the app is notified only of the engine's start and end, the timer, the
// end of loading, and edits; other results are dropped.
#pragma once

#include <cstdint>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/progress_report.h"

namespace kx {

// ---- Basic functions

void SendResult(const EngineMessage& request, ResultCode code, int32_t value = 0, AnyRecord data = {});
void SendUnlessMuted(const EngineMessage& request, ResultCode code, int32_t value = 0, AnyRecord data = {});

// While a DocumentWork exists on the main task, sending a result throws TaskEnd::kReset if the app has closed
// the document in the dispatcher: then all references to the document are invalid. Other tasks do not need
// this, because they are ended with their document.
class DocumentWork {
public:
    DocumentWork();
    ~DocumentWork();
    DocumentWork(const DocumentWork&) = delete;
    DocumentWork& operator=(const DocumentWork&) = delete;

    static bool isRunning();
    // Must be called after other calls in which the app may have closed the document.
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
// Sends only changes; see ComputeProgressPercent.
void SendProgressResult(const EngineMessage& request, ProgressKind kind, int32_t percent);

// Asks the app to start or stop its timer. Starting is sent only once, stopping each time.
enum class AppTimer : uint8_t { stopped, running };
void NotifyThreadSuspend(AppTimer timer, Dispatcher dispatcher);

// ---- Pages and prints. The results that need the view are in viewer/view/view_senders.h.

void SendPageMoveResult(const EngineMessage& request, int32_t status, int32_t page, int32_t pageCount);
// What the app knows of the open document.
const PageMoveResult& LastPageMove();
// Must be called when a document is closed.
void ForgetPageMove();
void SendWaitResult(const EngineMessage& request, uint16_t query, int32_t value);
void SendPrintResult(const EngineMessage& request);
// One printed page.
void SendPrintImageResult(PrintResult page, Dispatcher dispatcher);
// The progress of converting a PDF to a note. `kind`: 0 a page, 1 a thumbnail, 2 the end.
void SendPreviewResult(int32_t kind, const PdfImportResult& progress, Dispatcher dispatcher);
// Sends and clears Globals().foundObjects.
void SendObjectSearchResult(const EngineMessage& request, int32_t mode);

}  // namespace kx
