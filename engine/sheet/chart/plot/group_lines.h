// The lines and bars between the series of line and stock charts: drop lines, high-low lines, and up and down
// bars.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"

namespace kx::chart {

void DrawGroupLines(const ViewContext& context, const xlsChartAxisGroupView& axes);

}  // namespace kx::chart
