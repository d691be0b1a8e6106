// The progress of the running job: loading, saving, searching and printing count their steps here, and the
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

// Adds one step that the total did not include, and increases the total.
void ProgressTick();
// Advances by steps that the total includes. `done` never exceeds the total.
void AdvanceProgress(int32_t steps);

}  // namespace kx
