// Computes the rectangle of a page on the screen. Sizes and rectangles are in pixels; a rectangle excludes
// its right and bottom edges.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

constexpr VxRect RectAt(VxPoint corner, VxPoint size) {
    return {corner.x, corner.y, corner.x + size.x, corner.y + size.y};
}
// Whether a rotation by this angle swaps width and height.
constexpr bool IsOnItsSide(int32_t angle) { return angle == 90 || angle == 270; }

// The corner of a page where the shadow lies.
struct ShadowCorner {
    bool isBelow = false;
    bool isRight = false;
};
ShadowCorner GetShadowCorner();
// The offset of a centred page from the middle, which makes space for its shadow.
VxPoint ShadowShift();

// The rectangle of a page at this scroll position.
constexpr VxRect PageRectFromScroll(VxPoint scroll, VxPoint pageSize) {
    return {-scroll.x, -scroll.y, pageSize.x - scroll.x, pageSize.y - scroll.y};
}
// The rectangle of a centred page.
VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize);

}  // namespace kx
