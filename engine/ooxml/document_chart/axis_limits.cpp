/*
 * Frees fixed axis limits that the chart's new numbers have outgrown. reachesOf() measures how far
 * the plotted numbers reach on each axis; it runs once when the object is built and again in
 * follow(), which compares the two results. So the object must be built before the numbers of the
 * chart change, and follow() called afterwards.
 */
#include "engine/ooxml/document_chart/axis_limits.h"

namespace kx {

using namespace chart;

AxisLimits::Reaches AxisLimits::reachesOf(const xlsChart& chart) {
    const ChartValues values(chart);
    Reaches reaches;
    for (const SeriesValues* series : values.plotted()) {
        DataRange& upright = reaches[series->axisGroup ? AxisId::secondaryValue : AxisId::value];
        for (int32_t point = 0; point < series->count(); ++point)
            if (series->has(point)) upright.add(series->plotted(point));
        DataRange& level = reaches[series->categoryGroup ? AxisId::secondaryCategory : AxisId::category];
        for (const double x : series->x) level.add(x);
    }
    return reaches;
}

void AxisLimits::follow(xlsChart& chart) const {
    for (const auto& [id, now] : reachesOf(chart)) {
        xlsChartAxis* axis = chart.data.getAxis(id);
        if (!axis || now.isEmpty()) continue;
        const auto found = m_before.find(id);
        const DataRange before = found == m_before.end() ? DataRange() : found->second;
        xlsChartValueScale& scale = axis->valueScale;
        // With a maximum of 100, going from 80 to 120 frees it, while going from 110 to 120 leaves
        // it.
        const bool isTooLow = scale.max && now.max > *scale.max && !(before.max > *scale.max);
        const bool isTooHigh = scale.min && now.min < *scale.min && !(before.min < *scale.min);
        if (isTooLow) scale.max.reset();
        if (isTooHigh) scale.min.reset();
        // Over a longer axis they may be far too many.
        if (isTooLow || isTooHigh) scale.majorUnit.reset(), scale.minorUnit.reset();
    }
}

}  // namespace kx
