#include "engine/common/geometry.h"

#include <algorithm>
#include <utility>

#include "engine/common/maths.h"

namespace kx {

VxPoint VxRect::bottomRight() const {
    return {right == kUnset ? left : right, bottom == kUnset ? top : bottom};
}

VxPoint VxRect::center() const {
    if (isEmpty()) return topLeft();
    return {WrapAdd(left, WrapSub(right, left) / 2), WrapAdd(top, WrapSub(bottom, top) / 2)};
}

VxPoint VxRect::leftCenter() const {
    return isEmpty() ? topLeft() : VxPoint(std::min(left, right), center().y);
}

VxPoint VxRect::rightCenter() const {
    return isEmpty() ? topLeft() : VxPoint(std::max(left, right), center().y);
}

void VxRect::offset(int32_t dx, int32_t dy) {
    left = WrapAdd(left, dx);
    top = WrapAdd(top, dy);
    if (right != kUnset) right = WrapAdd(right, dx);
    if (bottom != kUnset) bottom = WrapAdd(bottom, dy);
}

void VxRect::moveTo(VxPoint p) { offset(WrapSub(p.x, left), WrapSub(p.y, top)); }

void VxRect::normalize() { SortCorners(left, top, right, bottom); }

void VxRect::includePoint(int32_t x, int32_t y) { unite({x, y, x, y}); }

void VxRect::unite(const VxRect& other) {
    *this = {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
             std::max(bottom, other.bottom)};
}

bool VxRect::unionOf(const VxRect& a, const VxRect& b) {
    VxRect both = a;
    both.unite(b);
    *this = both;
    return !isDegenerate();
}

void VxRect::setIntersection(const VxRect& a, const VxRect& b) {
    *this = {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
             std::min(a.bottom, b.bottom)};
}

void VxRect::setIntersectionOf(int32_t l1, int32_t t1, int32_t r1, int32_t b1, int32_t l2, int32_t t2,
                               int32_t r2, int32_t b2) {
    setIntersection({l1, t1, r1, b1}, {l2, t2, r2, b2});
    if (left > right || top > bottom) set(0, 0, 0, 0);
}

bool VxRect::intersect(const VxRect& a, const VxRect& b) {
    setIntersection(a, b);
    if (left > right || top > bottom) setEmpty();
    return !isEmpty();
}

bool VxRect::intersectStrict(const VxRect& a, const VxRect& b) {
    setIntersection(a, b);
    if (left < right && top < bottom) return true;
    set(0, 0, 0, 0);
    return false;
}

bool VxRect::intersects(const VxRect& other) const {
    return std::min(right, other.right) >= std::max(left, other.left) &&
           std::min(bottom, other.bottom) >= std::max(top, other.top);
}

bool VxRect::contains(const VxRect& other) const {
    return left <= other.left && top <= other.top && right >= other.right && bottom >= other.bottom;
}

namespace {

// The part of first..last outside a band; returns false if it is empty, or if there is a part on both sides.
bool SubtractBand(int32_t& first, int32_t& last, int32_t bandFirst, int32_t bandLast) {
    if (bandLast < first || last < bandFirst) return true;
    if (first >= bandFirst && bandFirst <= bandLast && bandLast <= last) {
        first = bandLast;
        return true;
    }
    if (first > bandFirst || last > bandLast) return false;
    last = bandFirst;
    return true;
}

}  // namespace

bool VxRect::subtract(const VxRect& a, const VxRect& b) {
    bool coversWidth = a.left >= b.left && a.right <= b.right;
    bool coversHeight = a.top >= b.top && a.bottom <= b.bottom;
    if (!coversWidth && !coversHeight) return true;
    VxRect rest = a;
    bool isLeft = coversWidth ? SubtractBand(rest.top, rest.bottom, b.top, b.bottom)
                              : SubtractBand(rest.left, rest.right, b.left, b.right);
    if (isLeft) *this = rest;
    return isLeft;
}

void SwapInt(int32_t& a, int32_t& b) { std::swap(a, b); }

void SortCorners(int32_t& x1, int32_t& y1, int32_t& x2, int32_t& y2) {
    if (x1 > x2) std::swap(x1, x2);
    if (y1 > y2) std::swap(y1, y2);
}

void SortCornersD(double& x1, double& y1, double& x2, double& y2) {
    if (x1 > x2) std::swap(x1, x2);
    if (y1 > y2) std::swap(y1, y2);
}

void IncludePointInRect(VxRect& rect, int32_t x, int32_t y) { rect.includePoint(x, y); }

VxRect BoundingRectOfPoints(std::span<const VxPoint> points) {
    if (points.empty()) return {};
    VxRect rect(points[0], points[0]);
    for (VxPoint p : points) rect.includePoint(p.x, p.y);
    return rect;
}

void RotatePointAround(VxPoint centre, VxPoint& point, double angle) {
    if (ToInt(360 - angle) % 360 == 0) return;
    double radians = DegToRad(360 - angle);
    double dx = WrapSub(point.x, centre.x), dy = WrapSub(point.y, centre.y);
    double sine = SinApprox(radians), cosine = CosApprox(radians);
    point = centre;
    point += VxPoint::fromDoubles(RoundHalfAwayD(dx * cosine - dy * sine),
                                  RoundHalfAwayD(dx * sine + dy * cosine));
}

double VectorAngleDegrees(VxPoint a, VxPoint b) {
    double dx = WrapSub(b.x, a.x), dy = WrapSub(a.y, b.y);
    if (dx == 0) return dy == 0 ? 0 : dy > 0 ? 90 : 270;
    if (dy == 0) return dx > 0 ? 0 : 180;
    double slope = RadToDeg(ArcTanApprox(dy / dx));
    return dx < 0 ? 180 + slope : dy < 0 ? 360 + slope : slope;
}

}  // namespace kx
