/*
 * Turns the first picture of a GIF into rows for a PictureBuilder, or just reports its size and
 * transparent colour. The header reader goes through the stream up to that picture, and the LZW
 * unpacker continues from there, so both must share one ImageStream and run in this order. The
 * unpacker yields palette indexes in file order, and a row source on top of it restores the order
 * from top to bottom. DecodeGif passes the indexes on if the picture fills the canvas, or else
 * looks up their colours for 32-bit rows with a transparent surround.
 */
#include "engine/image/codec/gif.h"

#include <algorithm>
#include <array>
#include <bit>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/image_stream.h"

namespace kx {

namespace {

// Everything up to the pixels of the first picture.
struct GifHeader {
    int32_t width = 0;  // of the canvas
    int32_t height = 0;
    VxRect frame;  // where the picture is on it
    bool isInterlaced = false;
    // Bits per index of the last colour table read, without the padding of the palette. DecodeGif
    // chooses the depth of its rows by it.
    int32_t colorBits = 0;
    std::vector<PaletteColor> palette;  // 256 colours, whatever the file has
};

class GifHeaderReader {
public:
    explicit GifHeaderReader(ImageStream& stream) : m_stream(stream) {}
    GifHeader read();

private:
    static constexpr uint8_t kHasColors = 0x80;
    static constexpr uint8_t kInterlaced = 0x40;

    uint8_t byte() {
        uint8_t value;
        m_stream >> value;
        return value;
    }
    void readColors(uint8_t flags);
    void readGifExtension();
    void readFrame();

    ImageStream& m_stream;
    GifHeader m_header;
    int32_t m_transparentIndex = -1;
};

GifHeader GifHeaderReader::read() {
    std::array<char, 6> signature;
    m_stream.readExactly(signature.data(), signature.size());
    const std::string_view text(signature.data(), signature.size());
    if (text != "GIF87a" && text != "GIF89a") throw DamagedData("no GIF");
    uint16_t width, height;
    uint8_t flags, backgroundIndex, aspect;
    m_stream >> width >> height >> flags >> backgroundIndex >> aspect;
    m_header.width = width;
    m_header.height = height;
    if (flags & kHasColors) readColors(flags);

    constexpr uint8_t kExtension = '!', kFrame = ',';
    for (;;) {
        const uint8_t block = byte();
        if (block == kExtension) readGifExtension();
        if (block == kFrame) break;
    }
    readFrame();
    return std::move(m_header);
}

// Reads the table of the canvas or that of the picture, which replaces the former. The low three
// bits give the size: flags of 0x91 have 1 there, hence 2 bits and 4 colours.
void GifHeaderReader::readColors(uint8_t flags) {
    m_header.colorBits = (flags & 7) + 1;
    m_header.palette.resize(size_t{1} << m_header.colorBits);
    for (PaletteColor& color : m_header.palette) {
        m_stream >> color.red >> color.green >> color.blue;
        color.reserved = 255;
    }
}

// The data comes in blocks that begin with their size, and a size of 0 ends it. All of it has to
// be consumed, or read() would take its contents for block markers.
void GifHeaderReader::readGifExtension() {
    constexpr uint8_t kGraphicControl = 0xF9;
    const uint8_t label = byte();
    for (uint8_t size = byte(); size > 0; size = byte()) {
        if (label == kGraphicControl && size == 4) {
            uint8_t flags, transparentIndex;
            uint16_t delay;
            m_stream >> flags >> delay >> transparentIndex;
            m_transparentIndex = flags & 1 ? transparentIndex : -1;
        } else {
            std::array<uint8_t, 255> skipped;
            m_stream.readExactly(skipped.data(), size);
        }
    }
}

void GifHeaderReader::readFrame() {
    uint16_t left, top, width, height;
    uint8_t flags;
    m_stream >> left >> top >> width >> height >> flags;
    m_header.frame = {left, top, left + width, top + height};
    m_header.isInterlaced = flags & kInterlaced;
    if (flags & kHasColors) readColors(flags);
    if (m_header.palette.empty()) {
        m_header.colorBits = 1;
        m_header.palette = {{0, 0, 0, 255}, {255, 255, 255, 255}};
    }
    // The padding must come before the next line, because the transparent index can be any byte,
    // even one beyond the file's own table. It also lets DecodeGif look up indexes unchecked.
    m_header.palette.resize(256, {0, 0, 0, 255});
    if (m_transparentIndex >= 0) m_header.palette[m_transparentIndex].reserved = 0;
    // The canvas grows to hold a picture that sticks out: with a width of 100, a left edge of 90
    // and a picture 20 wide, it becomes 110. DecodeGif relies on this when it writes into a canvas
    // row.
    m_header.width = std::max(m_header.width, m_header.frame.right);
    m_header.height = std::max(m_header.height, m_header.frame.bottom);
}

// Unpacks the palette indexes of a picture.
class GifCodec {
public:
    explicit GifCodec(ImageStream& stream);
    // Fewer than asked only at the end; none after that.
    size_t read(uint8_t* indexes, size_t count);

private:
    static constexpr int32_t kMostCodes = 4096;

    int32_t nextByte();
    int32_t readLzwCode();
    void startAnew();
    bool unpackCode();

    ImageStream& m_stream;
    int32_t m_blockLeft = 0;  // bytes of the present block
    uint32_t m_bits = 0;
    int32_t m_bitCount = 0;

    // Codes below it stand for single indexes, the one after it marks the end, and table entries
    // start at m_clearCode + 2.
    int32_t m_clearCode;
    int32_t m_codeSize;
    int32_t m_codeCount;
    int32_t m_lastCode;
    // Each code represents the string of another code, followed by one index.
    std::array<uint16_t, kMostCodes> m_prefixes;
    std::array<uint8_t, kMostCodes> m_suffixes;
    // The string of a code, in reverse order.
    std::array<uint8_t, kMostCodes + 1> m_pending;
    int32_t m_pendingCount = 0;
    bool m_isAtEnd = false;
};

GifCodec::GifCodec(ImageStream& stream) : m_stream(stream) {
    const int32_t indexBits = stream.readByte();
    if (indexBits < 1 || indexBits > 11) throw DamagedData("GIF with a wrong code size");
    m_clearCode = 1 << indexBits;
    for (int32_t i = 0; i < m_clearCode; ++i) m_suffixes[i] = static_cast<uint8_t>(i);
    startAnew();
}

// Old entries need no wiping, because unpackCode refuses codes beyond m_codeCount. With 2 index
// bits the clear code is 4, the first free code 6 and the code size 3.
void GifCodec::startAnew() {
    m_codeCount = m_clearCode + 2;
    m_codeSize = std::bit_width(static_cast<uint32_t>(m_clearCode));
    m_lastCode = -1;
}

int32_t GifCodec::nextByte() {
    if (m_blockLeft == 0) m_blockLeft = std::max(m_stream.readByte(), 0);
    if (m_blockLeft == 0) return -1;
    --m_blockLeft;
    return m_stream.readByte();
}

// -1 at the end.
int32_t GifCodec::readLzwCode() {
    while (m_bitCount < m_codeSize) {
        const int32_t byte = nextByte();
        if (byte < 0) return -1;
        m_bits |= static_cast<uint32_t>(byte) << m_bitCount;
        m_bitCount += 8;
    }
    const int32_t code = static_cast<int32_t>(m_bits & ((1u << m_codeSize) - 1));
    m_bits >>= m_codeSize;
    m_bitCount -= m_codeSize;
    return code;
}

bool GifCodec::unpackCode() {
    int32_t code = readLzwCode();
    // The code size must be reset before the next code is read, since that one already has the
    // initial length.
    while (code == m_clearCode) {
        startAnew();
        code = readLzwCode();
    }
    if (code < 0 || code == m_clearCode + 1) {
        // Remembered, because another nextByte() would take whatever follows the terminator for a
        // block size.
        m_isAtEnd = true;
        return false;
    }
    if (code > m_codeCount || (code == m_codeCount && m_lastCode < 0))
        throw DamagedData("GIF with a wrong code");

    // The newest code may refer to itself: then it is the last string, followed by its first index.
    int32_t part = code;
    // Slot 0 is left for the first index, which is known only after the walk. If the last string
    // was A B C, the new one is A B C A: the slots become A, C, B, A, and read() empties them from
    // the end.
    if (code == m_codeCount) {
        part = m_lastCode;
        m_pendingCount = 1;
    }
    for (; part > m_clearCode; part = m_prefixes[part]) m_pending[m_pendingCount++] = m_suffixes[part];
    const uint8_t first = m_suffixes[part];
    m_pending[m_pendingCount++] = first;
    if (code == m_codeCount) m_pending[0] = first;

    // The first code after a clear code has no predecessor and adds nothing. A full table stays as
    // it is, with codes of 12 bits, until the next clear code.
    if (m_lastCode >= 0 && m_codeCount < kMostCodes) {
        m_prefixes[m_codeCount] = static_cast<uint16_t>(m_lastCode);
        m_suffixes[m_codeCount] = first;
        ++m_codeCount;
        // The size grows as soon as the next free code needs it: with 3 bits, adding code 7 makes
        // the count 8, and the next code is read with 4 bits.
        if (m_codeCount == 1 << m_codeSize && m_codeCount < kMostCodes) ++m_codeSize;
    }
    m_lastCode = code;
    return true;
}

size_t GifCodec::read(uint8_t* indexes, size_t count) {
    size_t got = 0;
    while (got < count && (m_pendingCount > 0 || (!m_isAtEnd && unpackCode()))) {
        while (got < count && m_pendingCount > 0) indexes[got++] = m_pending[--m_pendingCount];
    }
    return got;
}

// The rows of a picture from top to bottom, whatever their order in the file.
class GifRows {
public:
    GifRows(ImageStream& stream, PixelSize size, bool isInterlaced);
    const uint8_t* next();

private:
    GifCodec m_unpacker;
    size_t m_width;
    HeapBlock m_rows;  // one, or all of an interlaced picture
    size_t m_next = 0;
    bool m_isInterlaced;
};

// An interlaced picture is unpacked here as a whole, since its second row comes only in the last
// pass. With 10 rows, the file has 0 and 8, then 4, then 2 and 6, then the odd ones.
GifRows::GifRows(ImageStream& stream, PixelSize size, bool isInterlaced)
    : m_unpacker(stream),
      m_width(size.width),
      m_rows(AllocateRows(m_width * (isInterlaced ? size.height : 1))),
      m_isInterlaced(isInterlaced) {
    if (!isInterlaced) return;
    struct Pass {
        int32_t first;
        int32_t step;
        int32_t height;  // of the gap that each row fills until later passes do
    };
    int32_t rowsRead = 0;
    try {
        for (Pass pass : {Pass{0, 8, 8}, Pass{4, 8, 4}, Pass{2, 4, 2}, Pass{1, 2, 1}}) {
            for (int32_t y = pass.first; y < size.height; y += pass.step, ++rowsRead) {
                uint8_t* row = m_rows.data() + y * m_width;
                if (m_unpacker.read(row, m_width) < m_width) return;
                // Row 0 first fills rows 1 to 7, then row 4 replaces rows 4 to 7, and so on. Data
                // that ends in a later pass thus leaves a coarse picture without gaps.
                const int32_t end = std::min(y + pass.height, size.height);
                for (int32_t below = y + 1; below < end; ++below)
                    std::copy_n(row, m_width, m_rows.data() + below * m_width);
            }
            YieldToNextTask();
        }
    } catch (const DamagedData&) {
        // Damage in the first row fails the whole picture; after that, the rows read so far are
        // kept.
        if (rowsRead == 0) throw;
        NoteCaughtError("end of a picture");
    }
}

// Call it at most once per row, as m_next is not checked. Without interlacing, the buffer is
// reused, so a row lasts until the next call.
const uint8_t* GifRows::next() {
    if (m_isInterlaced) return m_rows.data() + m_width * m_next++;
    const size_t got = m_unpacker.read(m_rows.data(), m_width);
    std::fill(m_rows.data() + got, m_rows.data() + m_width, 0);
    return m_rows.data();
}

}  // namespace

ImageInfo GetGifInfo(CStream& source) {
    ImageStream stream(source);
    const GifHeader header = GifHeaderReader(stream).read();
    ImageInfo info;
    info.type = kFormatGif;
    info.width = header.width;
    info.height = header.height;
    info.transparentColor = TransparentIndex(header.palette);
    info.bitCount = 8;
    return info;
}

void DecodeGif(CStream& source, PictureBuilder& picture) {
    ImageStream stream(source);
    const GifHeader header = GifHeaderReader(stream).read();
    const VxRect& frame = header.frame;
    const PixelSize size{frame.right - frame.left, frame.bottom - frame.top};
    if (size.width < 1 || size.height < 1) throw DamagedData("GIF without a picture");

    // The canvas reaches at least to the right and bottom edges of the picture, so equal sizes
    // also mean that the picture starts at 0, 0.
    if (size == PixelSize{header.width, header.height}) {
        PictureRows rows(size.width, size.height, header.colorBits == 1 ? 1 : header.colorBits <= 4 ? 4 : 8);
        std::copy_n(header.palette.begin(), rows.palette.size(), rows.palette.begin());
        picture.begin(rows);
        GifRows indexes(stream, size, header.isInterlaced);
        for (int32_t y = 0; y < size.height; ++y) picture.addRow(y, indexes.next());
        return;
    }

    // The canvas is transparent around the picture.
    PictureRows rows(header.width, header.height, 32);
    rows.hasOpacity = true;
    picture.begin(rows);
    GifRows indexes(stream, size, header.isInterlaced);
    std::vector<PaletteColor> canvas(header.width);
    for (int32_t y = 0; y < header.height; ++y) {
        if (y >= frame.top && y < frame.bottom) {
            const uint8_t* row = indexes.next();
            std::transform(row, row + size.width, canvas.begin() + frame.left,
                           [&](uint8_t index) { return header.palette[index]; });
        } else if (y == frame.bottom) {
            // Needed once, at the first row below the picture, to remove the picture's last row.
            std::ranges::fill(canvas, PaletteColor{});
        }
        picture.addRow(y, canvas.data());
    }
}

}  // namespace kx
