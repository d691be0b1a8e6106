#include "engine/viewer/view/view_paint.h"
#include "engine/image/bitmap/pixel_rotate.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/draw/marks.h"
#include "engine/viewer/draw/page_paint.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/page_shadow.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/tile_render.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// ---- Tiles

namespace {

// Limits a side of the window to `most`, and enlarges the other side in proportion.
void PassOn(int32_t& length, int32_t& other, int32_t most) {
    if (length <= most) return;
    other = static_cast<int32_t>(int64_t{other} * length / most);
    length = most;
}

int32_t Centred(int32_t length, int32_t screen, int32_t first, int32_t last) {
    return std::clamp((screen - length) / 2, first, std::max(first, last - length));
}

}  // namespace

VxRect GetTileWindow(const VxRect& page, VxPoint screenSize) {
    const VxPoint size = SizeOf(page);
    if (size.x < 1 || size.y < 1) {
        VxRect around = RectAt({}, screenSize);
        around.inflate(screenSize.x, screenSize.y);
        return around;
    }
    VxPoint window(3 * screenSize.x, 3 * screenSize.y);
    PassOn(window.x, window.y, size.x);
    PassOn(window.y, window.x, size.y);
    window.x = std::min(window.x, size.x);
    return RectAt({Centred(window.x, screenSize.x, page.left, page.right),
                   Centred(window.y, screenSize.y, page.top, page.bottom)},
                  window);
}

bool RenderPageTiles(EngineContext& context, TileArea area) {
    return RenderPageTiles(context, area, context.layout->findLayoutPageRect(context.currentPage));
}

bool RenderPageTiles(EngineContext& context, TileArea area, const VxRect& page) {
    if (!context.page || !context.tiles) return false;
    const VxRect screen = RectAt({}, ScreenSizeOf(context));
    const VxRect kept = GetTileWindow(page, SizeOf(screen));
    context.tiles->relayout({context.zoom, SizeOf(page), SizeOf(screen)}, page, screen, kept);
    context.tiles->releaseOutside(page, kept);
    try {
        return RenderTiles(context, *context.tiles,
                           {.page = page,
                            .screen = screen,
                            .window = area == TileArea::around ? kept : screen,
                            .wholeTiles = area != TileArea::seen,
                            .travel = context.travel});
    } catch (const EngineError&) {
        if (area != TileArea::seen) throw;
        return false;
    }
}

void RefitAndRenderView(EngineContext& context) {
    if (context.kind == DocumentKind::pages && !context.page) return;
    const int32_t fit = ComputeFitZoom(context, FitMode::page);
    context.zoom = Globals().containerOperation ? fit : std::max(context.zoom, fit);
    if (context.kind == DocumentKind::pages) {
        RenderPageTiles(context, TileArea::screen);
    } else {
        if (!FitPageBitmap(context)) throw EngineError(kErrorOutOfMemory);
        PaintPageContent(context, context.buffers.page);
    }
}

// ---- Composing the view

void DrawOverlays(const EngineContext& context, EngineBitmap& screen) {
    RefreshCaptionMarker(context, screen);
    CopyCaptionStrip(context, screen);
    DrawMarkList(context, screen);
    DrawHighlightRect(context, screen);
}

EngineBitmap* DrawHalfView(EngineContext& context, const EngineBitmap& view) {
    EngineBitmap& half = context.buffers.half;
    if (!view.hasPixels()) return nullptr;
    const VxPoint size = HalfScreenFitSize({view.width(), view.height()});
    if (!half.create(size.x, size.y)) return nullptr;
    half.stretchFrom(0, 0, size.x, size.y, view, 0, 0, view.width(), view.height());
    return &half;
}

namespace {

bool HasShadow(const EngineContext& context) {
    return !Globals().containerOperation && !IsSingleCanvasView(context) &&
           !context.hasFlag(PageView::kSingleBitmap);
}

void DrawShadowAround(const EngineContext& context, EngineBitmap& screen, const VxRect& page) {
    const VxPoint size = ScreenSizeOf(context);
    const bool isSmaller = SizeOf(page).x < size.x || SizeOf(page).y < size.y;
    if (HasShadow(context) && isSmaller)
        DrawPageShadow(screen, RotateRectForView(page, context.rotation, {size.x, size.y}));
}

// For text and slides, the page bitmap has the content of the screen.
EngineBitmap* CopyEditedView(EngineContext& context) {
    if (Globals().containerOperation) return DrawHalfView(context, context.buffers.page);
    EngineBitmap* screen = EnsureScreenBitmap(context);
    if (!screen) return nullptr;
    const EngineBitmap& page = context.buffers.page;
    if (context.rotation == 0 || !page.hasPixels() ||
        !DibRotateInto(*screen->pixels(), *page.pixels(), context.rotation))
        screen->copyFrom(0, 0, page, 0, 0, page.width(), page.height());
    return screen;
}

// For views without a screen bitmap.
EngineBitmap* CompleteOnlyBitmap(EngineContext& context) {
    EngineBitmap& bitmap = context.buffers.page;
    if (!bitmap.hasPixels()) return nullptr;
    DrawShadowAround(context, bitmap, context.layout->findLayoutPageRect(context.currentPage));
    return &bitmap;
}

EngineBitmap* ComposeViewBitmap(EngineContext& context) {
    EngineBitmap* screen = EnsureScreenBitmap(context);
    if (!screen) return nullptr;
    const VxRect whole = RectAt({}, ScreenSizeOf(context));
    const VxRect page = context.layout->findLayoutPageRect(context.currentPage);
    if (!page.contains(whole)) {
        FillPageBackground(context, *screen);
        if (IsSheetCanvas()) PaintCanvasMainItem(context, *screen, whole);
    }
    if (context.kind == DocumentKind::pages) {
        context.tiles->paint(*screen, page, context.rotation);
    } else {
        const EngineBitmap& picture = context.buffers.page;
        screen->copyFrom(std::max(page.left, 0), std::max(page.top, 0), picture, 0, 0, picture.width(),
                         picture.height());
    }
    DrawShadowAround(context, *screen, page);
    return screen;
}

}  // namespace

EngineBitmap* ComposeViewSnapshot(EngineContext& context) {
    if (context.isContinuous()) return context.layout->paint();
    if (context.kind == DocumentKind::text || context.kind == DocumentKind::slides)
        return CopyEditedView(context);
    EngineBitmap* view = IsPageTheView(context) ? CompleteOnlyBitmap(context) : ComposeViewBitmap(context);
    return view && Globals().containerOperation ? DrawHalfView(context, *view) : view;
}

EngineBitmap* DrawCurrentView(EngineContext& context) {
    EngineBitmap* view = ComposeViewSnapshot(context);
    const bool isScreen = view == &context.buffers.screen;
    if (isScreen) DrawOverlays(context, *view);
    return view;
}

// ---- From one page to the next

EngineBitmap* DrawTileTransition(EngineContext& context, PageTileCache& oldTiles, const VxRect& oldPage,
                                 const VxRect& newPage) {
    EngineBitmap* screen = EnsureScreenBitmap(context);
    if (!screen) return nullptr;
    FillPageBackground(context, *screen);
    oldTiles.paint(*screen, oldPage, context.rotation);
    DrawShadowAround(context, *screen, oldPage);
    context.tiles->paint(*screen, newPage, context.rotation);
    DrawShadowAround(context, *screen, newPage);
    return screen;
}

}  // namespace kx
