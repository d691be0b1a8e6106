/*
 * Paints a picture as vectors if it can, and otherwise from pixels that are decoded for the size
 * shown. The pixels stay in the picture as a cache: each drawing first checks whether they are
 * enough, and decodes again only if they are not. The result, with its attributes applied, goes
 * into a separate bitmap, from which the painter is filled. If memory runs out while decoding, the
 * size is halved until it fits or a gap is noted. DecodeWithPauses fills the same cache ahead of a
 * drawing.
 */
#include "engine/image/codec/picture_paint.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/memory/heap.h"
#include "engine/common/numbers.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"

namespace kx {

namespace {

// The pixels of what is drawn anew for each size: as many as are shown, within what screen and memory allow.
PixelSize SizeToDraw(PixelSize size) {
    ImageInfo shown;
    shown.width = size.width;
    shown.height = size.height;
    return ComputeDecodeSize(shown, 0, true);
}

// At this size or the picture's own, whichever is smaller.
DecodeOptions OptionsFor(PixelSize size, const ImageInfo& info) {
    // Pixels are not asked for beyond the picture's own: one of 100 x 80 shown at 400 x 320 is
    // decoded at 100 x 80 and enlarged while drawing. A metafile has no such limit, so it takes
    // the size shown.
    const PixelSize own =
        IsMetafile(ImageFormat{info.type}) ? SizeToDraw(size) : PixelSize{info.width, info.height};
    return {.width = std::min(size.width, own.width), .height = std::min(size.height, own.height)};
}

// Whether decoding would not give more pixels.
bool IsDecoded(const EngineBitmap& picture, const DecodeOptions& options, const ImageInfo& info) {
    if (!picture.hasPixels()) return false;
    const bool isWide = picture.width() >= options.width, isHigh = picture.height() >= options.height;
    // Metafiles keep their proportions, whatever is asked for.
    if (IsMetafile(ImageFormat{info.type})) return isWide || isHigh;
    if (isWide && isHigh) return true;
    // The pixels are too small here, but count as enough if better ones would not fit; otherwise
    // each drawing would try again in vain. For 4000 x 3000 wanted at 1000 x 1000 the reductions
    // are 4 and 3, so the smaller, 3, gives 1333 x 1000 pixels, or 2,666,000 bytes. The present
    // pixels count as free, since new ones replace them. The inner and outer maximum both prevent
    // a division by zero.
    const auto reduction = [](int32_t own, int32_t wanted) { return std::max(own / std::max(wanted, 1), 1); };
    const int32_t factor =
        std::min(reduction(info.width, options.width), reduction(info.height, options.height));
    const size_t bytes = sizeof(uint16_t) * (info.width / factor) * (info.height / factor);
    return bytes > EngineHeapFreeBytes() + picture.getDibSize();
}

bool DecodeAt(EngineBitmap& picture, PixelSize size) {
    return FillWithinMemory(size, [&](PixelSize smaller) {
        // The status tells lack of memory from a broken picture, and only the former is tried
        // again at half the size.
        return WasFilled(picture.decodeSource({.width = smaller.width, .height = smaller.height}), picture);
    });
}

bool DecodeFor(EngineBitmap& picture, const DecodeOptions& options, const ImageInfo& info) {
    return IsDecoded(picture, options, info) || DecodeAt(picture, {options.width, options.height});
}

// While fingers move, the next step needs the same pixels.
bool MustFreePixels() {
    constexpr size_t kLeastRoom = 2 << 20;
    return Globals().gesture.isRunning() ? EngineHeapFreeBytes() < kLeastRoom : EngineHeapIsLow();
}

// A source without encoded bytes, such as a chart, draws itself for the size that it is shown at.
bool DrawFromSource(EngineBitmap& picture, PixelSize size) {
    const PixelSize drawn = SizeToDraw(size);
    // The size must match exactly, whereas encoded pictures may also use larger pixels.
    if (picture.hasPixels() && picture.getSize() == drawn) return true;
    return DecodeAt(picture, drawn);
}

void DrawPixels(RasterPainter& painter, const EngineBitmap& pixels, const VxRect& place) {
    const DrawingState& state = painter.state;
    const bool isUpright = state.rotation % 360 == 0 && state.flip == FlipMode::none;
    // Without rotation, mirroring, opacity or a mask, a scaled copy does the work of a brush.
    if (isUpright && state.opacity == 255 && !painter.isMasked()) {
        const VxRect& clip = painter.getClipRect();
        painter.bitmap()->drawScaledFrom(
            place, pixels, clip.isDegenerate() ? VxRect(0, 0, painter.width(), painter.height()) : clip);
        return;
    }
    RasterBrush picture;
    picture.setImageBrush(pixels.pixels(), pixels.mask());
    picture.setRotationFlag(true);
    // Declared after the brush, so the selection ends while the brush still exists.
    const BrushSelection selection(painter, picture);
    painter.fillRect(place.left, place.top, place.right, place.bottom);
}

// A transparent colour is matched while the picture is decoded: afterwards dithering has blurred the
// difference between similar colours.
bool PrepareWithoutColor(const EngineBitmap& picture, PixelSize size, const ImageAttributes& look,
                         EngineBitmap& shown) {
    ImageSource source = picture.source();
    source.transparentColor = look.transparentColor;
    source.picture = nullptr;  // it would decode the bytes without regard to the colour
    EngineBitmap decoded;
    decoded.setSourceRecord(source);
    ImageAttributes others = look;
    // Without the colour, the nested call takes the ordinary path and cannot come back here.
    others.transparentColor = -1;
    return preparePictureBitmap(decoded, size, others, shown);
}

}  // namespace

PixelSize SizeBeforeCrop(PixelSize shown, const ImageCrop& crop) {
    const auto whole = [](int32_t side, double cut) {
        // With 0.25 cut off on both sides, 300 visible pixels belong to a side of 300 / 0.5 = 600.
        // A cut of 0 or less, or of the whole side, leaves the size unchanged.
        return cut > 0 && cut < 1 ? ToInt(side / (1 - cut)) : side;
    };
    return {whole(shown.width, crop.left + crop.right), whole(shown.height, crop.top + crop.bottom)};
}

Filled WasFilled(bool isDone, const EngineBitmap& bitmap) {
    if (isDone) return Filled::yes;
    return bitmap.status() == kBitmapNoMemory ? Filled::noMemory : Filled::no;
}

bool FillWithinMemory(PixelSize size, const std::function<Filled(PixelSize)>& fill) {
    for (;;) {
        const Filled filled = fill(size);
        if (filled != Filled::noMemory) return filled == Filled::yes;
        // Both sides are at least 2 when they are halved, so neither becomes 0. For example, 5 x 3
        // is followed by 2 x 1, which is the last attempt.
        if (size.width < 2 || size.height < 2) {
            WorkBudget::noteGap();
            return false;
        }
        size = {size.width / 2, size.height / 2};
    }
}

bool preparePictureBitmap(EngineBitmap& picture, PixelSize size, const ImageAttributes& look,
                          EngineBitmap& shown) {
    const RoughScaling sharp(false);
    const bool isEncoded = static_cast<bool>(picture.getSourceData());
    if (isEncoded && look.transparentColor != -1) return PrepareWithoutColor(picture, size, look, shown);
    if (isEncoded) {
        ImageInfo info;
        if (!picture.getSourceInfo(info) ||
            !DecodeFor(picture, OptionsFor(SizeBeforeCrop(size, look.crop), info), info))
            return false;
    } else if (picture.getSourcePicture() && !DrawFromSource(picture, SizeBeforeCrop(size, look.crop))) {
        return false;
    }
    // Attributes are applied to `shown` and not to the picture, whose pixels may be needed next
    // with other attributes.
    const bool isShown = look == ImageAttributes()
                             ? shown.borrowFrom(picture)
                             : shown.assignPixels(picture) && shown.applyAttributes(look);
    if (!isShown) WorkBudget::noteGap();
    // Only pixels that can be made again from a source are given up, and not before `shown` has
    // been prepared from them.
    if (picture.hasSource() && MustFreePixels()) picture.releasePixels();
    return isShown;
}

void DecodeWithPauses(EngineBitmap& picture, PixelSize size) {
    ImageInfo info;
    if (!picture.hasSourceData() || !picture.getSourceInfo(info) || IsMetafile(ImageFormat{info.type}))
        return;
    // The size is that of the whole picture: unlike in preparePictureBitmap, no crop is added
    // here.
    const DecodeOptions options = OptionsFor(size, info);
    if (IsDecoded(picture, options, info)) return;
    // Frees the old pixels first, to make room for the new ones.
    picture.releasePixels();
    EngineBitmap decoded;  // another task may draw the picture meanwhile
    decoded.setSourceRecord(picture.source());
    // Checked again after decoding, because a drawing in another task may have filled the picture
    // in the meantime; its pixels are then kept.
    if (!DecodeFor(decoded, options, info) || IsDecoded(picture, options, info)) return;
    picture.setPixels(decoded.pixels());
    picture.setMask(decoded.mask());
}

bool DrawAsVectors(RasterPainter& painter, EngineBitmap& picture, const VxRect& place,
                   const ImageAttributes& look) {
    const DrawingState& state = painter.state;
    // Comparing with default attributes that have the same crop shows whether anything but the
    // crop is set.
    if (state.rotation % 360 != 0 || state.flip != FlipMode::none ||
        look != ImageAttributes{.crop = look.crop})
        return false;
    const SharedBytes encoded = picture.getSourceData();
    if (!IsMetafile(DetectPlainImageFormat(encoded.span(), encoded.size()))) return false;
    DecodeRequest request{.painter = &painter, .rect = place};
    // The request directs the output to the painter, so this bitmap only serves to make the call.
    EngineBitmap unused;
    return unused.decodeMemory(encoded.span(), {.attributes = &look, .request = &request, .mayYield = false});
}

bool DrawPagePicture(RasterPainter& painter, EngineBitmap& picture, const VxRect& place,
                     const ImageAttributes& look) {
    const PixelSize size{place.right - place.left, place.bottom - place.top};
    if (!painter.bitmap() || size.width < 1 || size.height < 1) return false;
    // Comes first because it needs no pixels; if it fails, the picture is still drawn from pixels.
    if (DrawAsVectors(painter, picture, place, look)) return true;
    EngineBitmap shown;
    if (!preparePictureBitmap(picture, size, look, shown)) return false;
    DrawPixels(painter, shown, place);
    return true;
}

}  // namespace kx
