/*
 * Reads and writes bitmaps. ReadBmpInfo turns headers of several lengths into one BmpHeader with
 * the positions of palette and pixels. Decode then hands an embedded JPEG or PNG to its own
 * decoder, or lets BmpCodec describe the picture to the PictureBuilder and pass on its rows,
 * stored plainly or as runs. The steps of BmpCodec share one stream and move it, so their order
 * and seeks matter. Writing goes through WriteDib, with or without a file header before it.
 */
#include "engine/image/codec/bmp.h"

#include <algorithm>
#include <array>
#include <bit>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/image/codec/image_stream.h"
#include "engine/image/codec/jpeg.h"
#include "engine/image/codec/png.h"
#include "engine/image/codec/row_convert.h"

namespace kx {

namespace {

constexpr uint16_t kFileMark = 0x4D42;  // "BM"
constexpr uint32_t kFileHeaderSize = 14;
constexpr uint32_t kCoreHeaderSize = 12;  // of the first OS/2 pictures
constexpr uint32_t kInfoHeaderSize = 40;
constexpr uint32_t kShortestOs2Header = 16;
constexpr uint32_t kOs2HeaderSize = 64;
constexpr uint32_t kV4HeaderSize = 108;
constexpr uint32_t kV5HeaderSize = 124;  // the longest

enum Compression : uint32_t {
    kNotCompressed = 0,
    kRuns8 = 1,
    kRuns4 = 2,
    kBitFields = 3,
    kEmbeddedJpeg = 4,
    kEmbeddedPng = 5,
    kBitFieldsWithOpacity = 6,
    // OS/2 uses the numbers of kBitFields and kEmbeddedJpeg for these.
    kHuffman = 100,
    kRuns24 = 101,
};

// Where the channels lie in pixels of 16 or 32 bits.
struct ChannelMasks {
    // A mask of 0 means that the channel is absent.
    uint32_t red = 0;
    uint32_t green = 0;
    uint32_t blue = 0;
    uint32_t opacity = 0;
};

struct BmpHeader {
    bool hasFileHeader = false;
    bool isTopDown = false;
    int32_t width = 0;
    // Above 0 once ReadBmpInfo returns; the direction of the rows is in isTopDown.
    int32_t height = 0;
    int32_t bitCount = 0;
    uint32_t compression = kNotCompressed;
    uint32_t imageSize = 0;
    int32_t xPelsPerMeter = 0;
    int32_t yPelsPerMeter = 0;
    ChannelMasks masks;
    size_t palettePosition = 0;
    uint32_t paletteLength = 0;
    uint32_t colorSize = 4;
    size_t pixelPosition = 0;
};

// ---- Header

void ReadCoreHeader(ImageStream& stream, BmpHeader& header) {
    // This header has unsigned sizes and no compression, so the other fields keep their defaults.
    uint16_t width, height, planes, bitCount;
    stream >> width >> height >> planes >> bitCount;
    header.width = width;
    header.height = height;
    // With another number of planes the depth becomes 0, which decode() refuses.
    header.bitCount = planes == 1 ? bitCount : 0;
    header.colorSize = 3;
}

void ReadInfoHeader(ImageStream& stream, uint32_t size, BmpHeader& header) {
    std::array<uint8_t, kV5HeaderSize> bytes{};  // fields that a shorter header lacks are 0
    // The 4 bytes of the size field are already read. The caller admits at most 124 bytes, so the
    // rest fits the array.
    stream.readExactly(bytes.data(), size - 4);
    ByteReader fields(bytes);
    const int32_t width = fields.i32(), height = fields.i32();
    fields.skip(2);
    header.width = width;
    // A negative height marks rows from top to bottom. Plain negation would be undefined for the
    // smallest int32_t.
    header.height = height < 0 ? WrapSub(0, height) : height;
    header.isTopDown = height < 0;
    header.bitCount = fields.u16();
    header.compression = fields.u32();
    header.imageSize = fields.u32();
    header.xPelsPerMeter = fields.i32();
    header.yPelsPerMeter = fields.i32();
    header.paletteLength = fields.u32();
    fields.skip(4);
    // These lengths belong to OS/2, where 3 and 4 mean other methods. They get numbers of their
    // own here, so that later code need not know which header it was.
    if (size == kOs2HeaderSize || size < kInfoHeaderSize) {
        if (header.compression == kBitFields) header.compression = kHuffman;
        if (header.compression == kEmbeddedJpeg) header.compression = kRuns24;
    } else if (size > kInfoHeaderSize) {
        // Braces guarantee that the four reads happen in this order. A header of 52 bytes ends
        // before the opacity mask, which then comes out as 0.
        header.masks = {fields.u32(), fields.u32(), fields.u32(), fields.u32()};
    }
}

BmpHeader ReadBmpInfo(ImageStream& stream) {
    BmpHeader header;
    uint16_t mark;
    uint32_t fileSize, reserved, pixelOffset = 0, size;
    stream >> mark;
    header.hasFileHeader = mark == kFileMark;
    if (header.hasFileHeader) {
        stream >> fileSize >> reserved >> pixelOffset;
    } else {
        // Without the mark, the two bytes just read belong to the size field, so reading starts
        // again.
        stream.seek(0);
    }
    stream >> size;
    if (size == kCoreHeaderSize) {
        ReadCoreHeader(stream, header);
    } else if ((size >= kShortestOs2Header && size <= kOs2HeaderSize) || size == kV4HeaderSize ||
               size == kV5HeaderSize) {
        ReadInfoHeader(stream, size, header);
    } else {
        throw DamagedData("no bitmap");
    }
    const bool hasMasks = header.compression == kBitFields || header.compression == kBitFieldsWithOpacity;
    // With a header of 40 bytes the masks follow it, and they must be read before the palette's
    // position is taken. Longer headers contain them.
    if (size == kInfoHeaderSize && hasMasks) {
        stream >> header.masks.red >> header.masks.green >> header.masks.blue;
        if (header.compression == kBitFieldsWithOpacity) stream >> header.masks.opacity;
    }
    header.palettePosition = stream.tell();
    // A count of 0 stands for the full palette: 256 colours at 8 bits.
    if (header.paletteLength == 0 && header.bitCount <= 8) header.paletteLength = 1u << header.bitCount;
    // A file header and a header of 40 bytes put the palette at 54 and, with 256 colours of 4
    // bytes, the pixels at 1078. The count comes from the file and may be huge, so it is widened
    // before the multiplication.
    header.pixelPosition = header.palettePosition + size_t{header.paletteLength} * header.colorSize;
    // The file's own offset wins unless it lies before the palette, as does the 0 of data without
    // a file header. So pixelPosition is never below palettePosition, which readPalette relies on.
    if (pixelOffset >= header.palettePosition) header.pixelPosition = pixelOffset;

    if (header.width < 1 || header.height < 1) throw DamagedData("bitmap without a size");
    return header;
}

// ---- Pixels

// Takes one channel out of a pixel.
class Channel {
public:
    // Fills a table that stretches the channel to 0..255. The mask 0x7E0 has 6 bits from bit 5 on:
    // the shift is 5, 63 becomes 255 and 32 becomes 129. Of more than 8 bits the top 8 are used.
    // An empty mask leaves index 0 alone, which holds valueWithout; `% 32` keeps its shift in
    // range. The bits of a mask must be adjacent.
    Channel(uint32_t mask, uint8_t valueWithout) {
        const int32_t bits = std::popcount(mask);
        m_shift = std::countr_zero(mask) % 32 + std::max(bits - 8, 0);
        m_mask = bits >= 8 ? 0xFF : (1u << bits) - 1;
        for (uint32_t i = 0; i <= m_mask; ++i) {
            m_values[i] = static_cast<uint8_t>(bits == 0 ? valueWithout : 255 * i / m_mask);
        }
    }
    uint8_t of(uint32_t pixel) const { return m_values[pixel >> m_shift & m_mask]; }

private:
    int32_t m_shift;
    uint32_t m_mask;
    std::array<uint8_t, 256> m_values;
};

class BmpCodec {
public:
    BmpCodec(ImageStream& stream, const BmpHeader& header, PictureBuilder& picture)
        : m_stream(stream), m_header(header), m_picture(picture) {}
    void decode();

private:
    void readPalette(std::vector<PaletteColor>& palette);
    ChannelMasks masks() const;
    size_t rowSize();
    bool showsOpacity();
    void readRows();
    template <typename Pixel>
    void readRuns();
    template <typename Pixel>
    std::pair<Pixel, Pixel> readRunPixels();
    // Rows normally start at the bottom: of 10 rows, row 0 in the file is row 9 of the picture.
    template <typename Pixel>
    void addRow(int32_t rowInFile, const std::vector<Pixel>& row) {
        m_picture.addRow(m_header.isTopDown ? rowInFile : m_header.height - 1 - rowInFile, row.data());
    }

    ImageStream& m_stream;
    // A reference, so the header must outlive the codec.
    const BmpHeader& m_header;
    PictureBuilder& m_picture;
};

void BmpCodec::decode() {
    static constexpr std::array kDepths{1, 2, 4, 8, 16, 24, 32};
    const int32_t bitCount = m_header.bitCount;
    if (std::ranges::find(kDepths, bitCount) == kDepths.end())
        throw DamagedData("bitmap of an unknown depth");

    // Up to 8 bits, the rows are passed on as indexes; deeper pixels become a PaletteColor each.
    PictureRows rows(m_header.width, m_header.height, bitCount <= 8 ? bitCount : 32);
    rows.xPelsPerMeter = m_header.xPelsPerMeter;
    rows.yPelsPerMeter = m_header.yPelsPerMeter;
    rows.keepsSize = bitCount <= 8;
    rows.isExact = bitCount == 16;
    // This searches the pixels themselves, and must be known before begin() gets the description.
    rows.hasOpacity = showsOpacity();
    readPalette(rows.palette);
    m_picture.begin(rows);

    // showsOpacity and readPalette have moved the stream, and the row readers start where it
    // stands.
    m_stream.seek(m_header.pixelPosition);
    switch (m_header.compression) {
        case kRuns8:
        case kRuns4:
            // Runs that do not suit the depth are read as plain rows.
            return bitCount == (m_header.compression == kRuns4 ? 4 : 8) ? readRuns<uint8_t>() : readRows();
        case kRuns24:
            return bitCount == 24 ? readRuns<PaletteColor>() : readRows();
        case kHuffman:
            throw DamagedData("bitmap of an unknown compression");
        default:
            return readRows();
    }
}

void BmpCodec::readPalette(std::vector<PaletteColor>& palette) {
    // With the palette at 54 and the pixels at 118 there is room for 16 colours of 4 bytes,
    // whatever count the header gives.
    const size_t room = (m_header.pixelPosition - m_header.palettePosition) / m_header.colorSize;
    m_stream.seek(m_header.palettePosition);
    for (size_t i = 0; i < std::min({palette.size(), size_t{m_header.paletteLength}, room}); ++i) {
        uint8_t color[4];
        m_stream.readExactly(color, m_header.colorSize);
        // The fourth byte of a stored colour is ignored: palette colours are opaque.
        palette[i] = {color[0], color[1], color[2], 255};
    }
}

ChannelMasks BmpCodec::masks() const {
    const ChannelMasks& own = m_header.masks;
    // Uncompressed pixels have fixed places, even if a long header contains masks.
    if (m_header.compression != kNotCompressed && (own.red | own.green | own.blue) != 0) return own;
    if (m_header.bitCount > 16) return {0xFF0000, 0xFF00, 0xFF};
    // The engine's own pictures leave the masks out.
    return m_header.compression == kNotCompressed ? ChannelMasks{0x7C00, 0x3E0, 0x1F}
                                                  : ChannelMasks{0xF800, 0x7E0, 0x1F};
}

// Rows end at 32 bits, except in the engine's own pictures, which have no room for that.
size_t BmpCodec::rowSize() {
    const size_t packed = GetDibRowStride(m_header.width, m_header.bitCount);
    const size_t aligned = GetDibRowStride(m_header.width, m_header.bitCount, 32);
    const size_t height = m_header.height;
    // Both signs are needed: the header's image size fits packed rows, and the data is too short
    // for aligned ones. A row of 3 pixels of 16 bits takes 6 bytes, but 8 when aligned.
    const bool isPacked = packed != aligned && m_header.imageSize == height * packed &&
                          m_stream.getSize() - m_header.pixelPosition < height * aligned;
    return isPacked ? packed : aligned;
}

// Many programs write an opacity of 0 everywhere and mean nothing by it.
bool BmpCodec::showsOpacity() {
    const uint32_t mask = masks().opacity;
    if (mask == 0 || m_header.bitCount < 16) return false;
    m_stream.seek(m_header.pixelPosition);
    // The zeros stand in for the upper bytes, which shorter pixels do not overwrite.
    std::array<uint8_t, 4> pixel{};
    // The first pixel with a bit in the mask settles it; without one, the stream is read to its
    // end.
    while (m_stream.read(pixel.data(), m_header.bitCount / 8) > 0) {
        if (ByteReader(pixel).u32() & mask) return true;
    }
    return false;
}

void BmpCodec::readRows() {
    const int32_t width = m_header.width, bitCount = m_header.bitCount;
    const ChannelMasks places = masks();
    // A missing colour channel reads as 0, a missing opacity as opaque.
    const Channel red(places.red, 0), green(places.green, 0), blue(places.blue, 0),
        opacity(places.opacity, 255);
    std::vector<uint8_t> bytes(rowSize()), indexes(bitCount <= 8 ? width : 0);
    std::vector<PaletteColor> colors(bitCount <= 8 ? 0 : width);
    for (int32_t i = 0; i < m_header.height; ++i) {
        const size_t got = m_stream.read(bytes.data(), bytes.size());
        // When the data ends early, the rows so far are kept and no error is thrown.
        if (got == 0) return;
        // A row cut short ends in zeros, not in what the row before left in the buffer.
        std::fill(bytes.begin() + got, bytes.end(), 0);
        if (bitCount <= 8) {
            UnpackIndexes(bytes.data(), bitCount, width, indexes.data());
            addRow(i, indexes);
            continue;
        }
        const uint8_t* byte = bytes.data();
        for (PaletteColor& color : colors) {
            uint32_t pixel = 0;
            // The lowest byte comes first: 0x1F, 0x7C make 0x7C1F.
            for (int32_t bit = 0; bit < bitCount; bit += 8) pixel |= uint32_t{*byte++} << bit;
            color = {blue.of(pixel), green.of(pixel), red.of(pixel), opacity.of(pixel)};
        }
        addRow(i, colors);
    }
}

// The two pixels that a run repeats in turn.
template <>
std::pair<uint8_t, uint8_t> BmpCodec::readRunPixels() {
    // readByte is negative at the end of the data, which counts as 0 here. readRuns notices the
    // end when it reads its next escape.
    const int32_t byte = std::max(m_stream.readByte(), 0);
    // The upper half comes first: 0x12 gives 1, then 2.
    if (m_header.compression == kRuns4) return {byte >> 4, byte & 15};
    return {byte, byte};
}
template <>
std::pair<PaletteColor, PaletteColor> BmpCodec::readRunPixels() {
    PaletteColor color{0, 0, 0, 255};
    for (uint8_t* channel : {&color.blue, &color.green, &color.red}) {
        *channel = static_cast<uint8_t>(std::max(m_stream.readByte(), 0));
    }
    return {color, color};
}

template <typename Pixel>
void BmpCodec::readRuns() {
    // The meaning of the byte after a count of 0. From 3 on, it is the number of pixels that
    // follow singly.
    enum Escape { kEndOfRow = 0, kEndOfPicture = 1, kMove = 2 };
    const int32_t width = m_header.width, pixelsAtOnce = m_header.compression == kRuns4 ? 2 : 1;
    std::vector<Pixel> row(width);
    int32_t x = 0, y = 0;
    // Pixels beyond the right edge are dropped, though their bytes are still consumed.
    auto put = [&](Pixel pixel) {
        if (x < width) row[x++] = pixel;
    };
    // Leaves x alone, because a move goes down from the current column. Clearing the row gives 0
    // to the pixels that the next one skips.
    auto endRow = [&] {
        addRow(y++, row);
        std::ranges::fill(row, Pixel{});
    };
    while (y < m_header.height) {
        if (const int32_t count = m_stream.readByte(); count > 0) {
            const auto [first, second] = readRunPixels<Pixel>();
            // With 4 bits, the bytes 5 and 0x12 give 1, 2, 1, 2, 1.
            for (int32_t i = 0; i < count; ++i) put(i % 2 == 0 ? first : second);
            continue;
        }
        const int32_t escape = m_stream.readByte();
        if (escape == kEndOfRow) {
            endRow();
            x = 0;
        } else if (escape == kEndOfPicture || escape < 0) {
            // The unfinished row is still added; the loop condition ensures that it lies within
            // the height. Data that ends early comes here too.
            return endRow();
        } else if (escape == kMove) {
            x = std::min(x + std::max(m_stream.readByte(), 0), width);
            // The first step passes on the current row with what it has so far, the later ones
            // pass on empty rows.
            for (int32_t rows = m_stream.readByte(); rows > 0 && y < m_header.height; --rows) endRow();
        } else {
            const size_t start = m_stream.tell();
            for (int32_t i = 0; i < escape; i += pixelsAtOnce) {
                const auto [first, second] = readRunPixels<Pixel>();
                put(first);
                // 5 pixels of 4 bits take 3 bytes, and the last half byte is not a pixel.
                if (pixelsAtOnce == 2 && i + 1 < escape) put(second);
            }
            // Single pixels fill an even number of bytes, so 3 bytes are followed by one to skip.
            // Otherwise the next count would be read from the wrong place.
            if ((m_stream.tell() - start) % 2 != 0) m_stream.readByte();
        }
    }
}

void Decode(CStream& source, PictureBuilder& picture, bool isTopDown) {
    ImageStream stream(source);
    BmpHeader header = ReadBmpInfo(stream);
    // The caller can demand top-down rows, but can't undo what the header says.
    header.isTopDown |= isTopDown;
    if (header.compression != kEmbeddedJpeg && header.compression != kEmbeddedPng) {
        return BmpCodec(stream, header, picture).decode();
    }
    const size_t size = source.getSize();
    // If the position lies beyond the end, the minimum makes the length 0 instead of letting it
    // wrap around.
    StreamRange file(Borrowed(source), header.pixelPosition, size - std::min(size, header.pixelPosition));
    if (header.compression == kEmbeddedJpeg) {
        DecodeJpeg(file, picture);
    } else {
        DecodePng(file, picture);
    }
}

// ---- Writing

// Pictures of 16 bits are written with 24, since few programs read the others.
int32_t SavedBitCount(const PixelBlock& pixels) { return pixels.bitCount == 16 ? 24 : pixels.bitCount; }

void WriteDib(CStream& target, const PictureToSave& picture) {
    const PixelBlock& pixels = picture.pixels;
    const int32_t bitCount = SavedBitCount(pixels);
    const size_t rowSize = GetDibRowStride(pixels.width, bitCount, 32);
    // The height is written as a positive number, which promises rows from the bottom up, as the
    // loop below writes them.
    target << kInfoHeaderSize << pixels.width << pixels.height << uint16_t{1}
           << static_cast<uint16_t>(bitCount) << uint32_t{kNotCompressed}
           << static_cast<uint32_t>(rowSize * pixels.height) << pixels.xPelsPerMeter << pixels.yPelsPerMeter
           << static_cast<uint32_t>(pixels.palette.size()) << uint32_t{0};
    // Each colour takes 4 bytes, which EncodeBmp counts on for its offset.
    for (PaletteColor color : pixels.palette) target << color.blue << color.green << color.red << uint8_t{0};

    SavedRows rows(picture);
    std::vector<uint8_t> row(rowSize);
    for (int32_t y = pixels.height; y-- > 0;) {
        if (bitCount <= 8) {
            std::copy_n(pixels.row(y), GetDibRowStride(pixels.width, bitCount), row.begin());
        } else {
            const PaletteColor* colors = rows.row(y);
            for (int32_t x = 0; x < pixels.width; ++x) {
                // Takes the first 3 or 4 bytes of each colour, which relies on blue, green and red
                // coming first in PaletteColor.
                std::copy_n(reinterpret_cast<const uint8_t*>(colors + x), bitCount / 8,
                            row.begin() + x * bitCount / 8);
            }
        }
        target.write(row.data(), row.size());
    }
}

}  // namespace

ImageInfo GetBmpInfo(CStream& source) {
    ImageStream stream(source);
    const BmpHeader header = ReadBmpInfo(stream);
    ImageInfo info;
    info.type = header.hasFileHeader ? kFormatBmp : kFormatDib;
    info.width = header.width;
    info.height = header.height;
    // The depth as the header gives it; decode() may still refuse it.
    info.bitCount = header.bitCount;
    return info;
}

void DecodeBmp(CStream& stream, PictureBuilder& picture) { Decode(stream, picture, false); }
void DecodeTopDownBmp(CStream& stream, PictureBuilder& picture) { Decode(stream, picture, true); }

void EncodeBmp(CStream& target, const PictureToSave& picture) {
    const PixelBlock& pixels = picture.pixels;
    // With 256 colours this is 14 + 40 + 1024 = 1078.
    const uint32_t pixelOffset =
        kFileHeaderSize + kInfoHeaderSize + 4 * static_cast<uint32_t>(pixels.palette.size());
    // Must use the same row size as WriteDib, or the file size in the header would not match what
    // is written.
    const size_t imageSize = GetDibRowStride(pixels.width, SavedBitCount(pixels), 32) * pixels.height;
    target << kFileMark << static_cast<uint32_t>(pixelOffset + imageSize) << uint32_t{0} << pixelOffset;
    WriteDib(target, picture);
}

void EncodePackedDib(CStream& target, const PictureToSave& picture) { WriteDib(target, picture); }

}  // namespace kx
