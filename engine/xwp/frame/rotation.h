// The geometry of rotated frames.
//
// Angles are whole degrees, clockwise on the page. Halves of a twip round away from zero.
#pragma once

#include <array>
#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/group_transform.h"

namespace kx {

class CFrame;
enum class BoundsMode : uint8_t;

VxPoint RotatePoint(int32_t degrees, VxPoint centre, VxPoint point);
// Top left, top right, bottom left, bottom right.
std::array<VxPoint, 4> RotateRectCorners(int32_t degrees, VxPoint centre, const VxRect& rect);
// The upright box around a rectangle that is turned about its own centre.
VxRect GetRotatedBounds(const VxRect& rect, int32_t degrees);
// A frame with its text, both upright, as while it is edited, and turned.
VxRect getTurnedBounds(const CFrame& frame, BoundsMode mode);

// The distance of two points along the sides of a rotated frame.
int32_t GetRotatedExtentX(VxPoint a, VxPoint b, int32_t degrees);
int32_t GetRotatedExtentY(VxPoint a, VxPoint b, int32_t degrees);

// The rectangle is turned about the centre. Its border counts as inside.
bool IsPointInRotatedRect(VxPoint point, const VxRect& rect, int32_t degrees, VxPoint centre);
// A square handle, half as wide as `half`.
bool IsPointOnRotatedHandle(VxPoint point, VxPoint handle, int32_t half, int32_t degrees, VxPoint centre);
// The direction from one point to another: 0 when it lies straight below, positive towards the left.
double GetHandleAngle(VxPoint from, VxPoint to);

// From the endless line through both points.
float DistanceToLine(VxPoint a, VxPoint b, VxPoint point);
// Moves every edge into the area.
VxRect ClampRectToArea(int32_t width, int32_t height, const VxRect& rect);

// The rectangle rotated by 90 degrees about its centre, for shapes with such an angle (IsSideways).
VxRect rotateBox90(const VxRect& rect);

}  // namespace kx
