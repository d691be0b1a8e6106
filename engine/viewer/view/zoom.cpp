#include "engine/viewer/view/zoom.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/fit_zoom.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {

// ---- Sizes

namespace {

// Limits the size of damaged pages, so that the height of a strip of many pages cannot overflow. The only
// page of a document may be a long text.
int32_t SideAtZoom(int32_t twips, int32_t dpi, int32_t zoom) {
    constexpr int32_t kLongest = 1 << 20, kLongestOfOnlyPage = 1 << 24;
    if (zoom < 1) return 0;
    const int32_t longest = Globals().document.pageCount == 1 ? kLongestOfOnlyPage : kLongest;
    return EvenUp(std::clamp(TwipsToPixels(twips, dpi, zoom), 1, longest));
}

// Whether a sheet is being printed as a page of the viewer.
bool IsPrintedSheet(const PageView& view) {
    return IsSheetCanvas() && view.isPrinting && !view.hasFlag(PageView::kSingleBitmap);
}

}  // namespace

VxPoint GetUsableViewSize(const PageView& view) {
    VxPoint size = ScreenSizeOf(view);
    const MemoItem* table = IsPrintedSheet(view) && view.page ? view.page->getMainItem() : nullptr;
    if (!table) return size;
    const auto pixels = [&](int32_t twips) { return TwipsToPixels(twips, view.dpi, view.zoom); };
    const auto& [left, top, right, bottom, header, footer] = table->m_nMargin;
    size -= {pixels(left) + pixels(right), pixels(top) + pixels(bottom)};
    return {std::max(size.x, 1), std::max(size.y, 1)};
}

int32_t PageWidthAtZoom(const PageView& view, int32_t zoom) {
    if (view.isEdited()) return EvenUp(XwpPageSizeAtZoom(view, zoom).x);
    return SideAtZoom(CurrentPageSize(view).width, view.dpi, zoom);
}

int32_t PageHeightAtZoom(const PageView& view, int32_t zoom) {
    if (view.isEdited()) return EvenUp(XwpPageSizeAtZoom(view, zoom).y);
    return SideAtZoom(CurrentPageSize(view).height, view.dpi, zoom);
}

VxPoint PageSizeAtZoom(const EngineContext& context, int32_t zoom, int32_t page) {
    const PageInfo* info = context.pages.find(page);
    const bool hasOwnSizes =
        !context.isEdited() && !IsSingleCanvasView(context) && !context.hasFlag(PageView::kSingleBitmap);
    if (info && info->size.isKnown() && hasOwnSizes) {
        return {SideAtZoom(info->size.width, context.dpi, zoom),
                SideAtZoom(info->size.height, context.dpi, zoom)};
    }
    return {PageWidthAtZoom(context, zoom), PageHeightAtZoom(context, zoom)};
}

VxPoint HalfScreenFitSize(VxPoint size) {
    const bool isLandscape = size.y < size.x;
    const double scale = isLandscape ? GetScreenWidth() * 0.5 / std::max(size.x, 1)
                                     : GetScreenHeight() * 0.5 / std::max(size.y, 1);
    return {std::max(ToInt(size.x * scale), 1), std::max(ToInt(size.y * scale), 1)};
}

void UpdateCurrentPageSize(EngineContext& context) {
    const PageInfo* info = context.pages.find(context.currentPage);
    if (context.page)
        context.expectedSize = {context.page->m_Header.m_nExtentX, context.page->m_Header.m_nExtentY};
    else if (info && info->size.isKnown())
        context.expectedSize = info->size;
}

// ---- Zooms

namespace {

constexpr int32_t kLargestZoom = 400;
constexpr int32_t kLargestFixedZoom = 200;  // of the reflow view
constexpr int32_t kLeastSheetZoom = 50;     // a sheet cannot be fitted to the screen
constexpr int32_t kLeastCanvasZoom = 20;    // cells are not readable below it

int32_t LargestZoom(const PageView& view) {
    const bool isLaidOut = view.isEdited() ? IsXwpWebLayout(view) : view.hasFlag(PageView::kSingleBitmap);
    return isLaidOut ? kLargestFixedZoom : kLargestZoom;
}

}  // namespace

int32_t ComputeFitZoom(const PageView& view, FitMode mode) {
    constexpr int32_t kCaptionRoom = 23;

    if (view.isEdited()) return ComputeXwpFitZoom(view, mode);
    if (view.kind == DocumentKind::sheet && view.showsMarks) return kLeastSheetZoom;
    if (view.hasFlag(PageView::kSingleBitmap)) return PageView::kSingleBitmapFitZoom;
    const int32_t margin =
        2 * Globals().properties.pageMargin + (view.hasFlag(PageView::kCaptionTicker) ? kCaptionRoom : 0);
    const VxPoint room = mode == FitMode::page ? GetUsableViewSize(view) : ScreenSizeOf(view);
    // The paper may have any size.
    const auto fit = [](int32_t space, int32_t extent) {
        return ToInt(int64_t{100} * space / std::max(extent, 1));
    };
    const int32_t width = fit(room.x - margin, PageWidthAtZoom(view, 100));
    const int32_t height = fit(room.y - (mode == FitMode::height ? 0 : margin), PageHeightAtZoom(view, 100));
    const int32_t zoom = mode == FitMode::width    ? width
                         : mode == FitMode::height ? height
                                                   : std::min(width, height);
    return std::clamp(zoom, IsSingleCanvasView(view) ? kLeastCanvasZoom : 1, kLargestZoom);
}

bool IsZoomFitted(const EngineContext& context) {
    return context.zoom == ComputeFitZoom(context, FitMode::page) ||
           context.zoom == ComputeFitZoom(context, FitMode::width);
}

ZoomRange GetZoomRange(const EngineContext& context) {
    if (!context.hasDocument()) return {};
    if (IsPdfModuleOpen()) return {GetPdfZoomRange().minimum, GetPdfZoomRange().maximum};
    int32_t minimum = ComputeFitZoom(context, FitMode::page);
    if (context.isContinuous() && CanShowContinuousLayout()) {
        if (const int32_t fit = context.layout->fitZoom(); fit > 0) minimum = fit;
    }
    return {minimum, LargestZoom(context)};
}

void UpdateZoomRange(EngineContext& context) { Globals().zoomRange = GetZoomRange(context); }

void RecomputeZoomRange(EngineContext& context) {
    constexpr int32_t kPictureStep = 16;

    if (context.isEdited()) return;
    UpdateCurrentPageSize(context);
    if (!context.hasFlag(PageView::kSingleBitmap)) {
        if (!IsSingleCanvasView(context)) {
            context.zoom = ComputeFitZoom(context, FitMode::page);
            if (context.engineKind == EngineKind::picture) context.zoomStep = kPictureStep;
        } else if (IsSheetCanvas()) {
            context.zoom = 100;
        }
    }
    UpdateZoomRange(context);
}

int32_t ChooseZoomAfterReset(EngineContext& context, int32_t zoom, bool wasFitted, bool layoutChanged) {
    const int32_t minimum = GetZoomRange(context).minimum;
    const bool showsPages = !context.hasFlag(PageView::kSingleBitmap) && !IsSheetCanvas();
    if (!layoutChanged || !showsPages) {
        const bool staysFitted = wasFitted && layoutChanged;
        return context.zoom <= minimum || staysFitted ? minimum : context.zoom;
    }
    // After a rotation of the device, a portrait page is fitted to the width, and the previous zoom is
    // restored when the device is rotated back. What was opened in landscape format has none.
    int32_t chosen = context.zoom;
    if (Globals().landscape != 0)
        context.zoomBeforeTurn = zoom;
    else if (const int32_t before = std::exchange(context.zoomBeforeTurn, 0); before != 0)
        chosen = before;
    else if (wasFitted)
        chosen = minimum;
    const VxPoint page = PageSizeAtZoom(context, chosen, context.currentPage);
    if (page.x < page.y) chosen = std::max(chosen, ComputeFitZoom(context, FitMode::width));
    return std::max(chosen, minimum);
}

int32_t CountZoomSteps() {
    const auto [minimum, maximum] = Globals().zoomRange;
    const int32_t phase = Globals().properties.zoomPhase;
    return phase > 0 ? std::max(maximum - minimum, 0) / phase + 1 : 0;
}

int32_t GetZoomStep(const EngineContext& context) {
    const auto [minimum, maximum] = Globals().zoomRange;
    if (const int32_t steps = CountZoomSteps()) return std::max(maximum - minimum, 0) / steps + 1;
    return std::max(context.zoom * context.zoomStep / 100, 1);
}

int32_t LimitZoom(const EngineContext& context, int32_t zoom) {
    constexpr int32_t kLargestOfAll = 1000;
    constexpr int32_t kLeastMessageZoom = 100;

    if (Status().open.isReflowSource()) return std::max(zoom, 1);
    auto [minimum, maximum] = GetZoomRange(context);
    if (GetFileFormat() == FileFormat::sms) minimum = kLeastMessageZoom;
    if (Globals().largeZoom) maximum = kLargestOfAll;
    return std::clamp(zoom, minimum, std::max(minimum, maximum));
}

VxPoint AtZoom(VxPoint place, int32_t oldZoom, int32_t newZoom) {
    const auto scaled = [&](int32_t pixels) { return MulDivRound(pixels, newZoom, std::max(oldZoom, 1)); };
    return {scaled(place.x), scaled(place.y)};
}

bool SetZoom(EngineContext& context, int32_t zoom) {
    return context.hasDocument() && context.view().setZoom(zoom);
}

bool ZoomToFit(EngineContext& context, FitMode mode) {
    return context.hasDocument() && SetZoom(context, ComputeFitZoom(context, mode));
}

// ---- The zoom centre

bool HasZoomCentre(const EngineContext& context) {
    return context.zoomCentre.x != -1 && context.zoomCentre.y != -1;
}

VxPoint GetZoomCentre(const EngineContext& context) {
    if (context.hasFlag(PageView::kSingleBitmap)) return {};
    if (HasZoomCentre(context)) return context.zoomCentre;
    const VxPoint screen = ScreenSizeOf(context);
    return {screen.x / 2, screen.y / 2};
}

void KeepCentreOnZoom(EngineContext& context, int32_t oldZoom, int32_t newZoom) {
    const VxPoint before = PageSizeAtZoom(context, oldZoom, context.currentPage);
    const VxPoint after = PageSizeAtZoom(context, newZoom, context.currentPage);
    const VxPoint screen = ScreenSizeOf(context), centre = GetZoomCentre(context);
    const VxPoint centred = PageLayoutView::centredPosition(before, screen);
    // Uses the page sizes instead of the zooms, because the sizes are rounded.
    const auto follow = [](int32_t scroll, int32_t point, int32_t oldSide, int32_t newSide) {
        return std::max(MulDivRound(scroll + point, newSide, oldSide) - point, 0);
    };
    const int32_t left = before.x < screen.x ? -centred.x : context.scroll.x;
    const int32_t top = before.y < screen.y ? -centred.y : context.scroll.y;
    context.scroll = {follow(left, centre.x, before.x, after.x), follow(top, centre.y, before.y, after.y)};
    if (context.hasFlag(PageView::kSingleBitmap)) context.scroll.x = 0;
}

// ---- For the app

uint32_t GetZoomStateBits(const EngineContext& context) {
    enum : uint32_t {
        kAtMinimum = 1,
        kBetween = 2,
        kAtMaximum = 4,
        kNearMinimum = 16,
        kNearMaximum = 32,
        kFitsWidth = 256,
        kFitsHeight = 512,
        kFitsPage = 1024,
    };
    const int32_t zoom = context.zoom;
    const auto [minimum, maximum] = GetZoomRange(context);
    const int32_t step = GetZoomStep(context);

    uint32_t bits = 0;
    if (zoom == GetFitZoom(context, FitMode::width)) bits |= kFitsWidth;
    if (zoom == GetFitZoom(context, FitMode::height)) bits |= kFitsHeight;
    if (zoom == GetFitZoom(context, FitMode::page)) bits |= kFitsPage;
    if (minimum < zoom && zoom < maximum) bits |= kBetween;
    if (zoom <= minimum) bits |= kAtMinimum;
    if (zoom >= maximum) bits |= kAtMaximum;
    if (minimum < zoom && zoom <= minimum + step) bits |= kNearMinimum;
    if (maximum - step <= zoom && zoom < maximum) bits |= kNearMaximum;
    return bits;
}

}  // namespace kx
