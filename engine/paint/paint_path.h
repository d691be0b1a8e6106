// An outline with exact coordinates: Anti-Grain Geometry's path storage, and the ways in which the engine's
// figures enter it. Curves and arcs enter as lines.
#pragma once

#include <agg_path_storage.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/paint/path_recorder.h"

namespace kx {

using PointD = agg::point_d;

enum class PathExtent : uint8_t { nothing, line, area };

// The state of a path between figures that go on from one another.
struct PathCursor {
    PointD position{0, 0};
    PointD figureStart{0, 0};
    bool isOpen = false;  // a figure ends at the position, and can go on
};

// The ellipse that touches the sides of a box.
struct Oval {
    Oval(PointD middle, double radiusX, double radiusY) : rx(radiusX), ry(radiusY), centre(middle) {}
    explicit Oval(const VxRect& box)
        : rx(std::abs(box.right * 0.5 - box.left * 0.5)),
          ry(std::abs(box.bottom * 0.5 - box.top * 0.5)),
          centre(box.left * 0.5 + box.right * 0.5, box.top * 0.5 + box.bottom * 0.5) {}

    Oval grown(double by) const {
        Oval oval = *this;
        oval.rx = std::max(0.0, rx + by);
        oval.ry = std::max(0.0, ry + by);
        return oval;
    }

    double rx, ry;
    PointD centre;
};

// Most paths are short: one allocation holds them.
struct PathVertices : std::vector<agg::vertex_d> {
    void push_back(const agg::vertex_d& vertex) {
        if (empty()) reserve(16);
        std::vector<agg::vertex_d>::push_back(vertex);
    }
};

class PaintPath : public agg::path_base<agg::vertex_stl_storage<PathVertices>> {
public:
    void addRectD(double left, double top, double right, double bottom);
    // A rectangle, or a line where it has no width or no height. A line along the left or top edge of the
    // page moves a pixel further in, to stay in sight.
    PathExtent addLineOrRect(VxRect box, VxPoint pageCorner);
    // With the radii of the corners, which may be larger than the rectangle.
    void addRoundRect(double left, double top, double right, double bottom, double rx, double ry);
    void addEllipse(const Oval& oval);
    void addPolyline(std::span<const PointD> points, bool close = false);
    void addPolygon(std::span<const VxPoint> points);
    // Also a polygon, or the line that all of its points lie on, which moves into sight as well. Points may
    // repeat.
    PathExtent addPolylineShape(std::span<const VxPoint> points, VxPoint pageCorner);
    void addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts);

    // Adds a recorded figure. One that goes on from the position joins the open figure: this path may then
    // begin without a move.
    void addFigure(const PathRecord& record, PathCursor& cursor);
    // Adds all of them. False when the path is empty then.
    bool replayRecords(const GdiPathRecorder& recorder);

    // The truncated coordinates of the outermost vertices. Unset without any.
    VxRect getBounds() const;

private:
    PathExtent addLine(VxPoint from, VxPoint to, VxPoint pageCorner);
};

// Cubic curves through 3n + 1 points, as a line. Points that are left over are ignored.
std::vector<PointD> FlattenPolyBezier(std::span<const PointD> points);
// The line that an arc record stands for: the arc; from the centre over the arc to the centre; or from the
// current position over the arc, which moves the position to the arc's end. `grow` widens the ellipse all
// round.
std::vector<PointD> FlattenArc(const ArcRecord& arc, PointD& position, double grow = 0);

}  // namespace kx
