// An outline with fractional coordinates: the path storage of Anti-Grain Geometry, with functions to add the
// engine's figures. Curves and arcs are converted to lines.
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

// The current position of a path, for figures that continue from the previous one.
struct PathCursor {
    PointD position{0, 0};
    PointD figureStart{0, 0};
    bool isOpen = false;  // the figure at the position can be continued
};

// The ellipse inscribed in a box.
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

// Reserves memory, because most paths are short and then need only one allocation.
struct PathVertices : std::vector<agg::vertex_d> {
    void push_back(const agg::vertex_d& vertex) {
        if (empty()) reserve(16);
        std::vector<agg::vertex_d>::push_back(vertex);
    }
};

class PaintPath : public agg::path_base<agg::vertex_stl_storage<PathVertices>> {
public:
    void addRectD(double left, double top, double right, double bottom);
    // Adds a rectangle, or a line if its width or height is 0. A line along the left or top edge of the page
    // is moved inwards by one pixel, to be visible.
    PathExtent addLineOrRect(VxRect box, VxPoint pageCorner);
    // `rx` and `ry` are the radii of the corners, at most half of each side.
    void addRoundRect(double left, double top, double right, double bottom, double rx, double ry);
    void addEllipse(const Oval& oval);
    void addPolyline(std::span<const PointD> points, bool close = false);
    void addPolygon(std::span<const VxPoint> points);
    // The same for a polygon, or a line if all of its points are on one. Points may be repeated.
    PathExtent addPolylineShape(std::span<const VxPoint> points, VxPoint pageCorner);
    void addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts);

    // Adds a recorded figure. A figure that continues from the position is joined with the open one, so this
    // path may begin without a move.
    void addFigure(const PathRecord& record, PathCursor& cursor);
    // Adds all recorded figures. Returns false if the path is empty afterwards.
    bool replayRecords(const GdiPathRecorder& recorder);

private:
    PathExtent addLine(VxPoint from, VxPoint to, VxPoint pageCorner);
};

// Converts cubic curves with 3n + 1 points to a line. Surplus points are ignored.
std::vector<PointD> FlattenPolyBezier(std::span<const PointD> points);
// Converts an arc record to a line: the arc; a pie from the centre along the arc and back; or a line from the
// current position along the arc, which sets the position to the end of the arc. `grow` enlarges the ellipse
// on all sides.
std::vector<PointD> FlattenArc(const ArcRecord& arc, PointD& position, double grow = 0);

}  // namespace kx
