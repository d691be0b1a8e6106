// The parameters of a reflow layout: one column as wide as the screen, at the current zoom.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/common/numbers.h"
#include "engine/viewer/memo/justify_line.h"
#include "engine/viewer/memo/memo_element.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

// Lengths are twips.
struct ReflowView {
    explicit ReflowView(const PageView& view);

    const MemoObject& document;
    ViewScale scale;
    int32_t screenWidth;
    int32_t screenHeight;
    int32_t margin;  // on each side
    int32_t width;   // between the margins
    int32_t height;

    // Converts a length so that it has as many pixels as at 100 percent.
    int32_t fromFullSize(int32_t length) const;
};

// Positions and lengths come from files. They are limited to this value, which is larger than any page, so
// that sums cannot overflow.
constexpr int32_t kLargestLength = 1 << 20;
constexpr int32_t LimitLength(int32_t length) { return std::clamp(length, -kLargestLength, kLargestLength); }
MemoRect LimitedRect(const MemoElement& item);
inline void MoveDown(int32_t& y, int32_t height) {
    y = std::min(y + LimitLength(height), 256 * kLargestLength);
}

// The size of a picture that is reduced to fit its space, keeping the aspect ratio.
struct FittedSize {
    int32_t width;
    int32_t height;

    void limitWidth(int32_t limit) {
        if (width > limit) {
            height = MulDivRound(height, limit, width);
            width = limit;
        }
    }
    void limitHeight(int32_t limit) {
        if (height > limit) {
            width = MulDivRound(width, limit, height);
            height = limit;
        }
    }
};

}  // namespace kx
