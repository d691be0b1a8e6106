// Blends pixels with a colour, with each other, and through masks. The functions support only RGB 565 blocks
// and do nothing for others, unless noted otherwise.
//
// Rectangles exclude their right and bottom edges.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// The weight of `old` is level / 255: level 0 returns the colour, 255 the old pixel.
constexpr uint16_t BlendPixel565(uint16_t old, uint32_t level, uint16_t color) {
    auto field = [&](uint32_t bits) {
        return (level * (old & bits) + (255 - level) * (color & bits)) / 255 & bits;
    };
    return static_cast<uint16_t>(field(0xF800) | field(0x07E0) | field(0x001F));
}

// Blends a 0x00BBGGRR colour with this alpha. Weights are divided by 256, so that even full alpha darkens a
// little.
constexpr uint16_t BlendPixelAlpha565(uint16_t old, uint32_t color, uint32_t alpha) {
    PaletteColor under = Rgb565ToBgr(old);
    uint32_t red = RedOf(color) * alpha + under.red * (255 - alpha);
    uint32_t green = GreenOf(color) * alpha + under.green * (255 - alpha);
    uint32_t blue = BlueOf(color) * alpha + under.blue * (255 - alpha);
    return static_cast<uint16_t>((red & 0xF800) | (green >> 5 & 0x07E0) | (blue >> 11 & 0x001F));
}

// Draws a premultiplied colour over a pixel.
constexpr uint16_t DrawPixel32(uint16_t under, uint8_t red, uint8_t green, uint8_t blue, uint8_t opacity) {
    if (opacity == 255) return NearestRgb565(red, green, blue);
    if (opacity == 0) return under;
    PaletteColor below = FullRgb565ToBgr(under);
    auto over = [rest = 255 - opacity](int32_t color, int32_t old) {
        int32_t sum = color + (old * rest + 127) / 255;
        return static_cast<uint8_t>(sum > 255 ? 255 : sum);
    };
    return NearestRgb565(over(red, below.red), over(green, below.green), over(blue, below.blue));
}

constexpr uint16_t AveragePixels565(uint16_t a, uint16_t b) {
    return static_cast<uint16_t>(((a & 0xF7DE) >> 1) + ((b & 0xF7DE) >> 1));
}

// BlendPixel565 over a rectangle. The levels rise by 0 to 3 in a pattern of 2 x 2 pixels, which hides the
// steps between RGB 565 colours.
void DibDitherBlendRect(PixelBlock& block, const VxRect& rect, int32_t level, uint16_t color);
// Fades the colour out over a rectangle from one of its corners: from `level` there to 252 at the far sides.
enum class Corner : uint8_t { topLeft, topRight, bottomLeft, bottomRight };
void DibCornerGradient(PixelBlock& block, const VxRect& rect, int32_t level, uint16_t color, Corner from);

// Writes the average of background and sprite to the target, with the sprite at (x, y). The target may be the
// same block as one of them.
void DibHalfBlendOverlay(PixelBlock& target, const PixelBlock& background, int32_t x, int32_t y,
                         const PixelBlock& sprite);

// Draws a part of a picture of any depth through its mask.
void DibMaskedCopy(PixelBlock& target, int32_t x, int32_t y, const PixelBlock& source, int32_t srcX,
                   int32_t srcY, int32_t width, int32_t height, const PixelBlock& mask);

}  // namespace kx
