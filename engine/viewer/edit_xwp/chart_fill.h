// A chart hides the fill of its frame, and so takes it over.
#pragma once

namespace kx {

class CFrame;

// Both do nothing for a frame without a chart.
void PassFillToChart(CFrame& frame);
void PassTransparencyToChart(CFrame& frame);

}  // namespace kx
