#include "engine/viewer/view/turned_view.h"

#include "engine/api/state/globals.h"
#include "engine/common/screen.h"
#include "engine/viewer/find/text_select.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

VxPoint ScreenSizeOf(const PageView& view) {
    return {GetScreenWidthForAngle(view.rotation), GetScreenHeightForAngle(view.rotation)};
}

VxPoint ScreenToView(const PageView& view, VxPoint point) {
    if (IsPdfDocument()) return point;
    const VxPoint size = ScreenSizeOf(view);
    return RotatePointForView(point, view.rotation, {size.x, size.y});
}

VxPoint ViewToScreen(const PageView& view, VxPoint point) {
    if (IsPdfDocument()) return point;
    return RotatePointForView(point, TurnAngle(0, -view.rotation), {GetScreenWidth(), GetScreenHeight()});
}

VxRect ScreenToView(const PageView& view, const VxRect& area) {
    VxRect turned(ScreenToView(view, area.topLeft()), ScreenToView(view, VxPoint(area.right, area.bottom)));
    SortCorners(turned.left, turned.top, turned.right, turned.bottom);
    return turned;
}

VxPoint MovementToView(const PageView& view, VxPoint movement) {
    if (IsPdfDocument()) return movement;
    switch (view.rotation) {
        case 90:
            return {movement.y, -movement.x};
        case 180:
            return {-movement.x, -movement.y};
        case 270:
            return {-movement.y, movement.x};
        default:
            return movement;
    }
}

int32_t TurnAngle(int32_t angle, int32_t turn) {
    if (turn % 90 != 0) return angle;
    return (angle + turn % 360 + 360) % 360;
}

void TurnView(EngineContext& context, int32_t angle) {
    const bool wasFitted =
        !context.hasFlag(PageView::kSingleBitmap) && context.zoom == ComputeFitZoom(context, FitMode::page);
    context.rotation = angle;
    const int32_t fit = ComputeFitZoom(context, FitMode::page);
    if (wasFitted || context.zoom < fit) context.zoom = fit;
    context.zoomCentre = {-1, -1};
    ScrollView(context, 0, 0);
    UpdateZoomRange(context);
    if (context.hasFlag(PageView::kSingleBitmap)) RefreshTextSelectMode(context);
}

}  // namespace kx
