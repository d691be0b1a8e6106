/*
 * Carries out page moves, zooming, scrolling, turning, painting and searching on a document that
 * the word processor has laid out. The handlers change the position or layout in m_context first,
 * then send a result where one is due, and finish with RunEngineLoopStep. Where the screen or the
 * angle changes, GetXwpSeen has to be called beforehand, because the new position is computed from
 * what was seen until then. Painting happens in render() for a job, or on demand in picture().
 */
#include "engine/api/view/editor/editor_view.h"

#include "engine/api/protocol/results.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/gestures.h"
#include "engine/api/view/thumbnails.h"
#include "engine/api/view/view_changes.h"
#include "engine/common/errors.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/paint_xwp/near_pictures.h"
#include "engine/viewer/paint_xwp/page_images.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/view/job_control.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"
#include "engine/xwp/model/document.h"

namespace kx {

void EditorView::goToPage(const EngineMessage& request) {
    const auto& target = request.record.as<GoToPageMessage>();
    const int32_t shown =
        IsSlideShowRunning() ? GoToSlideInShow(m_context, request) : XwpGotoPage(m_context, target.page);
    if (shown == 0) return;
    // Scrolls from the place where the page move has left the view, so it has to follow that move.
    // The distance is in twips: an inch, 1440 twips, makes 96 pixels at 96 dpi and zoom 100.
    if (target.top != 0) scrollBy({0, TwipsToPixels(target.top, m_context.dpi, m_context.zoom)});
    SendPageMoveResult(request, 1, shown, Globals().document.pageCount);
    RunEngineLoopStep(request);
}

bool EditorView::setZoom(int32_t zoom) { return XwpSetZoom(m_context, zoom); }

VxPoint EditorView::scrollBy(VxPoint delta) { return XwpScrollAction(m_context, delta); }

void EditorView::scroll(const EngineMessage& request) {
    scrollBy(ScrollDelta(m_context, request.record.as<ScrollMessage>()));
    RunEngineLoopStep(request);
}

void EditorView::scrollStep(const EngineMessage& request) {
    if (!request.record.as<ScrollMessage>().isLast) return scroll(request);
    // The last step moves nothing. The gesture is cleared before the loop step, because picture()
    // takes a running gesture as the reason to return a scaled preview instead of painting.
    Globals().gesture.clear();
    RunEngineLoopStep(request);
}

void EditorView::flick(const EngineMessage& request) {
    // Replaces the whole state, so that no target zoom or velocity of an earlier gesture is left
    // in it. If no fling starts, neither a result nor a loop step follows.
    Globals().gesture = {.kind = EventCode::flick};
    if (!XwpFling(m_context, FlickVelocity(m_context, request), request)) return;
    SendResult(request, ResultCode::scrolled);
    RunEngineLoopStep(request);
}

bool EditorView::showNextMovement(Dispatcher dispatcher) {
    // The loop step runs only if the animation has moved. A false from either call makes
    // continueFlick() clear the gesture.
    return AnimationStep() && RunEngineLoopStep(GestureMessage(MessageCode::movement, dispatcher));
}

void EditorView::rotate(const EngineMessage& request) {
    // Taken before RotateView, which may set both for the new angle. They are put back below, so
    // that XwpOnScreenPivot starts from the values of the old view.
    const int32_t zoom = m_context.zoom;
    const VxPoint scroll = m_context.scroll;
    const XwpSeen before = GetXwpSeen(m_context);
    if (RotateView(request) == -1) return;
    // The word processor computes the scroll position for the rotated view itself.
    m_context.zoom = zoom;
    m_context.scroll = scroll;
    XwpOnScreenPivot(m_context, before);
    SendZoomDraw(request);
    RunEngineLoopStep(request);
}

void EditorView::changeScreen(const EngineMessage& request, bool turned) {
    // Running jobs still draw for the old size, so they are stopped before it changes.
    AbortRenderJobs();
    const int32_t zoom = m_context.zoom;
    const XwpSeen before = GetXwpSeen(m_context);
    if (!resizeFor(request)) return;
    // A turn keeps the zoom of before, while a mere change of size keeps the one that resizeFor()
    // has left.
    if (turned) m_context.zoom = zoom;
    XwpOnViewResize(m_context, turned, before);
    RepaintXwpView(m_context, SlideImages::kept);
    SendScreenSizeResult(request, true);
    RunEngineLoopStep(request);
}

bool EditorView::pivotScreen(int32_t width, int32_t height, bool turned) {
    const int32_t zoom = m_context.zoom;
    const XwpSeen before = GetXwpSeen(m_context);
    // mayPivot() is asked after the resize, so false does not mean that the screen still has its
    // old size.
    if (!ResizeScreenAction(width, height, 0) || !mayPivot()) return false;
    if (turned) m_context.zoom = zoom;
    XwpOnScreenPivot(m_context, before);
    return true;
}

bool EditorView::isPictureUnprepared() { return IsVisiblePictureUnprepared(m_context); }

void EditorView::render(const EngineMessage& request) {
    // Has to come before the painting, which would otherwise have to decode the pictures itself.
    PrepareVisiblePictures(m_context);
    // The job started by ModelView::endZooming carries a zoomStep message. The zoom is then
    // already in the context, and SetZoom applies it to the document.
    if (request.code == MessageCode::zoomStep)
        SetZoom(m_context, m_context.zoom);
    else
        RepaintXwpView(m_context);
}

// While fingers zoom, the last painting is scaled to the place that they have reached.
const EngineBitmap* EditorView::picture() {
    if (const EngineBitmap* slide = XwpPageSlidePicture(m_context)) return slide;
    if (!IsPaintedElsewhere(m_context)) return ModelView::picture();
    if (Globals().gesture.isRunning() && m_context.rotation == 0) {
        // Has to live until zoomPreview() has returned, so the call stays inside this block.
        const RoughScaling rough;
        return zoomPreview();
    }
    RepaintXwpView(m_context);
    return ModelView::picture();
}

// The visible pages may have changed, because headers and footers can contain the number of pages.
void EditorView::afterReload(const EngineMessage& request, bool) {
    // The number of pages is final only now. The fields are filled before the test below, so that
    // what they invalidate is repainted too.
    if (IsDocumentFullyLoaded()) XwpFillTemplateFields(m_context);
    if (GetTextDocument(m_context)->m_InvalidRect.isEmpty()) return;
    RepaintXwpView(m_context);
    RunEngineLoopStep(request);
}

void EditorView::showThumbnail(const EngineMessage& request) {
    const auto& wanted = request.record.as<PageThumbnailEvent>();
    if (wanted.page < 1 || wanted.page > Globals().document.pageCount) return;
    const ThumbnailStatus& form = Status().thumbnails;
    const auto image =
        XwpRenderPageImage(*GetTextDocument(m_context), wanted.page, {wanted.width, wanted.height});
    if (image)
        return SendThumbnailResult(*image, {wanted.page, form.format, form.folder, wanted.option}, request);
    // Without an image the request is still answered, with the number of the page.
    SendResult(request, ResultCode::notePageThumbnail, wanted.option, PictureResult{.number = wanted.page});
}

SearchOutcome EditorView::search(const EngineMessage& request) {
    const auto& wanted = request.record.as<SearchEvent>();
    if (wanted.text.empty()) return SearchOutcome::nothing;
    try {
        return FindInDocument(m_context, wanted);
    } catch (const std::exception& error) {
        // Errors other than a lack of memory go on to the caller.
        if (ErrorCodeOf(error) != kErrorOutOfMemory) throw;
        NoteCaughtError("replacing");
    }
    // The app is notified as for other edits without memory, and that no match was replaced.
    m_context.replaceCount = 0;
    SendPageMoveResult(request, kErrorOutOfMemory, m_context.currentPage, Globals().document.pageCount);
    // Replacing all keeps its outcome and reports a count of 0, while a single replacement or a
    // plain search ends as not found.
    return wanted.replace == SearchEvent::Replace::all ? SearchOutcome::replacedAll : SearchOutcome::notFound;
}

void EditorView::removeSearchMarks() { ResetViewSearchMarks(m_context); }

}  // namespace kx
