// How far the running job has come: what opens, saves, searches or prints counts its work here, and the app
// shows the share that is done.
#pragma once

#include <cstdint>

namespace kx {

struct Progress {
    int32_t done = 0;
    int32_t total = 0;
    int32_t sheetValue = 0;    // a spreadsheet's own word on the save
    int32_t lastPercent = -1;  // as last told to the app
};
Progress& CurrentProgress();

// A step that nobody counted before: the total grows with it.
void ProgressTick();
// Steps of the total, which is never passed.
void AdvanceProgress(int32_t steps);

}  // namespace kx
