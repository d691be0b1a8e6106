/*
 * Brings a PICT picture, whether a whole file, a bare drawing or one packed with zlib, into the
 * form of a file with its header, and reads the frame from that form.
 */
#include "engine/image/metafile/pict.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/stream/inflate_stream.h"

namespace kx {

namespace {

using Bytes = std::span<const uint8_t>;

// The frame's four 16-bit sides fill the bytes from 2 up to the version at 10.
constexpr size_t kFrameAt = 2, kVersionAt = 10;  // in the drawing

bool IsDrawing(Bytes bytes) {
    constexpr uint8_t kVersion1[] = {0x11, 0x01}, kVersion2[] = {0x00, 0x11, 0x02, 0xFF};
    const auto has = [&](Bytes version) {
        return bytes.size() >= kVersionAt + version.size() &&
               std::ranges::equal(bytes.subspan(kVersionAt, version.size()), version);
    };
    return has(kVersion1) || has(kVersion2);
}

bool IsFile(Bytes bytes) {
    return bytes.size() > kPictFileHeaderSize && IsDrawing(bytes.subspan(kPictFileHeaderSize));
}

// The first `start` bytes stay zero and serve as the header.
HeapBlock Copy(Bytes bytes, size_t start) {
    HeapBlock copy = HeapBlock::zeroed(start + bytes.size());
    if (!copy) throw EngineError(kErrorOutOfMemory, "a picture");
    std::ranges::copy(bytes, copy.data() + start);
    return copy;
}

}  // namespace

// Returns an empty block for data it doesn't recognise or can't unpack, but running out of memory
// still throws.
HeapBlock PictFileOf(Bytes picture) {
    constexpr uint8_t kDeflated = 0x78;  // how data packed with zlib begins
    if (IsFile(picture)) return Copy(picture, 0);
    if (IsDrawing(picture)) return Copy(picture, kPictFileHeaderSize);
    if (picture.empty() || picture[0] != kDeflated) return {};
    try {
        const HeapBlock drawing = InflateToBuffer(picture, Packing::zlib);
        return IsDrawing(drawing.span()) ? Copy(drawing.span(), kPictFileHeaderSize) : HeapBlock();
    } catch (const DamagedData&) {
        return {};
    }
}

// Needs a file as returned by PictFileOf and not empty, as the size isn't checked.
VxRect PictFrameOf(Bytes file) {
    const Bytes frame = file.subspan(kPictFileHeaderSize + kFrameAt);
    const auto side = [&](size_t index) {
        // High byte first and signed: 0xFF, 0xF6 is -10.
        return static_cast<int16_t>(frame[2 * index] << 8 | frame[2 * index + 1]);
    };
    // Stored as top, left, bottom, right.
    return {side(1), side(0), side(3), side(2)};
}

}  // namespace kx
