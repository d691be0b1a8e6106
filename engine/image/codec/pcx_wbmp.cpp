/*
 * Decodes PCX and WBMP pictures and hands their rows to a PictureBuilder. Both decoders read the
 * header, describe the picture in PictureRows, call picture.begin and then add the rows from the
 * top. PCX rows are unpacked from runs, and their planes are joined into colours or palette
 * indexes; WBMP rows are plain bits. IsWbmp tries the same header function as the WBMP decoder and
 * takes its exception as a no.
 */
#include "engine/image/codec/pcx_wbmp.h"

#include <algorithm>
#include <array>

#include "engine/common/numbers.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/image/codec/image_stream.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

namespace {

// ---- PCX

constexpr double kInchesPerMeter = 39.37;

struct PcxHeader {
    uint8_t version = 0;
    int32_t width = 0;
    int32_t height = 0;
    int32_t xDpi = 0;
    int32_t yDpi = 0;
    int32_t planeBits = 0;  // of a pixel in one plane
    int32_t planeCount = 0;
    size_t planeSize = 0;  // bytes of a row in one plane
    std::array<PaletteColor, 16> palette;

    int32_t bitCount() const { return planeBits * planeCount; }
};

PaletteColor ReadColor(ByteReader& reader) {
    const uint8_t red = reader.u8(), green = reader.u8(), blue = reader.u8();
    return {blue, green, red, 255};
}

PcxHeader ReadPcxHeader(ImageStream& stream) {
    std::array<uint8_t, 128> bytes;
    stream.readExactly(bytes.data(), bytes.size());
    ByteReader reader(bytes);
    PcxHeader header;
    constexpr uint8_t kSignature = 10;
    const uint8_t signature = reader.u8();
    header.version = reader.u8();
    if (signature != kSignature || header.version > 5 || header.version == 1) throw DamagedData("no PCX");
    reader.skip(1);
    header.planeBits = reader.u8();
    // Signed, and both ends belong to the picture: 0 to 639 is a width of 640. A right end before
    // the left one gives a width below 1, which picture.begin refuses.
    const int32_t left = reader.i16(), top = reader.i16(), right = reader.i16(), bottom = reader.i16();
    header.width = right + 1 - left;
    header.height = bottom + 1 - top;
    header.xDpi = reader.u16();
    header.yDpi = reader.u16();
    for (PaletteColor& color : header.palette) color = ReadColor(reader);
    reader.skip(1);
    header.planeCount = reader.u8();
    header.planeSize = reader.u16();
    return header;
}

// The colours of the first versions, which had no palette: black, blue, green, cyan and so on, from the ninth
// on brighter.
PaletteColor StandardColor(size_t index) {
    // Bit 8 brightens all three channels: index 1 has a blue of 170, index 9 a blue of 255 with 85
    // in green and red. Higher bits have no effect, so index 16 is black again.
    auto level = [&](size_t bit) {
        return static_cast<uint8_t>((index & bit ? 170 : 0) + (index & 8 ? 85 : 0));
    };
    return {level(1), level(2), level(4), 255};
}

void FillPalette(ImageStream& stream, const PcxHeader& header, std::vector<PaletteColor>& palette) {
    constexpr size_t kPaletteSize = 769;
    constexpr int32_t kPaletteMark = 12;
    if (header.bitCount() == 1) {
        // Entry 0 is already opaque black from the constructor of PictureRows.
        palette[1] = {255, 255, 255, 255};
        return;
    }
    if (header.version == 3 || header.version == 4) {
        for (size_t i = 0; i < palette.size(); ++i) palette[i] = StandardColor(i);
        return;
    }
    // The header has 16 colours. In a picture of 256 the others stay black unless the large
    // palette is found at the end of the file.
    std::copy_n(header.palette.begin(), std::min(palette.size(), header.palette.size()), palette.begin());
    const size_t start = stream.tell(), size = stream.getSize();
    if (header.bitCount() != 8 || size < kPaletteSize) return;
    // The mark and 256 colours of 3 bytes make up the last 769 bytes. The check of the size above
    // keeps this subtraction from wrapping round.
    stream.seek(size - kPaletteSize);
    if (stream.readByte() == kPaletteMark) {
        std::array<uint8_t, kPaletteSize - 1> bytes;
        stream.readExactly(bytes.data(), bytes.size());
        ByteReader reader(bytes);
        for (PaletteColor& color : palette) color = ReadColor(reader);
    }
    // The rows follow the header, so the stream has to return there.
    stream.seek(start);
}

// Unpacks a row of all planes. False when there is none left.
bool ReadPcxRow(ImageStream& stream, uint8_t* row, size_t size) {
    constexpr int32_t kRun = 0xC0;
    size_t position = 0;
    while (position < size) {
        int32_t byte = stream.readByte(), count = 1;
        if (byte < 0) break;
        if (byte >= kRun) {
            // C5 1F stands for five bytes of 1F. Values from C0 on can therefore be stored only as
            // a run, such as C1 FF. A count of 0 takes its value byte and adds nothing.
            count = byte - kRun;
            byte = std::max(stream.readByte(), 0);
        }
        // A run longer than the rest of the row is cut off and not carried into the next one.
        for (; count > 0 && position < size; --count) row[position++] = static_cast<uint8_t>(byte);
    }
    // Also true for a size of 0, so a header without bytes per row ends the picture at once. A row
    // that was begun is filled up with 0 instead.
    if (position == 0) return false;
    std::fill(row + position, row + size, 0);
    return true;
}

// ---- WBMP

constexpr int32_t kLongestWbmpSide = 320;

// 7 bits in a byte, of which all but the last have the highest bit set.
int32_t ReadWbmpInt(ImageStream& stream) {
    int32_t value = 0, byte;
    do {
        byte = stream.readByte();
        // 82 2C gives 2, then 2 * 128 + 44 = 300. Checking the limit after each byte keeps the
        // value far from an overflow, however many bytes follow.
        value = value << 7 | (byte & 0x7F);
        if (byte < 0 || value > kLongestWbmpSide) throw DamagedData("no WBMP");
    } while (byte & 0x80);
    return value;
}

PixelSize ReadWbmpHeader(ImageStream& stream, size_t totalSize) {
    if (stream.readByte() != 0 || stream.readByte() != 0) throw DamagedData("no WBMP");
    const int32_t width = ReadWbmpInt(stream), height = ReadWbmpInt(stream);
    if (totalSize != stream.tell() + GetDibRowStride(width, 1) * height || width < 1 || height < 1) {
        throw DamagedData("no WBMP");
    }
    return {width, height};
}

}  // namespace

ImageInfo ReadPcxInfo(CStream& source) {
    ImageStream stream(source);
    const PcxHeader header = ReadPcxHeader(stream);
    ImageInfo info;
    info.type = kFormatPcx;
    info.width = header.width;
    info.height = header.height;
    info.bitCount = header.bitCount();
    return info;
}

void DecodePcx(CStream& source, PictureBuilder& picture) {
    ImageStream stream(source);
    const PcxHeader header = ReadPcxHeader(stream);
    const int32_t planeBits = header.planeBits, planeCount = header.planeCount;
    const bool hasOpacity = planeBits == 8 && planeCount == 4,
               isColor = hasOpacity || (planeBits == 8 && planeCount == 3);
    const bool hasOnePlane =
        planeCount == 1 && (planeBits == 1 || planeBits == 2 || planeBits == 4 || planeBits == 8);
    const bool hasBitPlanes = planeBits == 1 && planeCount >= 2 && planeCount <= 4;
    if (!isColor && !hasOnePlane && !hasBitPlanes) throw DamagedData("PCX of an unknown depth");

    // Two to four planes of one bit are joined into indexes of up to 15, so their rows are
    // declared with 4 bits and get a palette of 16.
    const int32_t width = header.width, bitCount = hasBitPlanes ? 4 : header.bitCount();
    PictureRows rows(width, header.height, isColor ? 32 : bitCount);
    rows.keepsSize = !isColor;
    rows.hasOpacity = hasOpacity;
    rows.xPelsPerMeter = ToInt(header.xDpi * kInchesPerMeter);
    rows.yPelsPerMeter = ToInt(header.yDpi * kInchesPerMeter);
    if (!isColor) FillPalette(stream, header, rows.palette);
    // Refuses a width or height below 1, so it must come before the buffers are sized.
    picture.begin(rows);

    // Damaged headers make a plane shorter than its pixels: there is room to read on.
    const size_t rowSize = header.planeSize * planeCount;
    // With planes of 10 bytes and 100 pixels of three times 8 bits, blue is read from byte 20 up
    // to 120, though the row has only 30. The bytes beyond the row stay 0.
    std::vector<uint8_t> bytes(rowSize + GetDibRowStride(width, planeBits)), indexes(width), plane(width);
    std::vector<PaletteColor> colors(isColor ? width : 0, PaletteColor{0, 0, 0, 255});
    // When the data ends early, the rows below stay as begin created them.
    for (int32_t y = 0; y < header.height && ReadPcxRow(stream, bytes.data(), rowSize); ++y) {
        const uint8_t* planes = bytes.data();
        if (isColor) {
            for (int32_t x = 0; x < width; ++x) {
                colors[x].red = planes[x];
                colors[x].green = planes[header.planeSize + x];
                colors[x].blue = planes[2 * header.planeSize + x];
                if (hasOpacity) colors[x].reserved = planes[3 * header.planeSize + x];
            }
            picture.addRow(y, colors.data());
            continue;
        }
        UnpackIndexes(planes, planeBits, width, indexes.data());
        for (int32_t i = 1; i < planeCount; ++i) {
            UnpackIndexes(planes + i * header.planeSize, 1, width, plane.data());
            // Plane i supplies bit i: bits of 1, 0, 1 and 1 in planes 0 to 3 give 1 + 4 + 8 = 13.
            for (int32_t x = 0; x < width; ++x) indexes[x] |= plane[x] << i;
        }
        picture.addRow(y, indexes.data());
    }
}

ImageInfo GetWbmpInfo(CStream& source) {
    ImageStream stream(source);
    const PixelSize size = ReadWbmpHeader(stream, stream.getSize());
    ImageInfo info;
    info.type = kFormatWbmp;
    info.width = size.width;
    info.height = size.height;
    info.bitCount = 1;
    return info;
}

void DecodeWbmp(CStream& source, PictureBuilder& picture) {
    ImageStream stream(source);
    const PixelSize size = ReadWbmpHeader(stream, stream.getSize());
    PictureRows rows(size.width, size.height, 1);
    rows.keepsSize = true;
    rows.palette[1] = {255, 255, 255, 255};
    picture.begin(rows);
    std::vector<uint8_t> bytes(GetDibRowStride(size.width, 1)), indexes(size.width);
    for (int32_t y = 0; y < size.height; ++y) {
        stream.readExactly(bytes.data(), bytes.size());
        UnpackIndexes(bytes.data(), 1, size.width, indexes.data());
        picture.addRow(y, indexes.data());
    }
}

// The size is that of the whole file, while `start` need only cover the header. If it is shorter
// than that, ReadWbmpHeader throws and the answer is false.
bool IsWbmp(std::span<const uint8_t> start, size_t totalSize) {
    try {
        CMemStream source(start);
        ImageStream stream(source);
        ReadWbmpHeader(stream, totalSize);
        return true;
    } catch (const DamagedData&) {
        return false;
    }
}

}  // namespace kx
