// Curves as lists of whole pixels, for the painter's polylines and polygons.
//
// Angles are degrees counter-clockwise on the screen, from three o'clock; where a name says sixteenths, a
// full turn is 5760.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/geometry.h"
#include "engine/common/memory/shared_buffer.h"

namespace kx {

class PointArray : public CPointArray {
public:
    using CPointArray::CPointArray;
    // The corners, clockwise from the top left one; closed, the first one again.
    PointArray(const VxRect& rect, bool close);

    // Ignored beyond the end.
    void setPoint(int index, int32_t x, int32_t y);
    void appendXY(int32_t x, int32_t y) { append({x, y}); }
    void appendPoints(std::span<const VxPoint> points);
    // 0, 0, 0, 0 without points.
    VxRect getBounds() const;

    // A cubic curve. Both of its ends are there exactly.
    void appendBezier(const VxPoint (&control)[4]);
    // Cubic curves through 3n + 1 points. False below 4.
    bool appendPolyBezier(std::span<const VxPoint> points);
    // Replaces the array by the ellipse that touches the outermost pixels of a rectangle, or by an arc of it,
    // which runs as the sign of the sweep says. No sweep or size empties the array.
    void setEllipse(int32_t x, int32_t y, int32_t width, int32_t height, int32_t startSixteenths,
                    int32_t sweepSixteenths, const VxMatrix2D& transform = {});
    void setFullEllipse(int32_t x, int32_t y, int32_t width, int32_t height) {
        setEllipse(x, y, width, height, 0, 5760);
    }
    // An arc in steps of 0.03 radians, which seldom reach the end angle exactly.
    void appendArc(int32_t left, int32_t top, int32_t right, int32_t bottom, float startDegrees,
                   float endDegrees, bool skipEnds, bool clockwise);
    // Replaces the array by a wedge of the ellipse in a rectangle, from the direction of one point
    // counter-clockwise to that of the other.
    void setPie(const VxRect& rect, VxPoint from, VxPoint to);
    // Replaces the array by control points of smooth curves: through every second of the points, bent towards
    // those between. False below 3; an odd number gives whole curves.
    bool setSplineBezier(std::span<const VxPoint> points);
};

// The direction from one point to another, from 0 to below 360; 0 for equal points.
double AngleOfVector(VxPoint from, VxPoint to);

enum class PointOnLine : uint8_t { off, before, between, beyond };
// Where c lies along the line from a to b, within a pixel.
PointOnLine ClassifyPointOnLine(VxPoint a, VxPoint b, VxPoint c);

}  // namespace kx
