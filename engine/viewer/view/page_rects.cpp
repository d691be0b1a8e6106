/*
 * Reads the shadow's corner and width from the viewer settings and turns them into the offset of a
 * centred page.
 */
#include "engine/viewer/view/page_rects.h"

#include "engine/api/state/globals.h"
#include "engine/viewer/strip/page_layout_view.h"

namespace kx {

ShadowCorner GetShadowCorner() {
    enum { kBottomRight, kTopRight, kTopLeft, kBottomLeft };
    const int corner = Globals().properties.pageEdgePosition;
    return {.isBelow = corner == kBottomRight || corner == kBottomLeft,
            .isRight = corner == kBottomRight || corner == kTopRight};
}

VxPoint ShadowShift() {
    // The page moves away from its shadow by half the width: 6 at the bottom right gives {-3, -3}.
    const int32_t half = Globals().properties.pageEdgeWidth / 2;
    const auto [isBelow, isRight] = GetShadowCorner();
    return {isRight ? -half : half, isBelow ? -half : half};
}

VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize) {
    return RectAt(PageLayoutView::centredPosition(pageSize, screenSize), pageSize);
}

}  // namespace kx
