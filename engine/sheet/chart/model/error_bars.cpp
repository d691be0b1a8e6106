/*
 * Turns the error bar settings of a series into two distances for each value, below and above it:
 * one pass gathers the mean and sample deviation, and a second computes the distances in the order
 * of the values.
 */
#include "engine/sheet/chart/model/error_bars.h"

#include <cmath>

namespace kx::chart {

namespace {

struct Spread {
    double mean = 0;
    double deviation = 0;  // of a sample
    double count = 0;
};

Spread SpreadOf(const std::vector<double>& values) {
    Spread spread;
    double squares = 0;
    for (const double value : values) {
        if (std::isnan(value)) continue;
        const double offset = value - spread.mean;
        // Welford's method: the offset from the old mean times that from the new one sums the
        // squares in one pass. For 2, 4 and 6 the mean ends as 4, `squares` as 8 and the deviation
        // as sqrt(8 / 2) = 2.
        spread.mean += offset / ++spread.count;
        squares += offset * (value - spread.mean);
    }
    if (spread.count > 1) spread.deviation = std::sqrt(squares / (spread.count - 1));
    return spread;
}

// A single amount is that of all points.
double AmountAt(const std::vector<double>& amounts, size_t point) {
    return amounts.size() == 1 ? amounts.front() : point < amounts.size() ? amounts[point] : 0;
}

}  // namespace

std::vector<ErrorReach> ReachesOf(const xlsChartErrorBars& bars, const std::vector<double>& values,
                                  const ErrorAmounts& custom) {
    const Spread spread = SpreadOf(values);
    std::vector<ErrorReach> reaches;
    for (size_t point = 0; point < values.size(); ++point) {
        ErrorReach reach{bars.value, bars.value};
        switch (bars.amount) {
            case ErrorAmount::percentage:
                reach.below = reach.above = std::abs(values[point]) * bars.value / 100;
                break;
            case ErrorAmount::standardDeviation:
                // The bar is centred on the mean, not the point. With mean 4, deviation 2 and
                // `bars.value` 1, the point 6 reaches 4 below and 0 above, from 2 to 6.
                reach = {values[point] - spread.mean + bars.value * spread.deviation,
                         spread.mean - values[point] + bars.value * spread.deviation};
                break;
            case ErrorAmount::standardError:
                // Without any number the count is 0, and the maximum avoids 0 / 0.
                reach.below = reach.above = spread.deviation / std::sqrt(std::max(spread.count, 1.0));
                break;
            case ErrorAmount::custom:
                reach = {AmountAt(custom.below, point), AmountAt(custom.above, point)};
                break;
            default:
                break;
        }
        reaches.push_back({bars.below ? reach.below : 0, bars.above ? reach.above : 0});
    }
    return reaches;
}

}  // namespace kx::chart
