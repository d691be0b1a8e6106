// New pictures at another size. Pictures become RGB 565, except those of 32 bits, and masks stay masks. Null
// when memory is short or a size is below 1.
#pragma once

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/bitmap/resample.h"

namespace kx {

struct ScaledImage {
    PixelBlockPtr pixels;
    PixelBlockPtr mask;  // when one was given

    explicit operator bool() const { return pixels != nullptr; }
};

// Looks like the picture drawn at that size (stretch_draw.h).
ScaledImage ScaleToNew(const PixelBlock& source, PixelSize size, const PixelBlock* mask = nullptr);

// For copies that are kept, such as thumbnails: shrinking passes what a colour loses by rounding on to its
// neighbour, and growing softens the picture.
ScaledImage ScaleImageFiltered(const PixelBlock& source, PixelSize size, const PixelBlock* mask = nullptr);

// Of 1 or 8 bits.
PixelBlockPtr ScaleMaskFiltered(const PixelBlock& mask, PixelSize size);

}  // namespace kx
