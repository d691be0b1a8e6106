/*
 * Finds which list holds an index by testing the ranges one after another, so that they may
 * overlap and need no order.
 */
#include "engine/viewer/draw/marked_ranges.h"

#include <algorithm>

namespace kx {

RangeMark RangeHit(int32_t index, std::span<const MarkedRange> first, std::span<const MarkedRange> second) {
    const auto holds = [&](const MarkedRange& range) {
        return range.first <= index && index <= range.second;
    };
    if (std::ranges::any_of(first, holds)) return RangeMark::first;
    if (std::ranges::any_of(second, holds)) return RangeMark::second;
    return RangeMark::none;
}

}  // namespace kx
