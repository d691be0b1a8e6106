#include "engine/api/state/status.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"

namespace kx {

EngineStatus& Status() {
    static auto& status = *new EngineStatus;
    return status;
}

void BeginSearchStatus(int32_t page) {
    Status().search = {.result = SearchOutcome::asked, .state = SearchState::begun, .page = page};
}

void BeginSaveStatus() {
    Status().save = {.result = kStatusPending, .state = SaveState::begun, .path = Globals().document.path};
}

void BeginPrintStatus(const PrintEvent& request) {
    const int32_t page = std::max(request.firstPage, 1);
    // The error holds until everything is written, because the job may be cancelled.
    Status().print = {.result = kStatusPending,
                      .state = PrintState::asked,
                      .error = kErrorCannotCreateFile,
                      .firstPage = page,
                      .lastPage = request.lastPage == 0 ? 0 : std::max(request.lastPage, page),
                      .currentPage = page,
                      .mode = request.mode,
                      .options = request.options,
                      .path = Globals().document.path};
}

bool ResetStatusBlock() {
    if (Status().suspended) return false;
    static_cast<DocumentStatus&>(Status()) = {};
    CurrentProgress() = {};
    return true;
}

}  // namespace kx
