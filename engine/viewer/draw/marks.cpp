/*
 * Draws the user's line marks and the current highlight over the screen bitmap. Both start from a
 * rectangle in twips of a page, which PlaceOnScreen turns into pixels through the page's place in
 * the layout; a page without such a place is skipped. Line marks appear only in an unrotated view,
 * while the highlight is placed upright first and then turned with the view.
 */
#include "engine/viewer/draw/marks.h"

#include <array>

#include "engine/api/state/status.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/paint/raster_painter.h"
#include "engine/viewer/draw/highlight.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/transforms.h"

namespace kx {

namespace {

// Converts a rectangle on a page to screen coordinates. Empty if the page is not visible.
VxRect PlaceOnScreen(const EngineContext& context, int32_t page, const VxRect& twips) {
    const VxRect sheet = context.layout->findLayoutPageRect(page);
    if (sheet.isEmpty()) return {};
    const auto pixels = [&](int32_t length) { return TwipsToPixels(length, context.dpi, context.zoom); };
    return {WrapAdd(sheet.left, pixels(twips.left)), WrapAdd(sheet.top, pixels(twips.top)),
            WrapAdd(sheet.left, pixels(twips.right)), WrapAdd(sheet.top, pixels(twips.bottom))};
}

}  // namespace

void DrawMarkList(const EngineContext& context, EngineBitmap& screen) {
    if (!context.hasDocument() || !context.hasCurrentPage() || context.rotation != 0) return;
    if (context.marks.list.empty()) return;
    RasterPainter painter;
    if (!painter.attachBitmap(&screen)) return;

    // One pen serves all marks, because width, style and colour come from the view settings and
    // not from the mark. Style 1 gives dashes, other values a solid line.
    const auto& [width, style, color, unused1, unused2] = Status().open.viewSettings;
    RasterPen pen;
    pen.setAll(style == 1 ? kPenDash : kPenSolid, width, static_cast<uint32_t>(color));
    painter.selectPen(&pen);
    for (const LineMark& mark : context.marks.list) {
        const VxRect place = PlaceOnScreen(context, mark.page, mark.rect);
        if (!place.isEmpty()) painter.frameRect(place.left, place.top, place.right, place.bottom);
    }
}

void DrawHighlightRect(const EngineContext& context, EngineBitmap& screen) {
    if (context.kind != DocumentKind::pages || context.selection.boxPage == 0) return;
    VxRect place = PlaceOnScreen(context, context.selection.boxPage, context.selection.place);
    RasterPainter painter;
    if (place.isEmpty() || !painter.attachBitmap(&screen)) return;
    const ViewSize size{GetScreenWidthForAngle(context.rotation), GetScreenHeightForAngle(context.rotation)};
    // PlaceOnScreen knows nothing of rotation, so the rectangle is turned here, before its corners
    // are taken.
    place = RotateRectForView(place, context.rotation, size);
    // The corners follow the outline clockwise from the top left, so that neighbours in the array
    // share a side.
    const std::array<VxPoint, 4> corners = {place.topLeft(), VxPoint(place.right, place.top),
                                            VxPoint(place.right, place.bottom),
                                            VxPoint(place.left, place.bottom)};
    DrawHighlightBox(painter, corners, LookOfMark(kMemoCurrent));
}

}  // namespace kx
