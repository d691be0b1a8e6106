// A copy of a chart, prepared for the writers of all formats. The chart itself is not changed by saving.
#pragma once

#include <set>

#include "engine/sheet/chart/model/chart.h"

namespace kx::chart {

class AutoFormat;

// Series of one type on one value axis.
struct xlsChartTypeGroup {
    ChartType type = ChartType::column;
    Grouping grouping = Grouping::standard;
    int32_t axisGroup = 0;
    BarSpaces spaces;
    std::vector<int32_t> series;  // their indexes, as they are plotted
};

struct SavedChart : xlsChartModel {
    // With `fixesColors`, automatic formats of series and axes are replaced by explicit ones: for files whose
    // readers would choose other colours.
    SavedChart(const xlsChart& chart, bool fixesColors);

    // Groups of the primary axis come first, and there is always one.
    std::vector<xlsChartTypeGroup> groups;
    // The indexes of the series in plot order, then those of the trendlines. The position in this list is the
    // number of the series in the file.
    std::vector<int32_t> order;
    int32_t valueSeriesCount = 0;
    // Those with explicit formats in place of automatic ones. Files mark them for releaseAutomaticFormats.
    std::set<int32_t> automaticSeries;

    const xlsChartSeries& seriesAt(int32_t index) const { return *data.findItem(index); }
    int32_t numberOf(int32_t index) const;
    bool hasSecondaryAxis() const { return groups.back().axisGroup > 0; }
    // The first series on this pair of axes, for what depends on its cells; 0 if there is none.
    int32_t firstSeriesOn(int32_t axisGroup) const;
    // Whether the first axis of this pair has X values instead of categories.
    bool hasXValues(int32_t axisGroup) const;
    // Files pair the secondary value axis with one of categories, even if that is not shown.
    xlsChartAxis secondaryCategoryAxis() const;
    // The title is left out, and readers show the name of the series.
    bool hasAutomaticTitle() const {
        return title.isDefaultText() && isNamedBySeries(valueSeriesCount) && !autoTitleDeleted;
    }

private:
    void collectTypeGroups();
    void fixColors(const xlsChart& chart);
    void fixColorsOf(int32_t series, const xlsChart& chart, const AutoFormat& automatic);
};

// For readers: what a marked series has of explicit formats is automatic again, unless it has been changed
// since.
void releaseAutomaticFormats(xlsChart& chart, int32_t series, int32_t pointCount);

}  // namespace kx::chart
