/*
 * Draws a decoded image by resampling just the part that the clip shows and placing the result on
 * the canvas. Pictures whose edges stay upright, including mirrored ones and quarter turns, are
 * scaled to their exact size in pixels, band by band. Slanted ones are scaled to about their size
 * in one piece, and the canvas does the rest with a matrix. Both ways get their pixels from
 * Scaled, which applies stencil colour and mask. An image without a bitmap becomes a crossed box.
 */
#include "engine/pdf4/items/picture_item.h"

#include <algorithm>
#include <cmath>

#include "engine/common/task/task.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/resample.h"
#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

namespace {

// A picture of few samples is shown as blocks unless it asks for interpolation.
AxisWeights WeightsFor(int32_t source, int32_t target, int32_t from, int32_t to, bool interpolates) {
    constexpr int32_t kBlockyFrom = 4;
    // Each axis decides for itself. Ten samples on 39 pixels are smoothed, as 39 / 4 = 9 is below
    // 10; on 40 pixels they become blocks. Shrinking always takes box weights.
    const bool isSmoothed = target > source && (interpolates || target / kBlockyFrom < source);
    return (isSmoothed ? LinearWeights : BuildBoxWeights)(source, target, from, to);
}

Resampler ResamplerFor(const PixelBlock& source, PixelSize size, const VxRect& part, bool interpolates) {
    return {source,
            nullptr,
            MaskUse::multiplied,
            source.bounds(),
            WeightsFor(source.width, size.width, part.left, part.right, interpolates),
            WeightsFor(source.height, size.height, part.top, part.bottom, interpolates),
            part.left,
            part.right};
}

// Scales a part of the picture to this size, with its mask applied.
PixelBlockPtr Scaled(const PdfImageContent& content, uint32_t stencilColour, PixelSize size,
                     const VxRect& part) {
    // `part` is in pixels of the scaled picture, not of the source, and its top left corner
    // becomes pixel (0, 0) of the result.
    PixelBlockPtr scaled = NewTransparentPixels(part.right - part.left, part.bottom - part.top);
    Resampler colours = ResamplerFor(*content.bitmap, size, part, content.interpolates);
    std::optional<Resampler> mask;
    // Scaled to the same size and part as the colours, so the two match pixel by pixel even if the
    // mask has another resolution.
    if (content.mask) mask.emplace(ResamplerFor(*content.mask, size, part, content.interpolates));
    // Made opaque, so that the samples of the stencil alone decide how much ink is seen.
    const CanvasColor ink = CanvasColor::fromWord(stencilColour | kOpaque);
    for (int32_t y = part.top; y < part.bottom; ++y) {
        const std::span pixels(reinterpret_cast<CanvasColor*>(scaled->row(y - part.top)), scaled->width);
        const ChannelRow& row = colours.row(y);
        const uint8_t *red = row[0], *green = row[1], *blue = row[2];
        const uint8_t* opacity = colours.hasOpacity() ? row[3] : nullptr;
        if (content.bitmap->isMask) {
            for (size_t x = 0; x < pixels.size(); ++x) pixels[x] = ink.faded(red[x]);
        } else {
            for (size_t x = 0; x < pixels.size(); ++x)
                pixels[x] = {red[x], green[x], blue[x], opacity ? opacity[x] : uint8_t{255}};
        }
        if (!mask) continue;
        // Comes on top of the opacity that the stencil or the bitmap itself has given the pixel.
        const uint8_t* shares = mask->row(y)[0];
        for (size_t x = 0; x < pixels.size(); ++x) pixels[x] = pixels[x].faded(shares[x]);
    }
    return scaled;
}

void DrawPlaceholder(Canvas& canvas, const CanvasRect& rect) {
    constexpr uint32_t kFrame = 0xFF888888, kCross = 0xFFFF0000;
    const CanvasRect inner = Inflated(rect, -1);
    canvas.drawRect(rect, {.color = kWhite});
    canvas.drawRect(Inflated(rect, -0.5), {.color = kFrame, .style = CanvasPaint::Style::stroke});
    canvas.drawLine({inner.left, inner.top}, {inner.right, inner.bottom}, {.color = kCross});
    canvas.drawLine({inner.right, inner.top}, {inner.left, inner.bottom}, {.color = kCross});
}

// Whether the edges of the unit square stay horizontal and vertical to within a fraction of a pixel.
bool IsLevel(const CanvasMatrix& m) {
    constexpr double kUnseen = 0.05;
    // The matrix maps the unit square to pixels, so m[1] and m[3] are how far an edge drifts over
    // its whole length. With m[3] = 0.04 the top edge ends 0.04 pixels lower than it began, which
    // counts as level. The second test is the same for quarter turns, where m[0] and m[4] vanish
    // instead.
    return std::max(std::fabs(m[1]), std::fabs(m[3])) < kUnseen ||
           std::max(std::fabs(m[0]), std::fabs(m[4])) < kUnseen;
}

}  // namespace

size_t PdfImageContent::memorySize() const {
    // PdfPictureItem::memorySize leaves these bytes out, as several items can share one content.
    return sizeof *this + (bitmap ? GetDibTotalSize(*bitmap) : 0) + (mask ? GetDibTotalSize(*mask) : 0);
}

PdfPictureItem::PdfPictureItem(std::shared_ptr<const PdfImageContent> content, const CanvasMatrix& matrix)
    : m_content(std::move(content)), m_matrix(matrix) {
    box = matrix.mapRect(kUnitSquare);
}

void PdfPictureItem::draw(const RenderContext& context) const {
    const CanvasMatrix matrix = Concat(context.matrix, m_matrix);
    // Has to come first, since the other two branches read the bitmap.
    if (!m_content->bitmap)
        DrawPlaceholder(context.canvas, ToCanvasRect(NearestPixels(matrix.mapRect(kUnitSquare))));
    else if (IsLevel(matrix))
        drawLevel(context, matrix);
    else
        drawSlanted(context, matrix);
}

// Scales only the visible part, in the orientation of the image; the result is then mirrored or rotated pixel
// by pixel. Band by band, as a picture may fill the screen, and takes twice the memory of what it covers.
void PdfPictureItem::drawLevel(const RenderContext& context, const CanvasMatrix& matrix) const {
    constexpr int32_t kBandPixels = 1 << 18;

    // The scale follows from the whole rectangle, not from the visible part, so neither the clip
    // nor the bands shift the samples.
    const VxRect whole = NearestPixels(matrix.mapRect(kUnitSquare));
    const VxRect seen = Overlap(whole, context.canvas.clipBounds());
    if (!HasInside(seen)) return;
    const bool isTurned = std::fabs(matrix[1] * matrix[3]) > std::fabs(matrix[0] * matrix[4]);
    const double right = matrix[isTurned ? 1 : 0] < 0 ? -1 : 1, down = matrix[isTurned ? 3 : 4] < 0 ? -1 : 1;
    // The corner of the rectangle where the image's top left corner lands. For a mirrored picture
    // from 100 to 300, `right` is -1 and x is 300: column 0 starts at 300 and column 200 ends up
    // at 100.
    const double x = right < 0 ? whole.right : whole.left, y = down < 0 ? whole.bottom : whole.top;
    const CanvasMatrix placement =
        isTurned ? CanvasMatrix(0, right, x, down, 0, y) : CanvasMatrix(right, 0, x, 0, down, y);

    PixelSize size{whole.right - whole.left, whole.bottom - whole.top};
    // The size is that of the image before it is turned: 200 by 300 pixels on the canvas are 300
    // by 200 here.
    if (isTurned) std::swap(size.width, size.height);
    CanvasPaint paint = paintIn(context);
    // The pixels already have their final size and land on whole pixels, so filtering could only
    // blur them.
    paint.filterBitmaps = false;
    // A visible width of 1024 pixels gives bands of 256 rows.
    const int32_t rows = std::max(kBandPixels / (seen.right - seen.left), 1);
    for (int32_t top = seen.top; top < seen.bottom; top += rows) {
        if (context.yields) YieldToNextTask();
        const VxRect band(seen.left, top, seen.right, std::min(top + rows, seen.bottom));
        // The placement only mirrors, turns and moves, so it always has an inverse. In the
        // mirrored example above, canvas columns 100 to 150 need columns 150 to 200 of the scaled
        // picture.
        const VxRect part = TouchedPixels(placement.inverse()->mapRect(ToCanvasRect(band)));
        const PixelBlockPtr pixels = Scaled(*m_content, colour, size, part);
        // Without mirroring or turning, the part has the shape of the band and can be painted at
        // its corner. Otherwise the matrix is shifted by the start of the part, as the bitmap
        // holds nothing before it.
        if (!isTurned && right > 0 && down > 0)
            context.canvas.drawLayer(*pixels, band.topLeft(), paint);
        else
            context.canvas.drawBitmap(
                pixels, Concat(placement, {1, 0, double(part.left), 0, 1, double(part.top)}), paint);
    }
}

void PdfPictureItem::drawSlanted(const RenderContext& context, const CanvasMatrix& matrix) const {
    constexpr int32_t kLongestSide = 2048;
    constexpr double kMargin = 2;  // the pixels beside those that are seen

    const CanvasPoint shown = matrix.scale();
    // A picture shown at 3000.4 by 10.2 pixels is scaled to 2048 by 11, and the placement
    // stretches it the rest of the way. The limit also bounds the memory, as there are no bands
    // here.
    const PixelSize size{std::clamp(ToInt(std::ceil(shown.x)), 1, kLongestSide),
                         std::clamp(ToInt(std::ceil(shown.y)), 1, kLongestSide)};
    const CanvasMatrix placement = Concat(matrix, {1.0 / size.width, 0, 0, 0, 1.0 / size.height, 0});
    const std::optional<CanvasMatrix> toPicture = placement.inverse();
    // A picture squashed to a line has no inverse, and nothing is drawn.
    if (!toPicture) return;
    const CanvasRect seen = toPicture->mapRect(ToCanvasRect(context.canvas.clipBounds()));
    // The margin gives the filter neighbours at the edge of the clip. The overlap keeps the part
    // within the scaled picture, outside of which there are no samples.
    const VxRect part = Overlap(TouchedPixels(Inflated(seen, kMargin)), {0, 0, size.width, size.height});
    if (!HasInside(part)) return;
    const PixelBlockPtr pixels = Scaled(*m_content, colour, size, part);
    context.canvas.drawBitmap(pixels, Concat(placement, {1, 0, double(part.left), 0, 1, double(part.top)}),
                              paintIn(context));
}

}  // namespace kx::pdf
