// How far the running job has come: what opens, saves, searches or exports counts its work here, and the app
// shows the share that is done.
#pragma once

#include <cstdint>

namespace kx {

struct Progress {
    int32_t done = 0;
    int32_t total = 0;
};
Progress& CurrentProgress();

// A step that nobody counted before: the total grows with it.
void ProgressTick();
// Steps of the total, which is never passed.
void AdvanceProgress(int32_t steps);

}  // namespace kx
