// Spreadsheet arithmetic: comparing and rounding ignore errors in the last bit of a double. 0.1 + 0.2 equals
// 0.3 here, and the floor of 2.9999999999999996 is 3.
#pragma once

#include <cstdint>

namespace kx::sheet {

// -1, 0 or 1; equal within 2.5e-16 of `a`.
int xlsCompareDoubles(double a, double b);
bool xlsIsFiniteDouble(double x);
constexpr int32_t xlsClamp(int32_t low, int32_t value, int32_t high) {
    return value < low ? low : value < high ? value : high;
}

// 10 to the n, n >= 0.
double xlsPow10(int32_t n);
// x times 10 to the `digits`, which may be negative.
double xlsScalePow10(double x, int32_t digits);
// How many digits a positive number has before the point; for one below 1, minus the zeros behind the point.
int32_t xlsDecimalDigits(double x);

// x moved half a unit of that decimal place away from zero, for a caller that then cuts the digits.
double xlsHalfUnitShift(double x, int32_t digits);
// Halves go away from zero. Negative digits round to tens, hundreds and so on.
double roundToDecimals(double x, int32_t digits);
double xlsFloorTolerant(double x);
double xlsCeilTolerant(double x);
double xlsRoundAwayFromZero(double x);
double xlsRoundTowardZero(double x);
enum class RoundTo : uint8_t { zero, awayFromZero };
double xlsRoundUpDown(double x, int32_t digits, RoundTo direction);

// Whether (x, y) lies within `tolerance` of the segment, measured along either axis.
bool xlsPointNearSegment(int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x, int32_t y,
                         int32_t tolerance = 3);

}  // namespace kx::sheet
