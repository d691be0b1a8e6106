// Points and angles of ellipses. Angles are in degrees and y grows downwards, so positive angles are
// clockwise on the page unless noted otherwise.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

struct ShapePoint {
    double x = 0;
    double y = 0;

    friend bool operator==(const ShapePoint&, const ShapePoint&) = default;
};

ShapePoint ellipsePoint(ShapePoint centre, double radiusX, double radiusY, double angle);
// The direction from a to b, counter-clockwise: 0 is right, 90 is up; 0 for equal points.
double pointDirection(ShapePoint a, ShapePoint b);

// Converts the angles of an arc in a square to those of the ellipse in a box of this size.
struct ArcAngles {
    float start = 0;
    float end = 0;
};
ArcAngles correctArcAngles(int32_t width, int32_t height, ArcAngles angles);

// The bounding box of a rotated rectangle; (cosine, sine) is the rotation.
VxPoint rotatedExtents(VxPoint corner, VxPoint opposite, float cosine, float sine);

// ---- Arcs of word-processor documents, which are defined by two corners of their box

// The position of the second point relative to the first.
enum class Quadrant : uint8_t { rightBelow, leftBelow, leftAbove, rightAbove };
Quadrant QuadrantOf(VxPoint from, VxPoint to);

struct ArcCornerPair {
    VxPoint p;
    VxPoint q;
};
ArcCornerPair ArcCorners(Quadrant quadrant, VxPoint from, VxPoint to);

struct AngleRange {
    float start = 0;
    float end = 0;
};
AngleRange QuadrantAngleRange(VxPoint from, VxPoint to);

struct ArcSweep {
    int32_t start = 0;
    int32_t sweep = 0;
};
ArcSweep QuadrantStartSweep(Quadrant quadrant);

// The direction from the centre of the box to a point, in degrees from 0 to 360, counter-clockwise.
int32_t EllipsePointAngle(int32_t left, int32_t top, int32_t width, int32_t height, VxPoint point);

}  // namespace kx
