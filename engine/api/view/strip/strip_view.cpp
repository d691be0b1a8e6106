/*
 * Handles the requests for pages arranged in one continuous strip. Positions, tiles and the
 * current page are managed by the PageLayoutView, while this class decides the order: stop the
 * render jobs, move or zoom the layout, update and report the current page, send a quick picture,
 * then call requestRender. That function starts a task if a page near the screen has to be loaded
 * or drawn, and otherwise runs a loop step. Zoom and fit are read before a change, because the
 * layout computes the new position from the old values.
 */
#include "engine/api/view/strip/strip_view.h"

#include <algorithm>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/view_changes.h"
#include "engine/common/task/task.h"
#include "engine/viewer/strip/page_entry_list.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

PageLayoutView& StripView::layout() const { return *m_context.layout; }

// ---- Requests

void StripView::goToPage(const EngineMessage& request) {
    layout().goToPage(request);
    SendPageMoveResult(request, 1, request.record.as<GoToPageMessage>().page, Globals().document.pageCount);
    // Thumbnails can serve as a quick picture of the new place until its pages are drawn.
    if (ThumbnailsInUse(m_context)) SendZoomDraw(request);
    requestRender(request);
}

void StripView::changeView(const EngineMessage& request) {
    handleViewModeMessage(request);
    requestRender(request);
}

void StripView::scroll(const EngineMessage& request) { handleScrollMessage(request); }
void StripView::scrollStep(const EngineMessage& request) { handleScrollMessage(request); }
void StripView::zoomStep(const EngineMessage& request) { handleZoomMessage(request); }
void StripView::flick(const EngineMessage& request) { startGliding(request); }
void StripView::redraw(const EngineMessage& request) { requestRender(request); }

void StripView::rotate(const EngineMessage& request) {
    handleSettingMessage(request);
    requestRender(request);
}

void StripView::changeScreen(const EngineMessage& request, bool turned) {
    handleScreenMessage(request, turned);
    requestRender(request);
}

void StripView::refresh(const EngineMessage& request, bool pagesChanged) {
    if (pagesChanged) layout().invalidateSheetTiles();
    requestRender(request);
}

bool StripView::resize(int32_t width, int32_t height, int32_t angle) {
    return layout().changeScreen(width, height, angle);
}

bool StripView::pivotScreen(int32_t width, int32_t height, bool turned) {
    return layout().pivotScreen(width, height, turned);
}

// ---- Movements. Each first cancels the job that draws the strip.

void StripView::handleScrollMessage(const EngineMessage& request) {
    const auto& scroll = request.record.as<ScrollMessage>();
    const bool isStep = request.code == MessageCode::gestureStep;
    // Steps that arrive after the gesture has ended are dropped.
    if (isStep && !Globals().gesture.isRunning()) return;
    AbortRenderJobs();
    // A plain scroll runs both blocks. A step within a gesture just moves the strip, and the last
    // step just ends the gesture and requests the drawing.
    if (!isStep || !scroll.isLast) {
        // Limited before use, so that travel records the movement that really happens.
        const VxPoint delta = layout().clampScrollDelta(ScrollDelta(m_context, scroll));
        if (delta.x != 0) m_context.travel.x = delta.x;
        if (delta.y != 0) m_context.travel.y = delta.y;
        layout().scrollBy(delta);
        layout().updateCurrentPage();
        layout().renderSeen(request);
        layout().reportCurrentPage(request);
        SendZoomDraw(request);
    }
    if (!isStep || scroll.isLast) {
        Globals().gesture.clear();
        requestRender(request);
    }
}

void StripView::handleZoomMessage(const EngineMessage& request) {
    const auto& step = request.record.as<ZoomStepMessage>();
    const auto event = static_cast<EventCode>(request.event);
    if (!step.isLast) {
        const int32_t zoom = NextZoom(m_context, event, step.zoom);
        // No change of zoom means no new picture, for a pinch too.
        if (zoom == m_context.zoom) return;
        AbortRenderJobs();
        layout().zoomAboutPoint(GetZoomCentre(m_context), zoom);
        // The current page stays the same while any of it is seen, so zooming does not switch
        // pages needlessly.
        if (!layout().isCurrentPageSeen()) layout().updateCurrentPage();
        layout().reportCurrentPage(request);
        if (GetFileFormat() == FileFormat::plainText) layout().renderSeen(request);
        SendZoomDraw(request);
        return;
    }
    AbortRenderJobs();
    Globals().gesture.clear();
    requestRender(request);
}

void StripView::handleViewModeMessage(const EngineMessage& request) {
    AbortRenderJobs();
    const auto event = static_cast<EventCode>(request.event);
    // These two events change the layout around the current page, so it is first set to the page
    // the reader sees first.
    if (event == EventCode::toggleTextFit || event == EventCode::togglePageBitmap)
        layout().chooseFirstSeenPage();
    // The old zoom and place must be read before ChangeZoom, which may alter both.
    const int32_t before = m_context.zoom;
    const VxRect shown = layout().findLayoutPageRect(m_context.currentPage);
    const bool modeChanged = ChangeZoom(request).modeChanged;
    const int32_t scrolledBefore = m_context.scroll.y;  // as the mode that was left has kept it
    if (modeChanged && FitsView(request.event)) ZoomAction(request.record.as<ChangeViewMessage>());
    UpdateZoomRange(m_context);
    // The zoom range was just updated, and its minimum may now lie above the zoom in the context.
    const int32_t zoom = std::max(m_context.zoom, Globals().zoomRange.minimum);

    if (modeChanged) {
        m_context.zoom = zoom;
        layout().arrange(m_context.currentPage, {});
    } else {
        if (event != EventCode::zoomToRectangle) {
            // The old zoom is put back, because zoomAboutPoint has to start from it to keep the
            // middle of the screen in place. For zoomToRectangle this is skipped, and the zoom
            // stays as ChangeZoom has left it.
            m_context.zoom = before;
            layout().zoomAboutPoint(layout().screenRect().center(), zoom);
        }
        layout().updateCurrentPage();
        layout().reportCurrentPage(request);
    }
    // Chooses the corner of the current page. A new mode or a fit centres it on the axes
    // concerned, and other events keep its place. On entering the single-bitmap mode, the part
    // scrolled past is scaled by the heights: a top of -500 on a page of 1000 becomes -1500 on one
    // of 3000.
    if (const auto entry = layout().currentEntry()) {
        const VxPoint centred = PageScreenRect(SizeOf(entry->rect), layout().screenSize()).topLeft();
        VxPoint corner = entry->rect.topLeft();
        if (modeChanged || event == EventCode::fitPage || event == EventCode::fitWidth) corner.x = centred.x;
        if (m_context.hasFlag(PageView::kSingleBitmap)) corner.x = 0;  // a column is read from its left edge
        if (modeChanged || event == EventCode::fitPage || event == EventCode::fitHeight) corner.y = centred.y;
        // The text that was at the top of the screen is found again when it is laid out, or read again.
        if (modeChanged && m_context.hasFlag(PageView::kSingleBitmap) && shown.top < 0)
            corner.y = MulDivRound(shown.top, SizeOf(entry->rect).y, SizeOf(shown).y);
        // With a known top line, the kept scroll offset decides. It is limited to the height less
        // 1, so a row of the page remains: an offset of 5000 on a height of 1000, from a corner at
        // 0, gives -999.
        if (m_context.topLine.first)
            corner.y = std::max(corner.y, 0) - std::min(scrolledBefore, SizeOf(entry->rect).y - 1);
        layout().arrange(entry->page, corner);
    }
    // After a change of mode no quick picture is sent; the drawing comes with the render request.
    if (modeChanged)
        ClearFittedCopy(m_context);
    else
        SendZoomDraw(request);
}

void StripView::handleSettingMessage(const EngineMessage& request) {
    AbortRenderJobs();
    const int32_t before = m_context.zoom;
    // Compared before the rotation, since the fitting zoom depends on the angle.
    const bool wasFitted = before == layout().fitZoom();
    if (RotateView(request) == -1) return;
    m_context.zoomCentre = {-1, -1};
    const int32_t fit = layout().fitZoom();
    // zoomAboutPoint needs the zoom from before the rotation as its starting point.
    m_context.zoom = before;
    // What is seen first of the current page stays there.
    const auto current = layout().currentEntry();
    const VxPoint corner = current ? current->rect.topLeft() : VxPoint();
    // A fitted page stays fitted, and a smaller one grows to fit: 80 becomes 100 if 100 fits,
    // while 150 stays 150. A corner outside the screen is replaced by the screen's edge as the
    // fixed point.
    layout().zoomAboutPoint({std::max(corner.x, 0), std::max(corner.y, 0)},
                            wasFitted || fit >= before ? fit : before);
    UpdateZoomRange(m_context);
    layout().updateCurrentPage();
    layout().reportCurrentPage(request);
    // Text is reflowed for the new width, so the old tiles are not usable as placeholders.
    if (m_context.hasFlag(PageView::kSingleBitmap))
        layout().clearTiles();
    else
        SendZoomDraw(request);
}

void StripView::handleScreenMessage(const EngineMessage& request, bool turned) {
    const int32_t before = m_context.zoom;
    // Has to be known before the resize, after which fitZoom() refers to the new screen.
    const bool wasFitted = before == layout().fitZoom();
    AbortRenderJobs();
    const bool resized = resizeFor(request);
    SendScreenSizeResult(request, resized);
    // Without a new size the layout stays as it is, and changeScreen still requests a drawing.
    if (!resized) return;
    layout().settleOnScreen(before, wasFitted, turned);
    layout().reportCurrentPage(request);
    SendZoomDraw(request);
}

// ---- Drawing

void StripView::requestRender(const EngineMessage& request) {
    layout().queueVisible(request);
    const VxRect area = layout().prefetchRect();
    const bool isDue = layout().findEntryToLoad(area) || layout().findEntryToRender(area);
    // If nothing is due, or the task cannot start, the loop step handles the request at once.
    if (!isDue || !StartEngineTask(request)) RunEngineLoopStep(request);
}

void StripView::afterReload(const EngineMessage& request, bool isComplete) {
    if (isComplete) {
        // The running job is stopped before the page objects it may be using are released.
        if (CanStartEngineJob()) AbortTaskSlot(TaskSlot::job, kJobCancelled);
        for (const auto& entry : layout().m_strip->entries()) {
            layout().releasePageObject(entry->page);
            // The tiles are kept but marked, so they will be drawn again from the reloaded pages.
            entry->tiles.markNotReady();
        }
    }
    // The document may have fewer pages than expected.
    const int32_t lastPage = Globals().document.pageCount;
    // Tested before the page number is limited: on page 12 of a document that turns out to have 9
    // pages, the view goes to page 9 and is refreshed instead of just rearranged.
    const bool isGone = m_context.currentPage > lastPage;
    m_context.currentPage = std::min(m_context.currentPage, lastPage);
    if (isGone)
        layout().refresh();
    else
        layout().rearrange();
    StartEngineTask(request);
}

bool StripView::preparePage(const EngineMessage&) { return layout().prepareCurrentPage(); }
void StripView::render(const EngineMessage& request) { layout().renderCurrentPage(request); }
// Here the work ahead covers the pages of the strip that the layout regards as visible, not just
// the current one.
void StripView::renderAhead(const EngineMessage& request) { layout().renderVisible(request); }

}  // namespace kx
