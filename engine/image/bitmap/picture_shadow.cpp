/*
 * Blends a shadow colour into the edges of an RGB 565 picture, in place. The angle is first split
 * into shares across and along the picture and the two sides it falls on. Solid bands are painted
 * on those sides, and the rectangle they leave is then framed by bands and corners that fade
 * inwards. Levels run from 0 to 255, and a higher one keeps more of the picture.
 */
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

// An empty band paints nothing, and so never divides by its depth of 0.
void FadeBand(PixelBlock& block, const VxRect& band, const Fade& fade, int32_t darkest, uint16_t color) {
    int32_t depth = fade.down ? band.bottom - band.top : band.right - band.left;
    for (int32_t y = band.top; y < band.bottom; ++y) {
        uint16_t* row = block.row16(y);
        for (int32_t x = band.left; x < band.right; ++x) {
            int32_t into = fade.down ? y - band.top : x - band.left;
            int32_t along = fade.down ? x - band.left : y - band.top;
            // With darkest 102, depth 10 and kLeft, column 5 gets 102 + 5 * 150 / 10 = 177. The
            // dither then adds 2 for the odd column and 1 more on odd rows, which hides the steps
            // of the fade.
            int32_t level =
                darkest +
                MulDivRound(fade.fromEnd ? depth - 1 - into : into, fade.lightest - darkest, depth) +
                fade.dither * (into % 2 * 2 + along % 2);
            // A negative dither can take a level of 0 down to -3, hence the clamp.
            row[x] = BlendPixel565(row[x], std::clamp(level, 0, 255), color);
        }
    }
}

// Where the shadow falls. The shares are those of its distance across and along the picture.
struct Direction {
    explicit Direction(int32_t anyAngle) {
        // The remainder of a negative angle is negative in C++, so a full turn is added: -90
        // becomes 270.
        const int32_t angle = (anyAngle % 360 + 360) % 360;
        across = std::fabs(CosApprox(DegToRad(angle)));
        along = std::fabs(SinApprox(DegToRad(angle)));
        // Angles run clockwise on the screen: 0 falls to the right, 90 down, 180 to the left and
        // 270 up.
        isRight = angle < 90 || angle >= 270;
        isUp = angle >= 180;
    }
    double across;
    double along;
    bool isRight;
    bool isUp;
};

// Returns what the solid bands leave of the picture.
VxRect DrawSolidBands(PixelBlock& block, const Direction& fall, int32_t distance, int32_t darkest,
                      uint16_t color) {
    // At 45 degrees a distance of 10 gives 7 both ways. A picture of 100 by 80 then keeps an inner
    // part of 93 by 73, with the row below it and the column to its right.
    const int32_t width = std::clamp(ToInt(fall.across * distance), 0, block.width);
    const int32_t height = std::clamp(ToInt(fall.along * distance), 0, block.height);
    VxRect inner = block.bounds(), row = inner, column = inner;
    (fall.isUp ? inner.top : inner.bottom) += fall.isUp ? height : -height;
    (fall.isRight ? inner.right : inner.left) += fall.isRight ? -width : width;
    (fall.isUp ? row.bottom : row.top) = fall.isUp ? inner.top : inner.bottom;
    (fall.isRight ? column.left : column.right) = fall.isRight ? inner.right : inner.left;
    // The row spans the full width, so the column stops at the inner part; otherwise the corner
    // where they meet would be blended twice.
    column.top = inner.top;
    column.bottom = inner.bottom;
    DibDitherBlendRect(block, row, darkest, color);
    DibDitherBlendRect(block, column, darkest, color);
    return inner;
}

// On all four sides. They are deeper next to the solid bands.
void DrawSoftBands(PixelBlock& block, const VxRect& inner, const Direction& fall, const ImageShadow& shadow,
                   int32_t darkest, uint16_t color) {
    int32_t farWidth = shadow.size / 2, farHeight = farWidth, nearWidth = farWidth, nearHeight = farWidth;
    if (shadow.distance != 0) {
        // The near sides are those with the solid bands. For size 20 and angle 0, across is 20 and
        // along 0: the far width is 0, the near width 20, and both heights are 10.
        const int32_t across = ToInt(fall.across * shadow.size), along = ToInt(fall.along * shadow.size);
        farWidth = (shadow.size - across) / 2;
        farHeight = (shadow.size - along) / 2;
        nearWidth = across + farWidth;
        nearHeight = along + farHeight;
    }
    const int32_t innerWidth = inner.right - inner.left, innerHeight = inner.bottom - inner.top;
    // In a picture too small for the bands, left and top take their depth first and right and
    // bottom get what remains, so the bands never overlap.
    const int32_t left = inner.left + std::clamp(fall.isRight ? farWidth : nearWidth, 0, innerWidth);
    const int32_t top = inner.top + std::clamp(fall.isUp ? nearHeight : farHeight, 0, innerHeight);
    const int32_t right = std::max(left, inner.right - (fall.isRight ? nearWidth : farWidth));
    const int32_t bottom = std::max(top, inner.bottom - (fall.isUp ? farHeight : nearHeight));

    // The four sides leave out the corners, which the gradients below fill, so no pixel is
    // darkened twice.
    FadeBand(block, {inner.left, top, left, bottom}, kLeft, darkest, color);
    FadeBand(block, {left, inner.top, right, top}, kTop, darkest, color);
    FadeBand(block, {right, top, inner.right, bottom}, kRight, darkest, color);
    FadeBand(block, {left, bottom, right, inner.bottom}, kBottom, darkest, color);
    DibCornerGradient(block, {inner.left, inner.top, left, top}, darkest, color, Corner::topLeft);
    DibCornerGradient(block, {right, inner.top, inner.right, top}, darkest, color, Corner::topRight);
    DibCornerGradient(block, {inner.left, bottom, left, inner.bottom}, darkest, color, Corner::bottomLeft);
    DibCornerGradient(block, {right, bottom, inner.right, inner.bottom}, darkest, color, Corner::bottomRight);
}

}  // namespace

void DibDrawShadow(PixelBlock& block, const ImageShadow& shadow) {
    const int32_t transparency = shadow.transparency;
    if (block.bitCount != 16 || transparency < 0 || transparency > 99) return;
    if (shadow.size == 0 && shadow.distance == 0) return;
    const uint16_t color = ColorToRgb565(shadow.color);
    // At most 99 * 255 / 100 = 252, which is not above the lightest level of a fade, so no fade
    // runs backwards.
    const int32_t darkest = transparency * 255 / 100;
    const Direction fall(shadow.angle);
    const VxRect inner = DrawSolidBands(block, fall, shadow.distance, darkest, color);
    DrawSoftBands(block, inner, fall, shadow, darkest, color);
}

}  // namespace kx
