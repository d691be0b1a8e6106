// Integer points and rectangles, which all subsystems use, and the affine transform of the drawing code.
//
// A rectangle is inclusive: it covers the columns left..right and the rows top..bottom. One whose right or
// bottom is kUnset is empty, and most operations do not change such a side.
#pragma once

#include <cstdint>
#include <span>

#include "engine/common/numbers.h"

namespace kx {

struct VxPoint {
    int32_t x = 0;
    int32_t y = 0;

    constexpr VxPoint() = default;
    constexpr VxPoint(int32_t px, int32_t py) : x(px), y(py) {}
    // Truncates toward zero.
    static constexpr VxPoint fromDoubles(double px, double py) { return {ToInt(px), ToInt(py)}; }
    // x in the low, y in the high 16 bits, both signed.
    static constexpr VxPoint fromPackedShorts(uint32_t v) {
        return {static_cast<int16_t>(v & 0xFFFF), static_cast<int16_t>(v >> 16)};
    }

    void set(int32_t px, int32_t py) { *this = {px, py}; }
    void offset(int32_t dx, int32_t dy) { *this = {WrapAdd(x, dx), WrapAdd(y, dy)}; }
    VxPoint& operator+=(const VxPoint& p) { return *this = {WrapAdd(x, p.x), WrapAdd(y, p.y)}; }
    VxPoint& operator-=(const VxPoint& p) { return *this = {WrapSub(x, p.x), WrapSub(y, p.y)}; }
    friend bool operator==(const VxPoint&, const VxPoint&) = default;
};

struct VxRect {
    static constexpr int32_t kUnset = -32767;

    int32_t left = 0;
    int32_t top = 0;
    int32_t right = kUnset;
    int32_t bottom = kUnset;

    constexpr VxRect() = default;
    constexpr VxRect(int32_t l, int32_t t, int32_t r, int32_t b) : left(l), top(t), right(r), bottom(b) {}
    constexpr VxRect(VxPoint topLeft, VxPoint bottomRight)
        : VxRect(topLeft.x, topLeft.y, bottomRight.x, bottomRight.y) {}

    void set(int32_t l, int32_t t, int32_t r, int32_t b) { *this = {l, t, r, b}; }
    void setEmpty() { *this = {}; }

    constexpr bool isEmpty() const { return right == kUnset || bottom == kUnset; }
    constexpr bool isDegenerate() const { return right == left || bottom == top; }
    constexpr int32_t width() const { return isEmpty() ? 0 : extent(left, right); }
    constexpr int32_t height() const { return isEmpty() ? 0 : extent(top, bottom); }
    VxPoint topLeft() const { return {left, top}; }
    VxPoint bottomRight() const;
    VxPoint center() const;
    VxPoint leftCenter() const;
    VxPoint rightCenter() const;

    void offset(int32_t dx, int32_t dy);
    VxRect& offsetBy(int32_t dx, int32_t dy) {
        offset(dx, dy);
        return *this;
    }
    VxRect& offsetByPoint(VxPoint p) { return offsetBy(p.x, p.y); }
    void moveTo(VxPoint p);
    void inflate(int32_t dx, int32_t dy) { inflateSides(dx, dy, dx, dy); }
    void inflateSides(int32_t l, int32_t t, int32_t r, int32_t b) {
        *this = {WrapSub(left, l), WrapSub(top, t), WrapAdd(right, r), WrapAdd(bottom, b)};
    }
    void inflateByRect(const VxRect& m) { inflateSides(m.left, m.top, m.right, m.bottom); }
    void normalize();
    void includePoint(int32_t x, int32_t y);

    // Bounding box, in place, unset sides included.
    void unite(const VxRect& other);
    // Bounding box of both; true when it has width and height.
    bool unionOf(const VxRect& a, const VxRect& b);
    // Overlap without any check: for rectangles that are apart, left > right or top > bottom.
    void intersectInPlace(const VxRect& other) { setIntersection(*this, other); }
    void setIntersection(const VxRect& a, const VxRect& b);
    // Overlap, or the rectangle 0, 0, 0, 0.
    void setIntersectionOf(int32_t l1, int32_t t1, int32_t r1, int32_t b1, int32_t l2, int32_t t2, int32_t r2,
                           int32_t b2);
    // Overlap and true, a shared edge included; else the empty rectangle and false.
    bool intersect(const VxRect& a, const VxRect& b);
    // Overlap and true only when it has an inside; else 0, 0, 0, 0 and false.
    bool intersectStrict(const VxRect& a, const VxRect& b);
    bool intersects(const VxRect& other) const;
    bool contains(const VxRect& other) const;
    bool containsPoint(VxPoint p) const { return left <= p.x && p.x <= right && top <= p.y && p.y <= bottom; }
    // The part of a outside b; the shared edge belongs to both. False when nothing is left, or a band on
    // either side of b. True, and this rectangle unchanged, when b covers neither the width nor the height
    // of a.
    bool subtract(const VxRect& a, const VxRect& b);

    friend bool operator==(const VxRect&, const VxRect&) = default;

private:
    static constexpr int32_t extent(int32_t first, int32_t last) {
        int32_t d = WrapSub(last, first);
        return WrapAdd(d, d >= 0 ? 1 : -1);
    }
};

// Of a rectangle that excludes its right and bottom edges.
constexpr VxPoint SizeOf(const VxRect& rect) { return {rect.right - rect.left, rect.bottom - rect.top}; }

// Maps (x, y) to (a x + c y + tx, b x + d y + ty).
struct VxMatrix2D {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    void setIdentity() { *this = {}; }
    void transformPoint(double x, double y, double& outX, double& outY) const {
        outX = a * x + c * y + tx;
        outY = b * x + d * y + ty;
    }
};

void SwapInt(int32_t& a, int32_t& b);
// Swaps so that x1 <= x2 and y1 <= y2.
void SortCorners(int32_t& x1, int32_t& y1, int32_t& x2, int32_t& y2);
void SortCornersD(double& x1, double& y1, double& x2, double& y2);
void IncludePointInRect(VxRect& rect, int32_t x, int32_t y);
VxRect BoundingRectOfPoints(std::span<const VxPoint> points);

// Rotates the point counter-clockwise on the screen, in degrees; rounds halves away from zero.
void RotatePointAround(VxPoint centre, VxPoint& point, double angle);
// The direction from a to b, 0 to 360 degrees, counter-clockwise on the screen; 0 when they are one point.
double VectorAngleDegrees(VxPoint a, VxPoint b);

}  // namespace kx
