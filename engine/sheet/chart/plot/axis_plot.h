// The 2-D plots with axes: columns, bars, lines, areas, scatter and bubbles, each alone or combined.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"
#include "engine/sheet/chart/view/plot.h"

namespace kx::chart {

class xlsChartAxisPlot : public xlsChartPlot {
public:
    using xlsChartPlot::xlsChartPlot;

private:
    SheetRect draw(const PlotPlace& place) override;
    void drawOne(const SeriesValues& series, const xlsChartAxisGroupView& axes, double largestBubble);
};

}  // namespace kx::chart
