/*
 * Counts steps on the Progress that Status() holds.
 */
#include "engine/viewer/progress.h"

#include <algorithm>

#include "engine/api/status.h"

namespace kx {

Progress& CurrentProgress() { return Status().progress; }

void ProgressTick() {
    // The total grows first, or the limit in AdvanceProgress could swallow the step.
    ++CurrentProgress().total;
    AdvanceProgress(1);
}

void AdvanceProgress(int32_t steps) {
    Progress& progress = CurrentProgress();
    progress.done = std::min(progress.done + steps, progress.total);
}

}  // namespace kx
