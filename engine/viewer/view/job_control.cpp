/*
 * Answers from the shared engine status whether a job may start, and uses that answer to decide
 * whether the job slot can be aborted.
 */
#include "engine/viewer/view/job_control.h"

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/task/task.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

bool CanStartEngineJob() {
    const EngineContext* context = GetEngineContext();
    if (!context) return true;
    const EngineStatus& status = Status();
    const SearchState search = status.search.state;
    const bool searches = search == SearchState::begun || search == SearchState::searching ||
                          search == SearchState::stopping;
    const bool prints = status.print.state == PrintState::asked || status.print.state == PrintState::printing;
    if (searches || prints || status.save.isRunning()) return false;
    return IsPdfDocument() || context->hasDocument();
}

void AbortRenderJobs() {
    // While a search, a print or a save runs, the job slot is left alone. The page task is not
    // covered by this check: EndPageTask decides by whether a draw is pending.
    if (CanStartEngineJob()) AbortTaskSlot(TaskSlot::job, kJobCancelled);
    EndPageTask();
}

void EndPageTask() {
    if (!IsViewDrawPending()) AbortTaskSlot(TaskSlot::pageTask, kJobCancelled);
}

}  // namespace kx
