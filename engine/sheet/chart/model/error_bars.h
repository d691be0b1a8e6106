// The error bars of a series.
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
    bool hasCaps = true;
    xlsLineAttr line = AutomaticLine();

    friend bool operator==(const xlsChartErrorBars&, const xlsChartErrorBars&) = default;
};

// The ends of one error bar, relative to its value.
struct ErrorReach {
    double below = 0;
    double above = 0;
};
// The amounts of custom error bars, which the host has: one for each point, or one for all.
struct ErrorAmounts {
    std::vector<double> below;
    std::vector<double> above;
};
// One for each value; missing values are NaN. Bars with standard deviations are all around the mean of the
// values.
std::vector<ErrorReach> ReachesOf(const xlsChartErrorBars& bars, const std::vector<double>& values,
                                  const ErrorAmounts& custom);

}  // namespace kx::chart
