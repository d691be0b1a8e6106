/*
 * Computes points on ellipses and curves and tests how near a point lies to a line. An arc becomes
 * a chain of short chords through repeated ellipse lookups, and the polyline test walks such a
 * chain one segment at a time, so a hit on a curve is as exact as its chords. Coordinates become
 * doubles before they are subtracted, so that distant ones do not overflow.
 */
#include "engine/xwp/drawing/outline_geometry.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kx {

static int32_t Round(double value) { return ToInt(RoundHalfAwayD(value)); }

VxPoint GetEllipsePointAtAngle(const VxRect& box, double angle) {
    const double radians = angle * std::numbers::pi / 180;
    const double radiusX = (1.0 * box.right - box.left) / 2, radiusY = (1.0 * box.bottom - box.top) / 2;
    // The sine is subtracted because y grows downwards: in a box from 0,0 to 100,100 an angle of
    // 90 gives 50,0, the top.
    return {Round(box.left + radiusX * (1 + std::cos(radians))),
            Round(box.top + radiusY * (1 - std::sin(radians)))};
}

std::vector<VxPoint> GetArcPoints(const VxRect& box, double start, double sweep) {
    constexpr double kStep = 5;
    // A sweep of 90 makes 18 steps and 19 points. A sweep of 0 still makes one step, which also
    // keeps the division below from being by zero, and more than 360 stays at 72 steps.
    const int32_t steps = std::clamp(ToInt(std::ceil(std::fabs(sweep) / kStep)), 1, ToInt(360 / kStep));
    std::vector<VxPoint> points;
    for (int32_t i = 0; i <= steps; ++i)
        points.push_back(GetEllipsePointAtAngle(box, start + sweep * i / steps));
    return points;
}

bool IsPointNearSegment(VxPoint a, VxPoint b, VxPoint point, int32_t distance) {
    const double dx = 1.0 * b.x - a.x, dy = 1.0 * b.y - a.y;
    const double px = 1.0 * point.x - a.x, py = 1.0 * point.y - a.y;
    const double squaredLength = dx * dx + dy * dy;
    // A segment of no length is tested as the point `a`, without dividing by zero.
    const double along = squaredLength > 0 ? std::clamp((px * dx + py * dy) / squaredLength, 0.0, 1.0) : 0;
    return std::hypot(px - along * dx, py - along * dy) <= distance;
}

bool IsPointNearPolyline(std::span<const VxPoint> points, VxPoint point, int32_t distance) {
    for (size_t i = 0; i < points.size(); ++i) {
        // The first point is paired with itself, so a chain of a single point can be hit too.
        if (IsPointNearSegment(points[i == 0 ? 0 : i - 1], points[i], point, distance)) return true;
    }
    return false;
}

std::array<VxPoint, 2> GetCurveControlPoints(VxPoint before, VxPoint through, VxPoint after) {
    // A sixth of the way between the neighbours: with `before` at x 0 and `after` at x 60, the
    // control points lie 10 to each side of `through`.
    const VxPoint reach(Round((1.0 * after.x - before.x) / 6), Round((1.0 * after.y - before.y) / 6));
    VxPoint first = through, second = through;
    return {first -= reach, second += reach};
}

}  // namespace kx
