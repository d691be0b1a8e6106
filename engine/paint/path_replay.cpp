// Filling and stroking what was recorded between beginPath and endPath.
#include <agg_trans_affine.h>

#include <cmath>
#include <utility>

#include "engine/paint/figure.h"
#include "engine/paint/raster/scan_converter.h"
#include "engine/paint/raster_painter.h"

namespace kx {

namespace {

// What the pen draws as one stroke: a closed shape, or a line made of records that continue one another.
struct PathPart {
    const PathRecord* shape = nullptr;
    std::vector<PointD> line;
    LineForm form = LineForm::open;
    LineJoin join = LineJoin::miter;
    bool hasCurves = false;
};

bool IsCurve(const PathRecord& record) {
    auto points = std::get_if<PointsRecord>(&record);
    return points && points->isCurve();
}

// The curves of shapes are recorded as lines between points that are no whole pixels.
bool IsPartOfCurve(const PathRecord& record) {
    auto line = std::get_if<LineRecord>(&record);
    if (line) return line->x != std::trunc(line->x) || line->y != std::trunc(line->y);
    return IsCurve(record) || std::holds_alternative<ArcRecord>(record);
}

std::vector<PathPart> SplitPath(const std::vector<PathRecord>& records, const PenAttributes& pen,
                                FigureMaker& maker, PointD& position) {
    // Thin lines have plain corners. Curves are round everywhere, and so are wide lines from point to point.
    const LineJoin penJoin = pen.width > 1 ? pen.join : LineJoin::miter;
    const LineJoin lineJoin = pen.width > 1 ? LineJoin::round : LineJoin::miter;
    std::vector<PathPart> parts;
    bool canClose = false;  // the last part
    bool canGoOn = false;   // it ends at the position
    bool isClosed = false;  // the position is that of a closed figure
    for (const PathRecord& record : records) {
        if (auto marker = std::get_if<FigureMarker>(&record)) {
            if (!marker->close || !canClose) continue;
            parts.back().form = LineForm::closed;
            if (canGoOn) position = parts.back().line.front();
            canClose = canGoOn = false;
            isClosed = true;
        } else if (auto move = std::get_if<MoveRecord>(&record)) {
            position = {move->x, move->y};
            canClose = canGoOn = isClosed = false;
        } else if (IsClosed(record)) {
            parts.push_back({&record, {}, LineForm::closed, penJoin});
            canClose = canGoOn = false;
        } else {
            std::vector<PointD> line = maker.lineOf(record);
            // Shapes may come back to the start of a closed figure: that is no dot.
            if (isClosed && PaintBox::around(std::span<const PointD>(line)).isPoint()) continue;
            isClosed = false;
            if (!GoesOn(record) || !canGoOn)
                parts.push_back({nullptr, {line.front()}, LineForm::open, penJoin});
            PathPart& part = parts.back();
            const bool isArc = part.line.size() == 1 && std::holds_alternative<ArcRecord>(record);
            part.form = isArc ? LineForm::arc : LineForm::open;
            part.line.insert(part.line.end(), line.begin() + 1, line.end());
            part.hasCurves |= IsPartOfCurve(record);
            if (IsCurve(record)) part.join = LineJoin::round;
            if (std::holds_alternative<LineRecord>(record) && part.join != LineJoin::round)
                part.join = lineJoin;
            canClose = true;
            canGoOn = GoesOn(record);
        }
    }
    return parts;
}

}  // namespace

// While paint rectangles are set, a path is drawn in each of them instead of in the clip rectangle.
template <typename Draw>
bool RasterPainter::drawPath(Draw&& draw) {
    if (!m_surface || m_pathOpen || m_recorder.isEmpty()) return false;
    if (!isSet(m_firstPaintRect) && !isSet(m_secondPaintRect)) return draw(), true;
    VxRect clip = m_shapeClip;
    for (const VxRect& rect : {m_secondPaintRect, m_firstPaintRect}) {
        if (!isSet(rect)) continue;
        m_shapeClip = rect;
        draw();
    }
    m_shapeClip = clip;
    return true;
}

// Paths turn only about fill bounds.
std::optional<agg::trans_affine> RasterPainter::turnOfPath() const {
    if (!m_fillBounds) return {};
    return buildRotation(PaintBox(*m_fillBounds), true);
}

bool RasterPainter::fillPath() {
    if (m_brush->kind() == BrushKind::none) return false;
    return drawPath([this] {
        std::optional<agg::trans_affine> turn = turnOfPath();
        ScanlineRasterizer& outline = startOutline();
        outline.aliased = m_drawMode == DrawMode::exclusiveOr;
        PointD position(0, 0);
        FigureMaker maker(*m_pen, state, position);
        maker.fills = true;
        maker.fillsFlatPolygons = m_drawMode != DrawMode::exclusiveOr;
        PathCursor cursor;
        for (const PathRecord& record : m_recorder.recordedPath()) {
            PaintPath path;
            path.addFigure(record, cursor);
            // A figure without width or height is filled as a line, unless the pen will outline it.
            if (m_pen->style == kPenNone && IsClosed(record)) path = std::visit(maker, record).inside;
            outline.addPath(path, turn ? &*turn : nullptr);
            if (auto marker = std::get_if<FigureMarker>(&record)) {
                if (marker->close) {
                    outline.closePolygon();
                } else {
                    outline.setFigureMode(marker->value <= 2 ? FigureMode{marker->value}
                                                             : FigureMode::standard);
                }
            }
        }
        fillWithBrush(PaintBox(m_fillBounds ? *m_fillBounds : outline.getBounds()), false);
    });
}

bool RasterPainter::strokePath() {
    if (m_pen->style == kPenNone) return false;
    return drawPath([this] {
        std::optional<agg::trans_affine> turn = turnOfPath();
        startOutline();
        PointD position(0, 0);
        FigureMaker maker(*m_pen, state, position);
        maker.strokes = true;

        std::vector<PathPart> parts = SplitPath(m_recorder.recordedPath(), *m_pen, maker, position);
        for (PathPart& part : parts) {
            const bool isOpen = part.form != LineForm::closed;
            maker.startArrowhead = isOpen && &part == &parts.front();
            maker.endArrowhead = isOpen && &part == &parts.back();
            maker.singleLines = isOpen || state.solidOnly;
            Figure figure =
                part.shape ? std::visit(maker, *part.shape) : maker.polyline(part.line, part.form);
            figure.join = part.join;
            const bool isCurved = part.hasCurves && part.line.size() > 2;
            if (isCurved) figure.alignment = PixelAlignment::both;
            if (m_pen->width > 1) figure.cap = m_pen->cap;
            addStrokes(figure, turn ? &*turn : nullptr);
        }
        fillWithPen();
    });
}

}  // namespace kx
