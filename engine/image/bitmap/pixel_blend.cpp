/*
 * Mixes colours into RGB 565 blocks, from a flat tint and a corner fade to a half-and-half overlay
 * and a copy through an opacity mask. Each function follows the same path: it returns if a depth
 * doesn't fit, clips the request to the blocks, then walks the remaining rows with raw pointers.
 * The pixel loops have no bounds checks of their own, so the clipping must stay ahead of them.
 */
#include "engine/image/bitmap/pixel_blend.h"

#include <algorithm>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_copy.h"

namespace kx {

// The pattern counts from the corner of `rect`, not of the visible part, so clipping doesn't shift
// it. Even rows add 0 and 1 to the level, odd rows 2 and 3. The cap at 255 matters because
// BlendPixel565 computes 255 - level without a sign, which would wrap.
void DibDitherBlendRect(PixelBlock& block, const VxRect& rect, int32_t level, uint16_t color) {
    if (block.bitCount != 16) return;
    VxRect visible = Overlap(rect, block.bounds());
    for (int32_t y = visible.top; y < visible.bottom; ++y) {
        uint16_t* row = block.row16(y);
        int32_t rowLevel = level + 2 * ((y - rect.top) & 1);
        for (int32_t x = visible.left; x < visible.right; ++x) {
            row[x] = BlendPixel565(row[x], std::min(rowLevel + ((x - rect.left) & 1), 255), color);
        }
    }
}

// Each axis has its own ramp and the smaller level wins, so the colour keeps its strength along
// both edges that meet in the corner. With level 52 and width 100, column 50 adds 50 * 200 / 100 =
// 100 and gets 152 before dithering. Ending at 252 leaves room for the dither's 3.
void DibCornerGradient(PixelBlock& block, const VxRect& rect, int32_t level, uint16_t color, Corner from) {
    if (block.bitCount != 16) return;
    const bool columnsForward = from == Corner::topLeft || from == Corner::bottomLeft;
    const bool rowsForward = from == Corner::topLeft || from == Corner::topRight;
    int32_t width = rect.right - rect.left, height = rect.bottom - rect.top;
    VxRect visible = Overlap(rect, block.bounds());
    for (int32_t y = visible.top; y < visible.bottom; ++y) {
        int32_t row = y - rect.top;
        int32_t dither = level + 2 * (row & 1);
        int32_t rowLevel = dither + MulDivRound(rowsForward ? row : height - 1 - row, 252 - level, height);
        uint16_t* pixels = block.row16(y);
        for (int32_t x = visible.left; x < visible.right; ++x) {
            int32_t column = x - rect.left;
            int32_t columnLevel =
                dither + (column & 1) +
                MulDivRound(columnsForward ? column : width - 1 - column, 252 - level, width);
            pixels[x] = BlendPixel565(pixels[x], std::clamp(std::min(columnLevel, rowLevel), 0, 255), color);
        }
    }
}

void DibHalfBlendOverlay(PixelBlock& target, const PixelBlock& background, int32_t x, int32_t y,
                         const PixelBlock& sprite) {
    if (target.bitCount != 16 || background.bitCount != 16 || sprite.bitCount != 16) return;
    // Target and background are read at the same coordinates, so the area must fit in both.
    PixelSize common{std::min(target.width, background.width), std::min(target.height, background.height)};
    auto area = CopyArea{x, y, 0, 0, sprite.width, sprite.height}.clipped(common, sprite.size());
    if (!area) return;
    for (int32_t row = 0; row < area->height; ++row) {
        uint16_t* to = target.row16(area->y + row) + area->x;
        const uint16_t* under = background.row16(area->y + row) + area->x;
        const uint16_t* over = sprite.row16(area->srcY + row) + area->srcX;
        // AveragePixels565 drops the lowest bit of each field: 0xFFFF averaged with itself gives
        // 0xF7DE. Equal pixels are therefore copied, which keeps their colour exact.
        for (int32_t i = 0; i < area->width; ++i)
            to[i] = under[i] == over[i] ? over[i] : AveragePixels565(under[i], over[i]);
    }
}

void DibMaskedCopy(PixelBlock& target, int32_t x, int32_t y, const PixelBlock& source, int32_t srcX,
                   int32_t srcY, int32_t width, int32_t height, const PixelBlock& mask) {
    if (target.bitCount != 16 || mask.bitCount != 8 || srcX < 0 || srcY < 0) return;
    // The mask is addressed with source coordinates, so the smaller of the two sizes limits the
    // copy.
    PixelSize common{std::min(source.width, mask.width), std::min(source.height, mask.height)};
    auto area = CopyArea{x, y, srcX, srcY, width, height}.clipped(target.size(), common);
    if (!area) return;

    Row565Reader reader(source);
    std::vector<uint16_t> colors(area->width);
    for (int32_t row = 0; row < area->height; ++row) {
        reader.read(area->srcX, area->srcY + row, area->width, colors.data());
        const uint8_t* opacity = mask.row(area->srcY + row) + area->srcX;
        uint16_t* to = target.row16(area->y + row) + area->x;
        for (int32_t i = 0; i < area->width; ++i) {
            // The level is the weight of the old pixel, hence the inversion: opacity 255 becomes
            // level 0 and replaces the pixel.
            if (opacity[i] != 0) to[i] = BlendPixel565(to[i], 255 - opacity[i], colors[i]);
        }
    }
}

}  // namespace kx
