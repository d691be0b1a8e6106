// Numbers as the phone computes them: conversions saturate and a division by zero gives zero, where C++
// leaves both undefined. Use these wherever a value comes from a file, a rectangle or a setting.
//
// Pixel positions depend on the order of rounding, so the precision of each scaling function is specified.
// For sines and logarithms see maths.h, for the screen's resolution screen.h.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

namespace kx {

// Truncates toward zero; too large becomes the nearest int32_t, NaN becomes 0.
constexpr int32_t ToInt(double value) {
    if (value != value) return 0;
    if (value >= 2147483647.0) return std::numeric_limits<int32_t>::max();
    if (value <= -2147483648.0) return std::numeric_limits<int32_t>::min();
    return static_cast<int32_t>(value);
}

// a / b, and 0 for b = 0. The one quotient that does not fit (lowest / -1) stays the lowest.
template <typename T>
constexpr T DivOrZero(T a, T b) {
    if (b == 0) return 0;
    if constexpr (std::numeric_limits<T>::is_signed) {
        if (b == -1) return a == std::numeric_limits<T>::min() ? a : static_cast<T>(-a);
    }
    return static_cast<T>(a / b);
}

// Sums that start again from the other end when they do not fit.
constexpr int32_t WrapAdd(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}
constexpr int32_t WrapSub(int32_t a, int32_t b) {
    return static_cast<int32_t>(static_cast<uint32_t>(a) - static_cast<uint32_t>(b));
}

// ---- Rounding. Halves go away from zero, except in DivRound, where they go up.

constexpr double RoundHalfAwayD(double value) { return value > 0 ? value + 0.5 : value - 0.5; }
constexpr int32_t RoundFloatToInt(float value) {
    return value > 0 ? ToInt(value + 0.5f) : -ToInt(-value + 0.5f);
}
constexpr int32_t DivRoundF(float value, int32_t divisor) {
    return divisor == 0 ? 0 : ToInt((value * 10 / static_cast<float>(divisor) + 5) / 10);
}
constexpr int32_t DivRoundD(double value, int32_t divisor) {
    return divisor == 0 ? 0 : ToInt((value * 10 / divisor + 5) / 10);
}

// a * b / divisor: computed in double, then narrowed to float before it is rounded.
constexpr int32_t MulDivRound(int32_t a, int64_t b, int64_t divisor) {
    return divisor == 0 ? 0
                        : RoundFloatToInt(static_cast<float>(static_cast<double>(a) * static_cast<double>(b) /
                                                             static_cast<double>(divisor)));
}
// The same with the division in float.
constexpr int32_t MulDivRoundF(int32_t a, int32_t b, int32_t divisor) {
    if (divisor == 0) return 0;
    return RoundFloatToInt(static_cast<float>(static_cast<double>(a) * b) / static_cast<float>(divisor));
}
// The same in double, not yet truncated.
constexpr double MulDivRoundD(double a, double b, double divisor) {
    return divisor == 0 ? 0 : RoundHalfAwayD(a * b / divisor);
}

// 1440 twips to the inch; the zoom is in percent.
constexpr int32_t TwipsToPixels(int32_t twips, int32_t dpi, int32_t zoom) {
    return MulDivRound(twips, int64_t{dpi} * zoom, 144000);
}
constexpr int32_t PixelsToTwips(int32_t pixels, int32_t dpi, int32_t zoom) {
    return MulDivRound(pixels, 144000, int64_t{dpi} * zoom);
}
// `precise` computes in float and truncates.
constexpr int32_t TwipsToPixelsEx(int32_t twips, int32_t dpi, bool precise, int32_t zoom) {
    if (!precise) return TwipsToPixels(twips, dpi, zoom);
    return ToInt(static_cast<float>(twips) * static_cast<float>(zoom) * static_cast<float>(dpi) / 144000.0f);
}

// 16.16 fixed point.
constexpr double FixedToDouble(int32_t value) { return value / 65536.0; }
// Sixteenths of a degree, less whole turns; -5760..5760 stay.
constexpr int32_t WrapAngle16ths(int32_t angle) {
    return -5760 <= angle && angle <= 5760 ? angle : angle % 5760;
}

// ---- Numbers in text, independent of the locale

// The first run of digits, negative when a "-" is anywhere before it; 0 without digits.
int32_t ParseDecimal(std::string_view text);
int32_t ParseDecimalW(std::u16string_view text);
int32_t ParseHex(std::string_view text);
int32_t ParseHexW(std::u16string_view text);

// Small letters for the digits above 9. Only radix 10 has a minus sign; elsewhere the value counts as
// unsigned.
std::string IntToString(int32_t value, int radix = 10);

// Parses white space, a sign, digits with a point, and an exponent. Returns 0 if there is no number, or if it
// is out of range; then `end` is set to 0, otherwise to the index after the number.
double StrToDouble(std::string_view text, size_t* end = nullptr);
inline double AtoF(std::string_view text) { return StrToDouble(text); }

}  // namespace kx
