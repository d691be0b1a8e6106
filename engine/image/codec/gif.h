// GIF files: the first picture of each, on the canvas that the file declares.
#pragma once

#include "engine/image/codec/image_decoder.h"

namespace kx {

ImageInfo GetGifInfo(CStream& stream);
void DecodeGif(CStream& stream, PictureBuilder& picture);

}  // namespace kx
