#include "engine/viewer/view/page_rects.h"

#include "engine/api/state/globals.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/transforms.h"

namespace kx {

VxPoint ShadowShift() {
    const ViewerProperties& properties = Globals().properties;
    const int32_t half = properties.pageEdgeWidth / 2;
    // Away from the shadow, which falls to the right and down, right and up, left and up, left and down.
    constexpr VxPoint kSides[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    if (properties.pageEdgePosition > 3) return {};
    const VxPoint side = kSides[properties.pageEdgePosition];
    return {side.x * half, side.y * half};
}

VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize) {
    return RectAt(PageLayoutView::centredPosition(pageSize, screenSize), pageSize);
}

VxRect RotatedPageScreenRect(VxPoint pageSize, VxPoint screenSize, int32_t angle) {
    const VxRect page =
        RotateRectForView(PageScreenRect(pageSize, screenSize), angle, {screenSize.x, screenSize.y});
    const VxRect screen = IsOnItsSide(angle) ? VxRect(0, 0, screenSize.y, screenSize.x)
                                             : VxRect(0, 0, screenSize.x, screenSize.y);
    VxRect visible;
    visible.intersect(page, screen);
    return visible;
}

}  // namespace kx
