/*
 * Opens or creates a word-processor document and serves it to the viewer page by page. Both ways
 * in end in Host, which wraps the model, fits the long page of a continuous view and lays out the
 * first page. From then on readOn moves the layout forward and readPage hands out the pages that
 * exist. The host owns the model, so pointers from the Get functions are borrowed and end with the
 * host.
 */
#include "engine/viewer/text_document/document_host.h"

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/common/text/utf8.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/open/text_reader.h"
#include "engine/viewer/paint_xwp/paper_layout.h"
#include "engine/viewer/paint_xwp/read_aloud.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/viewer/text_document/page_text.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

WpDocumentHost::WpDocumentHost(std::unique_ptr<CWpDocument> document) : m_document(std::move(document)) {}

WpDocumentHost::~WpDocumentHost() {
    view.reading.reset();  // its positions point into the document
    // Destroyed by hand, because a member would otherwise outlive this body and the settings would
    // be reset while the document still exists.
    m_document.reset();
    ResetWpSettings();
}

int32_t WpDocumentHost::pageCount() { return getLaidOutPageCount(*m_document); }
bool WpDocumentHost::isComplete() { return isLayoutFinished(*m_document); }

// With 5 pages laid out, a request for page 6 takes a single layout step, while one for page 9
// loads up to that page in one call. In a continuous view it is always a single step.
bool WpDocumentHost::readOn(int32_t page) {
    if (m_document->m_bContinuousView || page <= pageCount() + 1) return stepLayout(*m_document);
    if (isComplete()) return false;
    loadMorePages(*m_document, page);
    return true;
}

// A negative status is the error code that ended the reading.
bool WpDocumentHost::isReadInPart() { return m_document->m_nLoadStatus < 0; }

// Who opens a document to write in it gets the editor at once, and never sees this page.
static bool OpensEditor() {
    const EngineContext* context = GetEngineContext();
    return context && context->isOpening && (Status().open.mode & OpenOptions::kEditable) &&
           !Globals().containerOperation;
}

std::unique_ptr<MemoPage> WpDocumentHost::readPage(int32_t number, MemoObject& pages) {
    // Comes before the page is fetched and measured, since fitting can change the size of a long
    // page.
    fitLongPageToScreen(*this);
    const CPage* page = m_document->getActivePages().getPage(number);
    if (!page) throw DamagedData("there is no such page");
    // A continuous view has one long page, whose size is that of the whole document; otherwise the
    // page has its own.
    const VxPoint size = m_document->m_bContinuousView ? m_document->m_CmdEngine->m_szDoc
                                                       : VxPoint(page->m_Size.width, page->m_Size.height);
    auto shown = std::make_unique<MemoPage>();
    shown->m_Header.m_nExtentX = size.x;
    shown->m_Header.m_nExtentY = size.y;
    if (!OpensEditor()) AddPageText(*m_document, *page, pages, *shown);
    return shown;
}

WpDocumentHost* GetDocumentHost(const EngineContext& context) {
    // Null also when the context has no reader at all, as the cast of a null pointer gives null.
    return dynamic_cast<WpDocumentHost*>(context.reader.get());
}

CWpDocument* GetTextDocument(const EngineContext& context) {
    const WpDocumentHost* host = GetDocumentHost(context);
    return host ? &host->document() : nullptr;
}

CWpDocument* GetOpenTextDocument() {
    return GetEngineContext() ? GetTextDocument(*GetEngineContext()) : nullptr;
}

// ---- Opening

namespace {

// Shows the readable part of a damaged file.
void ReadFirstPage(CWpDocument& document) {
    // A second attempt is made only if the file failed as unreadable and at least one line was
    // read before. An error in that second attempt goes to the caller.
    try {
        loadMorePages(document, 1);
    } catch (const EngineError& error) {
        if (error.code() != kErrorCannotOpen || !getFirstLine(document)) throw;
        NoteCaughtError("text");
        loadMorePages(document, 1);
    }
}

std::unique_ptr<DocumentReader> Host(std::unique_ptr<CWpDocument> document, MemoObject& pages) {
    auto host = std::make_unique<WpDocumentHost>(std::move(document));
    // The parameter is empty after the move, so the model is reached through the host from here
    // on.
    CWpDocument& model = host->document();
    pages.m_Header.m_nDocKind = model.m_nTypeCode;
    // The width has to be set before the first page is laid out, so that its lines break at the
    // width of the screen.
    if (model.m_bContinuousView) fitLongPage(model, PixelsToTwips(GetScreenWidth(), GetScreenDpi(), 100));
    ReadFirstPage(model);
    return host;
}

}  // namespace

std::unique_ptr<DocumentReader> OpenTextReader(const DocumentFile& file, MemoObject& pages) {
    auto document =
        DocumentOpenByType(file.path, ClassifyDocumentPath(file.path, file.format), file.password);
    // The name becomes the path that the user sees, and the path really opened moves to
    // m_WorkingPath. Saving compares its target with both.
    if (const std::string& shownPath = Globals().document.secondPath; !shownPath.empty())
        document->m_WorkingPath = std::exchange(document->m_Name, Utf8ToRefString(shownPath));
    return Host(std::move(document), pages);
}

std::unique_ptr<DocumentReader> WpCreateNewDocument(DocumentKind kind, int32_t slideOption,
                                                    MemoObject& pages) {
    // A type that is already set wins over the kind, which serves only when there is none.
    DocumentType type = GetDocumentType();
    if (type == DocumentType::none)
        type = kind == DocumentKind::slides ? DocumentType::ppt : DocumentType::doc;
    auto document = std::make_unique<CWpDocument>();
    initDocument(*document, type, PageDefaults::always);
    if (document->m_bSlides) ppt::buildSlideMasters(*document, ppt::NewLayout{slideOption});
    return Host(std::move(document), pages);
}

}  // namespace kx
