/*
 * Draws the bitmaps stored in metafile records and makes brushes of them. Drawing and brush making
 * share their first steps: the start of the header is read, header and pixels are put into one
 * stream, and the size it claims is checked before decoding. Drawing then decodes at about the
 * size the picture is shown in and stretches the wanted part over its place, with the record's
 * raster operation and opacity. An EngineError on the way ends in nothing drawn or a default
 * brush, so one bad bitmap doesn't stop the rest of the metafile.
 */
#include "engine/image/metafile/metafile_bitmap.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/scoped_value.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/bmp.h"

namespace kx {

namespace {

// ---- The picture as the bitmap decoder takes it

struct BitmapHead {
    uint32_t size = 0;
    int32_t width = 0;
    int32_t height = 0;  // negative when the top row comes first
    uint16_t planes = 0;
    uint16_t bitCount = 0;
};
// A header of 12 bytes or less keeps its sides in another layout, so only its size is read. The
// other fields stay 0, which callers take as bottom-up and without opacity.
BitmapHead ReadHead(const MetafileRecords& records, const MetafileBitmap& bitmap) {
    constexpr uint32_t kOldHeaderSize = 12;
    StreamRange stream = records.part(bitmap.header.offset);
    BitmapHead head;
    stream >> head.size;
    if (head.size > kOldHeaderSize) stream >> head.width >> head.height >> head.planes >> head.bitCount;
    return head;
}

// A header that names the place of the opacity, which the record's own leaves open.
CMemStream WithOpacityHeader(const BitmapHead& head, CStream& pixels) {
    constexpr uint32_t kSizeWithMasks = 108, kBitFields = 3;
    CMemStream joined;
    joined << kSizeWithMasks << head.width << head.height << head.planes << head.bitCount << kBitFields;
    // Image size, two resolutions and two palette counts. With the 20 bytes before them they fill
    // 40 bytes, which is where the masks must start.
    for (int i = 0; i < 5; ++i) joined << uint32_t{0};
    // The order is fixed: red, green, blue, opacity.
    joined << uint32_t{0xFF0000} << uint32_t{0xFF00} << uint32_t{0xFF} << uint32_t{0xFF000000};
    while (joined.tell() < kSizeWithMasks) joined << uint32_t{0};
    joined.copyFrom(pixels, pixels.getSize());
    return joined;
}

// Only 32-bit pixels have a fourth byte for opacity; at other depths the record's flag is ignored.
bool HasOpacity(const MetafileBitmap& bitmap, const BitmapHead& head) {
    return bitmap.pixelsHaveOpacity && head.bitCount == 32;
}

std::unique_ptr<CStream> OpenBitmap(const MetafileRecords& records, const MetafileBitmap& bitmap,
                                    const BitmapHead& head) {
    const auto& [header, pixels] = std::pair(bitmap.header, bitmap.pixels);
    // A header at 80 with 40 bytes and pixels at 120 can be read in place as one range. With a gap
    // between them, both parts must be copied together.
    const bool isJoined = pixels.size == 0 || pixels.offset == header.offset + header.size;
    if (isJoined && !HasOpacity(bitmap, head))
        return std::make_unique<StreamRange>(records.part(header.offset));

    StreamRange first = records.part(header.offset, header.size);
    StreamRange second = records.part(pixels.offset, pixels.size);
    // Even a joined bitmap comes here if it has opacity, because its own header has to be
    // replaced.
    if (HasOpacity(bitmap, head)) return std::make_unique<CMemStream>(WithOpacityHeader(head, second));
    auto joined = std::make_unique<CMemStream>(first.getSize() + second.getSize());
    joined->copyFrom(first, first.getSize());
    joined->copyFrom(second, second.getSize());
    return joined;
}

// Small records that claim to hold huge pictures would keep the engine busy for hours.
ImageInfo ReadInfo(CStream& stream) {
    // 10000 x 10000 pixels need at least 97656 bytes of data. Below 1024 pixels the division gives
    // 0, so tiny pictures pass. The product is taken in 64 bits, where two 32-bit sides can't
    // overflow.
    constexpr int64_t kMostPixelsForByte = 1024;
    const ImageInfo info = GetBmpInfo(stream);
    if (int64_t{info.width} * info.height / kMostPixelsForByte > static_cast<int64_t>(stream.getSize()))
        throw DamagedData("bitmap is larger than its data");
    return info;
}

// At least as large as wanted, or smaller when there is no memory for that.
EngineBitmap Decode(CStream& stream, PixelSize wanted, uint32_t rasterOperation = kSourceCopy) {
    constexpr int32_t kLowestScale = 11;
    // Without enough memory the scale falls by a third each time: 100, 67, 45, 30, 20, 13, 9.
    // Failing at 9, the first value below the limit, is final.
    for (int32_t scale = 100;; scale = MulDivRound(scale, 2, 3)) {
        const DecodeOptions options{.width = wanted.width, .height = wanted.height, .scalePercent = scale};
        PictureBuilder builder(options);
        // Other operations combine the bits of the picture with those already there, so the noise
        // of dithering would show up in the result.
        if (rasterOperation != kSourceCopy) builder.leaveOutDithering();
        try {
            DecodeBmp(stream, builder);
            EngineBitmap picture;
            picture.setPixels(builder.pixels());
            picture.setMask(builder.mask());
            return picture;
        } catch (const EngineError& error) {
            // Only lack of memory is worth another attempt; damaged data would fail at each scale.
            if (error.code() != kErrorOutOfMemory || scale < kLowestScale) throw;
        }
    }
}

// The pixels are multiplied with their opacity.
void Unmultiply(EngineBitmap& picture) {
    const PixelBlockPtr &pixels = picture.pixels(), &mask = picture.mask();
    if (!pixels || !mask || pixels->bitCount != 16) return;
    for (int32_t y = 0; y < pixels->height; ++y)
        for (int32_t x = 0; x < pixels->width; ++x) {
            const int32_t opacity = mask->row(y)[x];
            // 0 can't be divided by, and 255 would change nothing.
            if (opacity == 0 || opacity == 255) continue;
            uint16_t& pixel = pixels->row16(y)[x];
            const PaletteColor color = FullRgb565ToBgr(pixel);
            // A channel of 64 at opacity 128 becomes 64 * 255 / 128 = 127. The limit is needed
            // because rounding to 565 can leave a channel slightly above its opacity, which would
            // exceed 255.
            auto full = [opacity](uint8_t channel) {
                return static_cast<uint8_t>(std::min(channel * 255 / opacity, 255));
            };
            pixel = RgbToRgb565(full(color.red), full(color.green), full(color.blue));
        }
}

// What needs no picture.
void FillByOperation(RasterPainter& painter, const VxRect& place, uint32_t operation) {
    constexpr uint32_t kPatternCopy = 0xF00021, kPatternInvert = 0x5A0049;
    switch (operation) {
        case kPatternCopy:
        case kPatternInvert: {
            // The mode belongs to the painter and applies to later records too, so it has to be
            // put back.
            const DrawMode modeBefore = painter.drawMode();
            if (operation == kPatternInvert) painter.setDrawMode(DrawMode::exclusiveOr);
            painter.fillRect(place.left, place.top, place.right, place.bottom);
            painter.setDrawMode(modeBefore);
            return;
        }
        case kBlackness:
        case kWhiteness:
            return painter.fillSolidRect(place.left, place.top, place.right, place.bottom,
                                         operation == kBlackness ? 0 : 0xFFFFFF);
    }
}

}  // namespace

static void DrawDibAt(MetafileCanvas& canvas, const MetafileRecords& records, const MetafileBitmap& bitmap,
                      const VxRect& place) {
    const PixelSize size{place.right - place.left, place.bottom - place.top};
    if (bitmap.header.offset == 0) return FillByOperation(canvas.painter, place, bitmap.rasterOperation);
    try {
        const BitmapHead head = ReadHead(records, bitmap);
        const std::unique_ptr<CStream> stream = OpenBitmap(records, bitmap, head);
        const ImageInfo info = ReadInfo(*stream);
        VxPoint from = bitmap.sourceCorner;
        PixelSize part = bitmap.sourceSize;
        // One side of 0 is enough to select the whole picture, and the corner is then dropped as
        // well.
        if (part.width == 0 || part.height == 0) from = {}, part = {info.width, info.height};
        // Turns a bottom-up row number into one from the top: in a picture 100 high, a part 30
        // high at row 10 starts at 100 - 10 - 30 = 60.
        if (bitmap.countsFromBottom && head.height >= 0)
            from.y = WrapSub(WrapSub(info.height, from.y), part.height);

        // As large as it is seen. A part that extends beyond the picture shows the whole of it.
        const auto scaleOf = [](int32_t shown, int32_t wanted, int32_t existing) {
            // A part 200 wide shown on 100 pixels gives 0.5, so a picture 1000 wide is decoded at
            // 500. Mirrored sizes are negative, hence the absolute values.
            return std::fabs(double(shown)) / std::min(std::fabs(double(wanted)), double(existing));
        };
        const double scaleX = scaleOf(size.width, part.width, info.width),
                     scaleY = scaleOf(size.height, part.height, info.height);
        EngineBitmap picture = Decode(*stream,
                                      {std::max(1, ToInt(std::ceil(info.width * scaleX))),
                                       std::max(1, ToInt(std::ceil(info.height * scaleY)))},
                                      bitmap.rasterOperation);
        if (HasOpacity(bitmap, head)) Unmultiply(picture);
        // The decoded size can differ from the one asked for, so the part is converted with the
        // real one: if 1000 pixels became 500, x = 300 becomes 150.
        const double shrunkX = double(picture.width()) / info.width,
                     shrunkY = double(picture.height()) / info.height;
        auto shrink = [](int32_t value, double factor) { return ToInt(std::lround(value * factor)); };
        const ScopedValue opacity(canvas.painter.state.opacity, bitmap.opacity);
        // A mirrored picture is turned the other way.
        if ((size.width < 0) != (size.height < 0)) canvas.painter.state.rotation *= -1;
        canvas.painter.stretchBlt(place.left, place.top, size.width, size.height, picture,
                                  shrink(from.x, shrunkX), shrink(from.y, shrunkY),
                                  shrink(part.width, shrunkX), shrink(part.height, shrunkY),
                                  bitmap.rasterOperation);
    } catch (const EngineError&) {
    }
}

void drawDib(MetafileCanvas& canvas, const MetafileRecords& records, const MetafileBitmap& bitmap,
             VxPoint corner, VxPoint extent) {
    // A negative extent puts the end before the corner; DrawDibAt takes the sign of the difference
    // as mirroring.
    const VxPoint end(WrapAdd(corner.x, extent.x), WrapAdd(corner.y, extent.y));
    canvas.drawInBox({corner, end}, [&](const VxRect& place) { DrawDibAt(canvas, records, bitmap, place); });
}

MetafileBrushObject MakeBitmapBrush(const MetafileRecords& records, const MetafileBitmap& bitmap) {
    try {
        const std::unique_ptr<CStream> stream = OpenBitmap(records, bitmap, ReadHead(records, bitmap));
        // Called only for its check, which throws if the picture claims too many pixels.
        ReadInfo(*stream);
        // A brush has no place to be fitted to, so no size is asked for. Only the pixels are kept,
        // not the mask.
        return {.kind = MetafileBrushObject::Kind::picture, .picture = Decode(*stream, {}).pixels()};
    } catch (const EngineError&) {
        return {};
    }
}

}  // namespace kx
