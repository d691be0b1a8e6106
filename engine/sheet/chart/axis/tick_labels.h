// The labels along an axis. So that they do not overlap, they are wrapped, turned, thinned out or shortened,
// in this order, as far as the settings of the axis allow.
#pragma once

#include "engine/sheet/chart/axis/axis_scale.h"
#include "engine/sheet/chart/view/view_context.h"

namespace kx::chart {

// The point of the screen for each position along an axis.
using Track = std::function<Point(double)>;

struct TickLabel {
    TextBlock text;
    SheetRect box;
};

struct TickLabelPlace {
    Track track;
    Side side = Side::bottom;  // of the track
    int32_t distance = 0;      // from it
    int32_t depth = 0;         // the most that they may take beyond that
};

std::vector<TickLabel> fitLabels(const ViewContext& context, const xlsChartAxis& axis, const AxisScale& scale,
                                 const TickLabelPlace& place);

}  // namespace kx::chart
