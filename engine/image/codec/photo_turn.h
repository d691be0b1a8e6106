// Cameras store a photo as their sensor sees it, and how they were held beside it (PictureTurn). Some
// programs turn the photo accordingly, others, documents among them, show the pixels as they are stored.
#pragma once

#include "engine/image/bitmap/image_source.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/image_detect.h"

struct jpeg_decompress_struct;

namespace kx {

// Throws EngineError if memory is short. Null stays null.
PixelBlockPtr Turned(PixelBlockPtr pixels, PictureTurn turn);

// From the Exif data. No turn if there is none.
PictureTurn ReadJpegTurn(const jpeg_decompress_struct& record);

// Returns a JPEG with the pixels in their right places, as many as before; it is turned in parts when memory
// is short. Empty if there is no room for these either, or the picture is no JPEG with three colours.
SharedBytes TurnJpeg(const SharedBytes& file, const ImageInfo& info);

// Returns the same JPEG without its turn, so that every program shows the pixels as they are stored. Other
// files are returned unchanged. Throws EngineError if memory is short.
SharedBytes WithoutJpegTurn(const SharedBytes& file);

}  // namespace kx
