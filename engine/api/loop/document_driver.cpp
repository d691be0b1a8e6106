/*
 * Gives the loop one replaceable object for all work on a document: Driver() returns the current
 * driver, and the default methods forward opening, page loading, drawing and thumbnails to the
 * viewer. Several of them dereference the result of GetEngineContext() unchecked, so a context
 * must exist before they are called.
 */
#include "engine/viewer/open/document_driver.h"

#include "engine/api/loop/actions_document.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/view_images.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// Must not become null, because Driver() dereferences it without a check.
std::unique_ptr<DocumentDriver> driver = std::make_unique<DocumentDriver>();

}  // namespace

DocumentDriver& Driver() { return *driver; }
void SetDocumentDriver(std::unique_ptr<DocumentDriver> other) {
    // Null brings back the default driver. The previous object is destroyed here, so a reference
    // taken earlier from Driver() must not be used afterwards.
    driver = other ? std::move(other) : std::make_unique<DocumentDriver>();
}

bool DocumentDriver::open(const OpenEvent& request, Dispatcher dispatcher) {
    return OpenDocumentWorker(request, dispatcher);
}
bool DocumentDriver::openWithPassword(const OpenWithPasswordEvent& request, Dispatcher dispatcher) {
    return OpenDocumentWithOptionsWorker(request, dispatcher);
}
bool DocumentDriver::create(const NewDocumentEvent& request, Dispatcher) {
    return OpenDocumentForInsert(request);
}

int32_t DocumentDriver::pageCount() { return GetDocumentPageCount(*GetEngineContext()); }
int32_t DocumentDriver::loadedPages() { return GetLoadedPageCount(); }
int32_t DocumentDriver::loadNextPage(int32_t page) { return LoadNextPage(page); }
bool DocumentDriver::isFullyLoaded() { return IsDocumentFullyLoaded(); }

bool DocumentDriver::preparePage(const EngineMessage& request) {
    return GetEngineContext()->view().preparePage(request);
}

void DocumentDriver::renderView(const EngineMessage& request) { GetEngineContext()->view().render(request); }

void DocumentDriver::renderAhead(const EngineMessage& request) {
    EngineContext& context = *GetEngineContext();
    context.view().renderAhead(request);
    // The pages ahead come first, and the thumbnail step is left out as long as containerOperation
    // is set.
    if (!Globals().containerOperation) BackgroundThumbnailStep(context);
}

void DocumentDriver::makeThumbnails(Dispatcher dispatcher) { MakeThumbnailBatch(0, dispatcher); }

PictureResult DocumentDriver::currentPicture() {
    UpdateCurrentPageSize(*GetEngineContext());
    return GetCurrentViewBits();
}

}  // namespace kx
