#include "engine/image/codec/photo_turn.h"

#include <algorithm>
#include <optional>
#include <string_view>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/pixel_rotate.h"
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

// The pixels of a part of the picture, as they are stored.
PixelBlockPtr ReadPart(const SharedBytes& file, const PicturePart& part) {
    CMemStream stream(file.span());
    JpegReader jpeg(stream);
    PixelBlockPtr pixels = DibCreateEngine(part.width, part.height, kColorBits, DeepPixels::kept);
    if (!pixels || jpeg.record().num_components != 3) return nullptr;
    jpeg.start(JpegReader::kEighths, JpegReader::Colors::exact);
    for (int32_t y = 0; y < part.y + part.height; ++y) {
        constexpr int32_t kRowsAtOnce = 256;
        if (y % kRowsAtOnce == 0) YieldToNextTask();
        const uint8_t* row = jpeg.nextRow();
        if (!row) return nullptr;
        constexpr size_t kBytes = kColorBits / 8;
        if (y >= part.y) std::copy_n(row + kBytes * part.x, kBytes * part.width, pixels->row(y - part.y));
    }
    return pixels;
}

// Where `count` rows of the upright picture are stored, beginning with this one.
PicturePart StoredPart(PixelSize stored, PictureTurn turn, int32_t first, int32_t count) {
    const int32_t length = turn.exchangesSides() ? stored.width : stored.height;
    if (turn.degrees >= 180) first = length - first - count;
    return turn.exchangesSides() ? PicturePart{first, 0, count, stored.height}
                                 : PicturePart{0, first, stored.width, count};
}

}  // namespace

PixelBlockPtr Turned(PixelBlockPtr pixels, PictureTurn turn) {
    if (!pixels) return pixels;
    if (turn.degrees != 0) pixels = DibRotated(*pixels, turn.degrees);
    if (!pixels) throw EngineError(kErrorOutOfMemory, "no room to turn a picture");
    if (turn.isMirrored) DibMirror(*pixels, false, true);
    return pixels;
}

PictureTurn ReadJpegTurn(const jpeg_decompress_struct& record) {
    return PictureTurn::fromOrientation(OrientationIn(ExifDataOf(record)).value);
}

SharedBytes TurnJpeg(const SharedBytes& file, const ImageInfo& info) {
    constexpr int32_t kHardlyLessQuality = 92, kMostParts = 8;
    constexpr double kInchesPerMeter = 1 / 0.0254;
    const size_t needed = 2 * GetDibRowStride(info.width, kColorBits) * info.height;
    const size_t free = EngineHeapFreeBytes() / 2;
    const auto parts =
        static_cast<int32_t>(std::min<size_t>(needed / std::max<size_t>(free, 1) + 1, kMostParts + 1));
    if (info.type != kFormatJpeg || parts > kMostParts) return {};
    try {
        ImageInfo upright = info;
        upright.turnUpright();
        CMemStream target;
        std::optional<JpegWriter> jpeg;
        for (int32_t part = 0; part < parts; ++part) {
            const int32_t first = MulDivRound(upright.height, part, parts),
                          count = MulDivRound(upright.height, part + 1, parts) - first;
            const PicturePart stored = StoredPart({info.width, info.height}, info.turn, first, count);
            const PixelBlockPtr pixels = Turned(ReadPart(file, stored), info.turn);
            if (!pixels) return {};
            pixels->xPelsPerMeter = ToInt(upright.xDpi * kInchesPerMeter);
            pixels->yPelsPerMeter = ToInt(upright.yDpi * kInchesPerMeter);
            const PictureToSave picture{.pixels = *pixels, .quality = kHardlyLessQuality};
            if (!jpeg) jpeg.emplace(target, PixelSize{upright.width, upright.height}, picture);
            SavedRows rows(picture);
            for (int32_t y = 0; y < pixels->height; ++y) jpeg->add(rows.row(y));
        }
        jpeg->finish();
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
    const Bytes exif = ExifDataOf(jpeg.record());
    const size_t start = std::ranges::search(file.span(), exif).begin() - file.span().begin();

    HeapBlock copy = HeapBlock::uninitialised(file.size());
    if (!copy) throw EngineError(kErrorOutOfMemory, "no room for a photo");
    std::ranges::copy(file.span(), copy.data());
    // Only one of the two bytes is not 0, whatever their order.
    uint8_t* orientation = copy.data() + start + OrientationIn(exif).place;
    *std::find_if(orientation, orientation + 1, [](uint8_t byte) { return byte != 0; }) = 1;
    return SharedBytes(std::move(copy));
}

}  // namespace kx
