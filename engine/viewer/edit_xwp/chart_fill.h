// A chart hides the fill of its frame, and so takes it over. Its line is drawn by either, but in files always
// by the chart.
#pragma once

#include <optional>

#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/stroke.h"

namespace kx {

class CFrame;

// Both do nothing for a frame without a chart.
void PassFillToChart(CFrame& frame);
void PassTransparencyToChart(CFrame& frame);
// To be called before the frame's line is changed: it becomes the one that the chart has drawn.
void TakeLineFromChart(CFrame& frame);
// What the chart draws itself. Nothing for a frame without a chart.
struct ChartLook {
    CFillAttr fill;
    std::optional<CStrokeAttr> line;  // if it has one of its own
};
std::optional<ChartLook> LookOfChart(CFrame& frame);

}  // namespace kx
