/*
 * Does the arithmetic for rotated and scaled views. RotateRectForView goes from the unrotated view
 * to the rotated screen, RotatePointForView the opposite way. Both rotate about the origin and
 * then shift the result back into view.
 */
#include "engine/viewer/view/transforms.h"

#include "engine/common/maths.h"

namespace kx {

void RotatePoint(VxPoint centre, VxPoint& point, double angle) {
    double sine = SinApprox(DegToRad(angle)), cosine = CosApprox(DegToRad(angle));
    double x = WrapSub(point.x, centre.x), y = WrapSub(point.y, centre.y);
    point = VxPoint::fromDoubles(x * cosine - y * sine, x * sine + y * cosine);
    point += centre;
}

void ScalePointAboutUniform(VxPoint centre, VxPoint& point, double scale) {
    const double x = WrapSub(point.x, centre.x), y = WrapSub(point.y, centre.y);
    // Only the distance from the centre is rounded: 5 scaled by 0.5 gives 3, and -5 gives -3.
    point = VxPoint::fromDoubles(RoundHalfAwayD(x * scale), RoundHalfAwayD(y * scale));
    point += centre;
}

namespace {

// Converts a corner, whose y was measured from the bottom before the rotation, to the rotated screen.
VxPoint CornerOnTurnedScreen(VxPoint p, int angle, ViewSize view) {
    switch (angle) {
        case 0:
            return {p.x, WrapSub(view.height, p.y)};
        case 90:
            return {p.x, WrapSub(0, p.y)};
        case 180:
            return {WrapAdd(p.x, view.width), WrapSub(0, p.y)};
        case 270:
            return {WrapAdd(p.x, view.height), WrapSub(view.width, p.y)};
        default:
            return p;
    }
}

}  // namespace

VxRect RotateRectForView(const VxRect& rect, int angle, ViewSize view) {
    if (angle < 0) angle += 360;
    VxPoint corners[] = {{rect.left, WrapSub(view.height, rect.top)},
                         {rect.right, WrapSub(view.height, rect.bottom)}};
    for (VxPoint& corner : corners) {
        RotatePoint({}, corner, -angle);
        corner = CornerOnTurnedScreen(corner, angle, view);
    }
    // The corners may have changed sides. At 90 degrees in a view of 400 by 300, the rectangle (0,
    // 0, 100, 50) gives the corners (300, 0) and (250, 100), hence (250, 0, 300, 100).
    VxRect turned(corners[0], corners[1]);
    turned.normalize();
    return turned;
}

VxPoint RotatePointForView(VxPoint point, int angle, ViewSize view) {
    if (angle < 0) angle += 360;
    RotatePoint({}, point, -angle);
    if (angle == 90) point.offset(0, view.height);
    if (angle == 180) point.offset(view.width, view.height);
    if (angle == 270) point.offset(view.width, 0);
    return point;
}

}  // namespace kx
