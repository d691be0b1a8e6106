// The progress of the running job, for the app.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/task/progress.h"

namespace kx {

// The operation that the progress belongs to.
enum class ProgressKind : uint16_t { load = 0, save = 1, print = 2, search = 3 };

// While `shown` is set, the progress is reported at each tick.
void SetProgressState(bool shown, ProgressKind kind);
bool IsProgressShown();
ProgressKind GetProgressKind();

struct ProgressReport {
    int32_t percent = 0;
    int32_t value = 0;
};
// The progress of the running operation, or `percent` if that is greater. No value if it was reported
// already.
std::optional<ProgressReport> ComputeProgressPercent(int32_t percent);

}  // namespace kx
