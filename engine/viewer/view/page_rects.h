// Where a page is on the screen. Sizes and rectangles are in pixels, and a rectangle ends where its size
// does.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

constexpr VxPoint SizeOf(const VxRect& rect) { return {rect.right - rect.left, rect.bottom - rect.top}; }
constexpr VxRect RectAt(VxPoint corner, VxPoint size) {
    return {corner.x, corner.y, corner.x + size.x, corner.y + size.y};
}
// Turned so that width and height change places.
constexpr bool IsOnItsSide(int32_t angle) { return angle == 90 || angle == 270; }

// By how much a centred page is off the middle, to make room for its shadow.
VxPoint ShadowShift();

// A page that is scrolled to this place.
constexpr VxRect PageRectFromScroll(VxPoint scroll, VxPoint pageSize) {
    return {-scroll.x, -scroll.y, pageSize.x - scroll.x, pageSize.y - scroll.y};
}
// A page in the middle of the screen.
VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize);

}  // namespace kx
