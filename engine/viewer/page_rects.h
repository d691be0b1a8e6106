// Where a page stands on the screen. Sizes and rectangles are in pixels, and a rectangle ends where its size
// does.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class PageLayoutView;

// A page that is scrolled to this place.
constexpr VxRect PageRectFromScroll(VxPoint scroll, VxPoint pageSize) {
    return {-scroll.x, -scroll.y, pageSize.x - scroll.x, pageSize.y - scroll.y};
}
// A page in the middle of the screen, and the part of it that is seen when the view is turned.
VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize);
VxRect RotatedPageScreenRect(VxPoint pageSize, VxPoint screenSize, int32_t angle);

}  // namespace kx
