// How the strip of pages answers the requests of movement.

#include <algorithm>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/navigation.h"
#include "engine/api/view/view_changes.h"
#include "engine/api/view/view_images.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/strip/page_strip.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// ---- Pages

void PageLayoutView::goToPage(const EngineMessage& request) {
    const int32_t page = request.record.as<GoToPageMessage>().page;
    EndDrawing();
    m_context.currentPage = m_toldPage = page;
    m_context.scrollRatio = -1;
    ClearFittedCopy(m_context);
    const StripMeasure place = measure();
    const VxPoint size = sizeOf(page);
    const int32_t left = m_strip->isEmpty() ? 0 : m_strip->entries().front()->rect.left;
    const bool isLast = page == place.pageCount && !place.alignsLeft;
    arrange(page, {left, isLast ? place.screen.y - place.edgeGap - size.y : place.edgeGap});
}

void PageLayoutView::tellCurrentPage(const EngineMessage& request) {
    if (std::exchange(m_toldPage, m_context.currentPage) != m_context.currentPage)
        SendPageMoveResult(request, 1, m_context.currentPage, Globals().document.pageCount);
}

// ---- Scrolling

void PageLayoutView::handleScrollMessage(const EngineMessage& request) {
    const auto& scroll = request.record.as<ScrollMessage>();
    const bool isStep = request.code == MessageCode::gestureStep;
    if (isStep && !Globals().gesture.isRunning()) return;
    EndDrawing();
    if (!isStep || !scroll.isLast) {
        const VxPoint delta = clampScrollDelta(ScrollDelta(m_context, scroll));
        if (delta.x != 0) m_context.travel.x = delta.x;
        if (delta.y != 0) m_context.travel.y = delta.y;
        scrollBy(delta);
        updateCurrentPage();
        renderSeen(request);
        tellCurrentPage(request);
        SendZoomDraw(request);
    }
    if (!isStep || scroll.isLast) {
        Globals().gesture.clear();
        requestRender(request);
    }
}

// The pages grow and shrink while their text is laid out for the screen, so the place is kept as a share of
// the page, until the job has come to it or the user moves on.
void PageLayoutView::noteRelativeScroll() {
    const Entry entry = currentEntry();
    if (!entry || !entry->isPlaced()) return;
    m_context.scrollRatio =
        static_cast<float>(std::max(0, -entry->rect.top)) / static_cast<float>(SizeOf(entry->rect).y);
}

void PageLayoutView::restoreRelativeScroll() {
    const float ratio = std::exchange(m_context.scrollRatio, -1.0f);
    const Entry entry = currentEntry();
    if (ratio < 0 || !entry || !m_context.hasFlag(PageView::kSingleBitmap)) return;
    arrange(entry->page, {entry->rect.left, -ToInt(double{ratio} * sizeOf(entry->page).y)});
}

// ---- Zooming

void PageLayoutView::handleZoomMessage(const EngineMessage& request) {
    const auto& step = request.record.as<ZoomStepMessage>();
    const auto event = static_cast<EventCode>(request.event);
    if (!step.isLast) {
        const int32_t zoom = NextZoom(m_context, event, step.zoom);
        if (zoom == m_context.zoom) return;
        EndDrawing();
        zoomAboutPoint(GetZoomCentre(m_context), zoom);
        if (!isCurrentPageSeen()) updateCurrentPage();
        tellCurrentPage(request);
        if (GetFileFormat() == FileFormat::plainText) renderSeen(request);
        SendZoomDraw(request);
        return;
    }
    EndDrawing();
    Globals().gesture.clear();
    noteRelativeScroll();
    requestRender(request);
}

void PageLayoutView::zoomToRect(const VxRect& rectangle) {
    const VxPoint screen = screenSize();
    const VxRect wanted = ScreenToView(m_context, rectangle);
    const auto area = [&](const Entry& entry) {
        const VxRect part = Overlap(entry->rect, wanted);
        return HasInside(part) ? int64_t{SizeOf(part).x} * SizeOf(part).y : 0;
    };
    const auto entry = std::ranges::max_element(m_strip->entries(), {}, area);
    if (entry == m_strip->entries().end()) return;

    const VxPoint size = SizeOf(wanted), centre = RectAt({}, screen).center();
    const int32_t zoom =
        LimitZoom(m_context, std::min(MulDivRound(screen.x, m_context.zoom, std::max(size.x, 1)),
                                      MulDivRound(screen.y, m_context.zoom, std::max(size.y, 1))));
    VxPoint corner = (*entry)->rect.topLeft();
    corner += centre;
    corner -= wanted.center();
    ScalePointAboutUniform(centre, corner, static_cast<double>(zoom) / m_context.zoom);
    m_context.zoom = zoom;
    arrange((*entry)->page, corner);
}

// ---- Other ways of showing the pages

void PageLayoutView::toggleFixedMode() {
    TogglePageBitmapMode(m_context);
    clearTiles();
}

void PageLayoutView::clearTiles() {
    for (const Entry& entry : m_strip->entries()) entry->tiles.clear();
}

void PageLayoutView::handleViewModeMessage(const EngineMessage& request) {
    EndDrawing();
    const auto event = static_cast<EventCode>(request.event);
    const int32_t before = m_context.zoom;
    const bool modeChanged = ChangeZoom(request).modeChanged;
    if (modeChanged) clearTiles();
    if (modeChanged && FitsView(request.event)) ZoomAction(request.record.as<ChangeViewMessage>());
    UpdateZoomRange(m_context);
    const int32_t zoom = std::max(m_context.zoom, Globals().zoomRange.minimum);

    if (event != EventCode::zoomToRectangle) {
        m_context.zoom = before;
        zoomAboutPoint(screenRect().center(), zoom);
    }
    updateCurrentPage();
    tellCurrentPage(request);
    if (const Entry entry = currentEntry()) {
        const VxPoint centred = PageScreenRect(SizeOf(entry->rect), screenSize()).topLeft();
        VxPoint corner = entry->rect.topLeft();
        if (modeChanged || event == EventCode::fitPage || event == EventCode::fitWidth) corner.x = centred.x;
        if (modeChanged || event == EventCode::fitPage || event == EventCode::fitHeight) corner.y = centred.y;
        arrange(entry->page, corner);
    }
    if (modeChanged)
        ClearFittedCopy(m_context);
    else
        SendZoomDraw(request);
}

void PageLayoutView::handleSettingMessage(const EngineMessage& request) {
    EndDrawing();
    const int32_t before = m_context.zoom;
    const bool wasFitted = before == fitZoom();
    if (RotateView(request) == -1) return;
    m_context.zoomCentre = {-1, -1};
    const int32_t fit = fitZoom();
    m_context.zoom = before;
    zoomAboutPoint(screenRect().center(), wasFitted || fit >= before ? fit : before);
    UpdateZoomRange(m_context);
    updateCurrentPage();
    tellCurrentPage(request);
    // Text is laid out anew for the other width, and its old picture does not resemble it.
    if (m_context.hasFlag(PageView::kSingleBitmap))
        clearTiles();
    else
        SendZoomDraw(request);
}

// ---- The screen

bool PageLayoutView::changeScreen(int32_t width, int32_t height, int32_t turnedBy) {
    const int32_t oldWidth = GetScreenWidth(), oldHeight = GetScreenHeight();
    SetScreenSize(width, height);
    if (!AllocateViewBuffers(m_context, width, height)) {
        SetScreenSize(oldWidth, oldHeight);
        return false;
    }
    m_context.rotation = Globals().viewMode == 1 ? 0 : TurnAngle(m_context.rotation, turnedBy);
    m_context.zoomCentre = {-1, -1};
    ClearFittedCopy(m_context);
    const Entry entry = currentEntry();
    if (entry) zoomAboutPoint(entry->rect.topLeft(), std::max(fitZoom(), m_context.zoom));
    UpdateZoomRange(m_context);
    return true;
}

void PageLayoutView::handleScreenMessage(const EngineMessage& request, bool turned) {
    const auto& screen = request.record.as<ScreenEvent>();
    const int32_t before = m_context.zoom;
    const bool wasFitted = before == fitZoom();
    EndDrawing();
    const bool resized = (screen.angle != 0 || !IsSameScreenSize(screen.width, screen.height)) &&
                         ResizeScreenAction(screen.width, screen.height, screen.angle);
    SendScreenSizeResult(request, resized);
    if (!resized) return;
    settleOnScreen(before, wasFitted, turned);
    tellCurrentPage(request);
    SendZoomDraw(request);
}

bool PageLayoutView::pivotScreen(int32_t width, int32_t height, bool turned) {
    const int32_t before = m_context.zoom;
    const bool wasFitted = before == fitZoom();
    EndDrawing();
    if (!changeScreen(width, height, 0)) return false;
    settleOnScreen(before, wasFitted, turned);
    return true;
}

// The screen has another size now.
void PageLayoutView::settleOnScreen(int32_t zoom, bool wasFitted, bool turned) {
    const int32_t chosen = ChooseZoomAfterReset(m_context, zoom, wasFitted, turned);
    if (const Entry entry = currentEntry()) zoomAboutPoint(entry->rect.topLeft(), chosen);
    RefreshThumbnails(m_context);
    updateCurrentPage();
    noteRelativeScroll();
}

}  // namespace kx
