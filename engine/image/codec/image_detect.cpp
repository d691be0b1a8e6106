/*
 * Recognizes the format of a picture by its first bytes and reads its size and other facts without
 * decoding it. Detection copies the start into a zero-padded head, tries the plain signatures,
 * then the weaker tests for WBMP and PCX, and at last unpacks a little of the data to test what is
 * inside. GetImageInfo builds on this: it falls back on the format suggested by the file name, and
 * then asks the matching decoder or the metafile reader. The stream versions look from the start
 * of the stream and put its position back afterwards.
 */
#include "engine/image/codec/image_detect.h"

#include <algorithm>
#include <array>
#include <string>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/inflate_stream.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/pcx_wbmp.h"
#include "engine/image/codec/picture_formats.h"
#include "engine/image/metafile/metafile_decoder.h"
#include "engine/image/metafile/metafile_header.h"

namespace kx {

using namespace std::string_view_literals;

namespace {

// What the tests look at, at most.
constexpr size_t kHeadSize = 108;
// More than kHeadSize, since these bytes may be packed and have to yield enough unpacked ones for
// the tests.
constexpr size_t kStartSize = 256;
constexpr size_t kSmallestPacked = 24;  // a metafile without records: its header and its end

// The first bytes of a picture; what is missing is 0.
class Head {
public:
    explicit Head(std::span<const uint8_t> start) {
        std::copy_n(start.begin(), std::min(start.size(), kHeadSize), m_bytes.begin());
    }

    bool startsWith(std::string_view text) const {
        return std::equal(text.begin(), text.end(), m_bytes.begin());
    }
    uint32_t u32(size_t offset) const { return at(offset).u32(); }
    uint16_t u16(size_t offset) const { return at(offset).u16(); }

    bool isBmp() const { return startsWith("BM"); }
    bool isDib() const {
        // The headers begin with their size.
        enum HeaderSize : uint32_t { kCoreHeader = 12, kInfoHeader = 40, kV4Header = 108, kV5Header = 124 };
        // A size of 12 or 108 is too weak a sign alone, so the plane count, which must be 1, is
        // checked too. It is at offset 8 in the core header and at 12 in the larger ones.
        switch (u32(0)) {
            case kInfoHeader:
                return true;
            case kCoreHeader:
                return u16(8) == 1 && (u16(10) == 1 || u16(10) == 4 || u16(10) == 8 || u16(10) == 24);
            case kV4Header:
            case kV5Header:
                return u16(12) == 1;
            default:
                return false;
        }
    }
    // Packed metafiles may leave their size out.
    bool isWmf(bool needsSize) const {
        if (u32(0) == kPlaceableKey) return true;
        const bool isHeader =
            (u16(0) == 1 || u16(0) == 2) && u16(2) == 9 && (u16(4) == 0x100 || u16(4) == 0x300);
        return isHeader && (!needsSize || u32(6) != 0);
    }
    // The second byte is the version: 0 and 2 to 5 pass. Two bytes match easily by chance, so
    // DetectImageFormat asks this late.
    bool isPcx() const { return m_bytes[0] == 10 && m_bytes[1] <= 5 && m_bytes[1] != 1; }
    bool isEmf() const {
        constexpr size_t kSignatureOffset = 40;
        constexpr uint32_t kSignature = 0x464D4520;  // " EMF"
        return u32(kSignatureOffset) == kSignature;
    }

private:
    ByteReader at(size_t offset) const {
        ByteReader reader(m_bytes);
        reader.seek(offset);
        return reader;
    }
    std::array<uint8_t, kHeadSize> m_bytes{};
};

// The first unpacked bytes; fewer when the data is short or damaged.
std::vector<uint8_t> Unpack(std::span<const uint8_t> start, Packing packing) {
    std::vector<uint8_t> bytes(kHeadSize);
    size_t count = 0;
    try {
        // The start is usually cut off in the middle of the packed data, so an error here is no
        // verdict. The count covers the bytes got before it, and these are still tested.
        InflateStream stream(std::make_shared<CMemStream>(start), packing);
        while (size_t got = stream.read(bytes.data() + count, bytes.size() - count)) count += got;
    } catch (const DamagedData&) {
    }
    bytes.resize(count);
    return bytes;
}

ImageFormat DetectPlain(const Head& head) {
    if (head.startsWith("\xFF\xD8\xFF")) return kFormatJpeg;
    if (head.startsWith("GIF87a") || head.startsWith("GIF89a")) return kFormatGif;
    if (head.isBmp()) return kFormatBmp;
    if (head.isDib()) return kFormatDib;
    if (head.startsWith("\x89PNG")) return kFormatPng;
    if (head.isWmf(true)) return kFormatWmf;
    if (head.isEmf()) return kFormatEmf;
    // The marks contain zero bytes, so they need the sv suffix: as plain C strings, they would end
    // at the first zero and match too much.
    for (std::string_view mark : {"II*\0"sv, "MM\0*"sv, "II+\0"sv, "MM\0+"sv})
        if (head.startsWith(mark)) return kFormatTiff;
    return kFormatUnknown;
}

ImageFormat DetectPacked(std::span<const uint8_t> start) {
    // The zlib header is not tested separately. Instead, the data must unpack to at least
    // kSmallestPacked bytes and then look like one of the four formats.
    if (std::vector<uint8_t> bytes = Unpack(start, Packing::zlib); bytes.size() >= kSmallestPacked) {
        const Head head(bytes);
        if (head.isEmf()) return kFormatPackedEmf;
        if (head.isWmf(false)) return kFormatPackedWmf;
        if (head.isBmp()) return kFormatPackedBmp;
        if (head.isDib()) return kFormatPackedDib;
    }
    if (Head(start).startsWith("\x1F\x8B\x08")) {
        const Head head(Unpack(start, Packing::gzip));
        if (head.isEmf()) return kFormatEmz;
        if (head.isWmf(true)) return kFormatWmz;
    }
    return kFormatUnknown;
}

}  // namespace

PictureTurn PictureTurn::fromOrientation(int32_t orientation) {
    static constexpr PictureTurn kTurns[] = {{false, 0}, {true, 0},   {false, 180}, {true, 180},
                                             {true, 90}, {false, 90}, {true, 270},  {false, 270}};
    // Orientations count from 1: 6 takes the entry at index 5, {false, 90}. Values outside 1 to 8
    // give the default turn.
    return 1 <= orientation && orientation <= 8 ? kTurns[orientation - 1] : PictureTurn();
}

// Changes the description, not pixels. The turn is reset at the end, so that it is not applied a
// second time.
void ImageInfo::turnUpright() {
    if (turn.exchangesSides()) {
        std::swap(width, height);
        std::swap(xDpi, yDpi);
    }
    turn = {};
}

ImageFormat DetectImageFormat(std::span<const uint8_t> start, size_t totalSize) {
    if (totalSize < 4) return kFormatUnknown;
    const Head head(start);
    if (const ImageFormat format = DetectPlain(head); format != kFormatUnknown) return format;
    // These two have no distinctive signature and must come after the plain formats, or they could
    // claim files of those. Unpacking comes last, as it costs the most.
    if (IsWbmp(start, totalSize)) return kFormatWbmp;
    if (head.isPcx()) return kFormatPcx;
    return DetectPacked(start);
}

ImageFormat DetectImageFormat(CStream& stream) {
    const size_t position = stream.tell();
    std::array<uint8_t, kStartSize> start;
    stream.seek(0);
    const size_t count = stream.read(start.data(), start.size());
    const ImageFormat format = DetectImageFormat(std::span(start).first(count), stream.getSize());
    stream.seek(position);
    return format;
}

ImageFormat FoldImageType(ImageFormat format) {
    const PictureFormat facts = FactsOf(format);
    return facts.packing ? facts.content : format;
}

bool IsMetafile(ImageFormat format) {
    const ImageFormat plain = FoldImageType(format);
    return plain == kFormatWmf || plain == kFormatEmf;
}

ImageFormat ImageFormatFromExtension(std::string_view path) {
    const size_t dot = path.rfind('.');
    // The dot stays in the text, and a path without one gives an empty text, which matches
    // nothing. "A.GIF" becomes ".gif".
    std::string extension(path.substr(dot == path.npos ? path.size() : dot));
    for (char& c : extension) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    }
    for (const PictureFormat& each : kPictureFormats)
        for (std::string_view name : {each.extension, each.longExtension})
            if (!name.empty() && extension.starts_with(name)) return each.format;
    return kFormatUnknown;
}

bool GetImageInfo(std::span<const uint8_t> data, ImageInfo& info) {
    CMemStream stream(data);
    return GetImageInfo(stream, info);
}

bool GetImageInfo(CStream& stream, ImageInfo& info, ImageFormat formatByName) {
    const size_t position = stream.tell();
    ImageFormat format = DetectImageFormat(stream);
    // The contents take precedence over the name, which counts only if they are not recognized.
    if (format == kFormatUnknown) format = formatByName;
    const ImageDecoder* decoder = FindImageDecoder(format);
    if (!decoder && !IsMetafile(format)) return false;
    bool isRead = true;
    try {
        const std::shared_ptr<CStream> picture = OpenPicture(stream, format);
        // If reading fails, the assignment does not happen and info keeps its old value. The
        // position is restored in both cases.
        info = decoder ? decoder->readInfo(*picture) : GetMetafileInfo(*picture);
    } catch (const EngineError&) {
        isRead = false;
    }
    stream.seek(position);
    return isRead;
}

bool GetImageInfoFromFile(const std::string& path, ImageInfo& info) {
    CFile file;
    return file.open(path, FileMode::read) && GetImageInfo(file, info, ImageFormatFromExtension(path));
}

int32_t EngineBitmap::getSourceType() const {
    return DetectPlainImageFormat(m_source.data.span(), m_source.data.size());
}

bool EngineBitmap::getSourceInfo(ImageInfo& info) const {
    if (!GetImageInfo(m_source.data.span(), info)) return false;
    // Stored sides are exchanged only for a source that is marked as upright; otherwise the caller
    // gets the turn along with the sides as they are in the file.
    if (m_source.standsUpright) info.turnUpright();
    return true;
}

}  // namespace kx
