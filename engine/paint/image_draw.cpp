// Pictures: copied, stretched, mirrored, rotated and drawn in perspective.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>

#include "engine/common/maths.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/paint/raster/image_spans.h"
#include "engine/paint/raster/scan_converter.h"
#include "engine/paint/raster_painter.h"

namespace kx {

namespace {

// Lets other tasks run between two runs of pixels.
template <typename Spans>
struct PainterYield {
    Spans spans;

    // Called once for each run of pixels, so a large picture gives way often while the inner
    // generator knows nothing about tasks. The wait comes before the run is generated, and the
    // result is that of the wrapped generator.
    bool generate(Rgba* colors, int32_t x, int32_t y, int32_t length) {
        ProgressTick();
        YieldToNextTask();
        return spans.generate(colors, x, y, length);
    }
};

// Limits a position to one billion either way, so that the difference of two results, at most two
// billion, still fits in an int32_t. ImageAxis::isPlain relies on this when it subtracts target
// from targetEnd.
int32_t OnPage(int64_t position) {
    constexpr int64_t kFar = 1'000'000'000;
    return static_cast<int32_t>(std::clamp(position, -kFar, kFar));
}

// Where one axis of a picture goes on the page, and which part of the picture that is. What the picture has
// of the part fills the whole target.
struct ImageAxis {
    // The parameters are 64 bits wide so that adding a size to a position can't overflow. Two
    // negative sizes cancel each other out, so only different signs mirror. For example, to 100,
    // toSize -50, from 0, fromSize 20 and a picture of 10 pixels give the source 0 to 10 and the
    // target 50 to 100, mirrored.
    ImageAxis(int64_t to, int64_t toSize, int64_t from, int64_t fromSize, int32_t pictureSize)
        : isMirrored((toSize < 0) != (fromSize < 0)) {
        auto [first, last] = std::minmax<int64_t>({from, from + fromSize});
        source = static_cast<int32_t>(std::clamp<int64_t>(first, 0, pictureSize));
        // The end is never put before the clamped start, so a part wholly beside the picture gets
        // a size of 0 instead of a negative one, which isEmpty() then reports.
        sourceSize = static_cast<int32_t>(std::clamp<int64_t>(last, source, pictureSize)) - source;
        auto [start, end] = std::minmax<int64_t>({to, to + toSize});
        target = OnPage(start);
        targetEnd = OnPage(end);
    }
    bool isEmpty() const { return sourceSize <= 0 || target >= targetEnd; }
    bool isPlain() const { return !isMirrored && targetEnd - target == sourceSize; }

    int32_t source, sourceSize;
    int32_t target, targetEnd;
    bool isMirrored;
};

// One axis of a picture that is copied at its own size. What the picture doesn't have of the part stays away,
// and the rest keeps its place.
struct CopyAxis {
    // A mirrored copy, of a negative size, starts at the same place.
    CopyAxis(int64_t to, int64_t from, int64_t wanted, int32_t pictureSize) {
        // Works out which pixels exist and moves the target by as much as is missing before them.
        // With from -5, wanted 20 and a picture of 10 pixels, the source is 0 to 10 and the target
        // starts at to + 5.
        int64_t length = std::abs(wanted);
        int64_t first = std::clamp<int64_t>(from, 0, pictureSize);
        int64_t last = std::clamp<int64_t>(from + length, first, pictureSize);
        source = static_cast<int32_t>(first);
        size = static_cast<int32_t>(last - first);
        // When mirrored, what is missing at the end of the part is missing at the start of the
        // target. With from 0, wanted -20 and 10 pixels, the target covers to + 10 up to to + 20.
        target = OnPage(to + (wanted < 0 ? from + length - last : first - from));
        targetSize = size;
        // A negative size reaches back from its start in ImageAxis, so the start moves to the far
        // end. The covered pixels stay the same.
        if (wanted < 0) {
            target += size;
            targetSize = -size;
        }
    }

    int32_t source, size;
    int32_t target, targetSize;
};

// Where the corners of a picture are seen.
std::array<PointD, 4> projectImageRect(const PaintBox& box, const ImageProjection& projection) {
    auto point = [](double x, double y) { return PointF{static_cast<float>(x), static_cast<float>(y)}; };
    // The corners go round from the top left by way of the top right. The projection works on
    // float points, and the result is widened to double for the PlaneMap in drawImage.
    std::array corners{point(box.left, box.top), point(box.right, box.top), point(box.right, box.bottom),
                       point(box.left, box.bottom)};
    ProjectRectCorners(corners, point((box.left + box.right) / 2, (box.top + box.bottom) / 2),
                       projection.tilt, projection.resolution, projection.zoom);
    std::array<PointD, 4> exact;
    std::ranges::transform(corners, exact.begin(), [](PointF corner) { return PointD(corner.x, corner.y); });
    return exact;
}

}  // namespace

// A transparent colour of -1 means that there is none; what is see-through comes from the mask of
// the bitmap, if it has one.
bool RasterPainter::bitBlt(int32_t x, int32_t y, const EngineBitmap& bitmap, int32_t srcX, int32_t srcY,
                           int32_t width, int32_t height, uint32_t rasterOperation) {
    return bitmap.hasPixels() && bitBltDIB(x, y, *bitmap.pixels(), srcX, srcY, width, height, -1,
                                           rasterOperation, bitmap.mask().get());
}

bool RasterPainter::bitBltDIB(int32_t x, int32_t y, const PixelBlock& pixels, int32_t srcX, int32_t srcY,
                              int32_t width, int32_t height, int32_t transparentColor,
                              uint32_t rasterOperation, const PixelBlock* mask) {
    // The part is cut to the picture first, so that both sizes agree on each axis and stretchDIB
    // can still take its plain copy. If nothing is left, the sizes are 0 and the result is false.
    CopyAxis across(x, srcX, width, pixels.width), down(y, srcY, height, pixels.height);
    return stretchBltDIB(across.target, down.target, across.targetSize, down.targetSize, pixels,
                         across.source, down.source, across.size, down.size, transparentColor,
                         rasterOperation, mask);
}

bool RasterPainter::stretchBlt(int32_t x, int32_t y, int32_t width, int32_t height,
                               const EngineBitmap& bitmap, int32_t srcX, int32_t srcY, int32_t srcWidth,
                               int32_t srcHeight, uint32_t rasterOperation) {
    return bitmap.hasPixels() && stretchBltDIB(x, y, width, height, *bitmap.pixels(), srcX, srcY, srcWidth,
                                               srcHeight, -1, rasterOperation, bitmap.mask().get());
}

bool RasterPainter::stretchBltDIB(int32_t x, int32_t y, int32_t width, int32_t height,
                                  const PixelBlock& pixels, int32_t srcX, int32_t srcY, int32_t srcWidth,
                                  int32_t srcHeight, int32_t transparentColor, uint32_t rasterOperation,
                                  const PixelBlock* mask) {
    // The guard is taken here and not in stretchDIB, because that calls itself again with a copied
    // or reduced picture and is also used by drawMaskedBitmap under a guard of its own.
    NoYield guard;
    return stretchDIB(x, y, width, height, pixels, srcX, srcY, srcWidth, srcHeight, transparentColor,
                      rasterOperation, mask);
}

// Tells whether the state leaves pixels exactly as they are, which is the condition for copying
// them without the rasterizer. Whole turns such as 360 or -720 degrees count as no rotation.
bool RasterPainter::keepsPixels() const {
    return state.opacity == 255 && state.rotation % 360 == 0 && !imageProjection &&
           m_drawMode == DrawMode::copy && !clipMask();
}

bool RasterPainter::stretchDIB(int32_t x, int32_t y, int32_t width, int32_t height, const PixelBlock& pixels,
                               int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight,
                               int32_t transparentColor, uint32_t rasterOperation, const PixelBlock* mask) {
    // A mask must have 8 bits per pixel and the size of the picture, for both are read at the same
    // positions.
    if (!m_surface || m_pathOpen || (mask && (mask->bitCount != 8 || mask->size() != pixels.size())))
        return false;
    ImageAxis across(x, width, srcX, srcWidth, pixels.width);
    ImageAxis down(y, height, srcY, srcHeight, pixels.height);
    if (across.isEmpty() || down.isEmpty()) return false;

    const VxRect target(across.target, down.target, across.targetEnd, down.targetEnd);
    const bool isOpaque = !mask && transparentColor == -1 && rasterOperation == kSourceCopy;
    if (across.isPlain() && down.isPlain() && isOpaque && keepsPixels() &&
        PictureReader(pixels, 255).isReadable()) {
        // The source moves by as much as the clip box cuts off. If the target starts at 10 and the
        // clip box at 25, reading starts 15 pixels further into the part. A target wholly outside
        // the clip box is still a success, as there is nothing to paint.
        const VxRect seen = Overlap(target, clipBox());
        if (HasInside(seen)) {
            DibCopyRect(*m_surface, seen.left, seen.top, pixels, across.source + seen.left - target.left,
                        down.source + seen.top - target.top, seen.right - seen.left, seen.bottom - seen.top);
        }
        return true;
    }

    // What is copied within one bitmap must be read before it is painted over.
    if (pixels.pixels == m_surface->pixels) {
        // The duplicate has pixels of its own, so the second call doesn't come back to this
        // branch. If there is no duplicate, nothing is painted and the result is false.
        PixelBlockPtr copy = DibDuplicate(pixels);
        return copy && stretchDIB(x, y, width, height, *copy, srcX, srcY, srcWidth, srcHeight,
                                  transparentColor, rasterOperation, mask);
    }

    // Only a whole picture, plainly copied and without a transparent colour in effect, is replaced
    // by a reduced one before it is turned. If ReducedToTurn gives nothing, the picture itself is
    // drawn below.
    const bool isWhole = across.sourceSize == pixels.width && down.sourceSize == pixels.height;
    if (state.rotation % 360 != 0 && isWhole && rasterOperation == kSourceCopy &&
        (mask || transparentColor == -1)) {
        // These are page pixels per picture pixel: a picture 1000 pixels wide on a target of 250
        // has a scale of 0.25.
        const double scaleX = double(target.right - target.left) / pixels.width,
                     scaleY = double(target.bottom - target.top) / pixels.height;
        if (const ScaledImage reduced = ReducedToTurn(pixels, mask, scaleX, scaleY)) {
            const PixelBlock& small = *reduced.pixels;
            // A mirrored axis starts at the far end with a negative size, so that ImageAxis finds
            // the same mirroring again for the reduced picture.
            return stretchDIB(x, y, width, height, small, srcWidth < 0 ? small.width : 0,
                              srcHeight < 0 ? small.height : 0, srcWidth < 0 ? -small.width : small.width,
                              srcHeight < 0 ? -small.height : small.height, -1, kSourceCopy,
                              reduced.mask.get());
        }
    }

    PictureReader picture(pixels, state.opacity);
    picture.setPart(across.source, down.source, across.sourceSize, down.sourceSize, across.isMirrored,
                    down.isMirrored);
    // With a mask the transparent colour is ignored.
    if (mask)
        picture.setOpacity(mask);
    else
        picture.setTransparentColor(transparentColor);
    // Mirroring on one axis reverses the direction of a turn. Mirroring on both is itself a half
    // turn and leaves the direction alone.
    int32_t angle = across.isMirrored != down.isMirrored ? -state.rotation : state.rotation;
    return drawImage(picture, target, angle, rasterOperation);
}

bool RasterPainter::drawMaskedBitmap(const PixelBlock& pixels, int32_t x, int32_t y, int32_t width,
                                     int32_t height, const PixelBlock* colorMask) {
    NoYield guard;
    // Without a colour mask the sizes may be negative and mirror the picture; with one, they must
    // be positive.
    if (!colorMask) return stretchDIB(x, y, width, height, pixels, 0, 0, pixels.width, pixels.height);
    if (!m_surface || m_pathOpen || width <= 0 || height <= 0) return false;
    if (colorMask->bitCount != 16 || colorMask->size() != pixels.size()) return false;
    // The ends are added up in 64 bits, for x + width may not fit in 32.
    const VxRect target(OnPage(x), OnPage(y), OnPage(int64_t{x} + width), OnPage(int64_t{y} + height));
    PictureReader picture(pixels, state.opacity);
    picture.setColorMask(colorMask);
    return drawImage(picture, target, state.rotation, kSourceCopy);
}

// Covers the area, which is the picture's own size at the page origin cut to the rectangle, with
// the picture repeated at the given percentage. The percentage must be positive because it is
// divided by.
void RasterPainter::drawTransformedBitmap(const PixelBlock& pixels, const VxRect* rect, int32_t percent) {
    if (!m_surface || m_pathOpen || percent <= 0) return;
    NoYield guard;
    VxRect area(0, 0, pixels.width, pixels.height);
    if (rect) area = Overlap(area, *rect);
    PictureReader picture(pixels, state.opacity);
    if (!HasInside(area) || !picture.isReadable()) return;

    // Leads from the page back to the picture, hence the inverse scale: at 50 percent, 10 pixels
    // from the corner of the area is 20 pixels into the picture.
    agg::trans_affine toTile;
    toTile.translate(-area.left, -area.top);
    toTile.scale(100.0 / percent);
    std::optional<agg::trans_affine> turn = buildRotation(PaintBox(area), false);
    PaintPath outline;
    outline.addRectD(area.left, area.top, area.right, area.bottom);
    startOutline().addPath(outline, turn ? &*turn : nullptr);
    PerspectiveImageSpanGen spans(picture, PlaneMap(toTile), PerspectiveImageSpanGen::Sampling::repeated);
    m_rasterizer->renderSpans(*m_renderer, spans);
}

// Splits an operation into what the renderer does and the colour it does it with. An operation
// with the kRawPixel bit carries its colour in its other bits, so the renderer gets only the bare
// bit and the colour separately.
void RasterPainter::useRasterOperation(uint32_t operation) {
    bool paintsGivenColor = (operation & kRawPixel) != 0;
    m_renderer->rasterOperation = paintsGivenColor ? kRawPixel : operation;
    m_renderer->operationColor = operation == kWhiteness ? Rgba{255, 255, 255, 255} : Rgba{0, 0, 0, 255};
    if (paintsGivenColor) {
        // Here red is the highest byte.
        m_renderer->operationColor = {BlueOf(operation), GreenOf(operation), RedOf(operation), 255};
    }
}

// Paints the mapped outline of the picture and lets a span generator look up the colour of each
// page pixel in the picture. All checks come before the outline is started, so a refused picture
// leaves the rasterizer alone.
bool RasterPainter::drawImage(const PictureReader& picture, const VxRect& target, int32_t angle,
                              uint32_t rasterOperation) {
    if (!picture.isReadable()) return false;
    PaintBox box(target);
    double width = picture.width(), height = picture.height();
    agg::trans_affine place;
    // The middle of the picture goes to the origin first, because scaling and turning work about
    // the origin. For a picture of 100 by 50 and a box from (10, 20) to (210, 120), the corner (0,
    // 0) becomes (-50, -25), then (-100, -50), and ends at (10, 20).
    place.translate(-width / 2, -height / 2);
    place.scale((box.right - box.left) / width, (box.bottom - box.top) / height);
    if (angle % 360 != 0) place.rotate(DegToRad(angle));
    place.translate((box.left + box.right) / 2, (box.top + box.bottom) / 2);
    PlaneMap toPage(place);
    // The perspective comes last, so it applies to the picture as it already lies turned on the
    // page.
    if (imageProjection) toPage = toPage.then(PlaneMap(box, projectImageRect(box, *imageProjection)));
    // The generators need the way from the page to the picture. A map that can't be reversed, such
    // as one that flattens the picture to a line, gives values that aren't finite.
    PlaneMap toPicture = toPage.inverse();
    if (!toPicture.isFinite()) return false;

    ScanlineRasterizer& outline = startOutline();
    useRasterOperation(rasterOperation);
    PaintPath corners;
    corners.addRectD(0, 0, width, height);
    outline.addPath(corners, &toPage);
    // An upright picture needs no map, only its target and the clip box; its mirroring is already
    // in the reader.
    if (angle % 360 == 0 && !imageProjection) {
        PainterYield<AffineImageSpanGen> spans{{picture, target, clipBox()}};
        outline.renderSpans(*m_renderer, spans);
    } else {
        // Operations combine pixels bit by bit.
        const auto sampling = rasterOperation == kSourceCopy ? PerspectiveImageSpanGen::Sampling::smooth
                                                             : PerspectiveImageSpanGen::Sampling::nearest;
        PainterYield<PerspectiveImageSpanGen> spans{{picture, toPicture, sampling}};
        outline.renderSpans(*m_renderer, spans);
    }
    return true;
}

}  // namespace kx
