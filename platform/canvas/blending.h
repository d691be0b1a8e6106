// Blends runs of pixels into the target of a canvas, which has 16 or 32 bits per pixel.
#pragma once

#include <cstdint>
#include <span>

#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas_paint.h"

namespace kx {

// `covers` and `colors` have the coverage and the colour of each pixel from (x, y) on.
void BlendColors(PixelBlock& target, int32_t x, int32_t y, const CanvasColor* colors,
                 std::span<const uint8_t> covers, BlendMode mode);
// Ordered dithering of opaque colours to RGB 565.
void DitherToRgb565(std::span<CanvasColor> colors, int32_t x, int32_t y);
// The common case, BlendMode::sourceOver with one colour.
void PaintColor(PixelBlock& target, int32_t x, int32_t y, CanvasColor color, std::span<const uint8_t> covers);
// The same for an opaque colour with full coverage.
void FillColor(PixelBlock& target, int32_t x, int32_t y, int32_t length, CanvasColor color);

}  // namespace kx
