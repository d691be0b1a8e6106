// A chart hides the fill of its frame, and so takes it over.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {

class CFrame;

// Both do nothing for a frame without a chart.
void PassFillToChart(CFrame& frame);
void PassTransparencyToChart(CFrame& frame);
// In percent; nothing for a frame without a chart.
std::optional<int32_t> TransparencyOfChart(CFrame& frame);

}  // namespace kx
