// Lines, polylines and polygons, and where the arrowheads at their ends go.
#include <agg_conv_adaptor_vcgen.h>
#include <agg_conv_contour.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/paint/figure.h"
#include "engine/paint/raster/stroke_outline.h"

namespace kx {

namespace {

PointD Shifted(PointD point, PointD direction, double distance) {
    return {point.x + direction.x * distance, point.y + direction.y * distance};
}

// A closed outline, so far outside of this one.
PaintPath Grown(PaintPath& outline, double by) {
    // Nothing to move, so the outline is returned as it is.
    if (by == 0) return outline;
    agg::conv_contour<PaintPath> contour(outline);
    // A contour is moved by half its width, hence the factor of 2.
    contour.width(2 * by);
    contour.line_join(agg::miter_join);
    // Makes a positive distance lead outward whichever way round the points run.
    contour.auto_detect_orientation(true);
    PaintPath grown;
    grown.concat_path(contour);
    return grown;
}

}  // namespace

// Each component is an offset from the middle of the line and a width. With an effective width of
// 12, a double line is two strokes of 4 at offsets 4 and -4, with a gap of 4 between them. A flip
// turns round which side the thick stroke of an uneven pair is on.
std::vector<FigureMaker::Component> FigureMaker::componentsOfLine() const {
    double u = m_pen.effectiveWidth;
    double side = m_state.flip == FlipMode::vertical || m_state.flip == FlipMode::both ? -1 : 1;
    switch (singleLines ? LineKind::single : m_pen.kind) {
        case LineKind::twice:
            return {{u / 3, u / 3}, {-u / 3, u / 3}};
        case LineKind::thickThin:
            return {{-side * u / 4, u / 2}, {side * u * 3 / 8, u / 4}};
        case LineKind::thinThick:
            return {{side * u / 4, u / 2}, {-side * u * 3 / 8, u / 4}};
        case LineKind::triple:
            return {{-u / 2, u / 6}, {0, u / 3}, {u / 2, u / 6}};
        default:
            // A single line uses the plain width of the pen, not the effective one.
            return {{0, double(m_pen.width)}};
    }
}

void FigureMaker::addStroke(Figure& figure, PaintPath path, double width) const {
    figure.strokes.push_back({std::move(path), width});
}

CutLine FigureMaker::cutLine(std::span<const PointD> line) const {
    // Without arrowheads only the points are filled in; the cut positions and directions stay at
    // (0, 0) and mustn't be used.
    if (!hasTips()) return {.points = {line.begin(), line.end()}};
    return CutLineEnds(line, LineEnd::metrics(m_pen, startArrowhead ? m_pen.start : Arrowhead{}),
                       LineEnd::metrics(m_pen, endArrowhead ? m_pen.end : Arrowhead{}));
}

void FigureMaker::addOpenStroke(Figure& figure, std::span<const PointD> line, double width,
                                bool isArc) const {
    const CutLine cut = cutLine(line);
    PaintPath path;
    // An arc shorter than its arrowheads still gets a straight stroke between the two cut
    // positions, while other lines of that kind get an empty path.
    if (cut.points.empty() && isArc)
        path.addPolyline(std::array{cut.start, cut.end});
    else
        path.addPolyline(cut.points);
    addStroke(figure, std::move(path), width);
}

// The tips lie at the ends of the uncut line; the cut only supplies the points that give their
// directions.
void FigureMaker::addTips(Figure& figure, std::span<const PointD> line) const {
    if (!hasTips()) return;
    CutLine cut = cutLine(line);
    if (endArrowhead && m_pen.end) figure.tips.push_back({m_pen.end, line.back(), cut.behindEnd});
    if (startArrowhead && m_pen.start) figure.tips.push_back({m_pen.start, line.front(), cut.behindStart});
}

// A flat shape has no area to fill. It is replaced by the outline of a stroke along it, or removed
// if the figure is stroked anyway, since the stroke already covers it.
void FigureMaker::fillCollapsed(Figure& figure) const {
    PaintPath line = std::exchange(figure.inside, {});
    if (strokes) return;
    agg::conv_adaptor_vcgen<PaintPath, StrokeOutliner> outline(line);
    figure.inside.concat_path(outline);
}

Figure FigureMaker::operator()(const LineRecord& line) {
    std::array ends{m_position, PointD(line.x, line.y)};
    // The position moves on before the checks, so that the next line starts at the right place
    // even if this one isn't drawn.
    m_position = ends[1];
    double length = std::hypot(ends[1].x - ends[0].x, ends[1].y - ends[0].y);
    if (!strokes || !(length > 0)) return {};

    Figure figure;
    figure.box = PaintBox::around(std::span<const PointD>(ends));
    figure.turnsAboutWholePixel = true;
    if (showsCapAndJoin()) figure.cap = m_pen.cap;
    // The unit vector at right angles to the line. From (0, 0) to (10, 0) it is (0, 1), so a
    // positive offset lies below a line that runs to the right.
    PointD across((ends[0].y - ends[1].y) / length, (ends[1].x - ends[0].x) / length);
    for (const Component& part : componentsOfLine()) {
        std::array shifted{Shifted(ends[0], across, part.offset), Shifted(ends[1], across, part.offset)};
        addOpenStroke(figure, shifted, part.width);
    }
    // The arrowheads follow the middle line and not the shifted strokes, so a double or triple
    // line gets one at each end.
    addTips(figure, ends);
    return figure;
}

Figure FigureMaker::polyline(std::span<const PointD> line, LineForm form) {
    if (!strokes || line.size() < 2) return {};
    Figure figure;
    figure.box = PaintBox::around(line);
    // A round pen that does not move leaves a dot.
    const std::array dot{line[0], PointD(line[0].x + 1, line[0].y)};
    // The line now refers to the local array, which must live until the end of the method. The box
    // was computed before and remains a single point.
    if (m_pen.cap == LineCap::round && form == LineForm::open && figure.box.isPoint()) line = dot;
    figure.turnsAboutWholePixel = true;
    if (showsCapAndJoin()) {
        figure.cap = m_pen.cap;
        if (!isDashed) figure.join = m_pen.join;
    }
    if (form == LineForm::closed) {
        PaintPath path;
        path.addPolyline(line, true);
        // The parts of a closed line are grown from the same path, each by its own offset.
        for (const Component& part : componentsOfShape())
            addStroke(figure, Grown(path, part.offset), part.width);
    } else {
        addOpenStroke(figure, line, m_pen.width, form == LineForm::arc);
        addTips(figure, line);
    }
    return figure;
}

Figure FigureMaker::polygon(std::span<const VxPoint> points) {
    PaintPath shape;
    // The extent decides below how the shape is filled: an area directly, a line only if flat
    // polygons are filled too.
    const PathExtent extent = shape.addPolylineShape(points, m_state.pageCorner);
    if (points.size() < 2 || extent == PathExtent::nothing) return {};

    Figure figure;
    figure.box = PaintBox::around(points);
    if (strokes) {
        PaintPath outline = shape;
        // Only the copy for the stroke is moved into sight; the filled shape keeps its points.
        // Closing commands have no point of their own and are skipped.
        for (unsigned i = 0; i < outline.total_vertices(); ++i) {
            double x, y;
            if (agg::is_vertex(outline.vertex(i, &x, &y))) outline.modify_vertex(i, inSightX(x), inSightY(y));
        }
        addStroke(figure, std::move(outline), m_pen.width);
    }
    if (fills && (extent == PathExtent::area || fillsFlatPolygons)) {
        figure.inside = std::move(shape);
        if (extent == PathExtent::line) fillCollapsed(figure);
    }
    return figure;
}

Figure FigureMaker::operator()(const PointsRecord& record) {
    if (record.kind == PointsRecord::polygon) return polygon(record.points);
    if (record.isCurve()) return polyBezier(record);
    // Drawn as a single line, so that it gets the double and triple strokes that polyline()
    // doesn't give to open lines.
    if (record.kind == PointsRecord::polylineTo && record.points.size() == 1) {
        return (*this)(LineRecord{double(record.points[0].x), double(record.points[0].y)});
    }
    return polyline(lineOf(record));
}

std::vector<PointD> FigureMaker::pointsOf(const PointsRecord& record) const {
    std::vector<PointD> points;
    if (record.goesOn()) points.push_back(m_position);
    for (VxPoint point : record.points) points.emplace_back(point.x, point.y);
    return points;
}

std::vector<PointD> FigureMaker::lineOf(const PathRecord& record) {
    if (auto line = std::get_if<LineRecord>(&record)) {
        // A braced list is evaluated from left to right, so the old position comes first and the
        // new one second.
        return {std::exchange(m_position, PointD(line->x, line->y)), m_position};
    }
    if (auto arc = std::get_if<ArcRecord>(&record)) return FlattenArc(*arc, m_position);
    auto figure = std::get_if<PointsRecord>(&record);
    if (!figure) return {};

    std::vector<PointD> points = pointsOf(*figure);
    // The position is taken before the points are moved into sight, so the next figure goes on
    // from the recorded point.
    if (figure->goesOn()) m_position = points.back();
    if (figure->isCurve()) return FlattenPolyBezier(points);
    for (PointD& point : points) point = {inSightX(point.x), inSightY(point.y)};
    return points;
}

}  // namespace kx
