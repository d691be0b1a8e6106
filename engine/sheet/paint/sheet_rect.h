// A rectangle by its corner and size, in pixels. It ends before right() and bottom().
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/common/geometry.h"

namespace kx::sheet {

struct SheetRect {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;

    // The corners are not sorted: a right edge of 10 with a left edge of 15 gives a width of -5.
    static SheetRect fromCorners(const VxRect& r) {
        return {r.left, r.top, r.right - r.left, r.bottom - r.top};
    }
    VxRect corners() const { return {x, y, right(), bottom()}; }

    int32_t right() const { return x + width; }
    int32_t bottom() const { return y + height; }
    // Halves are cut off: a width of 5 puts the centre 2 pixels from x.
    int32_t centerX() const { return x + width / 2; }
    int32_t centerY() const { return y + height / 2; }
    bool isNull() const { return width == 0 && height <= 0; }
    bool hasArea() const { return width > 0 && height > 0; }
    bool containsPoint(int32_t px, int32_t py) const {
        // With x at 0 and a width of 10, 9 is inside and 10 is not.
        return x <= px && px < right() && y <= py && py < bottom();
    }
    // Rectangles that only touch do not intersect: one that ends at 10 and one that starts at 10
    // share no pixel.
    bool intersects(const SheetRect& other) const {
        return other.right() > x && other.bottom() > y && other.x < right() && other.y < bottom();
    }

    void setPosition(int32_t left, int32_t top) { x = left, y = top; }
    void setSize(int32_t newWidth, int32_t newHeight) { width = newWidth, height = newHeight; }
    void offset(int32_t dx, int32_t dy) { x += dx, y += dy; }
    // Grows on both sides, so the size changes by twice the amount: 10 wide, inflated by 2, is 14
    // wide and starts 2 earlier. Negative values shrink it.
    void inflate(int32_t dx, int32_t dy) { *this = {x - dx, y - dy, width + 2 * dx, height + 2 * dy}; }
    void unionWith(const SheetRect& other) {
        *this = fromCorners({std::min(x, other.x), std::min(y, other.y), std::max(right(), other.right()),
                             std::max(bottom(), other.bottom())});
    }
    // False when nothing is left; a side may be negative then.
    bool intersectWith(const SheetRect& other) {
        *this = fromCorners({std::max(x, other.x), std::max(y, other.y), std::min(right(), other.right()),
                             std::min(bottom(), other.bottom())});
        // Spans from 0 to 10 and from 15 to 20 leave a width of -5, which is why the sign is
        // tested.
        return hasArea();
    }

    friend bool operator==(const SheetRect&, const SheetRect&) = default;
};

}  // namespace kx::sheet
