/*
 * Centres a page on the screen, then turns that rectangle with the view and clips it to the turned
 * screen.
 */
#include "engine/viewer/page_rects.h"

#include "engine/viewer/page_layout_view.h"
#include "engine/viewer/transforms.h"

namespace kx {

VxRect PageScreenRect(VxPoint pageSize, VxPoint screenSize) {
    const VxPoint origin = PageLayoutView::centredPosition(pageSize, screenSize);
    return {origin.x, origin.y, origin.x + pageSize.x, origin.y + pageSize.y};
}

VxRect RotatedPageScreenRect(VxPoint pageSize, VxPoint screenSize, int32_t angle) {
    const VxRect page =
        RotateRectForView(PageScreenRect(pageSize, screenSize), angle, {screenSize.x, screenSize.y});
    // A quarter turn swaps the screen's sides: 1080 x 1920 at 90 is clipped to 1920 x 1080.
    const bool isOnItsSide = angle == 90 || angle == 270;
    const VxRect screen =
        isOnItsSide ? VxRect(0, 0, screenSize.y, screenSize.x) : VxRect(0, 0, screenSize.x, screenSize.y);
    VxRect visible;
    visible.intersect(page, screen);
    return visible;
}

}  // namespace kx
