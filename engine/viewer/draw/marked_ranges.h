// Which characters of a paragraph are marked, by ranges that include both of their ends.
#pragma once

#include <cstdint>
#include <span>
#include <utility>

namespace kx {

using MarkedRange = std::pair<int32_t, int32_t>;

enum class RangeMark : uint8_t { none = 0, first = 1, second = 2 };

// Which of two lists has the character; the first wins.
RangeMark RangeHit(int32_t index, std::span<const MarkedRange> first, std::span<const MarkedRange> second);

}  // namespace kx
