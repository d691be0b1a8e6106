/*
 * Finds the orientation that a JPEG file keeps in its Exif data, and can set it to 1 in a copy of
 * the file. Both ways go through ExifDataOf and OrientationIn: ReadJpegTurn uses the value found,
 * WithoutJpegTurn the place of its two bytes. Exif data that proves damaged counts as no
 * orientation.
 */
#include "engine/image/codec/jpeg_turn.h"

#include <algorithm>
#include <string_view>

#include "engine/common/errors.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/image/codec/jpeg_reader.h"

namespace kx {

namespace {

using Bytes = std::span<const uint8_t>;

struct Orientation {
    int32_t value = 0;  // see PictureTurn::fromOrientation
    size_t place = 0;   // of its two bytes in the Exif data
};

// Empty if the file has none.
Bytes ExifDataOf(const jpeg_decompress_struct& record) {
    // The terminator of the literal is the second of two zero bytes. The length has to be given,
    // as a plain string_view would end after the four letters.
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
    // Both bytes are alike, so they can be compared before the byte order is known.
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

}  // namespace

PictureTurn ReadJpegTurn(const jpeg_decompress_struct& record) {
    return PictureTurn::fromOrientation(OrientationIn(ExifDataOf(record)).value);
}

SharedBytes WithoutJpegTurn(const SharedBytes& file) {
    ImageInfo info;
    if (!GetImageInfo(file.span(), info) || info.type != kFormatJpeg || info.turn == PictureTurn())
        return file;
    CMemStream stream(file.span());
    const JpegReader jpeg(stream);
    // A view into memory that `jpeg` owns, so `jpeg` must outlive it. The library copied the data
    // there, which is why its place in the file has to be searched for.
    const Bytes exif = ExifDataOf(jpeg.record());
    const size_t start = std::ranges::search(file.span(), exif).begin() - file.span().begin();

    HeapBlock copy = HeapBlock::uninitialised(file.size());
    if (!copy) throw EngineError(kErrorOutOfMemory, "no room for a photo");
    // find_if below looks at the first byte only. If that is 0, it returns its end, which is the
    // second byte: 06 00 becomes 01 00, and 00 06 becomes 00 01.
    std::ranges::copy(file.span(), copy.data());
    // Only one of the two bytes is not 0, whatever their order.
    uint8_t* orientation = copy.data() + start + OrientationIn(exif).place;
    *std::find_if(orientation, orientation + 1, [](uint8_t byte) { return byte != 0; }) = 1;
    return SharedBytes(std::move(copy));
}

}  // namespace kx
