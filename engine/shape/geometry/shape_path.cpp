/*
 * Scales the outline of a shape to pixels and records it in a painter, or converts it to polygons
 * in twips. One walk over the commands serves three visitors: one rounds the points in place, one
 * sends them to the painter, and one collects polygons. For the painter, the rounding has to be
 * finished before the recording starts. The visitors rely on the order that OutlinePath keeps, in
 * which a moveTo comes before the first line or curve and after each close.
 */
#include "engine/shape/geometry/shape_path.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/paint/paint_path.h"
#include "engine/paint/raster_painter.h"
#include "engine/shape/geometry/shape_item.h"

namespace kx {

namespace {

// Takes the commands of a path one by one, with the points that belong to each. A visitor has
//     moveTo(i), lineTo(i), curveTo(i), close()
// where i is the index of the first of the points.
template <typename Visitor>
void WalkPath(const OutlinePath& path, Visitor&& visitor) {
    size_t next = 0;
    for (const PathCommand command : path.commands) {
        switch (command) {
            case PathCommand::moveTo:
                visitor.moveTo(next++);
                break;
            case PathCommand::lineTo:
                visitor.lineTo(next++);
                break;
            case PathCommand::curveTo:
                visitor.curveTo(next);
                next += 3;
                break;
            case PathCommand::close:
                visitor.close();
                break;
        }
    }
}

// Moves the ends of straight edges to whole pixels, and the curves that begin there with them. A closed
// figure that would lose an edge by that, such as a bar or letter thinner than a pixel, stays as it is.
class EdgeSnapper {
public:
    explicit EdgeSnapper(std::vector<ShapePoint>& points) : m_points(points) {}
    // The last figure has no moveTo after it that would snap it, so this happens when the visitor
    // is destroyed.
    ~EdgeSnapper() { snapFigure(); }

    void moveTo(size_t i) {
        snapFigure();
        m_start = m_last = i;
    }
    void lineTo(size_t i) {
        addEdge(i);
        m_last = i;
    }
    void curveTo(size_t i) { m_last = i + 2; }
    void close() {
        m_isClosed = true;
        // The closing edge is implied by the command, and is added only if the figure has not
        // already returned to its start.
        if (m_points[m_last] != m_points[m_start]) addEdge(m_start);
    }

private:
    // Halves go the same way on both sides of 0 and with any rounding error, so that a shape looks alike
    // wherever the bitmap begins.
    static ShapePoint Snapped(ShapePoint point) {
        constexpr double kHalf = 0.5 + 1e-6;
        // 2.5 becomes 3 and -2.5 becomes -2, whereas std::round would give -3.
        return {std::floor(point.x + kHalf), std::floor(point.y + kHalf)};
    }

    void addEdge(size_t end) {
        // The gap that an arc leaves by its rounding errors is no edge.
        constexpr double kShortestEdge = 0.02;
        // Both ends still have their exact positions, since nothing is moved before the whole
        // figure is known.
        const ShapePoint from = m_points[m_last], to = m_points[end];
        m_losesEdge |=
            std::hypot(to.x - from.x, to.y - from.y) > kShortestEdge && Snapped(from) == Snapped(to);
        m_ends.insert(m_ends.end(), {m_last, end});
    }

    void snapFigure() {
        // Open figures are snapped even if an edge vanishes. A point shared by two edges is listed
        // twice, which does no harm, since a whole number is snapped to itself.
        if (!m_isClosed || !m_losesEdge)
            for (const size_t i : m_ends) m_points[i] = Snapped(m_points[i]);
        m_ends.clear();
        m_isClosed = m_losesEdge = false;
    }

    std::vector<ShapePoint>& m_points;
    size_t m_start = 0;
    size_t m_last = 0;
    std::vector<size_t> m_ends;  // of the straight edges of the figure
    bool m_isClosed = false;
    bool m_losesEdge = false;
};

std::vector<PointD> FlattenCurve(ShapePoint from, std::span<const ShapePoint, 3> points) {
    std::array<PointD, 4> curve{PointD(from.x, from.y)};
    // The start goes in as well, so the callers skip the first point of the result, which they
    // already have.
    for (size_t i = 0; i < points.size(); ++i) curve[i + 1] = PointD(points[i].x, points[i].y);
    return FlattenPolyBezier(curve);
}

class PathRecorder {
public:
    PathRecorder(RasterPainter& painter, std::span<const ShapePoint> points)
        : m_painter(painter), m_points(points) {}
    ~PathRecorder() { flushLine(); }

    void moveTo(size_t i) {
        flushLine();
        m_painter.moveTo(m_points[i].x, m_points[i].y);
        m_last = i;
    }
    void lineTo(size_t i) {
        const ShapePoint& point = m_points[i];
        const auto whole = VxPoint::fromDoubles(point.x, point.y);
        // Points that are whole in both directions are gathered for a single polylineTo. Any other
        // call to the painter has to flush them first, or the points would arrive out of order.
        if (whole.x == point.x && whole.y == point.y) {
            m_line.push_back(whole);
        } else {
            flushLine();
            m_painter.lineTo(point.x, point.y);
        }
        m_last = i;
    }
    void curveTo(size_t i) {
        flushLine();
        const std::vector<PointD> line = FlattenCurve(m_points[m_last], m_points.subspan(i).first<3>());
        for (const PointD& point : std::span(line).subspan(1)) m_painter.lineTo(point.x, point.y);
        m_last = i + 2;
    }
    void close() {
        flushLine();
        m_painter.closeFigure();
    }

private:
    void flushLine() {
        if (!m_line.empty()) m_painter.polylineTo(m_line);
        m_line.clear();
    }

    RasterPainter& m_painter;
    std::span<const ShapePoint> m_points;
    std::vector<VxPoint> m_line;
    size_t m_last = 0;
};

class PolygonMaker {
public:
    PolygonMaker(const OutlinePath& path, std::vector<std::vector<VxPoint>>& polygons)
        : m_points(path.points), m_polygons(polygons) {}

    void moveTo(size_t i) {
        m_polygons.emplace_back();
        lineTo(i);
    }
    void lineTo(size_t i) {
        add(m_points[i].x, m_points[i].y);
        m_last = i;
    }
    void curveTo(size_t i) {
        const std::vector<PointD> line = FlattenCurve(m_points[m_last], m_points.subspan(i).first<3>());
        for (const PointD& point : std::span(line).subspan(1)) add(point.x, point.y);
        m_last = i + 2;
    }
    // Nothing to add: a polygon is taken as closed, and liesWithin joins its last point to the
    // first.
    void close() {}

private:
    void add(double x, double y) { m_polygons.back().push_back(VxPoint::fromDoubles(x, y)); }

    std::span<const ShapePoint> m_points;
    std::vector<std::vector<VxPoint>>& m_polygons;
    size_t m_last = 0;
};

}  // namespace

std::vector<ShapePoint> toDevicePoints(const ShapeItem& shape, const OutlinePath& path, const VxRect& box) {
    const bool isFilled = path.fill != PathFill::none && shape.fill.type != ShapeFill::Type::none;
    auto scale = [=](int32_t first, int32_t last, int32_t from, int32_t to) {
        // With a filled shape 1440 twips wide and a box from 10 to 10, the factor is 1/1440 and
        // the right edge comes to 11. Without a fill it stays at 10.
        const double pixels = isFilled && from == to ? 1 : double(to) - from;
        // A shape without extent puts all its points on the edge of the box instead of dividing by
        // 0.
        return first == last ? 0 : pixels / (double(last) - first);
    };
    const double scaleX = scale(shape.box.left, shape.box.right, box.left, box.right);
    const double scaleY = scale(shape.box.top, shape.box.bottom, box.top, box.bottom);
    std::vector<ShapePoint> points = path.points;
    for (ShapePoint& point : points) point = {box.left + point.x * scaleX, box.top + point.y * scaleY};
    return points;
}

void buildShapePath(RasterPainter& painter, const OutlinePath& path, std::vector<ShapePoint> points) {
    // The temporary snapper is destroyed at the end of this statement, and only then is the last
    // figure snapped. The recorder below therefore sees the final points, and for the same reason
    // flushes its last line before endPath.
    WalkPath(path, EdgeSnapper(points));
    painter.beginPath(false);
    WalkPath(path, PathRecorder(painter, points));
    painter.endPath();
}

bool liesWithin(std::span<const VxPoint> figure, std::span<const VxPoint> polygon) {
    auto isInside = [polygon](VxPoint point) {
        bool inside = false;
        for (size_t i = 0; i < polygon.size(); ++i) {
            const VxPoint a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            // Counts the edges to the right of the point; an odd number means inside. An end at
            // the height of the point counts as below, so a corner is not counted twice, and level
            // edges are skipped, which also keeps the divisor below from being 0.
            if ((a.y > point.y) == (b.y > point.y)) continue;
            const double x = a.x + (double(b.x) - a.x) * (double(point.y) - a.y) / (double(b.y) - a.y);
            if (point.x < x) inside = !inside;
        }
        return inside;
    };
    // The curves of a huge shape have tens of thousands of points, of which some will do.
    constexpr size_t kMostTried = 100;
    // 250 points give a step of 3, so 84 of them are tried.
    const size_t step = figure.size() / kMostTried + 1;
    int32_t balance = 0;
    for (size_t i = 0; i < figure.size(); i += step) balance += isInside(figure[i]) ? 1 : -1;
    // A tie is not within, and neither is an empty figure.
    return balance > 0;
}

std::vector<std::vector<VxPoint>> getOutlinePoints(const ShapeItem& shape) {
    const std::vector<OutlinePath>& paths = shape.geometry.outline().paths;
    const bool hasInside =
        std::ranges::any_of(paths, [](const OutlinePath& path) { return path.fill != PathFill::none; });
    std::vector<std::vector<VxPoint>> polygons;
    for (const OutlinePath& path : paths) {
        if (hasInside && path.fill == PathFill::none) continue;
        std::vector<std::vector<VxPoint>> figures;
        WalkPath(path, PolygonMaker(path, figures));
        // Figures are compared only with those of earlier paths, as their own path is added
        // afterwards. A hole therefore stays, though it lies within the outer figure of its path.
        std::erase_if(figures, [&](const std::vector<VxPoint>& figure) {
            return std::ranges::any_of(polygons,
                                       [&](const auto& other) { return liesWithin(figure, other); });
        });
        std::ranges::move(figures, std::back_inserter(polygons));
    }
    if (shape.rotation % 360 == 0) return polygons;

    const double cosine = std::cos(DegToRad(shape.rotation)), sine = std::sin(DegToRad(shape.rotation));
    const VxPoint centre(WrapSub(shape.box.right, shape.box.left) / 2,
                         WrapSub(shape.box.bottom, shape.box.top) / 2);
    for (std::vector<VxPoint>& polygon : polygons)
        for (VxPoint& point : polygon) {
            const double x = double(point.x) - centre.x, y = double(point.y) - centre.y;
            // Clockwise, as y grows downwards: at 90 degrees, a point 10 to the right of the
            // centre goes to 10 below it.
            point = VxPoint::fromDoubles(x * cosine - y * sine, y * cosine + x * sine);
            point += centre;
        }
    return polygons;
}

}  // namespace kx
