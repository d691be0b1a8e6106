// Custom shapes of binary documents: vertices and formulas in a separate coordinate system, and segments that
// connect the vertices. (Custom shapes of newer documents are defined like the presets: shape_definition.h.)
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/shape_formula.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

// One coordinate of a vertex. Positions are converted from the frame, lengths are only scaled, raw values
// (angles) are unchanged; each may be the result of a formula.
struct ShapeCoordinate {
    enum class Kind : uint8_t { position, formulaPosition, length, formulaLength, raw, formulaRaw };
    Kind kind = Kind::position;
    int32_t value = 0;

    friend bool operator==(const ShapeCoordinate&, const ShapeCoordinate&) = default;
};
// Decodes a coordinate of a document.
ShapeCoordinate unpackCoordinate(uint32_t word);

struct ShapeVertex {
    ShapeCoordinate x;
    ShapeCoordinate y;
};

// A command is executed `count` times, and each time uses the number of points in its comment. The values are
// those of documents; unknown ones are ignored.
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
        arcByPoints = 9,            // 4: two corners of the ellipse's box, then the start and end points
        arcByPointsToo = 10,        // 4
        clockwiseByPoints = 11,     // 4
        clockwiseByPointsToo = 12,  // 4
        skip = 13,                  // 2
        quadrantX = 14,             // 1: a quarter of an ellipse that starts along x
        quadrantY = 15,             // 1: the same along y
        close = 16,                 // none, like all below
        endPath = 17,
        noFill = 18,  // for the current path
        noStroke = 19,
    };
    int16_t command = 0;
    int16_t count = 0;
};

struct CustomGeometry {
    ShapeRect frame{0, 0, 21600, 21600};
    std::vector<ShapeFormula> formulas;
    std::vector<ShapeVertex> vertices;
    std::vector<PathSegment> segments;  // if empty, the vertices are a polygon
    std::vector<PathFill> fills;        // for each filled path; the default is plain
    // The frame keeps its aspect ratio along the longer side of the shape; only points on its far edge are
    // moved to that of the shape.
    bool stretchesX = false;
    bool stretchesY = false;

    ShapeOutline outline(double width, double height, std::span<const int32_t> adjusts) const;
};

}  // namespace kx
