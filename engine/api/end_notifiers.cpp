/*
 * Sends the app the closing result of a save or print when the task it is attached to finishes. A
 * request is kept in a notifier, handed to the task through AttachToTask, and answered from
 * finish(); attaching null takes the notifier off again.
 */
#include "engine/api/end_notifiers.h"

#include "engine/api/globals.h"
#include "engine/api/senders.h"
#include "engine/api/status.h"
#include "engine/common/screen.h"
#include "engine/viewer/context.h"

namespace kx {

void SaveProgress::finish() {
    const int32_t reason = Globals().fatalError ? kErrorOutOfMemory : kSaveEnded;
    if (IsSheetCanvas())
        SendEventActionResult(m_request, {.status = reason});
    else
        SendResult(m_request, ResultCode::saved, reason);
}

// The screen is read at construction, so this must be attached before printing changes its size or
// resolution.
PrintProgress::PrintProgress(EngineMessage request)
    : m_request(std::move(request)),
      m_screenWidth(GetScreenWidth()),
      m_screenHeight(GetScreenHeight()),
      m_dpi(GetScreenDpi()) {}

void PrintProgress::finish() {
    SetScreenSize(m_screenWidth, m_screenHeight);
    SetScreenDpi(m_dpi);
    if (EngineContext* context = GetEngineContext()) context->isPrinting = false;
    Status().print.state = PrintState::done;
    SendPrintResult(m_request);
}

void AttachSaveProgress(const EngineMessage& request) {
    AttachToTask(std::make_unique<SaveProgress>(request));
}
void AttachPrintProgress(const EngineMessage& request) {
    AttachToTask(std::make_unique<PrintProgress>(request));
}
void ClearSaveProgress() { AttachToTask(nullptr); }

}  // namespace kx
