/*
 * Tells an EMF from a WMF and works out the bounds of the drawing and the size of the picture in
 * 96ths of an inch. The EMF signature is tested first; without it, an optional placeable header
 * and then the standard header of a WMF are read. An attempt that finds nothing puts the stream
 * back, so that the next one begins at the same place. A WMF takes its size from a placeable
 * header with a usable rectangle, otherwise from the window that its first records set, and as a
 * last resort from a fixed square.
 */
#include "engine/image/metafile/metafile_header.h"

#include <algorithm>
#include <array>
#include <optional>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/metafile/wmf_player.h"

namespace kx {

namespace {

constexpr int32_t kScreenDpi = 96;
constexpr int32_t kUnknownSize = 400;

// ---- WMF

struct PlaceableHeader {
    VxRect bounds;
    int32_t unitsPerInch;
};

// Many programs put this header before the metafile's own.
std::optional<PlaceableHeader> ReadPlaceableHeader(CStream& stream) {
    const size_t start = stream.tell();
    uint32_t key, reserved;
    uint16_t handle, unitsPerInch, checksum;
    int16_t left, top, right, bottom;
    stream >> key;
    if (key != kPlaceableKey) {
        stream.seek(start);
        return {};
    }
    // The last fields are read only to get past the 22 bytes, which leaves the stream at the
    // standard header.
    stream >> handle >> left >> top >> right >> bottom >> unitsPerInch >> reserved >> checksum;
    return PlaceableHeader{{left, top, right, bottom}, unitsPerInch};
}

bool SkipStandardHeader(CStream& stream) {
    constexpr uint16_t kWordsOfHeader = 9;
    const size_t start = stream.tell();
    uint16_t type = 0, words = 0, version = 0;
    // Needs the whole header of 18 bytes, though only the first 6 are read and the seek passes the
    // rest.
    if (stream.left() >= 2 * kWordsOfHeader) {
        stream >> type >> words >> version;
        if ((type == 1 || type == 2) && words == kWordsOfHeader && (version == 0x100 || version == 0x300)) {
            stream.seek(start + 2 * kWordsOfHeader);
            return true;
        }
    }
    stream.seek(start);
    return false;
}

// The window that the first records set, in their units.
struct Window {
    VxPoint origin;
    VxPoint extent;
    // Without a record for the mode the units have no physical size, and only the proportions of
    // the window count.
    MetafileMapMode mappingMode = MetafileMapMode::anisotropic;
    bool hasOrigin = false;
    bool hasExtent = false;

    void readRecord(uint32_t type, ByteReader data) {
        // Passes the size (4 bytes) and the type (2 bytes). The parameters follow, with y before
        // x.
        data.skip(6);
        switch (type) {
            case kWmfSetMapMode:
                mappingMode = static_cast<MetafileMapMode>(data.u16());
                break;
            case kWmfSetWindowOrigin:
                origin.y = data.i16();
                origin.x = data.i16();
                hasOrigin = true;
                break;
            case kWmfSetWindowExtent:
                extent.y = data.i16();
                extent.x = data.i16();
                // Some programs set one of a single unit before the right one.
                hasExtent = extent != VxPoint{1, 1};
                break;
        }
    }
};

// Stops once both origin and extent are known, so that a long file is not read to its end. Moves
// the stream, which the caller has to put back.
Window scanWmfExtent(const std::shared_ptr<CStream>& stream) {
    Window window;
    MetafileRecords records(stream, MetafileRecords::Format::wmf);
    while (records.next() && records.type() != kWmfEnd && !(window.hasOrigin && window.hasExtent)) {
        try {
            window.readRecord(records.type(), records.data());
        } catch (const DamagedData&) {
            // A damaged record costs only itself.
        }
    }
    return window;
}

// A mode with a physical unit gives a true size: 2880 twips are 2880 * 96 / 1440 = 192 pixels.
// Extents can be negative, so only their amounts are used.
PixelSize SizeOfWindow(const Window& window) {
    const int32_t width = std::abs(window.extent.x), height = std::abs(window.extent.y);
    auto scaled = [&](int32_t unitsPerInch) {
        return PixelSize{MulDivRound(width, kScreenDpi, unitsPerInch),
                         MulDivRound(height, kScreenDpi, unitsPerInch)};
    };
    switch (window.mappingMode) {
        case MetafileMapMode::lowMetric:
            return scaled(254);
        case MetafileMapMode::highMetric:
            return scaled(2540);
        case MetafileMapMode::lowEnglish:
            return scaled(100);
        case MetafileMapMode::highEnglish:
            return scaled(1000);
        case MetafileMapMode::twips:
            return scaled(1440);
        case MetafileMapMode::isotropic:
        case MetafileMapMode::anisotropic: {
            // The longer side becomes 400 and the other keeps the proportion: 2000 x 1000 units
            // give 400 x 200. The caller passes no extent of 0, so the divisor is at least 1.
            const int32_t longest = std::max(width, height);
            return {MulDivRound(width, kUnknownSize, longest), MulDivRound(height, kUnknownSize, longest)};
        }
        default:
            return {width, height};
    }
}

// Neither too small to show anything nor larger than a page needs.
PixelSize KeepReasonable(PixelSize size) {
    // Changing both sides by a factor of 2 keeps the proportions: 10 x 10 grows to 320 x 320, the
    // first step with at least 40000 pixels. Both sides must be at least 1 on entry, for a side of
    // 0 would never get there.
    constexpr int64_t kFewest = 40000, kMost = 1000000;
    auto pixels = [&] { return int64_t{size.width} * size.height; };
    while (pixels() > kMost) size = {std::max(1, size.width / 2), std::max(1, size.height / 2)};
    while (pixels() < kFewest) size = {size.width * 2, size.height * 2};
    return size;
}

MetafileHeader ReadWmfHeader(const std::shared_ptr<CStream>& stream,
                             const std::optional<PlaceableHeader>& placeable) {
    const size_t firstRecord = stream->tell();
    MetafileHeader header;
    const Window window = scanWmfExtent(stream);
    // The scan went through the records, but the caller needs the stream at the first one.
    stream->seek(firstRecord);
    if (placeable && placeable->bounds.right > placeable->bounds.left &&
        placeable->bounds.bottom > placeable->bounds.top) {
        header.bounds = placeable->bounds;
        const int32_t width = header.bounds.right - header.bounds.left,
                      height = header.bounds.bottom - header.bounds.top;
        if (placeable->unitsPerInch > 0)
            header.size =
                KeepReasonable({std::max(1, MulDivRound(width, kScreenDpi, placeable->unitsPerInch)),
                                std::max(1, MulDivRound(height, kScreenDpi, placeable->unitsPerInch))});
        else
            header.size = {width, height};
        return header;
    }
    // The bounds keep the sign of the extent, so right may be less than left, while the size is
    // positive.
    if (window.extent.x != 0 && window.extent.y != 0) {
        header.bounds = {window.origin.x, window.origin.y, window.origin.x + window.extent.x,
                         window.origin.y + window.extent.y};
        header.size = SizeOfWindow(window);
    }
    // Also catches a window that rounds to nothing, such as 10 units of highMetric: 10 * 96 / 2540
    // is below one half.
    if (header.size.width < 1 || header.size.height < 1) {
        header.bounds = {0, 0, kUnknownSize, kUnknownSize};
        header.size = {kUnknownSize, kUnknownSize};
    }
    return header;
}

// ---- EMF

// Some programs leave out the frame, exchange its corners, or do not say how large the device's pixels are.
void CompleteMeasures(MetafileHeader& header) {
    constexpr int32_t kHundredths = 100;
    const VxRect& bounds = header.bounds;
    VxRect& frame = header.frame;
    frame.normalize();
    const auto isMeasured = [](PixelSize size) { return size.width > 0 && size.height > 0; };
    if (!isMeasured(header.devicePixels) || !isMeasured(header.deviceMillimetres)) {
        // 960 pixels on 254 millimetres are 96 per inch.
        header.devicePixels = {kScreenDpi * 10, kScreenDpi * 10};
        header.deviceMillimetres = {254, 254};
        if (HasInside(bounds) && HasInside(frame)) {  // both measure the drawing
            // The factor of 100 matches the unit of the frame: 200 pixels across a frame of 5000
            // give 20000 / 5000 = 4 pixels per millimetre.
            header.devicePixels = {ToInt((double(bounds.right) - bounds.left) * kHundredths),
                                   ToInt((double(bounds.bottom) - bounds.top) * kHundredths)};
            header.deviceMillimetres = {WrapSub(frame.right, frame.left), WrapSub(frame.bottom, frame.top)};
        }
    }
    if (HasInside(frame)) return;
    // From pixels to hundredths of a millimetre: with 960 pixels on 254 millimetres, 96 pixels
    // become 96 * 100 * 254 / 960 = 2540, which is an inch.
    const auto measured = [](int32_t pixels, int32_t deviceMillimetres, int32_t devicePixels) {
        return ToInt(double(pixels) * kHundredths * deviceMillimetres / devicePixels);
    };
    const PixelSize millimetres = header.deviceMillimetres, pixels = header.devicePixels;
    frame = {measured(bounds.left, millimetres.width, pixels.width),
             measured(bounds.top, millimetres.height, pixels.height),
             measured(bounds.right, millimetres.width, pixels.width),
             measured(bounds.bottom, millimetres.height, pixels.height)};
}

std::optional<MetafileHeader> ReadEmfHeader(CStream& stream) {
    constexpr uint32_t kSignature = 0x464D4520;  // " EMF"
    std::array<uint8_t, 88> bytes;
    stream.seek(0);
    const bool isComplete = stream.read(bytes.data(), bytes.size()) == bytes.size();
    stream.seek(0);
    ByteReader fields(bytes);
    fields.seek(40);
    if (!isComplete || fields.u32() != kSignature) return {};

    // Braces evaluate their elements from left to right, so the fields are read in the order of
    // the file. Arguments in parentheses would have no such order.
    auto rect = [&] { return VxRect{fields.i32(), fields.i32(), fields.i32(), fields.i32()}; };
    MetafileHeader header{.format = MetafileRecords::Format::emf};
    fields.seek(8);
    header.bounds = rect();
    header.frame = rect();
    fields.seek(72);
    header.devicePixels = {fields.i32(), fields.i32()};
    header.deviceMillimetres = {fields.i32(), fields.i32()};
    CompleteMeasures(header);
    auto side = [](int32_t from, int32_t to) {
        constexpr int32_t kHundredthsPerInch = 2540;
        // A frame 5080 wide gives 192; a flat one still gets a pixel.
        return std::max(1, MulDivRound(WrapSub(to, from), kScreenDpi, kHundredthsPerInch));
    };
    header.size = {side(header.frame.left, header.frame.right), side(header.frame.top, header.frame.bottom)};
    return header;
}

}  // namespace

MetafileHeader ReadMetafileHeader(const std::shared_ptr<CStream>& stream) {
    if (std::optional<MetafileHeader> header = ReadEmfHeader(*stream)) return *header;
    const std::optional<PlaceableHeader> placeable = ReadPlaceableHeader(*stream);
    if (!SkipStandardHeader(*stream)) throw DamagedData("no metafile");
    return ReadWmfHeader(stream, placeable);
}

bool IsMetafileWithHeader(std::span<const uint8_t> bytes) {
    return bytes.size() >= sizeof kPlaceableKey && ByteReader(bytes).u32() == kPlaceableKey;
}

std::span<const uint8_t> WithoutPlaceableHeader(std::span<const uint8_t> metafile) {
    constexpr size_t kSize = 22;
    // The minimum keeps subspan() within the data, so a header that is cut off leaves an empty
    // span.
    return IsMetafileWithHeader(metafile) ? metafile.subspan(std::min(metafile.size(), kSize)) : metafile;
}

}  // namespace kx
