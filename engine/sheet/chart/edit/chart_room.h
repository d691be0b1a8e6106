// What takes room in a chart beside its plot. Files and users fix places for plot, legend and title, which
// suit what was there at that time. When more appears, or something grows, all go where the layout finds room
// for them.
#pragma once

#include <vector>

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

class ChartRoom {
public:
    // To be created before the change.
    explicit ChartRoom(const xlsChart& chart);

    void dropOutgrownPlaces(xlsChart& chart) const;

private:
    bool isSmallerThan(const ChartRoom& other) const;

    ChartType m_type;
    bool m_is3D;
    LegendPosition m_legendSide;
    // The lengths and font sizes of titles, the entries of the legend, and the axes with labels; 0 for what
    // is not there.
    std::vector<int32_t> m_amounts;
};

}  // namespace kx::chart
