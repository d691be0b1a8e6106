// The one interface of all picture formats. A codec is two functions that take a picture's bytes from the
// start of a stream. One reads the header, the other hands the picture to a PictureBuilder, row by row:
//
//     void DecodeXyz(CStream& stream, PictureBuilder& picture) {
//         PictureRows rows;  // what the header says
//         picture.begin(rows);
//         for (int32_t y = 0; y < rows.height; ++y) picture.addRow(y, ...);
//     }
//
// Both throw EngineError for data that is no such picture, or too damaged to show. They know nothing of the
// size that is wanted, nor of the engine's pixels. Metafiles have no rows: see engine/image/metafile.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/picture_builder.h"

namespace kx {

class CStream;

struct ImageDecoder {
    ImageInfo (*readInfo)(CStream& stream);
    void (*decode)(CStream& stream, PictureBuilder& picture);
};

// Null for metafiles and unknown formats.
const ImageDecoder* FindImageDecoder(ImageFormat format);

// What a palette has for ImageInfo::transparentColor: its last colour with an opacity of 0.
int32_t TransparentIndex(const std::vector<PaletteColor>& palette);

// The picture's own bytes, which may be packed with zlib or gzip.
std::shared_ptr<CStream> OpenPicture(CStream& stream, ImageFormat format);

}  // namespace kx
