#include "engine/common/maths.h"

#include <algorithm>
#include <cmath>

namespace kx {

namespace {

constexpr double kLn2 = 0.693147180559945;
// Stands for infinity in powers, so that sums and differences of them stay numbers.
constexpr double kHuge = 0x1.ffffffffffffdp+1023;

}  // namespace

double SinApprox(double x) {
    if (!std::isfinite(x)) return 0;
    x -= 2 * kPi * std::floor((x + kPi / 2) / (2 * kPi));
    bool isMirrored = x > kPi / 2;
    if (isMirrored) x -= kPi;
    double t = x / 1.57079632679, t2 = t * t;
    double sine =
        t * (1.57079631847 +
             t2 * (-0.64596371106 + t2 * (0.07968967928 + t2 * (-0.00467376557 + t2 * 0.00015148419))));
    return isMirrored ? -sine : sine;
}

double CosApprox(double x) { return SinApprox(x + kPi / 2); }

double TanApprox(double x) { return SinApprox(x) / CosApprox(x); }

double ArcTanApprox(double x) {
    if (x == 0 || std::isnan(x)) return 0;
    if (std::isinf(x)) return std::copysign(kPi / 2, x);
    double t = (std::fabs(x) - 1) / (std::fabs(x) + 1), t2 = t * t;
    double angle =
        0.785398163397 +
        t * (0.9999993329 +
             t2 * (-0.3332985605 +
                   t2 * (0.1994653599 +
                         t2 * (-0.1390853351 +
                               t2 * (0.0964200441 +
                                     t2 * (-0.0559098861 + t2 * (0.0218612286 - t2 * 0.004054058)))))));
    return std::copysign(angle, x);
}

double ArcTan2(double y, double x) {
    if (x == 0 && y == 0) return 0;
    if (std::fabs(y) - std::fabs(x) == std::fabs(y)) return y < 0 ? -kPi / 2 : kPi / 2;
    bool isFlat = std::fabs(x) - std::fabs(y) == std::fabs(x);
    double angle = isFlat ? 0 : ArcTanApprox(y / x);
    if (x > 0) return angle;
    return y < 0 ? angle - kPi : angle + kPi;
}

double ArcSin(double x) {
    double size = std::fabs(x);
    if (!(size <= 1)) return 0;
    bool isSteep = size > 0.5;
    double g = isSteep ? (1 - size) / 2 : size * size;
    double r = isSteep ? -2 * std::sqrt(g) : size;
    double p = -27.368494524164255 +
               g * (57.20822787789173 +
                    g * (-39.68886299754088 + g * (10.152522233806463 - g * 0.6967457344735065)));
    double q = -164.2109671449856 +
               g * (417.14430248260413 +
                    g * (-381.8630336175015 + g * (150.95270841030606 + g * (g - 23.823859153670238))));
    r += r * g * p / q;
    return std::copysign(isSteep ? kPi / 2 + r : r, x);
}

double ArcCos(double x) { return std::fabs(x) <= 1 ? kPi / 2 - ArcSin(x) : 0; }

double LogNatural(double x) {
    if (!(x > 0)) return 0;
    if (std::isinf(x)) return x;
    int exponent;
    double mantissa = std::frexp(x, &exponent);
    if (mantissa == 0.5) return (exponent - 1) * kLn2;
    double s = mantissa * 1.4142135623730951;
    double t = (s - 1) / (s + 1), t2 = t * t;
    return (exponent - 0.5) * kLn2 +
           t * (2.000000000046727 +
                t2 * (0.666666635059382 + t2 * (0.4000059794795 + t2 * (0.28525381498 + t2 * 0.2376245609))));
}

double Log10Approx(double x) {
    if (!(x > 0)) return 0;
    if (std::isinf(x)) return x;
    int exponent = 0;
    for (; x > 10; x /= 10) ++exponent;
    for (; x < 1; x *= 10) --exponent;
    double t = (x - 3.16227766) / (x + 3.16227766), t2 = t * t;
    return exponent + 0.5 +
           t * (0.868591718 +
                t2 * (0.289335524 + t2 * (0.177522071 + t2 * (0.094376476 + t2 * 0.191337714))));
}

double ExpSeries(double x) { return std::exp(x); }

double SqrtNewton(double x) { return x > 0 ? std::sqrt(x) : 0; }

double PowInt(double x, int n) { return n > 0 ? std::pow(x, n) : 1; }

double PowD(double x, double y) {
    if (std::fabs(x) >= kHuge) x = std::copysign(HUGE_VAL, x);
    if (x == 0) x = 0;  // minus zero has no sign here
    double power = std::pow(x, y);
    return std::isnan(power) ? 0 : std::clamp(power, -kHuge, kHuge);
}

double FloorD(double x) { return std::floor(x); }
double CeilD(double x) { return std::ceil(x); }

}  // namespace kx
