// Shapes that a binary document defines itself: corner points and formulas in a frame of their own, and
// segments that join the points. (Newer documents define theirs as the presets are: shape_definition.h.)
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/shape_formula.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

// One coordinate of a point. Positions count in the frame, lengths are only scaled, raw values (angles) not
// even that; each may be the result of a formula.
struct ShapeCoordinate {
    enum class Kind : uint8_t { position, formulaPosition, length, formulaLength, raw, formulaRaw };
    Kind kind = Kind::position;
    int32_t value = 0;

    friend bool operator==(const ShapeCoordinate&, const ShapeCoordinate&) = default;
};
// As documents pack it.
ShapeCoordinate unpackCoordinate(uint32_t word);

struct ShapeVertex {
    ShapeCoordinate x;
    ShapeCoordinate y;
};

// A command is carried out `count` times, and each time consumes as many points as the comment says. Documents
// store these numbers; any other is ignored.
struct PathSegment {
    enum Command : int16_t {
        lineTo = 1,                 // 1
        curveTo = 2,                // 3, cubic
        quadraticTo = 3,            // 2
        moveTo = 4,                 // 1
        arcByAngles = 5,            // 3: centre, radii, start and end in degrees
        arcByAnglesToo = 6,         // 3
        clockwiseByAngles = 7,      // 3
        clockwiseByAnglesToo = 8,   // 3
        arcByPoints = 9,            // 4: two corners of the ellipse's box, then where it starts and ends
        arcByPointsToo = 10,        // 4
        clockwiseByPoints = 11,     // 4
        clockwiseByPointsToo = 12,  // 4
        skip = 13,                  // 2
        quadrantX = 14,             // 1: a quarter of an ellipse that starts along x
        quadrantY = 15,             // 1: likewise along y
        close = 16,                 // none, like all that follow
        endPath = 17,
        noFill = 18,  // for the path that ends next
        noStroke = 19,
    };
    int16_t command = 0;
    int16_t count = 0;
};

struct CustomGeometry {
    ShapeRect frame{0, 0, 21600, 21600};
    std::vector<ShapeFormula> formulas;
    std::vector<ShapeVertex> vertices;
    std::vector<PathSegment> segments;  // without any, the points are a polygon
    std::vector<PathFill> fills;        // of each filled path; the rest are plain
    // The frame keeps its proportions along the longer side of the shape, and only what lies on its far edge
    // reaches that of the shape.
    bool stretchesX = false;
    bool stretchesY = false;

    ShapeOutline outline(double width, double height, std::span<const int32_t> adjusts) const;
};

}  // namespace kx
