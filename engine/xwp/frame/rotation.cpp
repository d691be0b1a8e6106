/*
 * Turns points and rectangles by whole degrees and answers questions about turned frames.
 * RotatePoint is the base of the corner, extent and hit tests; those that ask about a point turn
 * it back by the negative angle, so that they can go on with upright rectangles. GetRotatedBounds
 * and rotateBox90 work from width and height instead of turning corners.
 */
#include "engine/xwp/frame/rotation.h"

#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/model/document.h"

namespace kx {

VxPoint RotatePoint(int32_t degrees, VxPoint centre, VxPoint point) {
    // RotatePointAround gets the opposite sign, since angles here run clockwise.
    RotatePointAround(centre, point, -degrees);
    return point;
}

std::array<VxPoint, 4> RotateRectCorners(int32_t degrees, VxPoint centre, const VxRect& rect) {
    std::array<VxPoint, 4> corners{
        {{rect.left, rect.top}, {rect.right, rect.top}, {rect.left, rect.bottom}, {rect.right, rect.bottom}}};
    for (VxPoint& corner : corners) corner = RotatePoint(degrees, centre, corner);
    return corners;
}

VxRect GetRotatedBounds(const VxRect& rect, int32_t degrees) {
    const double width = WrapSub(rect.right, rect.left), height = WrapSub(rect.bottom, rect.top);
    // Absolute values let one formula serve all quadrants. At 90 degrees a box of 200 by 100
    // becomes 100 by 200 around the same centre.
    const double c = std::fabs(CosApprox(DegToRad(degrees))), s = std::fabs(SinApprox(DegToRad(degrees)));
    const int32_t turnedWidth = ToInt(width * c + height * s), turnedHeight = ToInt(width * s + height * c);
    const VxPoint centre = rect.center();
    const int32_t left = WrapSub(centre.x, turnedWidth / 2), top = WrapSub(centre.y, turnedHeight / 2);
    return {left, top, WrapAdd(left, turnedWidth), WrapAdd(top, turnedHeight)};
}

VxRect getTurnedBounds(const CFrame& frame, BoundsMode mode) {
    VxRect upright;
    frame.getBoundsWithText(upright, mode);
    VxRect bounds = upright;
    const CWpDocument* document = frame.getOwnerDocument();
    // The frame and its text can have different angles, so the result covers the upright box and
    // its turned copy for each angle other than 0. The pivot is the centre of m_rcFrame, not that
    // of the box with text, which may be larger.
    for (const int32_t angle : {getSeenAngle(frame), document ? getTextAngle(*document, frame) : 0})
        if (angle != 0)
            bounds.unite(BoundingRectOfPoints(RotateRectCorners(angle, frame.m_rcFrame.center(), upright)));
    return bounds;
}

// Subtracts as double, because the difference of two int32_t values can overflow.
static int32_t Distance(int32_t a, int32_t b) { return ToInt(std::fabs(static_cast<double>(a) - b)); }

int32_t GetRotatedExtentX(VxPoint a, VxPoint b, int32_t degrees) {
    // Once b is turned back around a, the sides of the frame lie along the axes and the plain
    // difference in x is the length wanted.
    return Distance(RotatePoint(-degrees, a, b).x, a.x);
}

int32_t GetRotatedExtentY(VxPoint a, VxPoint b, int32_t degrees) {
    return Distance(RotatePoint(-degrees, a, b).y, a.y);
}

bool IsPointInRotatedRect(VxPoint point, const VxRect& rect, int32_t degrees, VxPoint centre) {
    return rect.containsPoint(RotatePoint(-degrees, centre, point));
}

bool IsPointOnRotatedHandle(VxPoint point, VxPoint handle, int32_t half, int32_t degrees, VxPoint centre) {
    VxRect square(handle, handle);
    square.inflate(half, half);
    return IsPointInRotatedRect(point, square, degrees, centre);
}

double GetHandleAngle(VxPoint from, VxPoint to) {
    // The arguments of atan2 are swapped to measure from the downward axis. A point straight to
    // the left has dx < 0 and dy = 0, which gives 90.
    return -RadToDeg(std::atan2(WrapSub(to.x, from.x), WrapSub(to.y, from.y)));
}

float DistanceToLine(VxPoint a, VxPoint b, VxPoint point) {
    const double dx = WrapSub(b.x, a.x), dy = WrapSub(b.y, a.y);
    const double px = WrapSub(point.x, a.x), py = WrapSub(point.y, a.y);
    const double length = std::hypot(dx, dy);
    // The cross product divided by the length of a-b. When both points coincide there is no line,
    // and the distance to that point is returned.
    return static_cast<float>(length == 0 ? std::hypot(px, py) : std::fabs(dx * py - dy * px) / length);
}

VxRect ClampRectToArea(int32_t width, int32_t height, const VxRect& rect) {
    // A rectangle wholly outside collapses onto the nearest edge: 120 to 150 in a width of 100
    // becomes 100 to 100.
    auto clamp = [](int32_t value, int32_t size) { return std::min(std::max(value, 0), size); };
    return {clamp(rect.left, width), clamp(rect.top, height), clamp(rect.right, width),
            clamp(rect.bottom, height)};
}

VxRect rotateBox90(const VxRect& rect) {
    const int32_t width = WrapSub(rect.right, rect.left), height = WrapSub(rect.bottom, rect.top);
    // Both halves are rounded up in the same way, so a second turn has exactly the opposite shift
    // and restores the rectangle. 0, 0, 200, 100 has a shift of 50 and becomes 50, -50, 150, 150.
    const int32_t shift = WrapSub(WrapAdd(width, 1) >> 1, WrapAdd(height, 1) >> 1);
    const int32_t left = WrapAdd(rect.left, shift), top = WrapSub(rect.top, shift);
    return {left, top, WrapAdd(left, height), WrapAdd(top, width)};
}

}  // namespace kx
