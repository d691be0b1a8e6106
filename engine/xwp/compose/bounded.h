// Lengths in files may have any value. The layout limits them so that sums cannot overflow.
#pragma once

#include <algorithm>
#include <cstdint>

namespace kx {

constexpr int32_t kMaxLength = 1 << 24;  // twips; nearly 300 metres
constexpr int32_t kEndless = 1 << 29;    // the depth of a frame that takes any amount of text

constexpr int32_t Bounded(int64_t length) {
    return static_cast<int32_t>(std::clamp<int64_t>(length, -kMaxLength, kMaxLength));
}
// For a place down the page, which in the continuous view is the sum of all lines.
constexpr int32_t BoundedDepth(int64_t y) {
    return static_cast<int32_t>(std::clamp<int64_t>(y, -kEndless, kEndless));
}

}  // namespace kx
