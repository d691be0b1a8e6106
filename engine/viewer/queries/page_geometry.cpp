/*
 * Computes page sizes, layout and scroll values for the app and renders single pages into bitmaps.
 * Most functions take a page from the document's active pages or getPageForSetup and return an
 * empty or default result if there is none. Model lengths are in twips; CDrawParams turns them
 * into pixels from a resolution and a zoom, so each function chooses between the current zoom and
 * a fixed 100 percent. The drawing functions at the end either invalidate the view or paint into a
 * bitmap of their own.
 */
#include "engine/viewer/queries/page_geometry.h"

#include <algorithm>

#include "engine/api/protocol/results.h"
#include "engine/common/lengths.h"
#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/page_images.h"
#include "engine/viewer/paint_xwp/text_view.h"
#include "engine/viewer/view/view_images.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/page/page_format.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// The number of the preset; that after the last if there is none.
int32_t FindMarginPreset(const VxRect& margins) {
    // Counts up until a preset equals the margins exactly or GetMarginPreset has no more. With
    // five presets, a match with the third gives 2 and no match gives 5, so the app must read a
    // number past the last preset as custom margins.
    int32_t number = 0;
    for (std::optional<VxRect> preset; (preset = GetMarginPreset(number)) && *preset != margins;) ++number;
    return number;
}

}  // namespace

std::optional<VxPoint> GetFirstPageSize(CWpDocument& document) {
    const CPage* page = document.getActivePages().getPage(1);
    if (!page) return std::nullopt;
    return VxPoint(page->m_Size.width, page->m_Size.height);
}

VxPaperLayout GetPaperLayout(CWpDocument& document) {
    const CPage* page = getPageForSetup(document);
    if (!page) return {};
    const auto& [size, margins, columns] = getPageFormat(document, *page);
    // A square page counts as not turned, since the width must be greater. The presets are matched
    // with the values in twips, and only the margins handed to the app are converted, so rounding
    // cannot spoil a match.
    return {.orientation = size.width > size.height,
            .paper = FindPaperPreset(size),
            .marginSet = FindMarginPreset(margins),
            .columns = columns,
            .margins = {TwipsToMillimetres(margins.left), TwipsToMillimetres(margins.top),
                        TwipsToMillimetres(margins.right), TwipsToMillimetres(margins.bottom)}};
}

// Builds the whole paper layout for one number; without a page it is the default of VxPaperLayout.
int32_t GetColumnCount(CWpDocument& document) { return GetPaperLayout(document).columns; }

bool IsComplexColumn(CWpDocument& document) {
    const CPageList& pages = document.getActivePages();
    return std::ranges::any_of(pages, [&](const auto& page) {
        // Sections are compared by identity with that of page 1, which must exist here because the
        // lambda runs only for a list that is not empty. An empty list gives false.
        return page->m_Setup.getColumnCount(0) > 1 || page->m_pSection != pages.getPage(1)->m_pSection;
    });
}

VxScrollInfo GetXwpScrollInfo(CWpDocument& document, const EngineContext& context) {
    const CCmdEngine& engine = *document.m_CmdEngine;
    // The document size follows the current zoom, so the same note may need horizontal scrolling
    // at one zoom and not at another. Content exactly as wide as the view does not need it.
    const VxPoint size = CDrawParams{context.dpi, context.dpi, context.zoom}.toView(engine.m_szDoc);
    return {.size = size, .position = context.scroll, .isHorizontal = size.x > engine.m_szView.x};
}

VxNotePageMetrics GetNotePageMetrics(CWpDocument& document, const EngineContext& context) {
    const CCmdEngine& engine = *document.m_CmdEngine;
    const CPage* page = document.getActivePages().getPage(engine.getCurPageNum());
    if (!page) return {};
    // The zoom is fixed at 100 percent, so the metrics do not change while the user zooms.
    const CDrawParams fullSize{context.dpi, context.dpi, 100};
    const VxPoint size = fullSize.toView(getPageImageSize(*page));
    const VxPoint padding = fullSize.toView(GetWpSettings().pageGap);
    // A page smaller than the screen is centred.
    const auto originOn = [&](int32_t width, int32_t height) {
        // On a screen 1080 wide with a padding of 20, a page of 800 starts at 140. A page of 1060
        // would start at 10 and a wider one at a negative position; both start at 20 instead.
        return VxPoint(std::max((width - size.x) / 2, padding.x), std::max((height - size.y) / 2, padding.y));
    };
    // Sorting the two sides makes the first origin that of the upright screen and the second that
    // of the turned one, however the view is held now.
    const auto [shorter, longer] = std::minmax(engine.m_szView.x, engine.m_szView.y);
    return {size, padding, originOn(shorter, longer), originOn(longer, shorter)};
}

// Pages are painted at every zoom, even during a pinch, so this only invalidates the view.
void SetDrawZoomMode(CWpDocument& document, bool) { invalidateView(document); }

void SetHideTextBoxBoundary(CWpDocument& document, EngineContext& context, bool hide) {
    // The setting belongs to the word processor and not to this document, so other documents that
    // read it are affected too.
    GetWpSettings().hideTextBoxBoundary = hide;
    invalidateView(document);
    if (context.isEdited()) RepaintXwpView(context);
}

bool GetCurrentPageImageData(CWpDocument& document, EngineContext& context, std::span<uint16_t> pixels) {
    const NoYield noYield;
    CPage* page = document.getActivePages().getPage(context.currentPage);
    if (!page || pixels.empty()) return false;
    // The overlay is off only while this object lives, so it has to stay in scope until the page
    // is rendered. Both returns below end its scope.
    const ScopedValue withoutOverlay(page->m_bDrawOverlay, false);
    EngineBitmap image;
    if (!renderToBitmap(*page, context.dpi, 100, image)) return false;
    // Each row is copied without its padding, and the span shrinks by what was written. An image
    // 100 pixels wide and a span of 250 give two full rows and half of the third. If the span is
    // larger than the image, the rest keeps its old content; the result is true in either case.
    for (int32_t y = 0; y < image.height() && !pixels.empty(); ++y) {
        const size_t count = std::min<size_t>(image.width(), pixels.size());
        std::copy_n(image.pixels()->row16(y), count, pixels.begin());
        pixels = pixels.subspan(count);
    }
    return true;
}

int32_t GetAnimationPageImage(CWpDocument& document, EngineContext& context, int32_t number, VxPoint size,
                              Dispatcher dispatcher) {
    constexpr int32_t kDrawn = 1, kNoBitmap = -1, kNoPage = -2;
    EngineBitmap image;
    // Starting from this value, a size that is not positive or a bitmap that cannot be created
    // needs no branch of its own: nothing is painted and -1 remains.
    int32_t result = kNoBitmap;
    if (size.x > 0 && size.y > 0 && image.create(size.x, size.y))
        result = PaintPageAsScreen(document, number, context.dpi, image) ? kDrawn : kNoPage;
    PictureResult picture = ShowBitmap(result == kDrawn ? &image : nullptr);
    picture.number = number;
    constexpr ResultCode kCode = ResultCode::animationPageImage;
    // The event is sent after a failure too, then without a bitmap, so an app that waits for the
    // picture gets an answer. It carries the same value that is returned.
    dispatcher({.event = static_cast<uint16_t>(kCode), .code = kCode, .value = result, .data = picture});
    return result;
}

}  // namespace kx
