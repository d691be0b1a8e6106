// Ranges of marked characters in a paragraph, including both ends.
#pragma once

#include <cstdint>
#include <span>
#include <utility>

namespace kx {

using MarkedRange = std::pair<int32_t, int32_t>;

enum class RangeMark : uint8_t { none = 0, first = 1, second = 2 };

// Returns which of the two lists contains the character; the first takes precedence.
RangeMark RangeHit(int32_t index, std::span<const MarkedRange> first, std::span<const MarkedRange> second);

}  // namespace kx
