// JPEG files, read and written with libjpeg.
#pragma once

#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

ImageInfo GetJpegInfo(CStream& stream);
// Large photos are reduced by the library while it decodes them, in steps of one eighth.
void DecodeJpeg(CStream& stream, PictureBuilder& picture);

void EncodeJpeg(CStream& target, const PictureToSave& picture);

}  // namespace kx
