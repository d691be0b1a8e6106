#include "engine/image/bitmap/picture_shadow.h"

#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_blend.h"

namespace kx {

namespace {

// How a soft band fades from the edge of the picture to its inside.
struct Fade {
    bool down;         // across rows; else across columns
    bool fromEnd;      // the edge is at the right or bottom
    int32_t lightest;  // the level where it ends
    int32_t dither;    // 1 or -1
};

constexpr Fade kLeft{false, false, 252, 1};
constexpr Fade kTop{true, false, 252, 1};
constexpr Fade kRight{false, true, 255, -1};
constexpr Fade kBottom{true, true, 252, -1};

void FadeBand(PixelBlock& block, const VxRect& band, const Fade& fade, int32_t darkest, uint16_t color) {
    int32_t depth = fade.down ? band.bottom - band.top : band.right - band.left;
    for (int32_t y = band.top; y < band.bottom; ++y) {
        uint16_t* row = block.row16(y);
        for (int32_t x = band.left; x < band.right; ++x) {
            int32_t into = fade.down ? y - band.top : x - band.left;
            int32_t along = fade.down ? x - band.left : y - band.top;
            int32_t level =
                darkest +
                MulDivRound(fade.fromEnd ? depth - 1 - into : into, fade.lightest - darkest, depth) +
                fade.dither * (into % 2 * 2 + along % 2);
            row[x] = BlendPixel565(row[x], std::clamp(level, 0, 255), color);
        }
    }
}

}  // namespace

void DibDrawShadow(PixelBlock& block, const ImageShadow& shadow) {
    const auto& [wordColor, transparency, size, anyAngle, distance] = shadow;
    if (block.bitCount != 16 || transparency < 0 || transparency > 99 || (size == 0 && distance == 0)) return;
    const uint16_t color = ColorToRgb565(wordColor);
    const int32_t darkest = transparency * 255 / 100;
    const int32_t angle = (anyAngle % 360 + 360) % 360;
    const double c = std::fabs(CosApprox(DegToRad(angle))), s = std::fabs(SinApprox(DegToRad(angle)));
    const bool fallsRight = angle < 90 || angle >= 270, fallsUp = angle >= 180;

    // The solid bands, and what they leave of the picture.
    const int32_t solidWidth = std::clamp(ToInt(c * distance), 0, block.width);
    const int32_t solidHeight = std::clamp(ToInt(s * distance), 0, block.height);
    VxRect inner = block.bounds(), solidRow = inner, solidColumn = inner;
    (fallsUp ? inner.top : inner.bottom) += fallsUp ? solidHeight : -solidHeight;
    (fallsRight ? inner.right : inner.left) += fallsRight ? -solidWidth : solidWidth;
    (fallsUp ? solidRow.bottom : solidRow.top) = fallsUp ? inner.top : inner.bottom;
    (fallsRight ? solidColumn.left : solidColumn.right) = fallsRight ? inner.right : inner.left;
    solidColumn.top = inner.top;
    solidColumn.bottom = inner.bottom;

    // The soft bands are deeper beside the solid ones.
    int32_t farWidth = size / 2, farHeight = size / 2, nearWidth = farWidth, nearHeight = farHeight;
    if (distance != 0) {
        int32_t sideways = ToInt(c * size), upward = ToInt(s * size);
        farWidth = (size - sideways) / 2;
        farHeight = (size - upward) / 2;
        nearWidth = sideways + farWidth;
        nearHeight = upward + farHeight;
    }
    const int32_t innerWidth = inner.right - inner.left, innerHeight = inner.bottom - inner.top;
    const int32_t leftWidth = std::clamp(fallsRight ? farWidth : nearWidth, 0, innerWidth);
    const int32_t topHeight = std::clamp(fallsUp ? nearHeight : farHeight, 0, innerHeight);
    const int32_t left = inner.left + leftWidth, top = inner.top + topHeight;
    const int32_t right = std::max(left, inner.right - (fallsRight ? nearWidth : farWidth));
    const int32_t bottom = std::max(top, inner.bottom - (fallsUp ? farHeight : nearHeight));

    FadeBand(block, {inner.left, top, left, bottom}, kLeft, darkest, color);
    FadeBand(block, {left, inner.top, right, top}, kTop, darkest, color);
    FadeBand(block, {right, top, inner.right, bottom}, kRight, darkest, color);
    FadeBand(block, {left, bottom, right, inner.bottom}, kBottom, darkest, color);
    DibCornerGradient(block, {inner.left, inner.top, left, top}, darkest, color, true, true);
    DibCornerGradient(block, {right, inner.top, inner.right, top}, darkest, color, false, true);
    DibCornerGradient(block, {inner.left, bottom, left, inner.bottom}, darkest, color, true, false);
    DibCornerGradient(block, {right, bottom, inner.right, inner.bottom}, darkest, color, false, false);
    DibDitherBlendRect(block, solidRow, darkest, color);
    DibDitherBlendRect(block, solidColumn, darkest, color);
}

}  // namespace kx
