/*
 * Counts the steps of a job in one record for the whole process.
 */
#include "engine/common/task/progress.h"

#include <algorithm>

namespace kx {

Progress& CurrentProgress() {
    static Progress progress;
    return progress;
}

void ProgressTick() {
    // The total grows first because `done` is capped at it: 5 of 5 becomes 6 of 6.
    ++CurrentProgress().total;
    AdvanceProgress(1);
}

void AdvanceProgress(int32_t steps) {
    Progress& progress = CurrentProgress();
    progress.done = std::min(progress.done + steps, progress.total);
}

}  // namespace kx
