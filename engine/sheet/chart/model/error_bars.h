// How far the values of a series may be off, either way.
#pragma once

#include <vector>

#include "engine/sheet/chart/model/frame_format.h"

namespace kx::chart {

// [MS-XLS] 2.4.249 SerAuxErrBar, ebsrc
enum class ErrorAmount : uint8_t { percentage = 1, fixed, standardDeviation, custom, standardError };

struct xlsChartErrorBars {
    bool above = true;
    bool below = true;
    ErrorAmount amount = ErrorAmount::fixed;
    double value = 0;  // percent of each value, or so many standard deviations
    // Of custom ones, for each point.
    std::vector<double> amountsAbove, amountsBelow;
    bool hasCaps = true;
    xlsLineAttr line = AutomaticLine();

    friend bool operator==(const xlsChartErrorBars&, const xlsChartErrorBars&) = default;
};

// Where the bar of one value ends, counted from it.
struct ErrorReach {
    double below = 0;
    double above = 0;
};
// For each value; missing ones are NaN. Standard deviations are those from the mean, for all alike.
std::vector<ErrorReach> ReachesOf(const xlsChartErrorBars& bars, const std::vector<double>& values);

}  // namespace kx::chart
