/*
 * Manages the axes and the list of series. An index identifies a series, for trendlines and for
 * the plot order, so removal leaves a hole in the list and nothing moves until compactSeries()
 * renumbers everything. The plot order is a second list, of indexes, which may have holes and may
 * lack series; plotOrder() gives the complete one.
 */
#include "engine/sheet/chart/model/chart_data.h"

#include <algorithm>

namespace kx::chart {

namespace {

// The index for a new entry: `wanted` if that is free, otherwise the end of the list, or the first hole when
// it has kMaxSeries entries.
template <typename List, typename Hole>
std::optional<int32_t> MakeRoom(List& list, int32_t wanted, const Hole& hole) {
    const auto size = static_cast<int32_t>(list.size());
    // With 3 entries and 5 wanted, the list grows to 6, with holes at 3 and 4. If 1 is wanted but
    // taken, or the wanted index is negative, the entry goes to 3.
    const bool isFree = wanted >= 0 && wanted < kMaxSeries && (wanted >= size || list[wanted] == hole);
    int32_t place = isFree ? wanted : size;
    if (place == kMaxSeries)
        place = static_cast<int32_t>(std::find(list.begin(), list.end(), hole) - list.begin());
    if (place == kMaxSeries) return {};
    if (place >= size) list.resize(place + 1, hole);
    return place;
}

}  // namespace

int32_t xlsChartOfPie::positionFor(int32_t pointCount) const {
    // A stored position beyond the points is ignored, not clipped. The default is a third of the
    // points, rounded up: 3 of 7, 2 of 6.
    if (splitPosition && *splitPosition >= 0 && *splitPosition <= pointCount) return *splitPosition;
    return (pointCount - 1) / 3 + 1;
}

// ---- Axes

xlsChartAxis* xlsChartData::getAxis(AxisId id) {
    if (id == AxisId::category) return &categoryAxis;
    if (id == AxisId::value) return &valueAxis;
    std::optional<xlsChartAxis>& axis = id == AxisId::series           ? seriesAxis
                                        : id == AxisId::secondaryValue ? secondaryValueAxis
                                                                       : secondaryCategoryAxis;
    return axis ? &*axis : nullptr;
}

void xlsChartData::setAxisCount(int32_t count) {
    if (count >= kMaxValueAxes) {
        if (!secondaryValueAxis) secondaryValueAxis.emplace();
        return;
    }
    secondaryValueAxis.reset();
    secondaryCategoryAxis.reset();
    // Without this, series would still refer to the axes just removed.
    forEachSeries([](xlsChartSeries& series) { series.axisGroup = 0; });
}

void xlsChartData::setAxisGroup(xlsChartSeries& series, int32_t group) {
    // Any positive group becomes 1. Going back to 0 leaves the secondary axes in place, even if no
    // series uses them any more.
    series.axisGroup = group > 0;
    if (group > 0) setAxisCount(kMaxValueAxes);
}

// ---- Series

void xlsChartData::setSeriesCount(int32_t count) {
    count = std::clamp(count, 0, kMaxSeries);
    // Removes them one by one before the list is cut, so that the plot order and trendlines at
    // lower indexes do not keep references to them.
    for (int32_t index = count; index < getSeriesCount(); ++index) removeSeries(index);
    if (count < getSeriesCount()) m_series.resize(count);
    if (count == getSeriesCount()) return;
    // Writes out the full order first. Series not listed in it come last, so appending to an
    // incomplete list would put the new series before existing ones.
    m_plotOrder = plotOrder();
    while (getSeriesCount() < count) {
        m_plotOrder.push_back(getSeriesCount());
        m_series.emplace_back(xlsChartSeries{.formatIndex = getSeriesCount()});
    }
}

xlsChartSeries* xlsChartData::findItem(int32_t index) {
    return index >= 0 && index < getSeriesCount() && m_series[index] ? &*m_series[index] : nullptr;
}

xlsChartSeries* xlsChartData::getItem(int32_t index) {
    // Extends the list up to the index, filling all places before it with new series. A hole
    // inside the list is not filled and still gives null.
    if (index >= getSeriesCount() && index < kMaxSeries) setSeriesCount(index + 1);
    return findItem(index);
}

// The plot order is left alone, so the series comes last until placeSeries() is called. Returns
// nothing, and drops the series, when the list is full.
std::optional<int32_t> xlsChartData::insertSeries(xlsChartSeries series, int32_t wantedIndex) {
    const std::optional<int32_t> index = MakeRoom(m_series, wantedIndex, std::nullopt);
    if (index) m_series[*index] = std::move(series);
    return index;
}

void xlsChartData::placeSeries(int32_t index, int32_t wantedPosition) {
    if (!findItem(index)) return;
    // Freeing the old place first keeps the series from being listed twice. A taken position is
    // not shifted: moving 2 to position 0 in 0, 1, 2 gives 0, 1, hole, 2.
    std::ranges::replace(m_plotOrder, index, kHole);
    if (const auto position = MakeRoom(m_plotOrder, wantedPosition, kHole)) m_plotOrder[*position] = index;
}

void xlsChartData::removeSeries(int32_t index) {
    if (!findItem(index)) return;
    m_series[index].reset();
    std::ranges::replace(m_plotOrder, index, kHole);
    for (int32_t other = 0; other < getSeriesCount(); ++other) {
        const xlsChartSeries* series = findItem(other);
        // The series itself is already gone here, so the recursion ends even if trendlines refer
        // to each other.
        if (series && series->trendline && series->trendline->parent == index) removeSeries(other);
    }
}

void xlsChartData::compactSeries() {
    std::vector<int32_t> newIndexes;
    int32_t next = 0;
    for (const auto& series : m_series) newIndexes.push_back(series ? next++ : kHole);
    // Looks indexes up in the old list, so the holes may be erased only after everything is
    // renumbered. For a series, a hole and a series, the new indexes are 0, kHole and 1.
    const auto renumber = [&](int32_t& index) { index = findItem(index) ? newIndexes[index] : kHole; };

    m_plotOrder = plotOrder();
    std::ranges::for_each(m_plotOrder, renumber);
    forEachSeries([&](xlsChartSeries& series) {
        if (series.trendline) renumber(series.trendline->parent);
    });
    std::erase(m_series, std::nullopt);
}

std::vector<int32_t> xlsChartData::plotOrder() const {
    std::vector<int32_t> order = m_plotOrder;
    std::erase(order, kHole);
    std::vector<bool> isPlaced(m_series.size());
    // Relies on every listed index being within m_series, which is why removal also clears the
    // plot order.
    for (int32_t index : order) isPlaced[index] = true;
    for (int32_t index = 0; index < getSeriesCount(); ++index) {
        if (m_series[index] && !isPlaced[index]) order.push_back(index);
    }
    return order;
}

}  // namespace kx::chart
