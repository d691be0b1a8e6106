#include "engine/viewer/view/page_rects.h"

#include "engine/api/state/globals.h"
#include "engine/viewer/strip/page_layout_view.h"

namespace kx {

VxPoint ShadowShift() {
    const ViewerProperties& properties = Globals().properties;
    const int32_t half = properties.pageEdgeWidth / 2;
    // Opposite to the shadow, which is at the bottom right, top right, top left or bottom left.
    constexpr VxPoint kSides[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    if (properties.pageEdgePosition > 3) return {};
    const VxPoint side = kSides[properties.pageEdgePosition];
    return {side.x * half, side.y * half};
}

VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize) {
    return RectAt(PageLayoutView::centredPosition(pageSize, screenSize), pageSize);
}

}  // namespace kx
