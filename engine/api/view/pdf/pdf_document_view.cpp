/*
 * Carries out the app's requests on an open PDF by passing them to the document's own view, which
 * holds the real page, zoom and position. A handler changes that view first and then calls
 * RedrawPdfView, which copies the new state into the context and draws. Steps of a running gesture
 * mirror the view and send a quick zoom draw instead, and the full redraw follows when the gesture
 * ends. A fling draws through later animation steps.
 */
#include "engine/api/view/pdf/pdf_document_view.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/api/view/pdf/pdf_mirror.h"
#include "engine/api/view/thumbnails.h"
#include "engine/api/view/view_changes.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/viewer/open/pdf_to_note.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_senders.h"

namespace kx {

namespace {

// Needs an open document, because the pointer is used untested. leaveSearch and picture, which can
// do without one, fetch the document themselves.
pdf::PdfView& View() { return GetPdfDocument()->view(); }

// Requests refer to the sides of the page, the view to those of the screen.
pdf::ZoomFit FitOnScreen(pdf::ZoomFit fit, int32_t rotation) {
    using enum pdf::ZoomFit;
    // At a rotation of 90 or 270 the page lies on its side, so a request for its width has to fit
    // the height of the screen, and the reverse. At 0 or 180 the sides agree. A fit of the page
    // covers both sides and needs no swap.
    return fit == page || rotation % 180 == 0 ? fit : fit == width ? height : width;
}

}  // namespace

// ---- Pages and zoom

void PdfDocumentView::goToPage(const EngineMessage& request) {
    const auto& [page, place, top] = request.record.as<GoToPageMessage>();
    GetPdfDocument()->selection().clearSelection();
    View().goToPageWithTarget(place == GoToPageMessage::Place::end
                                  ? pdf::ViewTarget{page, pdf::ViewTarget::End()}
                                  : pdf::ViewTarget{page});
    RedrawPdfView(m_context, request);
}

// The branches exclude each other: a rectangle is recognised by its event and bypasses ChangeZoom,
// and if ChangeZoom reports a new mode, a fit in the same request is not applied. ChangeZoom has
// to run before followViewMode, which reads the flags of the context.
void PdfDocumentView::changeView(const EngineMessage& request) {
    InterruptPdfWork();
    const auto& change = request.record.as<ChangeViewMessage>();
    const VxRect& part = change.rectangle;
    if (request.event == Number(EventCode::zoomToRectangle)) {
        View().zoomToRect({part.left, part.top, part.right, part.bottom});
    } else if (ChangeZoom(request).modeChanged) {
        followViewMode();
    } else if (change.kind == ChangeViewMessage::Kind::fit) {
        View().setZoom(FitOnScreen(static_cast<pdf::ZoomFit>(change.fit), m_context.rotation));
    }
    RedrawPdfView(m_context, request);
}

// Enters or leaves reflow mode to match the flags of the context. The text has its own size at first,
// whatever the zoom of the page was: on a phone that is too small to read.
void PdfDocumentView::followViewMode() {
    constexpr double kOwnSize = 100;
    // The test of isReflowed below keeps the text size the reader has chosen: entering again would
    // set it back to 100.
    const bool wantsText = m_context.hasFlag(PageView::kSingleBitmap);
    if (!wantsText)
        View().leaveReflowMode();
    else if (!View().settings().isReflowed)
        View().enterReflowMode(kOwnSize);
}

bool PdfDocumentView::setZoom(int32_t zoom) {
    // An x of -1 means that no centre is set, and the view then gets nullopt instead of a point.
    // endZooming restores the -1, so that the centre of one gesture does not carry over to the
    // next zoom.
    const VxPoint focus = m_context.zoomCentre;
    View().animator().stop();
    View().setZoom(double(zoom), focus.x == -1 ? std::nullopt : std::optional(focus));
    // Stores the requested zoom, not that of the view: a held zoom key stops when this value no longer
    // changes.
    m_context.zoom = zoom;
    return true;
}

void PdfDocumentView::zoomStep(const EngineMessage& request) {
    const VxRect& fingers = request.record.as<ZoomStepMessage>().fingers;
    // The rectangle carries two points, not an area: left and top go to pinch as the first, right
    // and bottom as the second. Without a second point there is nothing to pinch, and the base
    // class does the step.
    if (fingers.right == 0 || fingers.bottom == 0) return SinglePageView::zoomStep(request);
    InterruptPdfWork();
    View().animator().stop();
    View().pinch(fingers.topLeft(), {fingers.right, fingers.bottom});
    MirrorPdfView(m_context, request);
    showZoomStep(request);
}

void PdfDocumentView::showZoomStep(const EngineMessage& request) {
    View().screen().setHurried(true);
    SendZoomDraw(request);
}

// The order matters. The quick draw still finds the gesture and its centre, and the redraw comes
// after endPinch because it mirrors the final zoom, replacing the requested one that setZoom left
// in the context.
void PdfDocumentView::endZooming(const EngineMessage& request) {
    SendZoomDraw(request);
    Globals().gesture.clear();
    m_context.zoomCentre = {-1, -1};
    View().endPinch();
    RedrawPdfView(m_context, request);
}

// ---- Position

VxPoint PdfDocumentView::scrollBy(VxPoint delta) { return View().dragBy(delta, PdfClock()); }

bool PdfDocumentView::canScroll(VxPoint way) const { return View().canScroll(way); }

void PdfDocumentView::scrollStep(const EngineMessage& request) {
    const auto& step = request.record.as<ScrollMessage>();
    // The last step only ends the gesture: its own distance is not applied, and the quick draws
    // are replaced by a full redraw.
    if (step.isLast) {
        Globals().gesture.clear();
        return RedrawPdfView(m_context, request);
    }
    scrollBy(ScrollDelta(m_context, step));
    MirrorPdfView(m_context, request);
    SendZoomDraw(request);
}

void PdfDocumentView::flick(const EngineMessage& request) {
    const auto& flick = request.record.as<FlickEvent>();
    InterruptPdfWork();
    View().fling({flick.velocityX, flick.velocityY}, PdfClock());
    // A running fling is drawn by the animation steps that follow. If none has started, nothing
    // else would redraw what was interrupted above.
    if (!View().animator().isRunning()) RedrawPdfView(m_context, request);
}

// ---- The screen

void PdfDocumentView::rotate(const EngineMessage& request) {
    // The view takes its angle from the context, so RotateView has to come first. On -1 the view
    // is left as it is.
    if (RotateView(request) == -1) return;
    View().setRotation(m_context.rotation);
    RedrawPdfView(m_context, request);
}

bool PdfDocumentView::resize(int32_t width, int32_t height, int32_t angle) {
    // If the base class refuses the size, the view keeps its old one, so that the two do not
    // disagree.
    if (!SinglePageView::resize(width, height, angle)) return false;
    View().resize({width, height});
    View().setRotation(m_context.rotation);
    return true;
}

// Goes on when the resize fails: the app gets its result either way, and the interrupted drawing
// has to be started again. followTurn comes after the resize, so that it works with the new size.
void PdfDocumentView::changeScreen(const EngineMessage& request, bool turned) {
    InterruptPdfWork();
    const bool isResized = resizeFor(request);
    if (turned) View().followTurn();
    SendScreenSizeResult(request, isResized);
    RedrawPdfView(m_context, request);
}

// False does not prove that the size is unchanged: mayPivot can still refuse after the resize has
// succeeded.
bool PdfDocumentView::pivotScreen(int32_t width, int32_t height, bool turned) {
    if (!resize(width, height, 0)) return false;
    if (turned) View().followTurn();
    return mayPivot();
}

// ---- Search

SearchOutcome PdfDocumentView::search(const EngineMessage& request) {
    const auto& wanted = request.record.as<SearchEvent>();
    pdf::PdfSearch& search = GetPdfDocument()->search();
    GetPdfDocument()->selection().clearSelection();
    View().animator().stop();
    const SearchOutcome outcome = search.searchStep(
        {pdf::DecodeUtf8(wanted.text), wanted.wholeWord, wanted.matchCase}, wanted.backward);
    // Written without a hit too, as page 0 and an empty text, so that the previous hit does not
    // remain in the status.
    SearchStatus& status = Status().search;
    const std::optional<pdf::PdfSearch::CurrentHit> hit = search.currentHit();
    status.page = hit ? hit->page : 0;
    status.text = hit ? hit->sentence : std::string();
    return outcome;
}

void PdfDocumentView::leaveSearch() {
    if (pdf::PdfDocument* document = GetPdfDocument()) document->search().clear();
}

// ---- Drawing

void PdfDocumentView::render(const EngineMessage& request) {
    // With a second path, a container operation makes page previews and stops there: the view is
    // neither drawn nor mirrored.
    const bool becomesNote = Globals().containerOperation && !Globals().document.secondPath.empty();
    if (becomesNote) return void(MakePdfPagePreviews(request.dispatcher));
    // The flags of the context may ask for text from the start, so the mode is set before the
    // first drawing. Later changes of mode come through changeView.
    if (request.code == MessageCode::open || request.code == MessageCode::openWithPassword) followViewMode();
    View().draw();
    MirrorPdfView(m_context, request);
}

const EngineBitmap* PdfDocumentView::picture() {
    pdf::PdfDocument* const document = GetPdfDocument();
    if (!document) return nullptr;
    // This picture belongs to the document, so the pointer must not be kept beyond it. A container
    // operation gets the current page fitted to half the screen instead: 540 x 960 on a screen of
    // 1080 x 1920.
    if (!Globals().containerOperation) return &document->picture();
    return document->renderPageFitted(m_context.currentPage, {GetScreenWidth() / 2, GetScreenHeight() / 2});
}

void PdfDocumentView::showThumbnail(const EngineMessage& request) { MakePdfPageThumbnail(request); }

}  // namespace kx
