// TIFF files, read with libtiff: the first page of each.
#pragma once

#include "engine/image/codec/image_decoder.h"

namespace kx {

ImageInfo GetTiffInfo(CStream& stream);
// Palette and grey pictures up to 8 bits are not converted; measurements in wider samples are stretched to
// the range of colours. Some variants can only be decoded as a whole, which needs the memory for the full
// size.
void DecodeTiff(CStream& stream, PictureBuilder& picture);

}  // namespace kx
