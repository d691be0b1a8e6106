// Points on and near the outlines of drawings. Angles are degrees, counter-clockwise from three o'clock.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

VxPoint GetEllipsePointAtAngle(const VxRect& box, double angle);
// Close enough together to be joined by lines.
std::vector<VxPoint> GetArcPoints(const VxRect& box, double start, double sweep);

bool IsPointNearSegment(VxPoint a, VxPoint b, VxPoint point, int32_t distance);
bool IsPointNearPolyline(std::span<const VxPoint> points, VxPoint point, int32_t distance);

// The control points before and after `through` that make a smooth curve of three points.
std::array<VxPoint, 2> GetCurveControlPoints(VxPoint before, VxPoint through, VxPoint after);

}  // namespace kx
