/*
 * Saves the document as a single job step whose progress jumps from 1 to 100 around one call, and
 * takes over the new path as the document's own.
 */
#include "engine/api/loop/actions_document.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/task/progress.h"
#include "engine/viewer/edit_xwp/save_as.h"
#include "engine/viewer/open/classify.h"

namespace kx {

int32_t SaveDocumentJobStep(const EngineMessage& request) {
    constexpr int32_t kSteps = 100;
    const auto& save = request.record.as<SaveEvent>();
    CurrentProgress().total = kSteps;
    CurrentProgress().done = 1;
    const int32_t result = XwpSaveAs(*GetEngineContext(), save);
    CurrentProgress().done = CurrentProgress().total;
    // A temporary copy or a PDF leaves the document's path as it was.
    if (result == 1 && !save.isTemporary && GetExtensionLower(save.path) != ".pdf")
        Globals().document.path = save.path;
    return result;
}

}  // namespace kx
