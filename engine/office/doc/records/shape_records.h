// The records that connect drawings with the text: the anchor of a floating shape ([MS-DOC] 2.9.253 Spa), the
// entry of a text box (2.9.106 FTXBXS), and the header of an inline picture (2.9.190 PICF). Lengths are
// twips.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/byte_writer.h"

namespace kx::doc {

struct Fspa {
    static constexpr size_t kSize = 26;
    enum Base : uint8_t { margin, page, text };
    enum Sides : uint8_t { bothSides, leftSide, rightSide, largestSide };
    enum Wrap : uint8_t { around, topAndBottom, square, none, tight, through };

    uint32_t spid = 0;
    VxRect box{0, 0, 0, 0};
    uint8_t bx = text;
    uint8_t by = text;
    uint8_t wr = none;
    uint8_t wrk = bothSides;
    bool fBelowText = false;
    bool fAnchorLock = false;

    friend bool operator==(const Fspa&, const Fspa&) = default;
};

Fspa readFspa(ByteReader bytes);
void writeFspa(const Fspa& anchor, ByteWriter& out);

constexpr size_t kFtxbxsSize = 22;
// The id of the shape with this text; 0 for an unused entry.
uint32_t readTextBoxShape(ByteReader ftxbxs);
void writeTextBoxEntry(uint32_t spid, ByteWriter& out);

struct Picf {
    static constexpr size_t kSize = 68;
    enum Mode : uint16_t {
        MM_SHAPE = 0x64,
        MM_SHAPEFILE = 0x66
    };  // smaller values are mapping modes of a metafile

    uint32_t lcb = kSize;  // including the data after it
    uint16_t mm = MM_SHAPE;
    VxPoint size;  // after cropping and scaling

    friend bool operator==(const Picf&, const Picf&) = default;
};

// Throws DamagedData.
Picf readPicf(ByteReader bytes);
void writePicf(const Picf& picture, ByteWriter& out);

}  // namespace kx::doc
