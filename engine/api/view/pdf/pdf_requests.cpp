/*
 * Executes touches, taps, animation ticks, annotation requests and copying on the open PDF, and
 * tells which work is due next. PdfModuleMessage makes a host for a single message; the host
 * changes the document, shows or redraws the view and sends results. What must last between
 * messages, such as a waiting tap, a dragged selection or a running animation, is kept in the
 * document. DuePdfWork reads that same state, and the ticks in onTimerTick carry it forward.
 */
#include "engine/api/view/pdf/pdf_requests.h"

#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/pdf/pdf_mirror.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/clip/clip_content.h"

namespace kx {

namespace {

// Executes one request on the document, and sends its results.
class PdfViewHost {
public:
    PdfViewHost(EngineContext& context, const EngineMessage& request, pdf::PdfDocument& document)
        : m_context(context), m_request(request), m_document(document), m_view(document.view()) {}

    bool handleMessage();

private:
    template <typename Record>
    const Record& record() const {
        return m_request.record.as<Record>();
    }
    void show() { ShowPdfView(m_context, m_request); }
    void redraw() { RedrawPdfView(m_context, m_request); }
    void answer(uint16_t event, ResultCode code, AnyRecord data);
    void react(const pdf::Reaction& reaction);
    void sendSelection();

    void handleTouch(const TouchEvent& event);
    void touchDown(VxPoint point);
    void touchMove(VxPoint point);
    void touchUp(VxPoint point);
    void longPress(VxPoint point);
    void stopForFinger();
    void handleTap(const PdfPointEvent& event);
    void press(const PdfPointEvent& event);
    void confirmTap(VxPoint point);
    void zoomAtPoint(VxPoint point);
    void onTimerTick();
    void arrange(int32_t value);
    void goToAnnotation(const AnnotationEvent& event);
    void copy();

    // References only, so the host must not outlive the call that made it.
    EngineContext& m_context;
    const EngineMessage& m_request;
    pdf::PdfDocument& m_document;
    pdf::PdfView& m_view;
};

bool PdfViewHost::handleMessage() {
    switch (m_request.code) {
        case MessageCode::touch:
            handleTouch(record<TouchEvent>());
            return true;
        case MessageCode::pdfTouch:
            handleTap(record<PdfPointEvent>());
            return true;
        case MessageCode::pdfPress:
            press(record<PdfPointEvent>());
            return true;
        case MessageCode::pdfZoomAtPoint:
            zoomAtPoint(record<PdfPointEvent>().point);
            return true;
        case MessageCode::pdfAnimationStep:
            onTimerTick();
            return true;
        case MessageCode::changeDisplay:
            arrange(record<NumberEvent>().value);
            return true;
        case MessageCode::goToOutlineItem:
            react(m_document.goToOutlineItem(record<NumberEvent>().value));
            return true;
        case MessageCode::goToAnnotation:
            goToAnnotation(record<AnnotationEvent>());
            return true;
        case MessageCode::showAnnotations:
            InterruptPdfWork();
            m_document.showAnnotations(record<NumberEvent>().value != 0);
            redraw();
            return true;
        default:
            // Copying is recognised by its event, not its code, so this is reached only by codes
            // without a case above. False tells the caller that the message was not handled.
            if (m_request.event != Number(EventCode::copy)) return false;
            copy();
            return true;
    }
}

// Keeps the code and dispatcher of the request but replaces its event, so that a touch on a link
// is answered as a hyperlink and not as a touch.
void PdfViewHost::answer(uint16_t event, ResultCode code, AnyRecord data) {
    SendResult({m_request.code, event, m_request.dispatcher, {}}, code, 0, std::move(data));
}

// The redraw comes first, so the context already matches the view when the app receives the link
// or the list. A reaction of another type needs just the redraw.
void PdfViewHost::react(const pdf::Reaction& reaction) {
    redraw();
    if (const auto* link = std::get_if<HyperlinkResult>(&reaction))
        answer(Number(EventCode::hyperlink), ResultCode::hyperlink, *link);
    if (const auto* list = std::get_if<AnnotationsResult>(&reaction))
        answer(Number(EventCode::pdfAnnotations), ResultCode::annotations, *list);
}

// A selected picture is not reported separately, because it is highlighted in the view.
void PdfViewHost::sendSelection() {
    PdfTextSelection selection = m_document.selection().textSelection();
    show();
    if (!selection.pages.empty())
        answer(static_cast<uint16_t>(kPdfSelectionResult), kPdfSelectionResult, std::move(selection));
}

// ---- Touches

void PdfViewHost::handleTouch(const TouchEvent& event) {
    // An open pen stroke takes every kind of touch, so that drawing neither scrolls, taps nor
    // selects. The flag passed with the point is true when the finger lifts.
    if (std::optional<pdf::PenStroke>& stroke = m_document.penStroke()) {
        stroke->addPoint(event.point, event.kind == TouchEvent::Kind::up);
        return show();
    }
    switch (event.kind) {
        case TouchEvent::Kind::down:
            return touchDown(event.point);
        case TouchEvent::Kind::move:
            return touchMove(event.point);
        case TouchEvent::Kind::up:
            return touchUp(event.point);
        case TouchEvent::Kind::select:
            return longPress(event.point);
        default:
            // Any other kind abandons the touch: no tap or fling follows, and a dragged selection
            // ends without being sent.
            m_document.touch().cancel();
            m_document.selection().touchUp();
            break;
    }
}

void PdfViewHost::stopForFinger() {
    // In paging reflow the animation runs on under the finger.
    if (!m_view.isPagingReflow()) m_view.animator().stop();
}

void PdfViewHost::touchDown(VxPoint point) {
    constexpr int32_t kSlop = 150;  // twips of the screen
    // Has to be read before stopForFinger, which may end the movement. A finger that halts a
    // moving view is then refused as a tap, so it does not open a link by accident.
    const bool wasMoving = m_view.animator().isRunning();
    stopForFinger();
    // A twip is 1/1440 inch, so 150 twips are 25 pixels at 240 dpi. The fixed 100 keeps the
    // distance independent of the zoom.
    m_document.touch().down(point, PdfClock(), TwipsToPixels(kSlop, m_context.dpi, 100));
    if (wasMoving) m_document.touch().refuseTap();
    // Once the selection has taken the finger, the touch is cancelled, so that moving it changes
    // the selection and does not scroll the page.
    if (m_document.selection().touchDown(point)) m_document.touch().cancel();
}

void PdfViewHost::touchMove(VxPoint point) {
    if (m_document.selection().isDragging()) {
        m_document.selection().touchMove(point);
        return show();
    }
    // A moving finger gives up whatever it had pressed, even if the movement turns out too small
    // to scroll.
    m_document.cancelPress();
    const VxPoint distance = m_document.touch().move(point, PdfClock());
    // dragBy returns the distance really moved, so nothing is shown while the view is held at its
    // edge.
    if (distance != VxPoint() && m_view.dragBy(distance, PdfClock()) != VxPoint()) show();
}

void PdfViewHost::touchUp(VxPoint point) {
    if (m_document.selection().isDragging()) {
        m_document.selection().touchUp();
        return sendSelection();
    }
    if (const std::optional<VxPoint> velocity = m_document.touch().up(point, PdfClock())) {
        InterruptPdfWork();
        m_view.fling(*velocity, PdfClock());
    }
    // A fling is drawn by its ticks, and a waiting tap redraws when confirmTap handles it. In
    // other cases the full redraw has to happen here.
    if (!m_view.animator().isRunning() && !m_document.touch().isTapWaiting()) redraw();
}

void PdfViewHost::longPress(VxPoint point) {
    // Without this, the same finger could go on to scroll the page or count as a tap when it
    // lifts.
    m_document.touch().cancel();
    m_document.selection().startSelectionAt(point);
    show();
}

void PdfViewHost::handleTap(const PdfPointEvent& event) {
    constexpr int32_t kDown = 0, kRelease = 1, kTap = 2;
    if (event.mode == kDown) stopForFinger();
    if (event.mode == kRelease) react(m_document.release(event.point));
    if (event.mode == kTap) react(m_document.tap(event.point));
}

void PdfViewHost::press(const PdfPointEvent& event) {
    constexpr int32_t kLongPress = 4097;
    // press is tried first in every mode. Only if it finds nothing at the point does a long press
    // start a selection.
    if (!m_document.press(event.point) && event.mode == kLongPress) return longPress(event.point);
    show();
}

// A tap on something that can be pressed is played as press and release, with the pressed state
// shown in between. Elsewhere it is a plain tap on the document.
void PdfViewHost::confirmTap(VxPoint point) {
    if (!m_document.press(point)) return react(m_document.tap(point));
    show();
    react(m_document.release(point));
}

void PdfViewHost::zoomAtPoint(VxPoint point) {
    // A pinch sets the zoom itself, so a double tap during one is ignored.
    const bool isPinching = Globals().gesture.kind == EventCode::setZoom;
    if (isPinching) return;
    InterruptPdfWork();
    m_view.doubleTapZoom(point, PdfClock());
}

// A tick does one thing, in this order: a tap that has waited long enough, scrolling at the edge
// for a dragged selection, then the animation. The others wait for a later tick.
void PdfViewHost::onTimerTick() {
    if (const std::optional<VxPoint> tap = m_document.touch().takeTap(PdfClock())) return confirmTap(*tap);
    if (m_document.selection().canScrollAtEdge()) {
        m_document.selection().scrollAtEdge();
        return show();
    }
    // A tick may still arrive after a finger has stopped the animation.
    if (!m_view.animator().isRunning()) return;
    m_view.animator().step(PdfClock());
    // Asked again because the step may have been the last. Frames on the way show what is
    // finished, and the final position gets a full redraw.
    if (m_view.animator().isRunning())
        show();
    else
        redraw();
}

// ---- Other requests

void PdfViewHost::arrange(int32_t value) {
    constexpr int32_t kContinuous = 1, kSideBySide = 0x10000, kStacked = 0x20000;

    InterruptPdfWork();
    pdf::Arrangement arrangement = m_view.settings().arrangement;
    // One value changes one of two independent settings: 0x20000 stacks the pages and leaves the
    // paging alone, while 1 makes it continuous and leaves the stacking alone. Any other number
    // means a page at a time. The result then reports true for continuous.
    if (value == kSideBySide || value == kStacked)
        arrangement.isStacked = value == kStacked;
    else
        arrangement.isPageAtATime = value != kContinuous;
    m_view.setArrangement(arrangement);
    SendResult(m_request, ResultCode::layoutMode, 0, LayoutModeResult{1, !arrangement.isPageAtATime});
    redraw();
}

// The result contains the annotation that the same command would go to next.
void PdfViewHost::goToAnnotation(const AnnotationEvent& event) {
    constexpr int32_t kOnlyShow = 0, kPrevious = 1, kSelectNone = 3;

    // Leaves the position as it is and sends no result.
    if (event.command == kSelectNone) return redraw();
    m_document.goToAnnotation(event.page, event.index,
                              pdf::Box::from({event.left, event.top, event.right, event.bottom}));
    pdf::PdfAnnotationStore& store = m_document.annotations();
    // The neighbour is counted from the annotation in the request. If there is none, the result
    // below carries an empty Annotation.
    const std::optional<Annotation> neighbour = event.command == kPrevious
                                                    ? store.previousAnnotation(event.page, event.index)
                                                    : store.nextAnnotation(event.page, event.index);
    redraw();
    if (event.command != kOnlyShow)
        SendResult(m_request, ResultCode::annotationShown, 0,
                   AnnotationResult{event.command, neighbour.value_or(Annotation())});
}

void PdfViewHost::copy() {
    constexpr int32_t kText = 1;
    std::string text = m_document.selection().selectedText();
    // Without selected text the previous clipboard is kept and no result is sent.
    if (text.empty()) return;
    sheet::ForgetKeptClipboard();
    // The conversion needs the text before the next line moves it into the result.
    Globals().clip = std::make_shared<CClipContent>(Utf8ToUtf16(text));
    SendResult(m_request, ResultCode::copied, 0, ClipboardResult{.kind = kText, .text = std::move(text)});
}

}  // namespace

// False without an open document as well, so the caller can treat the message as not handled.
bool PdfModuleMessage(EngineContext& context, const EngineMessage& request) {
    pdf::PdfDocument* const document = GetPdfDocument();
    return document && PdfViewHost(context, request, *document).handleMessage();
}

PdfWork DuePdfWork() {
    pdf::PdfDocument* const document = GetPdfDocument();
    if (!document || !Globals().hasScreen) return PdfWork::none;
    // These are the conditions that onTimerTick serves. A new kind of timed work needs a place in
    // both, or its ticks will not come.
    if (document->view().animator().isRunning() || document->touch().isTapWaiting() ||
        document->selection().canScrollAtEdge())
        return PdfWork::animation;
    if (document->view().needsDrawing()) return PdfWork::drawing;
    // Work ahead comes last, and waits while a finger is down.
    return document->renderer().hasRequests() && !document->touch().isDown() ? PdfWork::ahead : PdfWork::none;
}

}  // namespace kx
