// PNG files, read and written with libpng.
#pragma once

#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

ImageInfo GetPngInfo(CStream& stream);
void DecodePng(CStream& stream, PictureBuilder& picture);

void EncodePng(CStream& target, const PictureToSave& picture);

}  // namespace kx
