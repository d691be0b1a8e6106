// The shadow that a document gives a picture, painted into the picture's own pixels.
#pragma once

#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Paints solid bands along the two edges where the shadow falls, as deep as its distance, and within them
// soft ones on all four sides. For RGB 565 blocks; a shadow without size and distance, or fully transparent,
// paints nothing.
void DibDrawShadow(PixelBlock& block, const ImageShadow& shadow);

}  // namespace kx
