// How the camera was held when it took a photo. JPEG files store it in their Exif data.
#pragma once

#include "engine/image/bitmap/image_source.h"
#include "engine/image/codec/image_detect.h"

struct jpeg_decompress_struct;

namespace kx {

// No turn if the file does not say.
PictureTurn ReadJpegTurn(const jpeg_decompress_struct& record);

// Returns the same file without the turn, for programs that would apply it to a picture whose pixels are to
// be seen as they are stored. Every other file is returned unchanged.
SharedBytes WithoutJpegTurn(const SharedBytes& file);

}  // namespace kx
