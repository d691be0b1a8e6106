/*
 * Turns the vertices, formulas and segments of a custom shape into outline paths of a requested
 * size. The frame is settled first, because its scales are needed to evaluate the vertices; the
 * resulting points then form one flat list. The walker goes through the segments in order, and
 * each takes its points from where the last one stopped, so a wrong count shifts everything after
 * it. Without segments, the points form a single closed polygon.
 */
#include "engine/shape/geometry/custom_geometry.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/common/maths.h"

namespace kx {

namespace {

// Keeps the result of a division by zero out of the coordinates, where a NaN would spread to
// everything computed from it.
double FiniteOrZero(double value) { return std::isfinite(value) ? value : 0; }

// Holds a reference to the shape, which must outlive the reader.
class CoordinateReader {
public:
    CoordinateReader(const CustomGeometry& shape, const ShapeFrame& frame)
        : m_shape(shape), m_frame(frame), m_formulas(shape.formulas, frame) {}

    ShapePoint evalCoordinate(const ShapeVertex& vertex) {
        return {evalCoordinate(vertex.x, m_shape.frame.left, m_frame.width, m_frame.stretchX, m_frame.scaleX),
                evalCoordinate(vertex.y, m_shape.frame.top, m_frame.height, m_frame.stretchY, m_frame.scaleY)};
    }

private:
    double evalCoordinate(const ShapeCoordinate& coordinate, double origin, double extent, double stretch,
                          double scale) {
        using Kind = ShapeCoordinate::Kind;
        const bool isFormula = coordinate.kind == Kind::formulaPosition ||
                               coordinate.kind == Kind::formulaLength || coordinate.kind == Kind::formulaRaw;
        // For the formula kinds the stored value is the index of a formula, not a number to use
        // directly.
        double value = isFormula
                           ? FiniteOrZero(m_formulas.formulaValue(static_cast<size_t>(coordinate.value)))
                           : coordinate.value;
        if (coordinate.kind == Kind::raw || coordinate.kind == Kind::formulaRaw) return value;
        // Only positions count from the frame's origin: with an origin of 1000 and a scale of 0.5,
        // position 3000 gives 1000 but length 3000 gives 1500. Raw values, such as angles, have
        // already returned untouched.
        if (coordinate.kind == Kind::position || coordinate.kind == Kind::formulaPosition) value -= origin;
        // Only a literal on the far edge is stretched, compared after the origin is taken off;
        // points further in keep the smaller scale set in FrameOf.
        if (!isFormula && value == extent) value *= stretch;
        return value * scale;
    }

    const CustomGeometry& m_shape;
    ShapeFrame m_frame;
    ShapeFormulas m_formulas;
};

// Some writers leave the frame empty: it then reaches as far as the points.
ShapePoint FarCorner(const CustomGeometry& shape, std::span<const int32_t> adjusts) {
    // The real frame depends on this result, so the vertices are read with a default one that has
    // just the adjustments.
    ShapeFrame unscaled;
    unscaled.adjusts = adjusts;
    CoordinateReader reader(shape, unscaled);
    ShapePoint corner{};
    for (const ShapeVertex& vertex : shape.vertices) {
        const ShapePoint point = reader.evalCoordinate(vertex);
        corner = {std::max(corner.x, point.x), std::max(corner.y, point.y)};
    }
    return corner;
}

ShapeFrame FrameOf(const CustomGeometry& shape, double width, double height,
                   std::span<const int32_t> adjusts) {
    ShapeFrame frame;
    frame.width = std::fabs(shape.frame.right - shape.frame.left);
    frame.height = std::fabs(shape.frame.bottom - shape.frame.top);
    // If only one side is empty the points are not consulted, and the scale of that axis becomes 0
    // below.
    if (frame.width == 0 && frame.height == 0) {
        const ShapePoint reach = FarCorner(shape, adjusts);
        frame.width = reach.x;
        frame.height = reach.y;
    }
    frame.scaleX = FiniteOrZero(width / frame.width);
    frame.scaleY = FiniteOrZero(height / frame.height);
    if (shape.stretchesX && height > 0) frame.stretchX = std::max(1.0, width / height);
    if (shape.stretchesY && width > 0) frame.stretchY = std::max(1.0, height / width);
    // The stretch is taken out of the scale, and evalCoordinate puts it back for the far edge. A
    // frame of 100 by 100 drawn at 400 by 200 with stretchesX has a stretch of 2 and a scale of 2:
    // x = 50 goes to 100, x = 100 to 400.
    frame.scaleX /= frame.stretchX;
    frame.scaleY /= frame.stretchY;
    frame.adjusts = adjusts;
    return frame;
}

// Turns segments into paths.
class SegmentWalker {
public:
    // The points are owned, but the fills are only viewed and must outlive the walker.
    SegmentWalker(std::vector<ShapePoint> points, std::span<const PathFill> fills)
        : m_points(std::move(points)), m_fills(fills) {}

    std::vector<OutlinePath> walk(std::span<const PathSegment> segments) {
        for (const PathSegment& segment : segments) follow(segment);
        // Keeps a last path that no endPath segment finished. The paths are then moved out, so a
        // walker serves for one walk.
        endPath();
        return std::move(m_paths);
    }

private:
    // The next points, as many as are left; nothing when there are fewer than one turn needs.
    std::span<const ShapePoint> take(size_t count) {
        const size_t first = std::min(m_next, m_points.size());
        // Advances by the full count even when fewer points are left, so later segments get none;
        // the clamp above keeps the start within the list.
        m_next += count;
        return std::span(m_points).subspan(first, std::min(count, m_points.size() - first));
    }
    template <typename Draw>
    void repeat(const PathSegment& segment, size_t pointsEach, Draw draw) {
        // A negative count draws nothing. Points that do not fill a whole group are used up
        // undrawn: two curves ask for 6 points, and if 5 are left, one curve is drawn.
        const std::span<const ShapePoint> points =
            take(static_cast<size_t>(std::max<int16_t>(0, segment.count)) * pointsEach);
        for (size_t i = 0; i + pointsEach <= points.size(); i += pointsEach)
            draw(points.subspan(i, pointsEach));
    }

    void follow(const PathSegment& segment);
    void quadrants(const PathSegment& segment);
    void arc(ShapePoint centre, double radiusX, double radiusY, double start, double end, bool clockwise);
    void endPath();

    std::vector<ShapePoint> m_points;
    std::span<const PathFill> m_fills;
    size_t m_next = 0;
    size_t m_nextFill = 0;
    OutlinePath m_path;
    std::vector<OutlinePath> m_paths;
};

void SegmentWalker::follow(const PathSegment& segment) {
    using Points = std::span<const ShapePoint>;
    const int command = segment.command;
    switch (command) {
        case PathSegment::lineTo:
            return repeat(segment, 1, [&](Points p) { m_path.lineTo(p[0]); });
        case PathSegment::curveTo:
            return repeat(segment, 3, [&](Points p) { m_path.curveTo(p[0], p[1], p[2]); });
        case PathSegment::quadraticTo:
            return repeat(segment, 2, [&](Points p) { m_path.quadraticTo(p[0], p[1]); });
        case PathSegment::moveTo:
            return repeat(segment, 1, [&](Points p) { m_path.moveTo(p[0]); });
        case PathSegment::arcByAngles:
        case PathSegment::arcByAnglesToo:
        case PathSegment::clockwiseByAngles:
        case PathSegment::clockwiseByAnglesToo:
            return repeat(segment, 3, [&](Points p) {
                // The points hold the centre, the two radii, and the start and end angles. The
                // comparison relies on both clockwise commands having the higher enum values.
                arc(p[0], p[1].x, p[1].y, p[2].x, p[2].y, command >= PathSegment::clockwiseByAngles);
            });
        case PathSegment::arcByPoints:
        case PathSegment::arcByPointsToo:
        case PathSegment::clockwiseByPoints:
        case PathSegment::clockwiseByPointsToo:
            return repeat(segment, 4, [&](Points p) {
                const ShapePoint centre{(p[0].x + p[1].x) / 2, (p[0].y + p[1].y) / 2};
                const double radiusX = std::fabs(p[1].x - p[0].x) / 2,
                             radiusY = std::fabs(p[1].y - p[0].y) / 2;
                // The first two points are opposite corners of the ellipse's box. A flat box has
                // no angles to compute, so the arc becomes lines through its start and end points.
                if (radiusX == 0 || radiusY == 0) {
                    m_path.lineTo(p[2]);
                    m_path.lineTo(p[3]);
                    return;
                }
                auto angleOf = [&](ShapePoint point) {
                    // Dividing by the radii gives the angle that ellipsePoint expects, not the
                    // visible direction: with radii 100 and 50, the offset (100, 50) gives 45, not
                    // 26.6.
                    return RadToDeg(
                        std::atan2((point.y - centre.y) / radiusY, (point.x - centre.x) / radiusX));
                };
                arc(centre, radiusX, radiusY, angleOf(p[2]), angleOf(p[3]),
                    command >= PathSegment::clockwiseByPoints);
            });
        case PathSegment::skip:
            // The points must still be taken, or the following segments would draw with them.
            return repeat(segment, 2, [](Points) {});
        case PathSegment::quadrantX:
        case PathSegment::quadrantY:
            return quadrants(segment);
        case PathSegment::close:
            // Closing does not finish the path: what follows still shares its fill and stroke
            // until endPath.
            return m_path.close();
        case PathSegment::endPath:
            return endPath();
        case PathSegment::noFill:
            // Applies to the whole current path, including what is already drawn in it.
            m_path.fill = PathFill::none;
            return;
        case PathSegment::noStroke:
            m_path.stroked = false;
            return;
    }
}

// Equal angles make a whole ellipse.
void SegmentWalker::arc(ShapePoint centre, double radiusX, double radiusY, double start, double end,
                        bool clockwise) {
    if (radiusX == 0 || radiusY == 0) return;
    // The sign is then made to fit the direction: from 270 to 90 clockwise, -180 becomes 180; from
    // 0 to 90 counter-clockwise, 90 becomes -270. A difference of 0 or a multiple of 360 becomes a
    // full turn.
    double sweep = std::fmod(end - start, 360);
    if (sweep == 0) m_path.moveTo(ellipsePoint(centre, radiusX, radiusY, start));
    if (clockwise && sweep <= 0) sweep += 360;
    if (!clockwise && sweep >= 0) sweep -= 360;
    m_path.arcTo(centre, radiusX, radiusY, start, sweep);
}

// Along a rounded outline the quarters start along x and y in turn: those that bend the way of the first one
// start as it does, the others the other way.
void SegmentWalker::quadrants(const PathSegment& segment) {
    const bool firstAlongX = segment.command == PathSegment::quadrantX;
    std::optional<bool> firstBend;
    repeat(segment, 1, [&](std::span<const ShapePoint> p) {
        if (m_path.commands.empty()) {
            // The first point of an empty path only sets the start, and later quarters of this
            // segment are compared with a bend of true.
            firstBend = true;
            return m_path.moveTo(p[0]);
        }
        const ShapePoint from = m_path.current(), to = p[0];
        const bool bend = (to.x < from.x) != (to.y < from.y);
        if (!firstBend) firstBend = bend;
        // With quadrantY, (0, 10) to (10, 0) sets the first bend and starts along y, around the
        // corner (0, 0). Going on to (20, 10) bends the other way, so it starts along x, around
        // (20, 0).
        const bool alongX = firstAlongX == (bend == *firstBend);
        const ShapePoint corner = alongX ? ShapePoint{to.x, from.y} : ShapePoint{from.x, to.y};
        constexpr double kReach = 0.5522847498;  // of the control points, for a quarter of a circle
        auto towardsCorner = [&](ShapePoint point) {
            return ShapePoint{point.x + (corner.x - point.x) * kReach,
                              point.y + (corner.y - point.y) * kReach};
        };
        m_path.curveTo(towardsCorner(from), towardsCorner(to), to);
    });
}

void SegmentWalker::endPath() {
    if (!m_path.commands.empty()) {
        // Only plain paths take the next entry of the fills, so a path marked noFill, or one
        // without commands, does not use one up.
        if (m_path.fill == PathFill::plain && m_nextFill < m_fills.size())
            m_path.fill = m_fills[m_nextFill++];
        m_paths.push_back(std::move(m_path));
    }
    // Also drops noFill and noStroke, which hold for one path only.
    m_path = {};
}

}  // namespace

ShapeCoordinate unpackCoordinate(uint32_t word) {
    using Kind = ShapeCoordinate::Kind;
    constexpr uint32_t kFormula = 0x8000, kLength = 0x4000, kRaw = 0x2000;
    const auto low = static_cast<int32_t>(word & 0xFFFF);
    // The upper half must match a flag pattern exactly, otherwise the whole word is a signed
    // position: 0x80000003 is formula 3, while 0xFFFFFFF6 is -10 although its top bit is set.
    switch (word >> 16) {
        case kFormula:
            return {Kind::formulaPosition, low};
        case kLength:
            return {Kind::length, low};
        case kFormula | kLength:
            return {Kind::formulaLength, low};
        case kRaw:
            return {Kind::raw, low};
        case kFormula | kRaw:
            return {Kind::formulaRaw, low};
        default:
            return {Kind::position, static_cast<int32_t>(word)};
    }
}

ShapeOutline CustomGeometry::outline(double width, double height, std::span<const int32_t> adjusts) const {
    CoordinateReader reader(*this, FrameOf(*this, width, height, adjusts));
    std::vector<ShapePoint> points;
    // Each vertex gives one point, even if it holds radii or angles, because segments find their
    // points by counting.
    for (const ShapeVertex& vertex : vertices) points.push_back(reader.evalCoordinate(vertex));

    ShapeOutline outline;
    outline.text = {0, 0, width, height};
    if (segments.empty()) {
        OutlinePath& polygon = outline.paths.emplace_back();
        for (ShapePoint point : points) polygon.lineTo(point);
        polygon.close();
    } else {
        outline.paths = SegmentWalker(std::move(points), fills).walk(segments);
    }
    return outline;
}

}  // namespace kx
