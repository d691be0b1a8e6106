#include "engine/api/view/pdf/pdf_document_view.h"

#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/thumbnails.h"
#include "engine/api/view/view_changes.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/open/pdf_to_note.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/page_preparation.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// ---- Pages, zoom and place

void PdfDocumentView::goToPage(const EngineMessage& request) { PdfModuleMessage(request); }

void PdfDocumentView::changeView(const EngineMessage& request) {
    if (ChangeZoom(request).zoomChanged) SetPdfFitMode(request.record.as<ChangeViewMessage>().fit);
}

bool PdfDocumentView::setZoom(int32_t zoom) {
    m_context.zoom = LimitZoom(m_context, zoom);
    return true;
}

void PdfDocumentView::showZoomStep(const EngineMessage& request) {
    PreviewPdfZoom(m_context.zoom, GetZoomCentre(m_context));
    SendZoomDraw(request);
}

void PdfDocumentView::endZooming(const EngineMessage& request) {
    PdfModuleZoomEnd(request);
    m_context.zoom = GetPdfZoom();
    SinglePageView::endZooming(request);
}

VxPoint PdfDocumentView::scrollBy(VxPoint delta) { return ScrollPdfBy(delta); }

// The PDF viewer alone knows.
bool PdfDocumentView::canScroll(VxPoint) const { return true; }

void PdfDocumentView::followScrollStep() { m_context.currentPage = GetPdfCurrentPage(); }

void PdfDocumentView::flick(const EngineMessage& request) {
    PdfModuleMessage(request);
    m_context.zoom = GetPdfZoom();
}

// ---- Search

int32_t PdfDocumentView::search(const EngineMessage& request) { return SearchPdf(request); }

void PdfDocumentView::leaveSearch() { StopPdfSearch(); }

// ---- Drawing

static bool ChangesPdfView(MessageCode code) {
    return code == MessageCode::zoomStep || code == MessageCode::gestureStep ||
           code == MessageCode::pdfAnimationStep || code == MessageCode::goToAnnotation ||
           code == MessageCode::search;
}

bool PdfDocumentView::preparePage(const EngineMessage&) { return true; }

void PdfDocumentView::render(const EngineMessage& request) {
    FillTilesFromThumbnail(m_context, request);
    MakePdfPagePreviews(m_context, request.dispatcher);
}

void PdfDocumentView::renderAhead(const EngineMessage& request) {
    if (ChangesPdfView(request.code)) {
        DrawPdfPages();
    } else if (Globals().containerOperation) {
        RefillPdfPageCache();
    }
}

const EngineBitmap* PdfDocumentView::picture() { return GetPdfView(); }

const EngineBitmap* PdfDocumentView::zoomPreview(VxPoint) { return GetPdfView(); }

void PdfDocumentView::showThumbnail(const EngineMessage& request) {
    MakePdfPageThumbnail(m_context, request);
}

}  // namespace kx
