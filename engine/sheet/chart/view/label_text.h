// The text of a data label.
#pragma once

#include "engine/sheet/chart/model/chart_values.h"

namespace kx::chart {

// The data of a point that its label can show.
struct LabelFacts {
    double value = 0;  // in the display unit of its axis
    std::u16string category;
    std::optional<double> share;  // of its pie, 0 to 1
    int32_t percent = 0;          // the same, rounded so that the sum is 100
    std::optional<double> size;   // of a bubble
    std::u16string cell;          // of those for labels
};

// The data of a point that has a value, without its share of a pie.
LabelFacts FactsOf(const ChartValues& values, const SeriesValues& series, int32_t point);

// Empty for a label that shows nothing.
FormattedValue buildLabelText(const ChartValues& values, const SeriesValues& series,
                              const xlsChartDataLabel& label, const LabelFacts& facts);

// The points' shares of the total. Each is rounded by itself, so that equal points have equal percentages;
// only if they fall short of 100, those that have lost most get one more.
std::vector<int32_t> WholePercentages(const SeriesValues& series);

}  // namespace kx::chart
