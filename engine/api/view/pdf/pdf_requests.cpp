#include "engine/api/view/pdf/pdf_requests.h"

#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/senders.h"
#include "engine/api/view/pdf/pdf_mirror.h"

namespace kx {

namespace {

class PdfRequest {
public:
    PdfRequest(EngineContext& context, const EngineMessage& request, pdf::PdfDocument& document)
        : m_context(context), m_request(request), m_document(document), m_view(document.view()) {}

    bool handle();

private:
    template <typename Record>
    const Record& record() const {
        return m_request.record.as<Record>();
    }
    void show() { ShowPdfView(m_context, m_request); }
    void redraw() { RedrawPdfView(m_context, m_request); }
    void react(const pdf::Reaction& reaction);

    void touch(const TouchEvent& event);
    void touchDown(VxPoint point);
    void touchMove(VxPoint point);
    void touchUp(VxPoint point);
    void longPress(VxPoint point);
    void tick();
    void arrange(int32_t value);
    void goToAnnotation(const AnnotationEvent& event);
    void copy();

    EngineContext& m_context;
    const EngineMessage& m_request;
    pdf::PdfDocument& m_document;
    pdf::PdfView& m_view;
};

bool PdfRequest::handle() {
    constexpr int32_t kTouchDown = 0, kTap = 2;  // modes of pdfTouch
    constexpr int32_t kLongPress = 4097;         // of pdfPress

    switch (m_request.code) {
        case MessageCode::touch:
            touch(record<TouchEvent>());
            return true;
        case MessageCode::pdfTouch:
            if (record<PdfPointEvent>().mode == kTouchDown) m_view.stopAnimation();
            if (record<PdfPointEvent>().mode == kTap) react(m_document.tap(record<PdfPointEvent>().point));
            return true;
        case MessageCode::pdfPress:
            if (record<PdfPointEvent>().mode == kLongPress) longPress(record<PdfPointEvent>().point);
            return true;
        case MessageCode::pdfZoomAtPoint:
            InterruptPdfWork();
            m_view.doubleTapZoom(record<PdfPointEvent>().point, PdfClock());
            return true;
        case MessageCode::pdfAnimationStep:
            tick();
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
            if (m_request.event != Number(EventCode::copy)) return false;
            copy();
            return true;
    }
}

void PdfRequest::react(const pdf::Reaction& reaction) {
    const auto answerTo = [&](EventCode event) {
        return EngineMessage{m_request.code, Number(event), m_request.dispatcher, {}};
    };
    redraw();
    if (const auto* link = std::get_if<HyperlinkResult>(&reaction))
        SendResult(answerTo(EventCode::hyperlink), ResultCode::hyperlink, 0, *link);
    if (const auto* list = std::get_if<AnnotationsResult>(&reaction))
        SendResult(answerTo(EventCode::pdfAnnotations), ResultCode::annotations, 0, *list);
}

// ---- Touches

void PdfRequest::touch(const TouchEvent& event) {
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
            m_document.touch().cancel();
            m_document.selection().touchUp();
            break;
    }
}

void PdfRequest::touchDown(VxPoint point) {
    m_view.stopAnimation();
    m_document.touch().down(point, PdfClock());
    if (m_document.selection().touchDown(point)) m_document.touch().cancel();
}

void PdfRequest::touchMove(VxPoint point) {
    if (m_document.selection().isDragging()) {
        m_document.selection().touchMove(point);
        return show();
    }
    const VxPoint distance = m_document.touch().move(point, PdfClock());
    if (distance != VxPoint() && m_view.dragBy(distance, PdfClock()) != VxPoint()) show();
}

void PdfRequest::touchUp(VxPoint point) {
    if (m_document.selection().isDragging()) {
        m_document.selection().touchUp();
        return show();
    }
    if (const std::optional<VxPoint> velocity = m_document.touch().up(point, PdfClock())) {
        InterruptPdfWork();
        m_view.fling(*velocity, PdfClock());
    }
    if (!m_view.isAnimating() && !m_document.touch().isTapWaiting()) redraw();
}

void PdfRequest::longPress(VxPoint point) {
    m_document.touch().cancel();
    m_document.selection().startSelectionAt(point);
    show();
}

void PdfRequest::tick() {
    if (const std::optional<VxPoint> tap = m_document.touch().takeTap(PdfClock()))
        return react(m_document.tap(*tap));
    if (!m_view.isAnimating()) return;
    m_view.stepAnimation(PdfClock());
    if (m_view.isAnimating())
        show();
    else
        redraw();
}

// ---- The others

void PdfRequest::arrange(int32_t value) {
    constexpr int32_t kContinuous = 1, kSideBySide = 0x10000, kStacked = 0x20000;

    InterruptPdfWork();
    pdf::Arrangement arrangement = m_view.settings().arrangement;
    if (value == kSideBySide || value == kStacked)
        arrangement.isStacked = value == kStacked;
    else
        arrangement.isPageAtATime = value != kContinuous;
    m_view.setArrangement(arrangement);
    SendResult(m_request, ResultCode::layoutMode, 0, LayoutModeResult{1, !arrangement.isPageAtATime});
    redraw();
}

// The answer names the annotation that the same command would lead to next.
void PdfRequest::goToAnnotation(const AnnotationEvent& event) {
    constexpr int32_t kOnlyShow = 0, kPrevious = 1, kSelectNone = 3;

    if (event.command == kSelectNone) return redraw();
    m_document.goToAnnotation(event.page, event.index,
                              pdf::Box::from({event.left, event.top, event.right, event.bottom}));
    pdf::PdfAnnotationStore& store = m_document.annotations();
    const std::optional<Annotation> neighbour = event.command == kPrevious
                                                    ? store.previousAnnotation(event.page, event.index)
                                                    : store.nextAnnotation(event.page, event.index);
    redraw();
    if (event.command != kOnlyShow)
        SendResult(m_request, ResultCode::annotationShown, 0,
                   AnnotationResult{event.command, neighbour.value_or(Annotation())});
}

void PdfRequest::copy() {
    constexpr int32_t kText = 1;
    std::string text = m_document.selection().selectedText();
    if (!text.empty())
        SendResult(m_request, ResultCode::copied, 0, ClipboardResult{.kind = kText, .text = std::move(text)});
}

}  // namespace

bool HandlePdfRequest(EngineContext& context, const EngineMessage& request) {
    pdf::PdfDocument* const document = GetPdfDocument();
    return document && PdfRequest(context, request, *document).handle();
}

PdfWork DuePdfWork() {
    pdf::PdfDocument* const document = GetPdfDocument();
    if (!document) return PdfWork::none;
    if (document->view().isAnimating() || document->touch().isTapWaiting()) return PdfWork::animation;
    if (document->view().needsDrawing()) return PdfWork::drawing;
    return document->renderer().hasRequests() && !document->touch().isDown() ? PdfWork::ahead : PdfWork::none;
}

}  // namespace kx
