// Windows and OS/2 bitmaps, as files or packed: without the file header, as documents and the clipboard hold
// them.
#pragma once

#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/image_encoder.h"

namespace kx {

ImageInfo GetBmpInfo(CStream& stream);
void DecodeBmp(CStream& stream, PictureBuilder& picture);
// The engine's own pictures have the top row first, whatever their header says.
void DecodeTopDownBmp(CStream& stream, PictureBuilder& picture);

// Pictures of 16 bits are written with 24.
void EncodeBmp(CStream& target, const PictureToSave& picture);
void EncodePackedDib(CStream& target, const PictureToSave& picture);

}  // namespace kx
