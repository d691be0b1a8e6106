// An outline with exact coordinates: Anti-Grain Geometry's path storage, and the ways in which the engine's
// integer figures enter it.
//
// Outlines that are only stroked follow the zero rule: a coordinate of exactly 0 becomes 1, so that lines
// along the left and top edge of a page stay in sight. The operations that keep it say so.
#pragma once

#include <agg_path_storage.h>

#include <cstdint>
#include <span>

#include "engine/common/geometry.h"

namespace kx {

class GdiPathRecorder;

using PointD = agg::point_d;

enum class PathExtent : uint8_t { nothing, line, area };

class PaintPath : public agg::path_storage {
public:
    void addRectD(double left, double top, double right, double bottom);
    // Zero rule.
    void addRect(int32_t left, int32_t top, int32_t right, int32_t bottom);
    // A rectangle, or a line where it has no width or no height. A line along coordinate 0 moves to 1, also
    // in the arguments.
    PathExtent addLineOrRect(int32_t& x1, int32_t& y1, int32_t& x2, int32_t& y2);

    // With a current point, the line starts there and the current point moves to its end.
    void addPolyline(std::span<const VxPoint> points, bool close, PointD* current = nullptr);
    // Zero rule. `end` and `start` replace the last and the first vertex: they are where a line stops that
    // ends in arrowheads.
    void addPolylineEnds(std::span<const VxPoint> points, bool close, PointD* current = nullptr,
                         const PointD* end = nullptr, const PointD* start = nullptr);
    // The outline of an area; open where the points lie in one row or column, with at most one corner.
    PathExtent addPolylineShape(std::span<const VxPoint> points);
    // Every polygon takes as many points as its count says.
    void addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts);
    // Cubic curves, three points each after the first point or the current one. Points that are left over are
    // ignored.
    void addPolyBezier(std::span<const VxPoint> points, PointD* current = nullptr);

    // Adds the vertices of another source. Unless it keeps its moves, it goes on with the current figure.
    template <typename Source>
    void append(Source&& source, bool keepMoves) {
        double x, y;
        source.rewind(0);
        for (unsigned command = source.vertex(&x, &y); !agg::is_stop(command);
             command = source.vertex(&x, &y)) {
            if (agg::is_move_to(command) && !keepMoves) command = agg::path_cmd_line_to;
            vertices().add_vertex(x, y, command);
        }
    }
    // Adds all recorded figures, curves as lines. False when the path then is empty.
    bool replayRecords(const GdiPathRecorder& recorder);

    // Of all vertices, control points included, in whole pixels.
    VxRect getBounds() const;
};

}  // namespace kx
