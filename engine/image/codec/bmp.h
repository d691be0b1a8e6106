// Windows and OS/2 bitmaps, as files or without the file header, which is the format in documents and the
// clipboard.
#pragma once

#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

ImageInfo GetBmpInfo(CStream& stream);
void DecodeBmp(CStream& stream, PictureBuilder& picture);
// For the engine's own pictures, whose top row is always first, regardless of their header.
void DecodeTopDownBmp(CStream& stream, PictureBuilder& picture);

// Pictures of 16 bits are written with 24.
void EncodeBmp(CStream& target, const PictureToSave& picture);
void EncodePackedDib(CStream& target, const PictureToSave& picture);

}  // namespace kx
