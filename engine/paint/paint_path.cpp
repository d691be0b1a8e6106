/*
 * Builds vector paths from plain shapes and from recorded drawing records. Replaying sends each
 * record through a visitor that shares one cursor, which holds the current position, the start of
 * the figure and whether that figure is still open. Records that go on from the position extend
 * the open figure, and the others stand alone and end it. Curves and arcs are flattened to points
 * before they are added, so the order of the records matters.
 */
#include "engine/paint/paint_path.h"

#include <agg_arc.h>
#include <agg_curves.h>
#include <agg_ellipse.h>
#include <agg_rounded_rect.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"

namespace kx {

namespace {

// The ends of the line that all points lie on, in whatever order and however often. Nothing when they have an
// area between them.
std::optional<std::array<VxPoint, 2>> EndsOfLine(std::span<const VxPoint> points) {
    // There must be at least one point, which addPolylineShape checks.
    const VxPoint from = points[0];
    const auto other = std::ranges::find_if(points, [from](VxPoint point) { return point != from; });
    // All points are the same. Two equal ends make addLine report that there is nothing to draw.
    if (other == points.end()) return std::array{from, from};
    const double dx = double(other->x) - from.x, dy = double(other->y) - from.y;
    const bool isStraight = std::all_of(other, points.end(), [=](VxPoint point) {
        // Compares slopes by cross products, so vertical lines need no division. For (0, 0), (2,
        // 1) and (4, 2) it compares 2 * 2 with 1 * 4.
        return dx * (double(point.y) - from.y) == dy * (double(point.x) - from.x);
    });
    if (!isStraight) return {};
    // On a straight line, the order by x and then y is the order along the line, so the smallest
    // and the largest point are its ends. The y decides on vertical lines.
    const auto [first, last] =
        std::ranges::minmax(points, {}, [](VxPoint point) { return std::pair(point.x, point.y); });
    return std::array{first, last};
}

std::vector<PointD> ToPointsD(std::span<const VxPoint> points) {
    std::vector<PointD> exact;
    // Leaves room for the current position, which FigureAdder may insert at the front.
    exact.reserve(points.size() + 1);
    for (VxPoint point : points) exact.emplace_back(point.x, point.y);
    return exact;
}

template <typename Point>
void AddPoints(PaintPath& path, std::span<const Point> points) {
    if (points.empty()) return;
    path.move_to(points[0].x, points[0].y);
    for (const Point& point : points.subspan(1)) path.line_to(point.x, point.y);
}

struct FigureAdder {
    PaintPath& path;
    PathCursor& cursor;

    void operator()(const MoveRecord& move) {
        path.move_to(move.x, move.y);
        // The path already has its starting point, so the figure counts as open and goOn doesn't
        // begin another one.
        cursor = {{move.x, move.y}, {move.x, move.y}, true};
    }
    void operator()(const LineRecord& line) { goOn(std::array{cursor.position, PointD(line.x, line.y)}); }
    void operator()(const RectRecord& rect) {
        path.addRectD(rect.box.left, rect.box.top, rect.box.right, rect.box.bottom);
        // The position stays where it was, but the next line that goes on from it must start with
        // a move, because the path now ends in the rectangle.
        cursor.isOpen = false;
    }
    void operator()(const RoundRectRecord& rect) {
        VxRect box = rect.box;
        SortCorners(box.left, box.top, box.right, box.bottom);
        path.addRoundRect(box.left, box.top, box.right, box.bottom, rect.radiusX(), rect.radiusY());
        cursor.isOpen = false;
    }
    void operator()(const EllipseRecord& ellipse) {
        path.addEllipse(Oval(ellipse.box));
        cursor.isOpen = false;
    }
    void operator()(const ArcRecord& arc) {
        // FlattenArc changes this copy and not the cursor; goOn moves the cursor itself from the
        // last point of the line.
        PointD end = cursor.position;
        std::vector<PointD> line = FlattenArc(arc, end);
        if (arc.type == ArcRecord::fromCurrentPoint)
            goOn(line);
        else
            standAlone(line);
    }
    void operator()(const PointsRecord& record) {
        std::vector<PointD> line = ToPointsD(record.points);
        // The position has to be in front before flattening, for it is the first control point of
        // a curve that goes on.
        if (record.goesOn()) line.insert(line.begin(), cursor.position);
        if (record.isCurve()) line = FlattenPolyBezier(line);
        if (record.goesOn())
            goOn(line);
        else
            standAlone(line, record.kind == PointsRecord::polygon);
    }
    void operator()(const PolyPolygonRecord& polygons) {
        path.addPolyPolygon(polygons.points, polygons.counts);
        cursor.isOpen = false;
    }
    void operator()(const FigureMarker& marker) {
        if (!marker.close) return;
        path.close_polygon();
        // Closing leads back to the start of the figure, and a line that follows opens a new
        // figure there.
        cursor = {cursor.figureStart, cursor.figureStart, false};
    }

    void standAlone(std::span<const PointD> line, bool close = false) {
        path.addPolyline(line, close);
        cursor.isOpen = false;
    }
    // With a line that starts at the position.
    void goOn(std::span<const PointD> line) {
        // Reopens the path at the position if another shape came in between. The first point of
        // the line is left out below because the path is already there.
        if (!cursor.isOpen) path.move_to(cursor.position.x, cursor.position.y);
        if (!cursor.isOpen) cursor.figureStart = cursor.position;
        for (const PointD& point : line.subspan(1)) path.line_to(point.x, point.y);
        cursor.position = line.back();
        cursor.isOpen = true;
    }
};

}  // namespace

void PaintPath::addRectD(double left, double top, double right, double bottom) {
    move_to(left, top);
    line_to(right, top);
    line_to(right, bottom);
    line_to(left, bottom);
    close_polygon();
}

PathExtent PaintPath::addLineOrRect(VxRect box, VxPoint pageCorner) {
    // A box without width or height has no area to fill and becomes a line between its corners.
    if (box.left == box.right || box.top == box.bottom)
        return addLine({box.left, box.top}, {box.right, box.bottom}, pageCorner);
    addRectD(box.left, box.top, box.right, box.bottom);
    return PathExtent::area;
}

PathExtent PaintPath::addLine(VxPoint from, VxPoint to, VxPoint pageCorner) {
    if (from == to) return PathExtent::nothing;
    // A line that lies wholly on the first column or row of the page moves one pixel further in.
    // With the page corner at (0, 0), the line from (0, 5) to (0, 20) is drawn at x = 1.
    if (from.x == pageCorner.x && to.x == pageCorner.x) {
        from.x = to.x = WrapAdd(from.x, 1);
    } else if (from.y == pageCorner.y && to.y == pageCorner.y) {
        from.y = to.y = WrapAdd(from.y, 1);
    }
    move_to(from.x, from.y);
    line_to(to.x, to.y);
    return PathExtent::line;
}

void PaintPath::addRoundRect(double left, double top, double right, double bottom, double rx, double ry) {
    agg::rounded_rect shape(left, top, right, bottom, 0);
    // Radii are limited to half the sides, so that opposite corners don't overlap: radii of 30 in
    // a box of 100 by 20 become 30 and 10.
    shape.radius(std::min(rx, (right - left) / 2), std::min(ry, (bottom - top) / 2));
    concat_path(shape);
}

void PaintPath::addEllipse(const Oval& oval) {
    agg::ellipse shape(oval.centre.x, oval.centre.y, oval.rx, oval.ry);
    concat_path(shape);
}

void PaintPath::addPolyline(std::span<const PointD> points, bool close) {
    AddPoints(*this, points);
    if (close) close_polygon();
}

void PaintPath::addPolygon(std::span<const VxPoint> points) {
    AddPoints(*this, points);
    close_polygon();
}

PathExtent PaintPath::addPolylineShape(std::span<const VxPoint> points, VxPoint pageCorner) {
    if (points.empty()) return PathExtent::nothing;
    if (const auto ends = EndsOfLine(points)) return addLine((*ends)[0], (*ends)[1], pageCorner);
    addPolygon(points);
    return PathExtent::area;
}

void PaintPath::addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts) {
    for (int32_t wanted : counts) {
        // Negative counts are taken as 0, and a count can't reach beyond the points that are left.
        // With 5 points and the counts 3 and 4, the second polygon gets 2 points.
        size_t count = std::min(points.size(), static_cast<size_t>(std::max(wanted, 0)));
        addPolygon(points.first(count));
        points = points.subspan(count);
    }
}

void PaintPath::addFigure(const PathRecord& record, PathCursor& cursor) {
    std::visit(FigureAdder{*this, cursor}, record);
}

bool PaintPath::replayRecords(const GdiPathRecorder& recorder) {
    PathCursor cursor;
    for (const PathRecord& record : recorder.recordedPath()) addFigure(record, cursor);
    // This counts the whole path, including what it held before the call.
    return total_vertices() != 0;
}

std::vector<PointD> FlattenPolyBezier(std::span<const PointD> points) {
    if (points.empty()) return {};
    std::vector<PointD> line{points[0]};
    // Each curve takes three more points and starts where the last one ended, so 7 points make two
    // curves. Points left over that don't complete a curve are ignored.
    for (size_t i = 0; i + 3 < points.size(); i += 3) {
        agg::curve4_div curve(points[i].x, points[i].y, points[i + 1].x, points[i + 1].y, points[i + 2].x,
                              points[i + 2].y, points[i + 3].x, points[i + 3].y);
        PointD point{0, 0};
        curve.rewind(0);
        curve.vertex(&point.x, &point.y);  // where the line already is
        while (!agg::is_stop(curve.vertex(&point.x, &point.y))) line.push_back(point);
    }
    return line;
}

std::vector<PointD> FlattenArc(const ArcRecord& arc, PointD& position, double grow) {
    Oval oval = Oval(arc.box).grown(grow);

    // On paper angles grow counter-clockwise, here clockwise, for y grows downwards. An end behind the start
    // is one turn further, and more turns than one look like one.
    bool clockwise = arc.direction != ArcDirection::counterClockwise;
    double start = -DegToRad(std::remainder(arc.startAngle, 360.0));
    double sweep = DegToRad(double{arc.endAngle} - arc.startAngle) * (clockwise ? -1 : 1);
    // Angles that aren't finite would spoil every point, so the arc shrinks to its starting point.
    if (!std::isfinite(start) || !std::isfinite(sweep)) start = sweep = 0;
    // Brings a negative sweep into one positive turn. From 90 to 0 degrees counter-clockwise, the
    // sweep of -90 becomes 270.
    if (sweep < 0) sweep -= 2 * kPi * std::floor(sweep / (2 * kPi));
    // More than one turn is kept as one full turn and the rest, so the arc still ends at the right
    // angle: 800 degrees become 440.
    if (sweep > 2 * kPi) sweep = 2 * kPi + std::fmod(sweep, 2 * kPi);
    double end = clockwise ? start + sweep : start - sweep;

    std::vector<PointD> line;
    // A pie starts and ends at the centre, which gives it its two straight sides.
    if (arc.type == ArcRecord::pie) line.push_back(oval.centre);
    if (arc.type == ArcRecord::fromCurrentPoint) line.push_back(position);
    agg::arc source(oval.centre.x, oval.centre.y, oval.rx, oval.ry, start, end, clockwise);
    PointD point{0, 0};
    source.rewind(0);
    while (!agg::is_stop(source.vertex(&point.x, &point.y))) line.push_back(point);
    if (arc.type == ArcRecord::pie) line.push_back(oval.centre);
    // Only this type moves the caller's position; for the others it is left unchanged.
    if (arc.type == ArcRecord::fromCurrentPoint) position = line.back();
    return line;
}

}  // namespace kx
