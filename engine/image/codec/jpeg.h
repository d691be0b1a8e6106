// JPEG files, read and written with libjpeg.
#pragma once

#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

ImageInfo GetJpegInfo(CStream& stream);
// The library shrinks large photos while it decodes them, by eighths.
void DecodeJpeg(CStream& stream, PictureBuilder& picture);

void EncodeJpeg(CStream& target, const PictureToSave& picture);

}  // namespace kx
