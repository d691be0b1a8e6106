// The outline of a shape at a given size: the paths to fill and stroke in drawing order, the text rectangle,
// and the handles. In twips from the top left corner of the shape, before rotation and mirroring.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/shape/geometry/arc_math.h"

namespace kx {

// The shading of the fill of a path.
enum class PathFill : uint8_t { plain, none, lightenLess, lighten, darkenLess, darken };

enum class PathCommand : uint8_t { moveTo, lineTo, curveTo, close };

// A path, which may consist of several figures.
struct OutlinePath {
    PathFill fill = PathFill::plain;
    bool stroked = true;
    std::vector<PathCommand> commands;
    std::vector<ShapePoint> points;  // one for moveTo and lineTo, three for curveTo (cubic), none for close

    // The current position: the last point, or the start of the last closed figure.
    ShapePoint current() const;
    void moveTo(ShapePoint point);
    // The first call in a path acts as moveTo.
    void lineTo(ShapePoint point);
    void curveTo(ShapePoint control1, ShapePoint control2, ShapePoint end);
    void quadraticTo(ShapePoint control, ShapePoint end);
    // Angles are parameters of the ellipse in degrees; a positive `sweep` is clockwise. The arc is connected
    // to the open figure by a line if necessary; without one it begins a figure.
    void arcTo(ShapePoint centre, double radiusX, double radiusY, double start, double sweep);
    void close();

private:
    bool isOpen() const { return !commands.empty() && commands.back() != PathCommand::close; }

    ShapePoint m_figureStart;
};

struct ShapeRect {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

// A handle that the user drags to change the shape. Each direction changes one adjust value between two
// limits.
struct AdjustHandle {
    enum class Direction : uint8_t { x, y, radius, angle };
    struct Range {
        Direction direction;
        uint8_t adjust;  // the index of the adjust value
        double minimum;
        double maximum;
    };

    ShapePoint position;
    std::vector<Range> ranges;  // one or two
};

struct ShapeOutline {
    std::vector<OutlinePath> paths;
    ShapeRect text;
    std::vector<AdjustHandle> handles;

    void scale(double x, double y);
    // Whether both have the same figures, and the coordinates of all points differ by at most `tolerance`.
    bool looksLike(const ShapeOutline& other, double tolerance) const;
};

}  // namespace kx
