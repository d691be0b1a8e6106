// A radar: a spoke for each category, the first upright and the others clockwise, and rings for the values.
#pragma once

#include "engine/sheet/chart/axis/axis_group.h"
#include "engine/sheet/chart/view/plot.h"

namespace kx::chart {

class xlsChartRadarPlot : public xlsChartPlot {
public:
    using xlsChartPlot::xlsChartPlot;

private:
    SheetRect draw(const PlotPlace& place) override;
    std::vector<std::pair<int32_t, TextBlock>> categoryLabels() const;
    Point directionOf(int32_t category) const;
    Point pointAt(int32_t category, double position) const {
        return m_centre + directionOf(category) * (m_radius * position);
    }
    SheetRect labelBox(int32_t category, const TextBlock& text) const;
    void drawSpokes() const;
    void drawOne(const SeriesValues& series, const ValueScale& scale);

    Point m_centre;
    double m_radius = 0;
};

}  // namespace kx::chart
