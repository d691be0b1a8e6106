/*
 * Converts points, rectangles, selections and movements between the screen and the unrotated view,
 * and rotates the view itself. The rectangle and selection versions build on the point versions,
 * which leave the coordinates of a PDF unchanged. TurnView changes the angle first and then
 * derives the zoom and scroll position from it.
 */
#include "engine/viewer/view/turned_view.h"

#include "engine/api/protocol/edit_reports.h"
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
    // The reverse is the same function with the opposite angle and the real screen size. At 90
    // degrees on a screen of 300 by 400, the view's (0, 0) is rotated by 270 and becomes (300, 0),
    // which ScreenToView takes back to (0, 0).
    return RotatePointForView(point, TurnAngle(0, -view.rotation), {GetScreenWidth(), GetScreenHeight()});
}

VxRect ScreenToView(const PageView& view, const VxRect& area) {
    VxRect turned(ScreenToView(view, area.topLeft()), ScreenToView(view, area.bottomRight()));
    turned.normalize();
    return turned;
}

VxRect ViewToScreen(const PageView& view, const VxRect& area) {
    VxRect turned(ViewToScreen(view, area.topLeft()), ViewToScreen(view, area.bottomRight()));
    turned.normalize();
    return turned;
}

SelectionReport ViewToScreen(const PageView& view, SelectionReport selection) {
    if (IsPdfDocument() || view.rotation == 0) return selection;
    const auto turnObject = [&](VxRect& rect, int32_t& angle) {
        const VxPoint half{(rect.right - rect.left) / 2, (rect.bottom - rect.top) / 2};
        const VxPoint centre = ViewToScreen(view, rect.topLeft() += half);
        // Only the centre is converted; the turn goes into the angle. On that same screen, an
        // object at (10, 20, 110, 60) has its centre moved from (60, 40) to (260, 60) and ends at
        // (210, 40, 310, 80).
        rect.offset(centre.x - half.x - rect.left, centre.y - half.y - rect.top);
        angle = (angle + view.rotation) % 360;
    };
    if (selection.objectMode) {
        turnObject(selection.rectangle, selection.rotation);
        if (selection.secondaryKind != 0) turnObject(selection.secondaryRectangle, selection.dragAngle);
        return selection;
    }
    if (selection.kind != 0) {  // it has a start and an end
        // The corners are converted singly, because normalizing the rectangle could swap start and
        // end.
        selection.rectangle = {ViewToScreen(view, selection.rectangle.topLeft()),
                               ViewToScreen(view, selection.rectangle.bottomRight())};
    }
    for (SelectionReport::Handle& handle : std::span(selection.handles, selection.handleCount)) {
        const VxPoint point = ViewToScreen(view, VxPoint(handle.x, handle.y));
        handle.x = point.x;
        handle.y = point.y;
    }
    if (selection.hasCaretFrame) selection.caretFrame = ViewToScreen(view, selection.caretFrame);
    return selection;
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
    // Adding 360 keeps the sum from going negative: 90 turned by -450 is 90 - 90 + 360, which
    // gives 0.
    return (angle + turn % 360 + 360) % 360;
}

void TurnView(EngineContext& context, int32_t angle) {
    // Must be found out before the rotation changes, because the fitting zoom is different
    // afterwards.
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
