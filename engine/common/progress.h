// How far the running job has come: what opens, saves, searches or prints counts its work here, and the app
// shows the share that is done.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

// What the progress is of; the app tells them apart.
enum class ProgressKind : uint16_t { load = 0, save = 1, print = 2, search = 3 };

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

// While this is on the app hears of the progress at each tick.
void SetProgressState(bool shown, ProgressKind kind);
bool IsProgressShown();
ProgressKind GetProgressKind();

struct ProgressReport {
    int32_t percent = 0;
    int32_t value = 0;
};
// The share that is done of what runs, or `percent` where that tells more. Nothing when the app knows it
// already.
std::optional<ProgressReport> ComputeProgressPercent(int32_t percent);

}  // namespace kx
