// How every shape is drawn: filled with the brush, then stroked with the pen, each through the scan
// converter.
#include <agg_conv_adaptor_vcgen.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/common/maths.h"
#include "engine/paint/figure.h"
#include "engine/paint/line_end.h"
#include "engine/paint/raster/dashes.h"
#include "engine/paint/raster/image_spans.h"
#include "engine/paint/raster/pixels565.h"
#include "engine/paint/raster/scan_converter.h"
#include "engine/paint/raster/stroke_outline.h"
#include "engine/paint/raster/visible_lines.h"
#include "engine/paint/raster_painter.h"

namespace kx {

namespace {

// Paints a shape record in two passes, inside and then outline. RasterPainter::draw hands the
// record to the recorder while a path is open; otherwise FigureMaker turns it into a Figure, and
// paint sends its paths through the rasterizer to the renderer. Both passes share one rasterizer,
// so startOutline has to come before the vertices and settings of each. Strokes, dashes and
// arrowheads are collected into one outline and painted in a single sweep, so that a translucent
// pen does not blend twice where they overlap.
void AddStroke(ScanlineRasterizer& rasterizer, PaintPath& line, double width, LineCap cap, LineJoin join,
               const agg::trans_affine* turn, PixelAlignment alignment = PixelAlignment::edges) {
    agg::conv_adaptor_vcgen<PaintPath, StrokeOutliner> outline(line);
    outline.generator().setWidth(width, alignment);
    outline.generator().setCap(cap);
    outline.generator().setJoin(join);
    rasterizer.addPath(outline, turn);
}

// With the tip at the origin, on a line that runs to the right.
PaintPath ArrowheadShape(Arrowhead arrowhead, const LineEnd& size) {
    double length = size.length, width = size.halfWidth;
    PaintPath path;
    switch (arrowhead.type) {
        case ArrowheadType::triangle:
            path.addPolyline(std::array{PointD(0, 0), PointD(length, -width), PointD(length, width)}, true);
            break;
        case ArrowheadType::stealth:
            path.addPolyline(std::array{PointD(0, 0), PointD(length, -width), PointD(size.notch, 0),
                                        PointD(length, width)},
                             true);
            break;
        // Diamonds and ovals are centred on the end of the line and so reach `length` beyond it,
        // while triangles start exactly there.
        case ArrowheadType::diamond:
            path.addPolyline(
                std::array{PointD(-length, 0), PointD(0, -width), PointD(length, 0), PointD(0, width)}, true);
            break;
        case ArrowheadType::oval:
            path.addEllipse(Oval({0, 0}, length, width));
            break;
        // Other types give an empty path, which adds nothing to the outline. Open arrowheads are
        // stroked in AddArrowhead instead.
        default:
            break;
    }
    return path;
}

void AddArrowhead(ScanlineRasterizer& rasterizer, const PenAttributes& pen, const Figure::Tip& tip,
                  const agg::trans_affine* turn) {
    agg::trans_affine place;
    // The shape's positive x axis is turned towards `behind`. With the tip at (10, 0) and `behind`
    // at (0, 0) the angle is 180 degrees, so the shape's point (4, 0) lands on (6, 0).
    place.rotate(std::atan2(tip.behind.y - tip.point.y, tip.behind.x - tip.point.x));
    place.translate(tip.point.x, tip.point.y);
    // The tip is given in coordinates before the shape's rotation, so `turn` must be applied after
    // placing the arrowhead.
    if (turn) place.multiply(*turn);

    LineEnd size = LineEnd::metrics(pen, tip.arrowhead);
    if (tip.arrowhead.type == ArrowheadType::open) {
        double back = size.notch + size.length;
        PaintPath arrow;
        arrow.addPolyline(
            std::array{PointD(back, -size.halfWidth), PointD(size.notch, 0), PointD(back, size.halfWidth)});
        AddStroke(rasterizer, arrow, pen.effectiveWidth, LineCap::round, LineJoin::miter, &place);
    } else {
        rasterizer.addPath(ArrowheadShape(tip.arrowhead, size), &place);
    }
}

// A round or square cap is a part of its dash: otherwise it would fill the gap to the next one.
std::vector<double> WithRoomForCaps(std::vector<double> dashes, LineCap cap, double width) {
    constexpr double kShortest = 0.01;
    if (cap == LineCap::butt) return dashes;
    // Entries alternate between dash and gap. With width 4, {10, 5} becomes {6, 9}, and two caps
    // of 2 restore the visible 10 and 5. A dash of 3 shrinks to 0.01 and its gap gains 2.99, so
    // the period is unchanged and no dash drops to zero. An unpaired last entry stays as it is.
    for (size_t i = 0; i + 1 < dashes.size(); i += 2) {
        const double cut = std::min(width, dashes[i] - kShortest);
        dashes[i] -= cut;
        dashes[i + 1] += cut;
    }
    return dashes;
}

// In exclusive-or mode these are drawn a second time to erase them, which works only without anti-aliasing.
bool IsPolygonal(const PathRecord& record) {
    auto points = std::get_if<PointsRecord>(&record);
    return points ? points->kind == PointsRecord::polygon : std::holds_alternative<PolyPolygonRecord>(record);
}

}  // namespace

bool RasterPainter::draw(PathRecord record, Parts parts) {
    if (!m_surface || !IsFigure(record)) return false;
    // Only the geometry is recorded: `parts` is dropped here, and filling or stroking is chosen
    // later for the whole path.
    if (m_pathOpen) return m_recorder.add(std::move(record));

    PointD position(m_x, m_y);
    FigureMaker maker(*m_pen, state, position);
    maker.fills = parts != Parts::stroke && m_brush->kind() != BrushKind::none;
    maker.strokes = parts != Parts::fill && m_pen->style != kPenNone;
    maker.isDashed = !state.solidOnly && !m_pen->makeDashArray().empty();
    // `solidOnly` turns off dashes and also reduces compound pens to a single line.
    maker.singleLines = state.solidOnly;
    maker.fillsFlatPolygons = m_drawMode != DrawMode::exclusiveOr;
    Figure figure = std::visit(maker, record);
    if (m_drawMode == DrawMode::exclusiveOr && IsPolygonal(record)) figure.isAliased = true;
    // The maker works on a local position, which is copied back before painting. The current
    // position therefore moves even if the figure has nothing to paint.
    m_x = position.x;
    m_y = position.y;
    return paint(figure);
}

bool RasterPainter::paint(Figure& figure) {
    bool fills = figure.inside.total_vertices() != 0;
    bool strokes = !figure.strokes.empty();
    if (!fills && !strokes) return false;

    // The same box serves rotation and brush, so shapes drawn under common fill bounds turn about
    // one centre and share one gradient.
    PaintBox box = m_fillBounds ? PaintBox(*m_fillBounds) : figure.box;
    std::optional<agg::trans_affine> turn = buildRotation(box, figure.turnsAboutWholePixel);
    if (fills) {
        ScanlineRasterizer& outline = startOutline();
        // Must follow startOutline, which resets the rasterizer's settings.
        outline.aliased = figure.isAliased;
        outline.setInside(figure.inside, turn ? &*turn : nullptr);
        fillWithBrush(box, figure.isRound);
    }
    // The pen comes after the brush, so the inner half of a line covers the edge of the filled
    // area.
    if (strokes) {
        startOutline();
        addStrokes(figure, turn ? &*turn : nullptr);
        fillWithPen();
    }
    return true;
}

void RasterPainter::fillSolidRect(int32_t left, int32_t top, int32_t right, int32_t bottom, uint32_t color) {
    RectRecord rect{{left, top, right, bottom}};
    if (!m_surface) return;
    // An open path takes just the rectangle; the colour is not kept.
    if (m_pathOpen) return static_cast<void>(m_recorder.add(rect));

    // FigureMaker needs a position, but a rectangle does not move it, so this one is discarded.
    PointD position(0, 0);
    FigureMaker maker(*m_pen, state, position);
    maker.fills = true;
    Figure figure = maker(rect);
    std::optional<agg::trans_affine> turn = buildRotation(figure.box, false);
    startOutline().setInside(figure.inside, turn ? &*turn : nullptr);
    m_rasterizer->renderSolid(*m_renderer, Rgba::of(color, state.opacity));
}

ScanlineRasterizer& RasterPainter::startOutline() {
    // The settings are passed on anew for each outline, since the draw mode and clipping may
    // change between shapes. The clip box is set before any vertex is added because setting it
    // drops the outline.
    m_renderer->drawMode = m_drawMode;
    m_renderer->rasterOperation = kSourceCopy;
    m_renderer->clipMask = clipMask();
    m_rasterizer->resetAll();
    m_rasterizer->setClipBox(clipBox());
    return *m_rasterizer;
}

// Quarter turns are exact: after a rounding error an edge between two pixels would fall to the one or the
// other, depending on where the bitmap begins.
static agg::trans_affine TurnBy(int32_t degrees) {
    if (degrees % 90 != 0) return agg::trans_affine_rotation(DegToRad(degrees));
    constexpr double kSines[] = {0, 1, 0, -1};
    // The remainder keeps the sign of the dividend, hence the + 4: -90 gives -1, then 3, the same
    // as 270. There the sine is -1 and the cosine kSines[0] = 0.
    const int32_t quarters = (degrees / 90 % 4 + 4) % 4;
    const double sine = kSines[quarters], cosine = kSines[(quarters + 1) % 4];
    return {cosine, sine, -sine, cosine, 0, 0};
}

std::optional<agg::trans_affine> RasterPainter::buildRotation(const PaintBox& box, bool wholePixel) const {
    int32_t angle = state.rotation % 360;
    // Without a value the callers pass a null transform, and the vertices stay untouched.
    if (angle == 0 && state.flip == FlipMode::none) return {};
    double halfWidth = (box.right - box.left) / 2;
    double halfHeight = (box.bottom - box.top) / 2;
    // For a box from 0 to 5 the half width 2.5 becomes 2, so quarter turns pivot on a whole pixel
    // if the box starts on one.
    if (wholePixel && angle % 90 == 0) {
        halfWidth = std::trunc(halfWidth);
        halfHeight = std::trunc(halfHeight);
    }
    bool flipsX = state.flip == FlipMode::horizontal || state.flip == FlipMode::both;
    bool flipsY = state.flip == FlipMode::vertical || state.flip == FlipMode::both;
    // Mirroring comes before the rotation below. Negating the angle gives the same result as
    // rotating first and then mirroring; two flips together are a half turn and need no change.
    if (flipsX != flipsY) angle = -angle;

    agg::trans_affine turn;
    // The steps apply in the order written: centre to the origin, mirror, rotate, and back again.
    // Another order would shift the shape away from its centre.
    turn.translate(-(box.left + halfWidth), -(box.top + halfHeight));
    turn.scale(flipsX ? -1 : 1, flipsY ? -1 : 1);
    turn *= TurnBy(angle);
    turn.translate(box.left + halfWidth, box.top + halfHeight);
    return turn;
}

void RasterPainter::addStrokes(Figure& figure, const agg::trans_affine* turn) {
    constexpr unsigned kLongLine = 8;
    std::vector<double> dashes;
    if (!state.solidOnly) dashes = m_pen->makeDashArray();
    // Alignment happens before the turn, so it only helps if horizontal and vertical edges remain
    // so afterwards.
    const PixelAlignment alignment = state.rotation % 90 == 0 ? figure.alignment : PixelAlignment::none;
    for (Figure::Stroke& stroke : figure.strokes) {
        if (!dashes.empty()) {
            // The room for caps depends on the width of each stroke, which differs among the lines
            // of a compound pen. `turn` is passed along because the path is not rotated yet,
            // whereas the bounds are in bitmap pixels.
            stroke.path = CutIntoDashes(stroke.path, WithRoomForCaps(dashes, figure.cap, stroke.width),
                                        {0, 0, width(), height()}, turn);
        } else if (stroke.path.total_vertices() > kLongLine) {
            // A miter is as long as the line is wide, and edges may move to the next pixel.
            stroke.path = VisibleLines(stroke.path, clipBox(), stroke.width + 2, turn);
        }
        AddStroke(*m_rasterizer, stroke.path, stroke.width, figure.cap, figure.join, turn, alignment);
    }
    for (const Figure::Tip& tip : figure.tips) AddArrowhead(*m_rasterizer, *m_pen, tip, turn);
}

void RasterPainter::fillWithPen() {
    // Set after startOutline, which would put it back to raw.
    m_rasterizer->coverageMode = CoverageMode::squared;
    // A pattern takes precedence over the pen's colour and uses the opacity of `state`, while a
    // plain colour uses the pen's own.
    if (const PixelBlock* pattern = m_pen->getPatternImage()) {
        PictureReader reader(*pattern, state.opacity);
        TiledImageSpanGen spans(reader, 0, 0);
        return m_rasterizer->renderSpans(*m_renderer, spans);
    }
    m_rasterizer->renderSolid(*m_renderer, {m_pen->red, m_pen->green, m_pen->blue, m_pen->opacity});
}

}  // namespace kx
