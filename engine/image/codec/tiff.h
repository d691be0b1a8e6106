// TIFF files, read with libtiff: the first page of each.
#pragma once

#include "engine/image/codec/image_decoder.h"

namespace kx {

ImageInfo GetTiffInfo(CStream& stream);
// Palettes and grey up to 8 bits stay as they are. What the library can only show as a whole takes its
// memory.
void DecodeTiff(CStream& stream, PictureBuilder& picture);

}  // namespace kx
