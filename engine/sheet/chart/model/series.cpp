/*
 * Creates and finds the points of a series and resolves their formats. The resolving methods go
 * through findPoint, which adds nothing to the map, and fall back to the series' value; getPoint
 * and getPointLabel add an entry where none exists.
 */
#include "engine/sheet/chart/model/series.h"

#include <algorithm>

namespace kx::chart {

void xlsChartDataPoint::setExplosion(int32_t percent) { explosion = std::clamp(percent, 0, kMaxExplosion); }
void xlsChartSeries::setExplosion(int32_t percent) { explosion = std::clamp(percent, 0, kMaxExplosion); }

// The index after the last value is the "Other" slice of a pie of pie.
xlsChartDataPoint* xlsChartSeries::getPoint(int32_t index) {
    // Hence the inclusive bound: kMaxPoints itself is a valid index.
    return index >= 0 && index <= kMaxPoints ? &points[index] : nullptr;
}

const xlsChartDataPoint* xlsChartSeries::findPoint(int32_t index) const {
    const auto found = points.find(index);
    return found == points.end() ? nullptr : &found->second;
}

xlsChartDataLabel* xlsChartSeries::getPointLabel(int32_t index) {
    xlsChartDataPoint* point = getPoint(index);
    if (!point) return nullptr;
    // A copy, so later changes to the series' label do not reach this point.
    if (!point->label) point->label = label;
    return &*point->label;
}

const xlsChartLegendEntry* xlsChartSeries::findLegendEntry(int32_t index) const {
    const auto found = std::ranges::find(legendEntries, index, &xlsChartLegendEntry::index);
    return found == legendEntries.end() ? nullptr : &*found;
}

const xlsChartDataLabel& xlsChartSeries::labelOf(int32_t index) const {
    const xlsChartDataPoint* point = findPoint(index);
    return point && point->label ? *point->label : label;
}

const xlsChartMarker& xlsChartSeries::markerOf(int32_t index) const {
    const xlsChartDataPoint* point = findPoint(index);
    // An automatic marker on the point counts as none, whatever type and size it stores.
    return point && point->marker && !point->marker->automatic ? *point->marker : marker;
}

int32_t xlsChartSeries::explosionOf(int32_t index) const {
    const xlsChartDataPoint* point = findPoint(index);
    // Clamped here too, as the fields are public and can be set without setExplosion.
    return std::clamp(point ? point->explosion.value_or(explosion) : explosion, 0, kMaxExplosion);
}

bool xlsChartSeries::invertsNegative(int32_t index) const {
    const xlsChartDataPoint* point = findPoint(index);
    return point ? point->invertNegative.value_or(invertNegative) : invertNegative;
}

}  // namespace kx::chart
