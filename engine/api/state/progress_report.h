// What the app is shown of the running job's progress.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/task/progress.h"

namespace kx {

// What the progress is of; the app tells them apart.
enum class ProgressKind : uint16_t { load = 0, save = 1, print = 2, search = 3 };

// While this is on the app hears of the progress at each tick.
void SetProgressState(bool shown, ProgressKind kind);
bool IsProgressShown();
ProgressKind GetProgressKind();

struct ProgressReport {
    int32_t percent = 0;
    int32_t value = 0;
};
// The share that is done of what runs, or `percent` where that says more. Nothing when the app knows it
// already.
std::optional<ProgressReport> ComputeProgressPercent(int32_t percent);

}  // namespace kx
