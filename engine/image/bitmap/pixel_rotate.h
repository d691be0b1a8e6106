// Rotates and mirrors pictures. Angles are in degrees, clockwise on the screen; quarter turns are 90, 180 and
// 270. For unsupported pictures the functions do nothing, and return false or null.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Writes the source, rotated by a quarter turn, to the top left corner of a sufficiently large block of the
// same depth.
bool DibRotateInto(PixelBlock& target, const PixelBlock& source, int32_t angle);
PixelBlockPtr DibRotated(const PixelBlock& source, int32_t angle);
// For blocks of 16 bits and deeper. The pixels of the scratch block are used as temporary memory if they are
// large enough.
bool DibRotateInPlace(PixelBlock& block, int32_t angle, PixelBlock* scratch = nullptr);

// `vertical` swaps top and bottom, `horizontal` left and right.
bool DibMirror(PixelBlock& block, bool vertical, bool horizontal);

// Draws an RGB 565 picture, rotated by any angle, with its centre at (centreX, centreY).
void DibDrawRotated(PixelBlock& target, int32_t centreX, int32_t centreY, const PixelBlock& source,
                    int32_t angle, bool halfBlend, bool skipWhite);

}  // namespace kx
