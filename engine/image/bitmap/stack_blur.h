// A soft blur whose cost does not depend on the radius: each pixel becomes the mean of its neighbours along
// the row, then along the column, weighted 1, 2, .. r + 1 .. 2, 1.
#pragma once

#include <cstdint>

#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Blurs an RGB 565 block. The radius is limited to 254. Returns false for other blocks and for a radius below
// 1.
bool StackBlur(PixelBlock& block, int32_t radius);
// The same for a mask of 8 bits, in a third of the time.
bool StackBlurMask(PixelBlock& mask, int32_t radius);

}  // namespace kx
