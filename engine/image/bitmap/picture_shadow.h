// Paints the shadow of a picture into its own pixels.
#pragma once

#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Paints solid bands along the two edges with the shadow, as wide as its distance, and inside them soft ones
// on all four sides. For RGB 565 blocks; a shadow without size and distance, or fully transparent, paints
// nothing.
void DibDrawShadow(PixelBlock& block, const ImageShadow& shadow);

}  // namespace kx
