// The limits that an author has set for the axes of values, while the numbers of the chart change.
#pragma once

#include <map>

#include "engine/sheet/chart/axis/value_scale.h"

namespace kx {

class AxisLimits {
public:
    // The chart has its former numbers.
    explicit AxisLimits(const chart::xlsChart& chart) : m_before(reachesOf(chart)) {}

    // The chart has its new numbers. A limit that they exceed becomes automatic, unless it has cut off
    // numbers before.
    void follow(chart::xlsChart& chart) const;

private:
    using Reaches = std::map<chart::AxisId, chart::DataRange>;

    // From where to where the values lie on each axis.
    static Reaches reachesOf(const chart::xlsChart& chart);

    Reaches m_before;
};

}  // namespace kx
