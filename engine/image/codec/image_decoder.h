// The interface of the picture decoders. A decoder consists of two functions that read a stream from the
// start of the picture. One reads the header, the other passes the picture to a PictureBuilder, row by row:
//
//     void DecodeXyz(CStream& stream, PictureBuilder& picture) {
//         PictureRows rows;  // what the header says
//         picture.begin(rows);
//         for (int32_t y = 0; y < rows.height; ++y) picture.addRow(y, ...);
//     }
//
// Both throw EngineError if the data has another format or is too damaged. They do not handle the requested
// size or the pixel format. Metafiles have no rows: see engine/image/metafile.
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

// The value of ImageInfo::transparentColor for a palette: its last colour with an opacity of 0.
int32_t TransparentIndex(const std::vector<PaletteColor>& palette);

// Returns a stream of the picture, decompressed if it is packed with zlib or gzip.
std::shared_ptr<CStream> OpenPicture(CStream& stream, ImageFormat format);
// The same for the bytes of a whole picture. Empty if their packing is damaged.
HeapBlock UnpackPicture(std::span<const uint8_t> picture, ImageFormat format);

}  // namespace kx
