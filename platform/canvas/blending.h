// How a canvas mixes a run of new pixels with those of its target, which has 16 or 32 bits.
#pragma once

#include <cstdint>
#include <span>

#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas_paint.h"

namespace kx {

// `covers` tells for each pixel from (x, y) on how much of it is drawn on; there is a colour for each.
void BlendColors(PixelBlock& target, int32_t x, int32_t y, const CanvasColor* colors,
                 std::span<const uint8_t> covers, BlendMode mode);
// Moves the opaque colours of a run to the nearest ones of RGB 565 above or below, by an ordered pattern.
void DitherToRgb565(std::span<CanvasColor> colors, int32_t x, int32_t y);
// The common case, BlendMode::sourceOver with one colour.
void PaintColor(PixelBlock& target, int32_t x, int32_t y, CanvasColor color, std::span<const uint8_t> covers);
// The same where all pixels are covered by an opaque colour.
void FillColor(PixelBlock& target, int32_t x, int32_t y, int32_t length, CanvasColor color);

}  // namespace kx
