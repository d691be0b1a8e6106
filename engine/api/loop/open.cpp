// The open workers: they create the engine's context for a document, and open the document in it. They throw
// on any error, and then remove the context.

#include <algorithm>
#include <string>

#include "engine/api/exports/note_queries.h"
#include "engine/api/loop/actions_document.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/api/view/actions_view.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/file_versions.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/viewer/open/classify.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/edit_mode.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

namespace {

// Guards the new context until its document is open.
class OpeningContext {
public:
    // make_unique finishes before the assignment, so a former context still exists while the new
    // one is built, and is replaced after that. The flag isOpening marks the context as
    // provisional.
    OpeningContext() {
        Globals().context = std::make_unique<EngineContext>();
        Globals().context->isOpening = true;
    }
    // Runs on a normal return and while an exception unwinds. The flag decides: still true means
    // that keep() was not reached, so the half-opened context goes. The pointer is tested first
    // because the context may already have been removed during the opening.
    ~OpeningContext() {
        if (Globals().context && Globals().context->isOpening) Globals().context.reset();
    }
    OpeningContext(const OpeningContext&) = delete;
    OpeningContext& operator=(const OpeningContext&) = delete;

    // Needs an existing context. Call it as the last step that can decide about the document,
    // because a later throw no longer removes the context.
    void keep() { Globals().context->isOpening = false; }
};

// Stores the path, format and engine kind in the globals before the new context exists. The kind
// comes from the extension alone; the content is not looked at here.
FileClass TakeFile(const std::string& path) {
    const FileClass file = ClassifyFileByExtension(path);
    DocumentGlobals& document = Globals().document;
    document.path = path;
    document.format = file.format;
    document.engineKind = file.kind;
    return file;
}

// Kinds that are not listed, such as pdf, are for viewing only. A new kind stays so until it is
// added here, which affects both the open mode and the switch to edit mode.
bool IsEditable(EngineKind kind) {
    switch (kind) {
        case EngineKind::text:
        case EngineKind::ppt:
        case EngineKind::pptx:
        case EngineKind::reflow:
            return true;
        default:
            return false;
    }
}

bool ShowsProgress() { return !Globals().containerOperation && !Status().open.isReflowSource(); }

// Sets the new size if it is valid.
void ChangeScreenSize(int32_t width, int32_t height) {
    // An invalid size, such as one the app left unset, keeps the size in use.
    if (IsScreenSize(width, height)) SetScreenSize(width, height);
}

// Opens the document in the context, and sets the initial view.
void OpenInto(EngineContext& context, const DocumentFile& file) {
    const std::optional<ViewRecord> left = OpenPageObjectDocument(context, file);
    // A spreadsheet canvas ends here: it gets neither edit mode nor template fields, and the place
    // in left is not used.
    if (IsSheetCanvas() && !context.hasFlag(PageView::kSingleBitmap)) return ResetSheetView(context);
    if (!IsEditable(context.engineKind) || Globals().containerOperation) return;
    // The order matters: the old edit state is left and the layout size recorded before the switch
    // to edit mode, and the jump to the place where the reader left comes after it, in the new
    // mode.
    LeaveEditState(context);
    context.laidOutFor = {GetScreenWidth(), GetScreenHeight()};
    SwitchEditMode(context, EventCode::editMode);
    if (left) GoToPlace(context, *left);
    XwpFillTemplateFields(context);
}

bool Open(const EngineMessage& request, const std::string& path, const std::string& password) {
    const FileClass file = TakeFile(path);
    // Adds to the flags of the request and clears none of them.
    if (IsEditable(file.kind)) Status().open.mode |= OpenOptions::kEditable;
    Status().job = {kStatusWorking, JobState::working};
    // Asked once and kept, so that the start and the result of the progress are sent as a pair
    // even if the state changes during the opening.
    const bool showsProgress = ShowsProgress();
    if (showsProgress) {
        SetProgressState(true, ProgressKind::load);
        SendProgressStart(request, ProgressKind::load);
    }
    // From here on a throw removes the context. GetEngineContext() below relies on this object
    // having created it.
    OpeningContext opening;
    EngineContext& context = *GetEngineContext();
    // The password and the record for results must be in place before OpenInto, which reads the
    // document.
    context.password = password;
    GetDecryptionContext().setPassword(password);
    GetDecryptionContext().setResultRecord(request);
    OpenInto(context, {path, password, file.format});
    // The app may cancel here for the last time; then there is no document.
    if (showsProgress) SendProgressResult(request, ProgressKind::load, 100);
    opening.keep();
    // Reached only if nothing threw; after an error the state is still working.
    Status().job.state = JobState::finished;
    return true;
}

}  // namespace

// Fills the open options and document globals first, since Open reads them. Errors leave as
// exceptions, so a return means success.
bool OpenDocumentWorker(const OpenEvent& request, Dispatcher dispatcher) {
    constexpr uint64_t kShareOfMemory = 10;

    CompleteInterruptedSaves();
    OpenOptions& options = Status().open;
    // An assignment, so flags of the former document, including kEditable, are dropped.
    options.mode = request.flags;
    std::copy(std::begin(request.parameters), std::end(request.parameters), options.parameters);
    std::copy(std::begin(request.viewSettings), std::end(request.viewSettings), options.viewSettings);
    // A tenth of the available memory: 2,000,000,000 bytes give a budget of 200,000,000.
    options.memoryBudget = static_cast<int64_t>(BGetAvailableMemSize() / kShareOfMemory);
    DocumentGlobals& document = Globals().document;
    document.modifyOnOpen = request.modifyOnOpen;
    document.openValue = request.documentValue;
    document.coverImageIndex = request.coverImageIndex;
    document.coverImagePath = request.coverImagePath;
    document.secondPath = request.secondPath;
    // Must precede Open, which copies the screen size into the context as the size of the layout.
    ChangeScreenSize(request.screenWidth, request.screenHeight);
    // The core of the PDF viewer reads what it needs from the disk by itself.
    const bool isPdf = ClassifyFileByExtension(request.path).kind == EngineKind::pdf;
    SetDocumentFile(request.path, isPdf ? 0 : static_cast<size_t>(options.memoryBudget));

    Open({MessageCode::open, Number(EventCode::open), dispatcher, {}}, request.path, {});
    // A page name wins over a page number, and can be looked up only now that the document is
    // open.
    const int32_t page =
        request.startPageName.empty() ? request.startPage : VxGetAbsPageNumber(request.startPageName);
    // Zero or less asks for no jump. If the page is already the current one, a restored position
    // within it is kept instead of scrolling to its top.
    if (page > 0 && page != GetEngineContext()->currentPage)
        GoToPage(*GetEngineContext(), page, ScrollOnPage::toTop);
    return true;
}

// Sets no options itself, so the mode, view settings and screen size already in the status and
// globals apply.
bool OpenDocumentWithOptionsWorker(const OpenWithPasswordEvent& request, Dispatcher dispatcher) {
    return Open({MessageCode::openWithPassword, Number(EventCode::openWithPassword), dispatcher, {}},
                request.path, request.password);
}

// ---- New documents

namespace {

DocumentKind KindOfNewDocument(DocumentType type) {
    if (IsSheetType(type)) return DocumentKind::sheet;
    const bool isSlides = IsSlideType(type);
    // Any type that is neither a sheet nor slides becomes a text document.
    return isSlides ? DocumentKind::slides : DocumentKind::text;
}

}  // namespace

bool OpenDocumentForInsert(const NewDocumentEvent& request) {
    constexpr int32_t kOverlayPen = 30;

    // Read before TakeFile and the new context replace the state of the document that is open now.
    const DocumentType type = GetDocumentType();
    Status().open.mode = request.flags;
    Status().open.viewSettings[0] = kOverlayPen;
    TakeFile(request.path);
    ChangeScreenSize(request.screenWidth, request.screenHeight);

    OpeningContext opening;
    EngineContext& context = *GetEngineContext();
    // The kind and layout size are set before CreateInsertDocument, which receives the context
    // with them.
    context.kind = KindOfNewDocument(type);
    context.laidOutFor = {GetScreenWidth(), GetScreenHeight()};
    CreateInsertDocument(context, request.slideOption);
    opening.keep();
    return true;
}

}  // namespace kx
