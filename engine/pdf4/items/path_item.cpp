/*
 * Draws a path as a fill or a stroke, depending on which constructor made the item. Both
 * constructors compute the box in base units, and draw joins the item's matrix with that of the
 * context to get from path units to pixels. Upright rectangles, hairlines and rectilinear strokes
 * are moved to whole pixels and drawn in pixel coordinates; everything else goes to the canvas in
 * path units with the matrix set.
 */
#include "engine/pdf4/items/path_item.h"

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

namespace {

// Whether the path has only horizontal and vertical lines, like the rules of a table.
bool IsRectilinear(const CanvasPath& path) {
    // Points to the end point of the current verb, so point[-1] is where a line starts. A close
    // has no point and must not advance it.
    const CanvasPoint* point = path.points().data();
    for (const CanvasPath::Verb verb : path.verbs()) {
        if (verb == CanvasPath::Verb::cubic) return false;
        if (verb == CanvasPath::Verb::line && point[0].x != point[-1].x && point[0].y != point[-1].y)
            return false;
        if (verb != CanvasPath::Verb::close) ++point;
    }
    return true;
}

// Stroke adjustment (ISO 32000-1 10.6.5): lines of one width come out equally thick and sharp.
void StrokeOnPixels(Canvas& canvas, CanvasPath path, const CanvasMatrix& matrix, CanvasPaint& paint) {
    const double scale = matrix.meanScale();
    // At least one pixel: 0.3 becomes 1, and 2.4 becomes 2. The dashes are scaled as well, because
    // the path is in pixels when it is drawn.
    paint.strokeWidth = std::max(1.0, std::round(paint.strokeWidth * scale));
    for (double& length : paint.dashes) length *= scale;
    paint.dashPhase *= scale;
    const double half = paint.strokeWidth / 2;
    // Puts the edge of the line, not its middle, on a pixel boundary. With a width of 1, a middle
    // of 10.2 moves to 10.5 and fills exactly the pixel from 10 to 11; with a width of 2 it moves
    // to 10 and fills 9 to 11.
    const auto snap = [half](double middle) { return std::floor(middle - half + 0.499) + half; };
    path.transform(matrix);
    for (CanvasPoint& point : path.movablePoints()) point = {snap(point.x), snap(point.y)};
    canvas.drawPath(path, paint);
}

// Programs write the side of a rectangle and the start of the next one with two decimals each. Between them,
// the pixels that are nearest to either would leave a gap.
VxRect PixelsWithoutGap(CanvasRect rect, const CanvasMatrix& fromBase) {
    // Two hundredths of a point, in base units. Only the right and bottom edges grow, towards the
    // neighbour that should touch them, so `fromBase` must be the matrix of the context without
    // that of the path.
    constexpr double kRoundingError = 0.02 * kBaseDpi / 72;
    rect.right += kRoundingError * fromBase.meanScale();
    rect.bottom += kRoundingError * fromBase.meanScale();
    return NearestPixels(rect);
}

}  // namespace

CanvasRect StrokeBounds(const CanvasPath& path, const CanvasMatrix& matrix, const StrokeStyle& stroke) {
    constexpr double kThinnest = 0.5;  // base units
    // At right angles between upright lines a miter reaches no further along either axis than half
    // the width, so the limit would only inflate the box.
    const bool hasMiters = stroke.join == CanvasPaint::Join::miter && !IsRectilinear(path);
    const bool hasCorners = stroke.cap == CanvasPaint::Cap::square;
    // A width of 4 with a miter limit of 10 reaches 4 / 2 * 10 = 20 path units. The corner of a
    // square cap on a slanted line lies half the width times the root of 2 away.
    const double reach = std::max(hasMiters ? stroke.miterLimit : 1, hasCorners ? std::sqrt(2.0) : 1);
    return Inflated(matrix.mapRect(Inflated(path.bounds(), stroke.width / 2 * reach)), kThinnest);
}

PdfPathItem::PdfPathItem(CanvasPath path, const CanvasMatrix& matrix, std::shared_ptr<const Shader> shading)
    : m_path(std::move(path)), m_matrix(matrix), m_shading(std::move(shading)) {
    box = matrix.mapRect(m_path.bounds());
}

PdfPathItem::PdfPathItem(CanvasPath path, const CanvasMatrix& matrix, StrokeStyle stroke)
    : m_path(std::move(path)), m_matrix(matrix), m_stroke(std::make_unique<StrokeStyle>(std::move(stroke))) {
    // Reads the members, as the parameters have been moved from.
    box = StrokeBounds(m_path, matrix, *m_stroke);
}

size_t PdfPathItem::memorySize() const {
    constexpr size_t kGradientTable = 4096;
    // An estimate: one more byte for each point, and a flat amount for a shading, even if several
    // items share it.
    return sizeof *this + m_path.points().capacity() * (sizeof(CanvasPoint) + 1) +
           (m_stroke ? sizeof *m_stroke : 0) + (m_shading ? kGradientTable : 0);
}

void PdfPathItem::draw(const RenderContext& context) const {
    CanvasPaint paint = paintIn(context);
    const CanvasMatrix matrix = Concat(context.matrix, m_matrix);
    if (m_stroke)
        stroke(context, matrix, paint);
    else
        fill(context, matrix, paint);
}

void PdfPathItem::fill(const RenderContext& context, const CanvasMatrix& matrix, CanvasPaint& paint) const {
    Canvas& canvas = context.canvas;
    if (!m_shading && matrix.keepsRectangles()) {
        const CanvasRect bounds = matrix.mapRect(m_path.bounds());
        // Exactly one side is under a pixel, as in a rule 200 by 0.3 pixels drawn as a fill. It
        // becomes a rectangle on whole pixels whatever its outline, so that it does not fade.
        const bool isHairline = (bounds.width() < 1) != (bounds.height() < 1);
        if (isHairline || m_path.asRect()) {
            // Only opaque colours may grow over a neighbour; with a translucent one the overlap
            // would show as a strip. Hairlines do not grow, to keep their thickness.
            const bool hidesWhatIsBelow = (colour & kOpaque) == kOpaque && blendMode == BlendMode::sourceOver;
            const VxRect pixels = hidesWhatIsBelow && !isHairline ? PixelsWithoutGap(bounds, context.matrix)
                                                                  : NearestPixels(bounds);
            return canvas.drawRect(ToCanvasRect(pixels), paint);
        }
    }
    paint.shader = m_shading;
    paint.dither = true;
    // The path and its shading are both in path units, so one matrix places them together.
    canvas.setMatrix(matrix);
    canvas.drawPath(m_path, paint);
}

void PdfPathItem::stroke(const RenderContext& context, const CanvasMatrix& matrix, CanvasPaint& paint) const {
    constexpr double kLeastUnevenness = 0.01;

    m_stroke->applyTo(paint, matrix.meanScale());
    const CanvasPoint scale = matrix.scale();
    // StrokeOnPixels has one width for horizontal and vertical lines. Scales of 2 and 2.01 count
    // as even; with 2 and 3 the two directions need different widths, which only the matrix on the
    // canvas gives them.
    const bool scalesEvenly = std::fabs(scale.x - scale.y) <= scale.x * kLeastUnevenness;
    if (matrix.keepsRectangles() && scalesEvenly && IsRectilinear(m_path))
        return StrokeOnPixels(context.canvas, m_path, matrix, paint);
    context.canvas.setMatrix(matrix);
    context.canvas.drawPath(m_path, paint);
}

}  // namespace kx::pdf
