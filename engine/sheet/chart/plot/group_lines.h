// What line and stock charts draw between their series: drop lines, high-low lines, and up and down bars.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"

namespace kx::chart {

void DrawGroupLines(const ViewContext& context, const xlsChartAxisGroupView& axes);

}  // namespace kx::chart
