#include "engine/viewer/view/zoom_preview.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/pixel_copy.h"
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

// ---- Text and slides

// In one dimension: the part of the old picture, and its new position.
struct ScaledSpan {
    int32_t from = 0;
    int32_t fromLength = 0;
    int32_t to = 0;
    int32_t toLength = 0;
};

// `length` is the size of the old picture in pixels. Both origins are in twips.
ScaledSpan ScaleSpan(int32_t length, int32_t screen, int32_t dpi, const XwpViewPlace& drawn,
                     int32_t drawnOrigin, const XwpViewPlace& now, int32_t origin) {
    const int32_t offset = drawnOrigin - origin;  // from the edge of the view to the picture
    const int32_t left = TwipsToPixels(offset, dpi, now.zoom);
    const int32_t right = left + MulDivRound(length, now.zoom, drawn.zoom);
    ScaledSpan span;
    span.to = std::max(left, 0);
    span.toLength = std::max(std::min(right, screen) - span.to, 0);
    span.from = std::clamp(TwipsToPixels(-offset, dpi, drawn.zoom), 0, length);
    span.fromLength = std::min(MulDivRound(span.toLength, drawn.zoom, now.zoom), length - span.from);
    return span;
}

EngineBitmap* DrawZoomPreview(EngineContext& context) {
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

// Pages of objects need no preview, because the screen can be composed of the existing tiles at every zoom.
EngineBitmap* DrawZoomPreviewBitmap(EngineContext& context) {
    if (!context.isEdited()) return DrawCurrentView(context);
    EngineBitmap* screen = DrawZoomPreview(context);
    if (screen) DrawOverlays(context, *screen);
    return screen;
}

}  // namespace kx
