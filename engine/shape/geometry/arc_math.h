// Points and angles of ellipses. Degrees, and y grows downwards: a positive angle turns clockwise on the
// page, except where it says otherwise.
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
// From a to b, counter-clockwise: 0 points right, 90 up; 0 for equal points.
double pointDirection(ShapePoint a, ShapePoint b);

// Angles that were measured on a square, for the ellipse that its arc becomes in a box of this size.
struct ArcAngles {
    float start = 0;
    float end = 0;
};
ArcAngles correctArcAngles(int32_t width, int32_t height, ArcAngles angles);

// The box that a rectangle needs when it is turned; (cosine, sine) is the rotation.
VxPoint rotatedExtents(VxPoint corner, VxPoint opposite, float cosine, float sine);

// ---- Arcs that a word-processor document gives by two corners of their box

// Where the second point lies from the first.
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

// Of a point seen from the centre of the box, in whole degrees from 0 to 360, counter-clockwise.
int32_t EllipsePointAngle(int32_t left, int32_t top, int32_t width, int32_t height, VxPoint point);

}  // namespace kx
