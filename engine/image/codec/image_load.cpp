/*
 * Decodes pictures into an EngineBitmap and chooses the size at which they are decoded. Memory,
 * files, compound streams and stored sources all lead to decodeStream, except for sources that are
 * linked pictures or unpack directly as a DIB. It detects the format, then sends metafiles to the
 * vector or bitmap renderer and other formats through a decoder and a PictureBuilder, and finally
 * applies the attributes. Engine errors end there as a status of the bitmap, which
 * decodeCompoundStream uses to retry at a smaller scale.
 */
#include "engine/image/codec/image_load.h"

#include <algorithm>
#include <optional>

#include "engine/api/protocol/document_kinds.h"
#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/codec/image_decoder.h"
#include "engine/image/codec/photo_turn.h"
#include "engine/image/metafile/metafile_decoder.h"

namespace kx {

namespace {

// Effects change pixels. What has none can be drawn as vectors, also a part of it.
bool HasEffects(const ImageAttributes& attributes) {
    // Only these three attributes may differ from the defaults. A field that is added to
    // ImageAttributes later thus counts as an effect until it is copied here too.
    ImageAttributes plain{.crop = attributes.crop};
    plain.backgroundColor = attributes.backgroundColor;
    plain.renderAlone = attributes.renderAlone;
    return attributes != plain;
}

// Where only the rectangle is given, the picture is wanted at its size.
DecodeOptions WithSize(DecodeOptions options) {
    // If one side is missing, both are taken from the rectangle. Its edges may be swapped: left
    // 300 and right 100 still give a width of 200.
    if (options.request && (options.width == 0 || options.height == 0)) {
        const VxRect& rect = options.request->rect;
        options.width = std::abs(WrapSub(rect.right, rect.left));
        options.height = std::abs(WrapSub(rect.bottom, rect.top));
    }
    return options;
}

// The rows before the damage are worth showing.
void DecodeUpToDamage(const ImageDecoder& decoder, CStream& stream, PictureBuilder& builder) {
    try {
        decoder.decode(stream, builder);
    } catch (const EngineError& error) {
        // Only damaged input is forgiven, and only once there are rows to show. Running out of
        // memory is passed on, so that the caller can retry with a smaller size.
        if (error.code() != kErrorCannotOpen || !builder.hasRows()) throw;
        NoteCaughtError("end of a picture");
    }
}

}  // namespace

// ---- Sizes

PixelSize ComputeDecodeSize(const ImageInfo& picture, size_t encodedSize, bool large) {
    const float share = !IsScreenZoomable() ? 1.0f : large ? 2.0f : 1.5f;
    const PixelSize limit{ToInt(static_cast<float>(GetScreenWidth()) * share),
                          ToInt(static_cast<float>(GetScreenHeight()) * share)};
    PixelSize size{picture.width, picture.height};
    const PixelSize fitted = FitSizeToArea(size, limit);
    const bool hasScreen = limit.width > 0 && limit.height > 0;
    // Without a known screen size the limit is empty, and the picture keeps its own size here.
    if (hasScreen && fitted.width < size.width && fitted.height < size.height) size = fitted;

    const double free = static_cast<double>(EngineHeapFreeBytes());
    // Depths below 16 bits are counted as 16, and a quarter is added: 24 bits give 3.75 bytes per
    // pixel, 8 bits give 2.5.
    const double pixelBytes = std::max(picture.bitCount, 16) / 8 * 1.25;
    int32_t divisor = 1;
    auto fits = [&] {
        const double pixels = double(size.width / divisor) * (size.height / divisor);
        // The file, the pixels and a tenth of the free heap must fit together. With 40,000,000
        // bytes free, a 2,000,000 byte file of 4000 x 3000 pixels at 24 bits would need
        // 51,000,000. Divisor 2 lowers that to 17,250,000, which fits.
        return static_cast<double>(encodedSize) + pixels * pixelBytes + free / 10 <= free;
    };
    while (divisor < 10 && !fits()) ++divisor;
    // The search ends at divisor 10 even if that is still too large, so decoding can run out of
    // memory all the same. A very narrow picture keeps at least one pixel per side.
    return {std::max(size.width / divisor, 1), std::max(size.height / divisor, 1)};
}

// The first step whose heap is exceeded sets the longest side. For a picture document with a heap
// of 8 MiB that is 800, so 1600 x 1200 gives 0.5. A picture that is already smaller gives 1, never
// more.
double GetDownscaleFactor(int32_t width, int32_t height, int32_t kind, int32_t mode) {
    constexpr int32_t kLeaveAlone = 13;
    if (mode == kLeaveAlone || width < 1 || height < 1) return 1;

    // The longest side that a heap of more than so many MiB can take.
    struct Step {
        size_t heap;
        int32_t side;
    };
    static constexpr Step kPictures[] = {{10, 1280}, {6, 800}, {3, 640}, {1, 360}, {0, 176}};
    static constexpr Step kPdf[] = {{19, 1400}, {11, 800}, {7, 480}, {4, 320}, {1, 240}, {0, 176}};
    static constexpr Step kOffice[] = {{11, 800}, {7, 480}, {4, 320}, {1, 240}, {0, 176}};
    static constexpr Step kOther[] = {{9, 640}, {4, 320}, {1, 240}, {0, 176}};
    constexpr int32_t kWithoutXmlFlag = 0xFFF;
    std::span<const Step> steps = kOther;
    switch (static_cast<EngineKind>(kind & kWithoutXmlFlag)) {
        case EngineKind::picture:
            steps = kPictures;
            break;
        case EngineKind::pdf:
            steps = kPdf;
            break;
        case EngineKind::text:
        case EngineKind::xls:
        case EngineKind::ppt:
        case EngineKind::textFit:
            steps = kOffice;
            break;
        default:
            break;
    }
    // Whole MiB, rounded down: 10.9 MiB is not more than 10 and gets the next lower step.
    const size_t heap = EngineHeapLimit() >> 20;
    // The last step is left out of the search. If no other matches, the end of the searched range
    // is that last step, so the iterator can be dereferenced in every case. Each table therefore
    // needs its smallest side at the end.
    const auto step =
        std::ranges::find_if(steps.first(steps.size() - 1), [&](Step s) { return heap > s.heap; });
    return std::min(1.0, double(step->side) / std::max(width, height));
}

// ---- Decoding

bool EngineBitmap::decodeStream(CStream& stream, const DecodeOptions& asked, ImageFormat formatByName) {
    // Lives until the function returns, so it covers the whole decoding and the handling of
    // errors.
    std::optional<NoYield> noYield;
    if (!asked.mayYield) noYield.emplace();
    DecodeOptions options = WithSize(asked);
    ImageAttributes attributes = options.attributes ? *options.attributes : ImageAttributes();
    // Such a picture has a mask of its own.
    if (attributes.transparentColor == kPixelsHaveOpacity) attributes.transparentColor = -1;

    const bool wasLocked = m_locked;
    releasePixels();
    try {
        ImageFormat format = DetectImageFormat(stream);
        if (format == kFormatUnknown) format = formatByName;
        std::shared_ptr<CStream> picture = OpenPicture(stream, format);

        // FoldImageType lets the zlib variant take this path too. The pixels are used as they are,
        // without the requested size or the attributes.
        if (wasLocked && FoldImageType(format) == kFormatDib) {
            setPixels(UnpackDib(picture->readRest().span()), Ownership::owned, true);
            if (hasPixels()) return true;
        }
        if (!IsMetafile(format)) {
            const ImageDecoder* decoder = FindImageDecoder(format);
            if (!decoder) throw DamagedData("unknown picture format");
            // The turn must be known before decoding, because the requested size is that of the
            // upright picture. For a photo turned by 90 degrees, a request of 600 x 800 becomes
            // 800 x 600 for the decoder, and Turned() exchanges the sides back.
            const PictureTurn turn = options.standsUpright ? decoder->readInfo(*picture).turn : PictureTurn();
            if (turn.exchangesSides()) std::swap(options.width, options.height);
            PictureBuilder builder(options);
            DecodeUpToDamage(*decoder, *picture, builder);
            setPixels(Turned(builder.pixels(), turn));
            setMask(Turned(builder.mask(), turn));
        } else if (options.request && options.request->painter && !HasEffects(attributes)) {
            // Success here does not mean that this bitmap has pixels: the drawing goes to the
            // painter of the request.
            DrawMetafileFromStream(*picture, *options.request, attributes, *this);
            return true;
        } else {
            // Effects need pixels, so the metafile is rendered first. Its background colour then
            // becomes transparent through a mask.
            setPixels(DecodeMetafile(*picture, {options.width, options.height}));
            setTransparentColorMask(kMetafileBackground, 0);
        }
        if (!hasPixels()) throw DamagedData("picture without pixels");
        applyAttributes(attributes);
    } catch (const EngineError& error) {
        NoteCaughtError("picture");
        // Rows that were set before the error are dropped, so a failed bitmap is empty. The status
        // tells lack of memory from bad input.
        releasePixels();
        m_status = error.code() == kErrorOutOfMemory ? kBitmapNoMemory : kBitmapInvalidInput;
    }
    return hasPixels();
}

bool EngineBitmap::decodeMemory(std::span<const uint8_t> data, const DecodeOptions& options) {
    CMemStream stream(data);
    return decodeStream(stream, options);
}

bool EngineBitmap::loadFile(const std::string& path, const DecodeOptions& options) {
    CFile file;
    // The extension only counts when the first bytes are not recognised.
    if (file.open(path, FileMode::read)) return decodeStream(file, options, ImageFormatFromExtension(path));
    releasePixels();
    m_status = kBitmapInvalidInput;
    return false;
}

bool EngineBitmap::decodeCompoundStream(CStream& stream, const DecodeOptions& asked) {
    constexpr int32_t kScaleStep = 5;
    DecodeOptions options = asked;
    // Stays in use if the header cannot be read.
    PixelSize size{320, 320};
    if (ImageInfo info; GetImageInfo(stream, info)) size = ComputeDecodeSize(info, stream.getSize());
    options.width = size.width;
    options.height = size.height;
    // Only lack of memory is worth another try. From 100 percent the scale falls in steps of 5,
    // and the attempt at 5 percent is the last.
    while (!decodeStream(stream, options) && status() == kBitmapNoMemory &&
           options.scalePercent > kScaleStep) {
        options.scalePercent -= kScaleStep;
    }
    return status() == kBitmapOk;
}

bool EngineBitmap::decodeSource(const DecodeOptions& asked, EngineBitmap* target) {
    EngineBitmap& bitmap = target ? *target : *this;
    if (m_source.picture) {
        if (asked.attributes) m_source.picture->copyAttributes(*asked.attributes);
        return m_source.picture->loadBitmap(asked, bitmap, false);
    }
    if (!m_source.data) return false;

    const SharedBytes data = m_source.data;
    DecodeOptions options = asked;
    ImageAttributes attributes = asked.attributes ? *asked.attributes : ImageAttributes();
    // A transparent colour from the caller has priority over the one stored with the source.
    if (attributes.transparentColor == -1) attributes.transparentColor = m_source.transparentColor;
    options.attributes = &attributes;
    options.standsUpright = m_source.standsUpright;
    // A DIB is tried first. Anything else is decoded as an encoded picture, where decodeStream
    // handles size and attributes; for a DIB both are done below, the size first.
    PixelBlockPtr own = UnpackDib(data.span());
    if (!own) return bitmap.decodeMemory(data.span(), options);

    bitmap.setPixels(std::move(own), Ownership::owned, m_locked);
    const bool hasSize = options.width > 0 && options.height > 0;
    if (hasSize && !bitmap.resize(options.width, options.height)) return false;
    return bitmap.applyAttributes(attributes);
}

}  // namespace kx
