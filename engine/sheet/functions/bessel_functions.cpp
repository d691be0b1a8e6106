// The Bessel functions of whole order.
#include <math.h>

#include <cmath>

#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

// The recurrences take a step for each order.
constexpr double kHighestOrder = 100'000;
constexpr double kNegligible = 1e-17;

bool isOrder(double order) { return order > -1 && order <= kHighestOrder; }

double BesselJv(double x, double order) {
    return isOrder(order) ? ::jn(static_cast<int>(order), x) : kOutOfDomain;
}
double BesselYn(double x, double order) {
    return isOrder(order) ? ::yn(static_cast<int>(order), x) : kOutOfDomain;
}

// The power series, whose terms all have one sign. It ends at the latest by overflowing.
double BesselIv(double x, double order) {
    if (!isOrder(order)) return kOutOfDomain;
    const double n = std::trunc(order);
    long double term = 1;
    for (double k = 1; k <= n; ++k) term *= x / 2 / k;
    long double sum = term;
    for (double k = 1; std::fabs(term) > kNegligible * std::fabs(sum); ++k) {
        term *= x * x / 4 / (k * (k + n));
        sum += term;
    }
    return static_cast<double>(sum);
}

// The integral of exp(-x cosh t) cosh(n t) over t >= 0, for n of 0 or 1. The integrand falls so fast that the
// trapezoid rule is exact to the last digit.
double lowOrderK(double x, int n) {
    const double step = 0.2 / std::sqrt(std::max(x, 1.0));
    double sum = 0.5;
    for (int k = 1;; ++k) {
        const double t = k * step;
        const double term = std::exp(-2 * x * std::pow(std::sinh(t / 2), 2)) * std::cosh(n * t);
        if (!(term > kNegligible * sum)) return sum * step * std::exp(-x);
        sum += term;
    }
}

double BesselKn(double x, double order) {
    if (!isOrder(order) || x <= 0) return kOutOfDomain;
    double current = lowOrderK(x, 0);
    double next = lowOrderK(x, 1);
    for (double n = 1; n <= order; ++n) current = std::exchange(next, current + 2 * n / x * next);
    return current;
}

constexpr xlsFunctionDef kFunctions[] = {
    {"BESSELI", kUserFunction, 2, 2, "V", OfNumbers<BesselIv>},
    {"BESSELJ", kUserFunction, 2, 2, "V", OfNumbers<BesselJv>},
    {"BESSELK", kUserFunction, 2, 2, "V", OfNumbers<BesselKn>},
    {"BESSELY", kUserFunction, 2, 2, "V", OfNumbers<BesselYn>},
};

}  // namespace

FunctionTable BesselFunctions() { return kFunctions; }

}  // namespace kx::sheet
