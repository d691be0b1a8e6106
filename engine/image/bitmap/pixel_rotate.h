// Turning and mirroring pictures. Angles are whole degrees, clockwise on the screen; quarter turns are 90,
// 180 and 270. What an operation doesn't take it leaves alone, and answers false or null.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Writes the source, turned by a quarter turn, into the top left corner of a block of the same depth that is
// large enough.
bool DibRotateInto(PixelBlock& target, const PixelBlock& source, int32_t angle);
PixelBlockPtr DibRotated(const PixelBlock& source, int32_t angle);
// For blocks of 16 bits and deeper. The scratch block's pixels serve as work space when they are large
// enough.
bool DibRotateInPlace(PixelBlock& block, int32_t angle, PixelBlock* scratch = nullptr);

// `vertical` exchanges top and bottom, `horizontal` left and right.
bool DibMirror(PixelBlock& block, bool vertical, bool horizontal);

// Draws an RGB 565 picture, turned by any angle, with its centre at (centreX, centreY).
void DibDrawRotated(PixelBlock& target, int32_t centreX, int32_t centreY, const PixelBlock& source,
                    int32_t angle, bool halfBlend, bool skipWhite);

}  // namespace kx
