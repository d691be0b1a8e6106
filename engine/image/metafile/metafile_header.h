// The header of a metafile, and the size of its picture.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/metafile/metafile_records.h"

namespace kx {

struct MetafileHeader {
    MetafileRecords::Format format = MetafileRecords::Format::wmf;
    // The bounds of the drawing: for a WMF in logical units, for an EMF in pixels of the reference device.
    VxRect bounds{0, 0, 0, 0};
    // The size of the picture in 96ths of an inch, at least 1 x 1.
    PixelSize size;

    // ---- Of an EMF only
    VxRect frame{0, 0, 0, 0};  // of the picture, in hundredths of a millimetre
    PixelSize devicePixels;
    PixelSize deviceMillimetres;
};

// Reads the header from the start of the stream, which is then at the first record. Throws EngineError if the
// data is not a metafile.
MetafileHeader ReadMetafileHeader(const std::shared_ptr<CStream>& stream);

// ---- The placeable header of a WMF file ([MS-WMF] 2.3.2.3), which binary office documents leave out

constexpr uint32_t kPlaceableKey = 0x9AC6CDD7;  // its first field
bool IsMetafileWithHeader(std::span<const uint8_t> bytes);
std::span<const uint8_t> WithoutPlaceableHeader(std::span<const uint8_t> metafile);

}  // namespace kx
