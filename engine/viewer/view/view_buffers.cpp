/*
 * Allocates the bitmaps of the view, adapts them to a new screen or page size, and fills the areas
 * around pages. ResizeScreen and FitPageBitmap both go through AllocateViewBuffers, which decides
 * by the kind of document whether a page bitmap, a screen bitmap or both are needed. Resize does
 * the allocation and goes back to the old size on failure, so callers can undo a change without
 * leaving sizes that disagree.
 */
#include "engine/viewer/view/view_buffers.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// Frees the old pixels first, because there may not be enough memory for both.
bool Resize(EngineBitmap& bitmap, PixelSize size) {
    const PixelSize before = bitmap.getSize();
    if (before == size) return true;
    bitmap.releasePixels();
    const bool resized = bitmap.create(size.width, size.height);
    // The old size comes back, but not the old content: the bitmap is white after a failure, too.
    if (!resized) bitmap.create(before.width, before.height);
    bitmap.fill(kWhite);
    return resized;
}

}  // namespace

bool IsPageTheView(const PageView& view) { return IsPageBitmapMode() && view.kind != DocumentKind::pages; }

bool AllocateViewBuffers(EngineContext& context, int32_t width, int32_t height) {
    ViewBuffers& buffers = context.buffers;
    const PixelSize before = buffers.page.getSize();
    if (context.kind != DocumentKind::pages) {
        if (!Resize(buffers.page, {width, height})) return false;
    } else {
        buffers.page.clear();
    }
    if (IsPageTheView(context) || context.kind == DocumentKind::sheet) {
        buffers.screen.clear();
        return true;
    }
    if (Resize(buffers.screen, {GetScreenWidth(), GetScreenHeight()})) return true;
    // The page bitmap was already changed above, so it must return to its old size to match the
    // screen bitmap, which Resize has put back itself.
    Resize(buffers.page, before);
    return false;
}

bool FitPageBitmap(EngineContext& context) {
    if (context.kind == DocumentKind::pages) return EnsureScreenBitmap(context) != nullptr;
    VxPoint size = GetUsableViewSize(context);
    if (!IsSingleCanvasView(context)) {
        const VxPoint page = PageSizeAtZoom(context, context.zoom, context.currentPage);
        // Each direction is limited separately: a page of 800 by 3000 in a usable area of 1000 by
        // 2000 gets a bitmap of 800 by 2000.
        size = {std::min(page.x, size.x), std::min(page.y, size.y)};
    }
    EngineBitmap& bitmap = context.buffers.page;
    const PixelSize before = bitmap.getSize();
    if (!AllocateViewBuffers(context, size.x, size.y)) return false;
    if (IsPageTheView(context) && before != bitmap.getSize()) {
        // A negative scroll position is the offset of a centred page in the old bitmap. It is
        // dropped before the scroll position is adapted to the new size.
        context.scroll = {std::max(context.scroll.x, 0), std::max(context.scroll.y, 0)};
        CentreScrollOnGrowth(context, {before.width, before.height}, size);
    }
    // Needed even if the size is the same, because the bitmap then still has its old content.
    bitmap.fill(context.hasFlag(PageView::kTextFit) ? Globals().textBackgroundColor : kWhite);
    return true;
}

EngineBitmap* EnsureScreenBitmap(EngineContext& context) {
    EngineBitmap& screen = context.buffers.screen;
    return Resize(screen, {GetScreenWidth(), GetScreenHeight()}) ? &screen : nullptr;
}

void ClearFittedCopy(EngineContext& context) { context.buffers.fittedCopy.clear(); }

// ---- The device

bool ResizeScreen(EngineContext& context, int32_t width, int32_t height, int32_t turnedBy) {
    const int32_t oldWidth = GetScreenWidth(), oldHeight = GetScreenHeight();
    // Text is read in the width of its pages, however little of them a keyboard leaves in view.
    const FitMode fitted = context.kind == DocumentKind::text ? FitMode::width : FitMode::page;
    // Must be computed while the old screen size and rotation are still set. Documents of the kind
    // `pages` never count as fitted, so their zoom changes only if it is below the new minimum.
    const bool wasFitted =
        context.kind != DocumentKind::pages && context.zoom == ComputeFitZoom(context, fitted);
    if (width < 1 || height < 1) return false;
    // The new size is set first, because AllocateViewBuffers reads it for the screen bitmap. If
    // that fails, the old size is put back; rotation, zoom and scroll position have not been
    // touched by then.
    SetScreenSize(width, height);
    if (!AllocateViewBuffers(context, width, height)) {
        SetScreenSize(oldWidth, oldHeight);
        return false;
    }
    context.rotation = IsPageBitmapMode() ? 0 : TurnAngle(context.rotation, turnedBy);
    context.zoomCentre = {-1, -1};
    // Uses the rotation set above. A zoom that was not fitted is only raised: with a new fit of
    // 100, 80 becomes 100 and 150 stays.
    context.zoom = wasFitted ? ComputeFitZoom(context, fitted)
                             : std::max(context.zoom, ComputeFitZoom(context, FitMode::page));
    ScrollView(context, 0, 0);
    UpdateZoomRange(context);
    return true;
}

// ---- Painting

void FillPageBackground(const EngineContext& context, EngineBitmap& bitmap) {
    // The order matters: a view with both flags gets the text's background, not white.
    if (context.hasFlag(PageView::kTextFit) || GetFileFormat() == FileFormat::epub)
        bitmap.fill(Globals().textBackgroundColor);
    else if (IsSheetCanvas() || context.hasFlag(PageView::kSingleBitmap))
        bitmap.fill(kWhite);
    else
        bitmap.fill(Globals().properties.backgroundColor);
}

void FillOutsidePage(const EngineContext& context, EngineBitmap& bitmap, int32_t width, int32_t height,
                     uint32_t color) {
    if (!bitmap.hasPixels()) return;
    // The shadow is not painted over.
    const int32_t edge = Globals().properties.pageEdgeWidth;
    const VxPoint shadow(GetShadowCorner().isRight ? 0 : edge, GetShadowCorner().isBelow ? 0 : edge);
    const VxRect all(0, 0, width, height);
    // The given size may be larger than the bitmap, so each band is cut to both before its pixels
    // are written.
    const VxRect bounds = Overlap(all, {0, 0, bitmap.width(), bitmap.height()});
    const auto fill = [&](const VxRect& band) {
        const VxRect area = Overlap(band, bounds);
        if (HasInside(area))
            DibFillRect(*bitmap.pixels(), area.left, area.top, area.right - area.left, area.bottom - area.top,
                        color, 255);
    };
    const VxPoint scroll = context.scroll;
    // A centred page has equal margins, so one negative value gives both bands. In a width of
    // 1000, a scroll position of -100 fills 0 to 100 and, before the allowance for the shadow, 900
    // to 1000. At zero or above, nothing is filled in this direction.
    if (scroll.x < 0) {
        fill({0, 0, -scroll.x, height});
        fill({width + scroll.x + shadow.x, 0, width, height});
    }
    if (scroll.y < 0) {
        fill({0, 0, width, -scroll.y});
        fill({0, height + scroll.y + shadow.y, width, height});
    }
}

void RotatePageBitmap(const PageView& view, EngineBitmap& bitmap) {
    // A page bitmap that is shown directly is not rotated, in line with ResizeScreen, which sets
    // the rotation to 0 in that mode.
    if (IsPageTheView(view) || view.rotation == 0 || !bitmap.hasPixels()) return;
    if (!bitmap.rotateInPlace(view.rotation)) throw EngineError(kErrorOutOfMemory, "turning a page");
}

}  // namespace kx
