// The outer levels of the categories along an axis: the name of each group beyond the labels of its members,
// and lines between the groups.
#pragma once

#include "engine/sheet/chart/axis/tick_labels.h"

namespace kx::chart {

struct GroupLabels {
    struct Border {
        Point from, to;
    };
    std::vector<TickLabel> labels;
    std::vector<Border> borders;
};

GroupLabels FitGroupLabels(const ViewContext& context, const xlsChartAxis& axis, const AxisScale& scale,
                           const TickLabelPlace& place);

}  // namespace kx::chart
