// Reads the axes of a chart part, and determines which groups of series use the secondary ones.
#pragma once

#include "engine/ooxml/chart_reader/chart_looks.h"

namespace kx::chart {

class ChartAxes {
public:
    // `groups` are the barChart, lineChart and so on of the plot area, of which there is at least one.
    ChartAxes(const ChartNode& plotArea, std::span<const ChartNode* const> groups);

    const ChartNode& primaryGroup() const { return *m_primary; }
    bool isSecondary(const ChartNode& group) const {
        return m_secondary && &axisOf(group, kValue) != &axisOf(*m_primary, kValue);
    }
    // To be called after the chart has its type and its series.
    void convertAxes(const ChartLooks& looks, xlsChart& chart) const;

private:
    // The order of the axis ids in a group.
    enum Place : int32_t { kCategory, kValue, kSeries };

    // An empty node for one that the group lacks.
    const ChartNode& axisOf(const ChartNode& group, Place place) const;

    const ChartNode& m_plotArea;
    const ChartNode* m_primary;
    const ChartNode* m_secondary = nullptr;
};

}  // namespace kx::chart
