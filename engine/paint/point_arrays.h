// Converts curves to integer points, for polylines and polygons of the painter.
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
    // The corners, clockwise from the top left one; with `close` the first one is repeated.
    PointArray(const VxRect& rect, bool close);

    // Ignores an index beyond the end.
    void setPoint(int index, int32_t x, int32_t y);
    void appendXY(int32_t x, int32_t y) { append({x, y}); }
    void appendPoints(std::span<const VxPoint> points);
    // 0, 0, 0, 0 without points.
    VxRect getBounds() const;

    // Appends a cubic curve, including the exact end points.
    void appendBezier(const VxPoint (&control)[4]);
    // Appends cubic curves with 3n + 1 points. Returns false if there are fewer than 4.
    bool appendPolyBezier(std::span<const VxPoint> points);
    // Replaces the array with the ellipse inscribed in a rectangle, or an arc of it, whose direction is the
    // sign of the sweep. The array is empty if the sweep or size is 0.
    void setEllipse(int32_t x, int32_t y, int32_t width, int32_t height, int32_t startSixteenths,
                    int32_t sweepSixteenths, const VxMatrix2D& transform = {});
    void setFullEllipse(int32_t x, int32_t y, int32_t width, int32_t height) {
        setEllipse(x, y, width, height, 0, 5760);
    }
    // Appends an arc in steps of 0.03 radians, without the exact end point.
    void appendArc(int32_t left, int32_t top, int32_t right, int32_t bottom, float startDegrees,
                   float endDegrees, bool skipEnds, bool clockwise);
    // Replaces the array with a pie of the ellipse in a rectangle, counter-clockwise between the directions
    // of two points.
    void setPie(const VxRect& rect, VxPoint from, VxPoint to);
    // Replaces the array with control points of smooth curves: through every second point, bent towards those
    // between. Returns false for fewer than 3 points; an odd number gives complete curves.
    bool setSplineBezier(std::span<const VxPoint> points);
};

// The direction from one point to another, from 0 to below 360; 0 for equal points.
double AngleOfVector(VxPoint from, VxPoint to);

enum class PointOnLine : uint8_t { off, before, between, beyond };
// The position of c relative to the line from a to b, with a tolerance of one pixel.
PointOnLine ClassifyPointOnLine(VxPoint a, VxPoint b, VxPoint c);

}  // namespace kx
