// How far the running job has come: loading, saving, searching and printing count their steps here, and the
// app shows the percentage.
#pragma once

#include <cstdint>

namespace kx {

struct Progress {
    int32_t done = 0;
    int32_t total = 0;
    int32_t lastPercent = -1;  // as last reported to the app
};
Progress& CurrentProgress();

// One more step, which the total did not include: the total grows with it.
void ProgressTick();
// Steps that the total includes. `done` never exceeds it.
void AdvanceProgress(int32_t steps);

}  // namespace kx
