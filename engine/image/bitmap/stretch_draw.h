// Drawing pictures into an RGB 565 one at a place and size, through their masks.
//
// Shrinking takes the mean of the pixels under each new one, growing goes smoothly from one to the next. A
// clip cuts the drawing off and changes none of its pixels. Rectangles end before their right and bottom;
// sizes below 1 draw nothing. Masks have the size of their picture.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Draws `part` of the source scaled into `image`, of which only what lies in `clip` appears.
void DibStretchDraw(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                    const VxRect& part, const PixelBlock* mask = nullptr);
// The same with the whole source.
void DibDrawScaled(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                   const PixelBlock* mask = nullptr);

// The same within up to two clip rectangles, of which either may be null. What both share is drawn once.
void DibDrawScaledClip2(PixelBlock& target, const VxRect& image, const VxRect* clip1, const VxRect* clip2,
                        const PixelBlock& source, const PixelBlock* mask = nullptr);

}  // namespace kx
