// Returns scaled copies of pictures. They are in RGB 565, except those of 32 bits and masks. Null if memory
// is short or a size is below 1.
#pragma once

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/bitmap/resample.h"

namespace kx {

struct ScaledImage {
    PixelBlockPtr pixels;
    PixelBlockPtr mask;  // only if one was passed

    explicit operator bool() const { return pixels != nullptr; }
};

// The pixels are the same as when drawing at that size (stretch_draw.h).
ScaledImage ScaleToNew(const PixelBlock& source, PixelSize size, const PixelBlock* mask = nullptr);

// Higher quality, for permanent copies such as thumbnails: uses error diffusion when shrinking, and smooths
// when enlarging. A photo takes longer than a frame: with pauses, other tasks run between its rows.
enum class ScalingPauses : uint8_t { none, betweenRows };
ScaledImage ScaleImageFiltered(const PixelBlock& source, PixelSize size, const PixelBlock* mask = nullptr,
                               ScalingPauses pauses = ScalingPauses::none);

// The mask may have 1 or 8 bits for each pixel.
PixelBlockPtr ScaleMaskFiltered(const PixelBlock& mask, PixelSize size);

}  // namespace kx
