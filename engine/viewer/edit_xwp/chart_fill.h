// A chart hides the fill of its frame, and so takes it over. Its line is drawn by either, but in files always
// by the chart.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/drawing/stroke.h"

namespace kx {

class CFrame;

// Both do nothing for a frame without a chart.
void PassFillToChart(CFrame& frame);
void PassTransparencyToChart(CFrame& frame);
// To be called before the frame's line is changed: it becomes the one that the chart has drawn.
void TakeLineFromChart(CFrame& frame);
// Nothing for a frame without a chart, and for a chart without a line of its own.
std::optional<CStrokeAttr> LineOfChart(CFrame& frame);
// In percent; nothing for a frame without a chart.
std::optional<int32_t> TransparencyOfChart(CFrame& frame);

}  // namespace kx
