// Zooms to a part of the screen that the user has selected.

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/find/text_select.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/grid_scroll.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

namespace {

// Zooms so that the cells of this part are completely visible.
void ZoomToRectangle(EngineContext& context, const VxRect& wanted) {
    const VxPoint size = SizeOf(wanted), screen = ScreenSizeOf(context);
    // ScrollSheetTo takes a point on the screen and works out the distance itself. ScrollGridTo is
    // given a place in the whole grid, so the present scroll is added to the corner.
    if (context.kind == DocumentKind::sheet)
        ScrollSheetTo(context, wanted.topLeft());
    else
        ScrollGridTo(context, {context.scroll.x + wanted.left, context.scroll.y + wanted.top});
    context.zoomCentre = {-1, -1};
    // The smaller ratio lets both sides fit: at 100 percent, a part of 400 x 200 on a screen of
    // 800 x 1200 gives min(200, 600) = 200. A side of zero counts as one pixel, which avoids a
    // division by zero.
    const int32_t zoom = std::min(MulDivRound(screen.x, context.zoom, std::max(size.x, 1)),
                                  MulDivRound(screen.y, context.zoom, std::max(size.y, 1)));
    SetZoom(context, zoom);
}

}  // namespace

void ZoomToDragRectangle(EngineContext& context, const VxRect& part) {
    const VxRect screen = RectAt({}, ScreenSizeOf(context));
    const VxRect marked = ScreenToView(context, part);
    if (IsSingleCanvasView(context)) return ZoomToRectangle(context, Overlap(marked, screen));

    const VxRect page = context.isEdited() ? screen : context.layout->findLayoutPageRect(context.currentPage);
    const VxRect seen = Overlap(page, screen), wanted = Overlap(marked, seen);
    // Only a part wholly off the visible page is dropped. Equal sides pass, because a touch
    // without area still has to zoom.
    if (wanted.left > wanted.right || wanted.top > wanted.bottom) return;
    // Here the larger ratio wins, unlike in ZoomToRectangle: 400 x 300 out of 800 x 1200 gives
    // max(2, 4) = 4, so the height fills the screen and the width may be cut off.
    const VxPoint size = SizeOf(wanted), room = SizeOf(seen);
    // A simple touch selects no area, and zooms in as far as possible.
    const double scale = size.x == 0 || size.y == 0 ? 1000.0
                                                    : std::max(static_cast<double>(room.x) / size.x,
                                                               static_cast<double>(room.y) / size.y);
    const int32_t zoom = ToInt(context.zoom * scale);
    if (context.isEdited()) return XwpZoomToCorner(context, zoom, wanted.topLeft());
    if (!SetZoom(context, zoom)) return;

    // SetZoom may have clamped the zoom, so the offset grows by the ratio of the real page sizes.
    // `page` still holds the old rectangle: 100 pixels into a page that went from 800 to 1600 wide
    // become 200.
    const VxPoint after = PageSizeAtZoom(context, context.zoom, context.currentPage);
    context.scroll = {MulDivRound(wanted.left - page.left, after.x, SizeOf(page).x),
                      MulDivRound(wanted.top - page.top, after.y, SizeOf(page).y)};
    ScrollView(context, 0, 0);
    if (context.hasFlag(PageView::kSingleBitmap))
        RefreshTextSelectMode(context);
    else
        ScrollToContentStart(context);
}

}  // namespace kx
