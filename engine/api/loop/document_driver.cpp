#include "engine/api/loop/document_driver.h"

#include "engine/api/loop/actions_document.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/view/page_preparation.h"
#include "engine/api/view/view_images.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/pdf_to_note.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

std::unique_ptr<DocumentDriver> driver = std::make_unique<DocumentDriver>();

bool ChangesPdfView(MessageCode code) {
    return code == MessageCode::zoomStep || code == MessageCode::gestureStep ||
           code == MessageCode::pdfAnimationStep || code == MessageCode::goToAnnotation ||
           code == MessageCode::search;
}

}  // namespace

DocumentDriver& Driver() { return *driver; }
void SetDocumentDriver(std::unique_ptr<DocumentDriver> other) {
    driver = other ? std::move(other) : std::make_unique<DocumentDriver>();
}

bool DocumentDriver::open(const OpenEvent& request, Dispatcher dispatcher) {
    return OpenDocumentWorker(request, dispatcher);
}
bool DocumentDriver::openWithPassword(const OpenWithPasswordEvent& request, Dispatcher dispatcher) {
    return OpenDocumentWithOptionsWorker(request, dispatcher);
}
bool DocumentDriver::create(const NewDocumentEvent& request, Dispatcher dispatcher) {
    return OpenDocumentForInsert(request, dispatcher);
}

int32_t DocumentDriver::pageCount() { return GetDocumentPageCount(*GetEngineContext()); }
int32_t DocumentDriver::loadedPages() { return GetLoadedPageCount(); }
int32_t DocumentDriver::loadNextPage(int32_t page) { return LoadNextPage(page); }
bool DocumentDriver::isFullyLoaded() { return IsDocumentFullyLoaded(); }

bool DocumentDriver::preparePage(const EngineMessage& request) {
    EngineContext& context = *GetEngineContext();
    if (context.isContinuous()) return context.layout->prepareCurrentPage(request);
    return IsPdfDocument() || PrepareCurrentPage(context);
}

void DocumentDriver::renderView(const EngineMessage& request) {
    EngineContext& context = *GetEngineContext();
    if (context.isContinuous() && !IsPdfDocument()) return context.layout->renderCurrentPage(request);
    FillTilesFromThumbnail(context, request);
    if (IsPdfDocument())
        MakePdfPagePreviews(context, request.dispatcher);
    else
        RefitAndRenderView(context);
}

void DocumentDriver::renderAhead(const EngineMessage& request) {
    EngineContext& context = *GetEngineContext();
    if (context.isContinuous()) {
        context.layout->renderVisible(request);
    } else if (context.kind == DocumentKind::pages && !IsPdfDocument()) {
        RenderPageTiles(context, TileArea::around);
    }
    if (IsPdfDocument()) {
        if (ChangesPdfView(request.code))
            DrawPdfPages();
        else if (Globals().containerOperation)
            RefillPdfPageCache();
    }
    if (!Globals().containerOperation) BackgroundThumbnailStep(context);
}

PictureResult DocumentDriver::currentPicture() {
    UpdateCurrentPageSize(*GetEngineContext());
    return GetCurrentViewBits();
}

}  // namespace kx
