// Numbers as the phone computes them: conversions saturate and a division by zero gives zero, where C++
// leaves both undefined. Use these wherever a value comes from a file, a rectangle or a setting.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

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

}  // namespace kx
