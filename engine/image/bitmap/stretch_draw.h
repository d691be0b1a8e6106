// Draws scaled pictures into an RGB 565 block, through their masks.
//
// Shrinking averages the source pixels, enlarging interpolates between them. Clipping does not change the
// remaining pixels. Rectangles exclude their right and bottom edges; sizes below 1 draw nothing. Masks have
// the size of their picture.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Draws `part` of the source scaled to `image`, clipped to `clip`.
void DibStretchDraw(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                    const VxRect& part, const PixelBlock* mask = nullptr);
// The same with the whole source.
void DibDrawScaled(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                   const PixelBlock* mask = nullptr);

// The same with up to two clip rectangles, of which either may be null. Their common area is drawn only once.
void DibDrawScaledClip2(PixelBlock& target, const VxRect& image, const VxRect* clip1, const VxRect* clip2,
                        const PixelBlock& source, const PixelBlock* mask = nullptr);

}  // namespace kx
