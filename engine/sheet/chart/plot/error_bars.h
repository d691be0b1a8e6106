// The error bars of a series in a flat chart.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"

namespace kx::chart {

// `category` is the position of the point, or of its column, along the category axis. Nothing is drawn for a
// point without any.
void DrawErrorBars(const ViewContext& context, const xlsChartAxisGroupView& axes, const SeriesValues& series,
                   int32_t point, double category);

}  // namespace kx::chart
