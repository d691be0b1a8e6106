#include "engine/viewer/view/zoom_preview.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/sheet/frame/sheet_picture.h"
#include "engine/viewer/draw/marks.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/page_shadow.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/view_paint.h"

namespace kx {

namespace {

void Stretch(EngineBitmap& target, const VxRect& place, const EngineBitmap& source, const VxRect& part) {
    target.stretchFrom(place.left, place.top, SizeOf(place).x, SizeOf(place).y, source, part.left, part.top,
                       SizeOf(part).x, SizeOf(part).y);
}

// ---- Spreadsheets

// What stands for the part of the sheet that is not drawn yet.
void DrawCheckerboard(EngineBitmap& screen, const VxRect& place) {
    constexpr int32_t kSquare = 8;
    constexpr uint16_t kGrey = 0xCE79, kWhite = 0xFFFF;

    EngineBitmap board;
    if (!board.create(2 * kSquare, 2 * kSquare)) return;
    for (int32_t y = 0; y < 2 * kSquare; ++y) {
        for (int32_t x = 0; x < 2 * kSquare; ++x)
            board.pixels()->row16(y)[x] = (x < kSquare) == (y < kSquare) ? kWhite : kGrey;
    }
    Stretch(screen, place, board, {0, 0, board.width(), board.height()});
}

// Along one side: where the sheet begins on the screen, and which of its pixels is there.
struct SheetStart {
    int32_t onScreen = 0;
    int32_t inPicture = 0;
};
SheetStart PlaceSheet(int32_t picture, int32_t screen, int32_t shift, int32_t wanted) {
    if (picture < screen) return {std::max((screen - picture) / 2 + shift, 0), 0};
    return {std::max(-wanted, 0), std::max(wanted, 0)};
}

EngineBitmap* DrawSheetPreview(EngineContext& context, VxPoint point) {
    const EngineBitmap* sheet = GetSheetPicture(context);
    EngineBitmap* screen = EnsureScreenBitmap(context);
    if (!sheet || !sheet->hasPixels() || !screen) return nullptr;
    const VxPoint size(screen->width(), screen->height());
    RotatePoint({}, point, context.rotation);
    const VxPoint shift = ShadowShift();
    const SheetStart x = PlaceSheet(sheet->width(), size.x, shift.x, point.x);
    const SheetStart y = PlaceSheet(sheet->height(), size.y, shift.y, point.y);
    const VxRect place(x.onScreen, y.onScreen, std::min(x.onScreen + sheet->width(), size.x),
                       std::min(y.onScreen + sheet->height(), size.y));

    if (place != VxRect(0, 0, size.x, size.y)) FillPageBackground(context, *screen);
    DrawCheckerboard(*screen, place);
    screen->copyFrom(x.onScreen, y.onScreen, *sheet, x.inPicture, y.inPicture, SizeOf(place).x,
                     SizeOf(place).y);
    if (!Globals().containerOperation) DrawPageShadow(*screen, place);
    return screen;
}

// ---- Text and slides

// Along one side: the part of the old picture, and where it is now.
struct ScaledSpan {
    int32_t from = 0;
    int32_t fromLength = 0;
    int32_t to = 0;
    int32_t toLength = 0;
};

// The old picture shows `length` pixels from its origin on. Both origins are in twips.
ScaledSpan ScaleSpan(int32_t length, int32_t screen, int32_t dpi, const XwpViewPlace& drawn,
                     int32_t drawnOrigin, const XwpViewPlace& now, int32_t origin) {
    const int32_t offset = drawnOrigin - origin;  // of the picture from the view's edge
    const int32_t left = TwipsToPixels(offset, dpi, now.zoom);
    const int32_t right = left + MulDivRound(length, now.zoom, drawn.zoom);
    ScaledSpan span;
    span.to = std::max(left, 0);
    span.toLength = std::max(std::min(right, screen) - span.to, 0);
    span.from = std::clamp(TwipsToPixels(-offset, dpi, drawn.zoom), 0, length);
    span.fromLength = std::min(MulDivRound(span.toLength, drawn.zoom, now.zoom), length - span.from);
    return span;
}

EngineBitmap* DrawTextPreview(EngineContext& context) {
    EngineBitmap* screen = EnsureScreenBitmap(context);
    if (!screen || !context.buffers.page.hasPixels()) return nullptr;
    DrawMovedText(*screen, context.buffers.page, GetXwpZoom(context), context.dpi);
    return screen;
}

}  // namespace

void DrawMovedText(EngineBitmap& screen, const EngineBitmap& page, const XwpZoom& zoom, int32_t dpi) {
    const auto& [now, drawn, widerPicture] = zoom;
    const EngineBitmap& picture = now.zoom < drawn.zoom && widerPicture ? *widerPicture : page;
    if (now.zoom == drawn.zoom) {
        screen.copyFrom(0, 0, picture, 0, 0, picture.width(), picture.height());
        return;
    }
    const ScaledSpan x =
        ScaleSpan(picture.width(), screen.width(), dpi, drawn, drawn.origin.x, now, now.origin.x);
    const ScaledSpan y =
        ScaleSpan(picture.height(), screen.height(), dpi, drawn, drawn.origin.y, now, now.origin.y);
    if (x.toLength < screen.width() || y.toLength < screen.height()) screen.fill(PaperColor());
    screen.stretchFrom(x.to, y.to, x.toLength, y.toLength, picture, x.from, y.from, x.fromLength,
                       y.fromLength);
}

// Pages of objects are always composed of what there is, at every zoom.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context, VxPoint point) {
    if (context.kind == DocumentKind::pages && !IsSheetCanvas()) return DrawCurrentView(context);
    const bool isText = context.kind == DocumentKind::text || context.kind == DocumentKind::slides;
    EngineBitmap* screen = isText ? DrawTextPreview(context) : DrawSheetPreview(context, point);
    if (screen) DrawOverlays(context, *screen);
    return screen;
}

}  // namespace kx
