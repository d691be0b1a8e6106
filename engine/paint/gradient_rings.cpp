/*
 * Numbers a grid of 5 by 8 ring centres row by row, and converts between a centre, its variant and
 * its style. Variants 5 to 44 and styles 26 to 65 stand for the same 40 points in the same order,
 * so one converts to the other by a fixed offset.
 */
#include "engine/paint/gradient_rings.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kx {

namespace {

// The positions in both arrays determine the numbers: inserting or reordering values changes what
// existing variants and styles mean.
constexpr double kColumns[] = {0, 0.25, 0.5, 0.75, 1};
constexpr double kRows[] = {-0.8, -0.3, 0, 0.25, 0.5, 0.75, 1, 1.3};
constexpr int kFirstVariant = 5, kPoints = std::size(kColumns) * std::size(kRows);

// CFillAttr::gradientStyle, by where the first colour is.
enum Style : int32_t {
    kLeft,
    kRight,
    kTop,
    kBottom,
    kCorner = 16,  // the top left one; plus 1 on the right, plus 2 at the bottom
    kCentre = 25,
    kFirstStyle,
};

// On a tie the earlier place wins: 0.125 lies between the columns 0 and 0.25, and gives 0.
template <size_t N>
int NearestOf(const double (&places)[N], double place) {
    const auto distance = [place](double other) { return std::abs(other - place); };
    return static_cast<int>(std::ranges::min_element(places, {}, distance) - places);
}

}  // namespace

uint8_t RingVariantOf(RingCentre centre) {
    const int row = NearestOf(kRows, centre.y);
    // The centre 0.5, 0.5 is in row 4 and column 2, so its variant is 5 + 4 * 5 + 2 = 27 and its
    // style 48.
    return static_cast<uint8_t>(kFirstVariant + row * std::ssize(kColumns) + NearestOf(kColumns, centre.x));
}

std::optional<RingCentre> RingCentreOf(uint8_t variant) {
    const int point = variant - kFirstVariant;
    // Must precede the index calculation, where std::size makes the arithmetic unsigned and a
    // negative point would become huge.
    if (point < 0 || point >= kPoints) return std::nullopt;
    return RingCentre{kColumns[point % std::size(kColumns)], kRows[point / std::size(kColumns)]};
}

int32_t RingStyleOf(RingCentre centre) { return kFirstStyle + RingVariantOf(centre) - kFirstVariant; }

std::optional<uint8_t> RingVariantOfStyle(int32_t style) {
    if (style < kFirstStyle || style >= kFirstStyle + kPoints) return std::nullopt;
    return static_cast<uint8_t>(kFirstVariant + style - kFirstStyle);
}

int32_t StyleWithoutRings(int32_t style) {
    constexpr double kMiddle = 0.5, kNearMiddle = 0.25;
    const std::optional<uint8_t> variant = RingVariantOfStyle(style);
    if (!variant) return style;
    const auto [x, y] = *RingCentreOf(*variant);
    // The comparison is strict, so 0.25 and 0.75 still count as the middle. The centre 1, 1 gives
    // 16 + 1 + 2 = 19, while 0.25, 1.3 gives kBottom.
    const bool isAtSide = std::abs(x - kMiddle) > kNearMiddle, isAtEnd = std::abs(y - kMiddle) > kNearMiddle;
    if (isAtSide && isAtEnd) return kCorner + (x > kMiddle) + 2 * (y > kMiddle);
    if (isAtEnd) return y < kMiddle ? kTop : kBottom;
    if (isAtSide) return x < kMiddle ? kLeft : kRight;
    return kCentre;
}

}  // namespace kx
