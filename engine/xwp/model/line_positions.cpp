/*
 * Packs positions into 16-bit halves: one for each if all of them fit, else two for each, the low
 * one first. A single 40000 makes the whole line wide, since it is above 32767.
 */
#include "engine/xwp/model/line_positions.h"

#include <algorithm>

namespace kx {

LinePositions::LinePositions(const std::vector<int32_t>& positions)
    : m_count(static_cast<uint32_t>(positions.size())),
      m_isWide(!std::ranges::all_of(positions, [](int32_t x) { return x == static_cast<int16_t>(x); })) {
    if (positions.empty()) return;
    m_halves = std::make_unique_for_overwrite<int16_t[]>(halves());
    int16_t* out = m_halves.get();
    for (const int32_t x : positions) {
        *out++ = static_cast<int16_t>(x);
        if (m_isWide) *out++ = static_cast<int16_t>(x >> 16);
    }
}

LinePositions& LinePositions::operator=(const LinePositions& other) {
    if (this == &other) return *this;
    m_count = other.m_count;
    m_isWide = other.m_isWide;
    // Count and width must be taken over first, because halves() computes the length from them.
    m_halves = empty() ? nullptr : std::make_unique_for_overwrite<int16_t[]>(halves());
    std::copy_n(other.m_halves.get(), halves(), m_halves.get());
    return *this;
}

}  // namespace kx
