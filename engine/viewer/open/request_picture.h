// The picture that the app sends with a request: a file, its bytes, or pixels.
#pragma once

#include "engine/api/protocol/events_objects.h"
#include "engine/image/bitmap/image_source.h"

namespace kx {

// As the bytes of a picture file; pixels become a PNG. Empty when there are none, or they cannot be read.
SharedBytes PictureFileOf(const ImageEvent& image);

}  // namespace kx
