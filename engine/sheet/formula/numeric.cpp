/*
 * Compares and rounds doubles with an allowance for the error that binary arithmetic leaves in the
 * last bits. toleranceOf() gives its size, relative up to about 4e14 and fixed at about a tenth
 * beyond, and both the comparison and the roundings draw on it. Rounding at a decimal place goes
 * through atDecimals(), which scales the number, applies a step to it and scales it back. The hit
 * test for segments has a tolerance of its own.
 */
#include "engine/sheet/formula/numeric.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/common/numbers.h"

namespace kx::sheet {
namespace {

constexpr double kRelativeTolerance = 2.5e-16;
// From here on the relative tolerance would exceed a tenth and affect visible digits.
constexpr double kLargestRelative = 399999999999999.56;
constexpr double kFixedTolerance = 0.0999999999999999;
constexpr double kTooLargeToRound = 1e17;
constexpr double kFirstWithoutFraction = 4503599627370496.0;

double toleranceOf(double x) {
    return std::fabs(x) <= kLargestRelative ? std::fabs(x) * kRelativeTolerance : kFixedTolerance;
}

// From 2 to the 52nd on a double has no fraction, and adding a half could turn it into the next
// whole number, so it stays as it is.
double halfUnitFurther(double x) {
    return std::fabs(x) >= kFirstWithoutFraction ? x : x + std::copysign(0.5 + toleranceOf(x), x);
}

// Applies `toWhole` at a decimal place.
template <typename ToWhole>
double atDecimals(double x, int32_t digits, ToWhole toWhole) {
    // Keeps the power of ten finite, as 1e309 is beyond a double.
    digits = std::clamp(digits, -308, 308);
    const double scaled = xlsScalePow10(x, digits);
    // Negated so that NaN and infinity also return unchanged, like numbers too large to have
    // digits at this place.
    if (!(std::fabs(scaled) < kTooLargeToRound)) return x;
    return xlsScalePow10(toWhole(scaled), -digits);
}

}  // namespace

int xlsCompareDoubles(double a, double b) {
    // The test for equality comes first for the sake of infinities: their difference is NaN, which
    // is within no tolerance.
    if (a == b || std::fabs(a - b) <= toleranceOf(a)) return 0;
    return a < b ? -1 : 1;
}

bool xlsIsFiniteDouble(double x) { return std::fabs(x) < std::numeric_limits<double>::max(); }

double xlsPow10(int32_t n) {
    static constexpr std::array kPowers{1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                        1e8,  1e9,  1e10, 1e11, 1e12, 1e13, 1e14, 1e15,
                                        1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};
    return n >= 0 && n < std::ssize(kPowers) ? kPowers[n] : std::pow(10.0, n);
}

double xlsScalePow10(double x, int32_t digits) {
    // Divides for negative digits because 100 is exact as a double and 0.01 is not.
    return digits >= 0 ? x * xlsPow10(digits) : x / xlsPow10(WrapSub(0, digits));
}

int32_t xlsDecimalDigits(double x) { return ToInt(std::log10(x)) + (x >= 1 && std::isfinite(x)); }

double xlsHalfUnitShift(double x, int32_t digits) { return atDecimals(x, digits, halfUnitFurther); }

double roundToDecimals(double x, int32_t digits) {
    // 1.005 at 2 digits is scaled to 100.49999999999999; the half and the tolerance lift it to
    // 101, which gives 1.01. Adding 0.0 turns the -0 that is left of -0.3 into 0.
    return atDecimals(x, digits, [](double scaled) { return std::trunc(halfUnitFurther(scaled)) + 0.0; });
}

double xlsFloorTolerant(double x) { return std::floor(x + toleranceOf(x)); }
double xlsCeilTolerant(double x) { return std::ceil(x - toleranceOf(x)) + 0.0; }
double xlsRoundAwayFromZero(double x) { return x < 0 ? xlsFloorTolerant(x) : xlsCeilTolerant(x); }
double xlsRoundTowardZero(double x) { return x < 0 ? xlsCeilTolerant(x) : xlsFloorTolerant(x); }

double xlsRoundUpDown(double x, int32_t digits, RoundTo direction) {
    return atDecimals(x, digits, direction == RoundTo::zero ? xlsRoundTowardZero : xlsRoundAwayFromZero);
}

bool xlsPointNearSegment(int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x, int32_t y,
                         int32_t tolerance) {
    const auto isBetween = [tolerance](double value, double a, double b) {
        return value >= std::min(a, b) - tolerance && value <= std::max(a, b) + tolerance;
    };
    // The cross product below measures from the endless line, so this box, widened by the
    // tolerance, cuts it off at the ends.
    if (!isBetween(x, x1, x2) || !isBetween(y, y1, y2)) return false;

    const double width = static_cast<double>(x2) - x1;
    const double height = static_cast<double>(y2) - y1;
    const double cross = (static_cast<double>(x) - x1) * height - (static_cast<double>(y) - y1) * width;
    // Dividing the cross product by the longer side would give the distance along the other axis.
    // For (0, 0) to (10, 5) and the point (4, 4) it is -20, so the distance is 2; the limit for a
    // tolerance of 3 is 30.
    return std::fabs(cross) <= tolerance * std::max(std::fabs(width), std::fabs(height));
}

}  // namespace kx::sheet
