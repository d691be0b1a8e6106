/*
 * Builds the attachments that answer for a save, print or search which ends too early. Their
 * finish() first sets the state in Status() to ended or done, so that a new job can start, and
 * then answers the stored request. A search is not answered here, so its attachment keeps no
 * request.
 */
#include "engine/api/loop/end_notifiers.h"

#include "engine/api/loop/edit_dispatch.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"

namespace kx {

namespace {

class SearchProgress : public TaskAttachment {
public:
    void finish() override { Status().search.state = SearchState::done; }
};

}  // namespace

void SaveProgress::finish() {
    Status().save.state = SaveState::ended;
    // After a fatal error the app hears that memory ran out instead of the general kSaveEnded.
    const int32_t reason = Globals().fatalError ? kErrorOutOfMemory : kSaveEnded;
    if (IsSheetCanvas())
        SendEventActionResult(m_request, {.status = reason});
    else
        SendResult(m_request, ResultCode::saved, reason);
}

void PrintProgress::finish() {
    Status().print.state = PrintState::done;
    SendPrintResult(m_request);
}

std::unique_ptr<TaskAttachment> EndNotifierOf(const EngineMessage& request) {
    switch (request.code) {
        case MessageCode::save:
            return std::make_unique<SaveProgress>(request);
        case MessageCode::print:
            return std::make_unique<PrintProgress>(request);
        case MessageCode::search:
        case MessageCode::searchObjects:
            return std::make_unique<SearchProgress>();
        default:
            return nullptr;
    }
}
void ClearSaveProgress() { AttachToTask(nullptr); }

}  // namespace kx
