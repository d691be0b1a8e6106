// What a shape looks like at its size: the figures to fill and stroke, one over the other, and where its text
// and its handles are. Measured in twips from the shape's top left corner, before it is turned or mirrored.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/shape/geometry/arc_math.h"

namespace kx {

// How a path takes part in the fill of the shape.
enum class PathFill : uint8_t { plain, none, lightenLess, lighten, darkenLess, darken };

enum class PathCommand : uint8_t { moveTo, lineTo, curveTo, close };

// Figures that are filled and stroked together.
struct OutlinePath {
    PathFill fill = PathFill::plain;
    bool stroked = true;
    std::vector<PathCommand> commands;
    std::vector<ShapePoint> points;  // one for moveTo and lineTo, three for curveTo (cubic), none for close

    // Where drawing goes on: the last point, or the start of the figure that was closed last.
    ShapePoint current() const;
    void moveTo(ShapePoint point);
    // The first point of a path is always moved to.
    void lineTo(ShapePoint point);
    void curveTo(ShapePoint control1, ShapePoint control2, ShapePoint end);
    void quadraticTo(ShapePoint control, ShapePoint end);
    // From angle to angle of the ellipse's own parameter, in degrees; clockwise when `sweep` is positive. A
    // line joins it to the current point when that lies elsewhere.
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

// A point that the user drags to change the shape. Each of its directions moves one adjust value between two
// limits.
struct AdjustHandle {
    enum class Direction : uint8_t { x, y, radius, angle };
    struct Range {
        Direction direction;
        uint8_t adjust;  // its index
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
    // The same figures, with no point further from its counterpart than the tolerance along either axis.
    bool looksLike(const ShapeOutline& other, double tolerance) const;
};

}  // namespace kx
