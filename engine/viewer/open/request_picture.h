// The picture that the app sends with a request: a file, its bytes, or pixels.
#pragma once

#include "engine/api/protocol/events_objects.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {

enum class PixelsAs : uint8_t { png, jpegUnlessTransparent };

// Returns the bytes of a picture file, in which a photo stands upright. Empty if the request has no picture,
// or it cannot be read.
SharedBytes PictureFileOf(const ImageEvent& image, PixelsAs encoding = PixelsAs::png);

}  // namespace kx
