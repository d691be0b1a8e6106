// Moves the strip of pages: page changes, scrolling, zooming, and changes of the screen.

#include <algorithm>

#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/strip/page_entry_list.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/job_control.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// ---- Pages

void PageLayoutView::goToPage(const EngineMessage& request) {
    const auto& [page, onPage, top] = request.record.as<GoToPageMessage>();
    AbortRenderJobs();
    // Both are set together, so that the app gets no notice of a page change that it has requested
    // itself.
    m_context.currentPage = m_reportedPage = page;
    ClearFittedCopy(m_context);
    const StripMeasure place = measure();
    const VxPoint size = sizeOf(page);
    // Keeps the horizontal position of the strip when the page changes.
    const int32_t left = m_strip->isEmpty() ? 0 : m_strip->entries().front()->rect.left;
    // The last page is aligned by its end: with a screen height of 800, a page height of 600 and
    // an edge gap of 10, its top is at 190. A request with an offset needs the page's beginning as
    // its base instead.
    const bool showsEnd = page == place.pageCount && !place.alignsLeft && top == 0;
    arrange(page, {left, showsEnd ? place.screen.y - place.edgeGap - size.y : place.edgeGap});
    // The offset can be limited only after the page is in place, because the scroll range depends
    // on the current positions.
    if (top != 0) scrollBy(clampScrollDelta({0, TwipsToPixels(top, m_context.dpi, m_context.zoom)}));
}

void PageLayoutView::reportCurrentPage(const EngineMessage& request) {
    // The exchange stores the new page while comparing the old one, so a second call for the same
    // page sends nothing.
    if (std::exchange(m_reportedPage, m_context.currentPage) != m_context.currentPage)
        SendPageMoveResult(request, 1, m_context.currentPage, Globals().document.pageCount);
}

// ---- Scrolling

// ---- Zooming

void PageLayoutView::zoomToRect(const VxRect& rectangle) {
    const VxPoint screen = screenSize();
    // Entries are positioned in the unrotated view, so the rectangle from the screen is converted
    // before it is compared with them.
    const VxRect wanted = ScreenToView(m_context, rectangle);
    const auto area = [&](const Entry& entry) {
        const VxRect part = Overlap(entry->rect, wanted);
        // Multiplied in 64 bits, because the area of a large page may not fit in 32.
        return HasInside(part) ? int64_t{SizeOf(part).x} * SizeOf(part).y : 0;
    };
    const auto entry = std::ranges::max_element(m_strip->entries(), {}, area);
    // Reached only with an empty strip. If the rectangle touches no page, each area is 0 and the
    // first entry is used.
    if (entry == m_strip->entries().end()) return;

    const VxPoint size = SizeOf(wanted), centre = RectAt({}, screen).center();
    // The smaller factor keeps the whole rectangle visible: 200 x 300 on a screen of 800 x 600 at
    // zoom 100 gives 400 and 200, so 200 is chosen. A side of 0 counts as 1 to avoid a division by
    // zero.
    const int32_t zoom =
        LimitZoom(m_context, std::min(MulDivRound(screen.x, m_context.zoom, std::max(size.x, 1)),
                                      MulDivRound(screen.y, m_context.zoom, std::max(size.y, 1))));
    VxPoint corner = (*entry)->rect.topLeft();
    // Moves the centre of the rectangle to that of the screen, then scales about it. With centres
    // at {100, 150} and {400, 300}, a corner at {0, 0} goes to {300, 150}, and at double zoom to
    // {200, 0}.
    corner += centre;
    corner -= wanted.center();
    ScalePointAboutUniform(centre, corner, static_cast<double>(zoom) / m_context.zoom);
    m_context.zoom = zoom;
    arrange((*entry)->page, corner);
}

void PageLayoutView::clearTiles() {
    // The entries keep their positions and contents.
    for (const Entry& entry : m_strip->entries()) entry->tiles.clear();
}

// ---- The screen

bool PageLayoutView::changeScreen(int32_t width, int32_t height, int32_t turnedBy) {
    const int32_t oldWidth = GetScreenWidth(), oldHeight = GetScreenHeight();
    SetScreenSize(width, height);
    // On failure the old size is restored before anything else in the context has been set here.
    if (!AllocateViewBuffers(m_context, width, height)) {
        SetScreenSize(oldWidth, oldHeight);
        return false;
    }
    m_context.rotation = IsPageBitmapMode() ? 0 : TurnAngle(m_context.rotation, turnedBy);
    m_context.zoomCentre = {-1, -1};
    ClearFittedCopy(m_context);
    const Entry entry = currentEntry();
    // fitZoom() is evaluated for the new screen, so a page that would now be too small is enlarged
    // to fit.
    if (entry) zoomAboutPoint(entry->rect.topLeft(), std::max(fitZoom(), m_context.zoom));
    UpdateZoomRange(m_context);
    return true;
}

bool PageLayoutView::pivotScreen(int32_t width, int32_t height, bool turned) {
    // Both values must be taken before changeScreen(), which changes the fitting zoom and may
    // raise the current one.
    const int32_t before = m_context.zoom;
    const bool wasFitted = before == fitZoom() || IsZoomFitted(m_context);
    // changeScreen() does not cancel the jobs itself, although it replaces the buffers.
    AbortRenderJobs();
    if (!changeScreen(width, height, 0)) return false;
    settleOnScreen(before, wasFitted, turned);
    return true;
}

// Updates the zoom and the layout after a change of the screen size.
void PageLayoutView::settleOnScreen(int32_t zoom, bool wasFitted, bool turned) {
    const int32_t chosen = ChooseZoomAfterReset(m_context, zoom, wasFitted, turned);
    // The entry is looked up again, since changeScreen() may have rebuilt the strip.
    if (const Entry entry = currentEntry()) zoomAboutPoint(entry->rect.topLeft(), chosen);
    refreshThumbnails(m_context);
    // Comes last, because the new zoom changes which page is visible to the largest extent.
    updateCurrentPage();
}

}  // namespace kx
