#include "engine/sheet/functions/finance/find_rate.h"

#include <cmath>
#include <limits>

namespace kx::sheet {
namespace {

constexpr double kResolution = 1e-17;

double bisect(const std::function<double(double)>& balanceAt, double from, double to) {
    const bool startsNegative = balanceAt(from) < 0;
    for (;;) {
        const double middle = (from + to) / 2;
        const double balance = balanceAt(middle);
        if (balance == 0 || middle == from || middle == to || std::fabs(to - from) < kResolution)
            return std::fabs(middle) < 100 * kResolution ? 0 : middle;
        ((balance < 0) == startsNegative ? from : to) = middle;
    }
}

}  // namespace

// Searches in both directions with growing steps until the sign changes, and then by bisection. Unlike the
// secant method this cannot diverge, and it has full precision. The steps are in ln(1 + rate), which has no
// lower limit.
double FindRate(const std::function<double(double)>& balanceAt, double guess) {
    constexpr double kFirstStep = 0.002;
    constexpr double kGrowth = 1.3;
    constexpr double kFurthest = 25;

    const double atGuess = guess > -1 ? balanceAt(guess) : std::numeric_limits<double>::quiet_NaN();
    if (atGuess == 0) return guess;
    double inner = 0;
    for (double outer = kFirstStep; outer < kFurthest && !std::isnan(atGuess);
         inner = outer, outer *= kGrowth) {
        for (double side : {1, -1}) {
            const auto rateAt = [&](double distance) {
                return std::expm1(std::log1p(guess) + side * distance);
            };
            const double balance = balanceAt(rateAt(outer));
            if (atGuess < 0 ? balance > 0 : balance < 0)
                return bisect(balanceAt, inner == 0 ? guess : rateAt(inner), rateAt(outer));
        }
    }
    return std::numeric_limits<double>::quiet_NaN();
}

}  // namespace kx::sheet
