// A chart as the writers of all formats need it. The chart itself never changes by being saved.
#pragma once

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

// Series of one type on one value axis.
struct xlsChartTypeGroup {
    ChartType type = ChartType::column;
    Grouping grouping = Grouping::standard;
    int32_t axisGroup = 0;
    std::vector<int32_t> series;  // their indexes, as they are plotted
};

struct SavedChart : xlsChartModel {
    // The host has its values. With `fixesColors`, nothing of a series or an axis is left automatic: for a
    // file whose reader would choose other colours.
    SavedChart(const xlsChart& chart, bool fixesColors);

    // At least one. Those of the primary axis come first, and there is one.
    std::vector<xlsChartTypeGroup> groups;
    // Indexes: the series as they are plotted, and then the trendlines. A place in it is the series' number
    // in the file.
    std::vector<int32_t> order;
    int32_t valueSeriesCount = 0;

    const xlsChartSeries& seriesAt(int32_t index) const { return *data.findItem(index); }
    int32_t numberOf(int32_t index) const;
    bool hasSecondaryAxis() const { return groups.back().axisGroup > 0; }
    // Files pair the secondary value axis with one of categories, which is not shown.
    xlsChartAxis secondaryCategoryAxis() const;
    // The reader then takes the name of the only series.
    bool hasAutomaticTitle() const {
        return title.isDefaultText() && valueSeriesCount == 1 && !autoTitleDeleted;
    }

private:
    void collectTypeGroups();
    void fixColors(const xlsChart& chart);
};

}  // namespace kx::chart
