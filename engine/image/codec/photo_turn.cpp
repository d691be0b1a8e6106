/*
 * Applies the orientation of a photo by moving its pixels, or takes it away by changing the Exif
 * data alone. TurnJpeg compresses the upright picture from top to bottom, in strips if memory is
 * short: StoredPart finds where a strip is stored, ReadPart decodes it, Turned rotates it and a
 * JpegWriter takes its rows. WithoutJpegTurn leaves the compressed pixels as they are and sets the
 * orientation to 1 in a copy.
 */
#include "engine/image/codec/photo_turn.h"

#include <algorithm>
#include <string_view>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/pixel_rotate.h"
#include "engine/image/codec/image_encoder.h"
#include "engine/image/codec/jpeg_reader.h"
#include "engine/image/codec/jpeg_writer.h"

namespace kx {

namespace {

using Bytes = std::span<const uint8_t>;

constexpr int32_t kColorBits = 24;

struct Orientation {
    int32_t value = 0;  // see PictureTurn::fromOrientation
    size_t place = 0;   // of its two bytes in the Exif data
};

// Empty if the file has none.
Bytes ExifDataOf(const jpeg_decompress_struct& record) {
    constexpr std::string_view kStart("Exif\0", 6);
    for (const jpeg_marker_struct* marker = record.marker_list; marker; marker = marker->next) {
        const Bytes data(marker->data, marker->data_length);
        if (marker->marker == JpegReader::kExifMarker && data.size() > kStart.size() &&
            std::ranges::equal(data.first(kStart.size()), kStart))
            return data.subspan(kStart.size());
    }
    return {};
}

// Exif data is a small TIFF file without a picture.
Orientation FindOrientation(Bytes exif) {
    constexpr uint16_t kOrientation = 0x112;
    ByteReader reader(exif);
    const bool isBigEndian = reader.u16() == 0x4D4D;
    const auto u16 = [&] { return isBigEndian ? reader.u16be() : reader.u16(); };
    const auto u32 = [&] { return isBigEndian ? reader.u32be() : reader.u32(); };
    reader.skip(2);
    reader.seek(u32());
    for (int32_t entries = u16(); entries > 0; --entries) {
        const uint16_t tag = u16();
        reader.skip(6);  // type and count
        // An entry has 12 bytes: 2 of tag, 6 skipped above and 4 of value, of which a 16-bit value
        // uses the first two. The place is thus 8 bytes after the start of the entry.
        const size_t place = reader.position();
        if (tag == kOrientation) return {.value = u16(), .place = place};
        reader.skip(4);
    }
    return {};
}

Orientation OrientationIn(Bytes exif) {
    try {
        return exif.empty() ? Orientation() : FindOrientation(exif);
    } catch (const DamagedData&) {
        return {};  // the picture itself can be seen all the same
    }
}

struct PicturePart {
    int32_t x, y, width, height;
};

// Where `count` rows of the upright picture, beginning with this one, are stored.
PicturePart StoredPart(const ImageInfo& stored, int32_t first, int32_t count) {
    const bool isOnItsSide = stored.turn.exchangesSides();
    // From 180 degrees on, the top of the upright picture comes from the far end of the stored
    // one. For 4000 x 3000 pixels on their side, rows 0 to 999 are then the columns from 4000 - 0
    // - 1000 = 3000 on, otherwise those from 0 on.
    if (stored.turn.degrees >= 180) first = (isOnItsSide ? stored.width : stored.height) - first - count;
    return isOnItsSide ? PicturePart{first, 0, count, stored.height}
                       : PicturePart{0, first, stored.width, count};
}

// The pixels as they are stored. Null if memory is short, or the picture has other colours.
PixelBlockPtr ReadPart(const SharedBytes& file, const PicturePart& part) {
    constexpr int32_t kRowsAtOnce = 256;
    constexpr size_t kPixelBytes = kColorBits / 8;
    CMemStream stream(file.span());
    JpegReader jpeg(stream);
    PixelBlockPtr pixels = DibCreateEngine(part.width, part.height, kColorBits, DeepPixels::kept);
    if (!pixels || jpeg.record().num_components != 3) return nullptr;
    jpeg.start(JpegReader::kEighths, JpegReader::Colors::exact);
    const uint8_t* row = nullptr;
    // The rows can be decoded only from the top, so those above the part are read as well and
    // dropped. Each part begins again at the first row.
    for (int32_t y = 0; y < part.y + part.height; ++y) {
        if (y % kRowsAtOnce == 0) YieldToNextTask();
        if (const uint8_t* next = jpeg.nextRow()) row = next;  // else the file is cut short
        if (y >= part.y)
            std::copy_n(row + kPixelBytes * part.x, kPixelBytes * part.width, pixels->row(y - part.y));
    }
    return pixels;
}

}  // namespace

PixelBlockPtr Turned(PixelBlockPtr pixels, PictureTurn turn) {
    if (!pixels) return pixels;
    if (turn.degrees != 0) pixels = DibRotated(*pixels, turn.degrees);
    if (!pixels) throw EngineError(kErrorOutOfMemory, "no room to turn a picture");
    // Must follow the rotation: mirroring before a turn of 90 degrees would give a different
    // picture.
    if (turn.isMirrored) DibMirror(*pixels, false, true);
    return pixels;
}

PictureTurn ReadJpegTurn(const jpeg_decompress_struct& record) {
    return PictureTurn::fromOrientation(OrientationIn(ExifDataOf(record)).value);
}

SharedBytes TurnJpeg(const SharedBytes& file, const ImageInfo& info) {
    constexpr int32_t kHardlyLessQuality = 92;
    constexpr size_t kMostParts = 16;
    // A part is in memory twice while it is turned, and the new file grows beside it.
    const size_t needed = 2 * GetDibRowStride(info.width, kColorBits) * info.height;
    // 4000 x 3000 pixels need 72,000,000 bytes. With 40,000,000 free, of which half are counted
    // on, this gives 3 + 1 = 4 parts. The lower limit of 1 prevents a division by zero when the
    // heap is used up.
    const size_t parts = needed / std::max<size_t>(EngineHeapFreeBytes() / 2, 1) + 1;
    if (info.type != kFormatJpeg || parts > kMostParts) return {};
    try {
        ImageInfo upright = info;
        upright.turnUpright();
        CMemStream target;
        // Writes no Exif data, so the new file has no turn that a program could apply a second
        // time.
        JpegWriter jpeg(target, {.size = {upright.width, upright.height},
                                 .xDpi = upright.xDpi,
                                 .yDpi = upright.yDpi,
                                 .quality = kHardlyLessQuality});
        // Rounded up, so that no row is left over: 10 rows in 4 parts make strips of 3, 3, 3 and
        // 1.
        const int32_t most = (upright.height - 1) / static_cast<int32_t>(parts) + 1;
        for (int32_t first = 0; first < upright.height; first += most) {
            const int32_t count = std::min(most, upright.height - first);
            const PixelBlockPtr pixels = Turned(ReadPart(file, StoredPart(info, first, count)), info.turn);
            if (!pixels) return {};
            const PictureToSave picture{.pixels = *pixels};
            SavedRows rows(picture);
            for (int32_t y = 0; y < count; ++y) jpeg.add(rows.row(y));
        }
        // Has to come before takeBytes, since the last bytes reach `target` only here.
        jpeg.finish();
        return SharedBytes(target.takeBytes());
    } catch (const EngineError&) {
        NoteCaughtError("photo");
        return {};
    }
}

SharedBytes WithoutJpegTurn(const SharedBytes& file) {
    ImageInfo info;
    if (!GetImageInfo(file.span(), info) || info.type != kFormatJpeg || info.turn == PictureTurn())
        return file;
    CMemStream stream(file.span());
    const JpegReader jpeg(stream);
    // Points into memory of `jpeg`, not into the file, so the same bytes are searched for in the
    // file to learn their offset.
    const Bytes exif = ExifDataOf(jpeg.record());
    const size_t start = std::ranges::search(file.span(), exif).begin() - file.span().begin();

    HeapBlock copy = HeapBlock::uninitialised(file.size());
    // The edit below relies on find_if returning its end, the second byte, when the first is 0. So
    // the byte that holds the value becomes 1 in either byte order, and the size of the file stays
    // the same.
    if (!copy) throw EngineError(kErrorOutOfMemory, "no room for a photo");
    std::ranges::copy(file.span(), copy.data());
    // Only one of the two bytes is not 0, whatever their order.
    uint8_t* orientation = copy.data() + start + OrientationIn(exif).place;
    *std::find_if(orientation, orientation + 1, [](uint8_t byte) { return byte != 0; }) = 1;
    return SharedBytes(std::move(copy));
}

}  // namespace kx
