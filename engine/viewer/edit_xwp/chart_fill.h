// A chart hides the fill of its frame, and so takes it over.
#pragma once

namespace kx {

class CFrame;

// Does nothing for a frame without a chart.
void PassFillToChart(CFrame& frame);

}  // namespace kx
