// A soft blur whose cost doesn't grow with its radius: each pixel becomes the mean of its neighbours along
// the row, then along the column, weighted 1, 2, .. r + 1 .. 2, 1.
#pragma once

#include <cstdint>

#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Blurs an RGB 565 block. The radius counts up to 254. False for other blocks and for a radius below 1.
bool StackBlur(PixelBlock& block, int32_t radius);

}  // namespace kx
