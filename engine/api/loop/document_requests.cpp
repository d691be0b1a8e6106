/*
 * Turns requests to open, create, save or print into one queued message each, after clearing the
 * way for them. Opening and creating close the current document, which first finishes its saves;
 * saving and printing end other work but keep the document. The latest save also stays in
 * lastSave, where RepeatSave takes it to queue it again and other functions see whether it is a
 * temporary copy.
 */
#include "engine/api/loop/document_requests.h"

#include <optional>

#include "engine/api/loop/gui_event.h"
#include "engine/api/loop/held_requests.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/viewer/open/classify.h"

namespace kx {

namespace {

// Filled only by SaveWorker, so its record holds a SaveEvent and can be read as one without a
// check.
std::optional<EngineMessage> lastSave;

// A queued temporary copy does not count, so a new save may take its place in lastSave.
bool IsOwnSaveQueued() {
    return EngineMessageIsQueued(MessageCode::save) && lastSave &&
           !lastSave->record.as<SaveEvent>().isTemporary;
}

// When the queue does not take the message, the answer is kRequestWhileSaving, whatever the
// reason.
int32_t Post(EngineMessage message) {
    return EngineMessagePost(std::move(message)) ? kRequestTaken : kRequestWhileSaving;
}

// Plain text has no colours of its own, and uses those of the app.
bool TakesAppColors(const OpenEvent& event) {
    constexpr uint16_t kPlainTextToo = 0x40;
    if ((event.flags & OpenOptions::kSourceMask) == OpenOptions::kReflowSource) return true;
    const std::string extension = GetExtensionLower(event.path);
    // The flag counts only for these two extensions: a .docx file with 0x40 set still gets the
    // default colours, unless its source is reflow.
    return (event.flags & kPlainTextToo) && (extension == ".txt" || extension == ".epub");
}

DocumentType TypeOfNewDocument(const std::string& path) {
    constexpr std::pair<const char*, DocumentType> kTypes[] = {
        {".xls", DocumentType::xls},   {".xlsx", DocumentType::xlsx},     {".tvk", DocumentType::note},
        {".doc", DocumentType::doc},   {".ppt", DocumentType::ppt},       {".docx", DocumentType::docx},
        {".pptx", DocumentType::pptx}, {".txt", DocumentType::plainText},
    };
    const std::string extension = GetExtensionLower(path);
    for (const auto& [known, type] : kTypes) {
        if (extension == known) return type;
    }
    return DocumentType::none;
}

// What the app has asked for when it opened a file, which then wanted a password.
DocumentGlobals SettingsOf(const DocumentGlobals& document) {
    // Fields not named here get their defaults, so only these five outlive the closing of the
    // document.
    return {.modifyOnOpen = document.modifyOnOpen,
            .openValue = document.openValue,
            .coverImageIndex = document.coverImageIndex,
            .coverImagePath = document.coverImagePath,
            .secondPath = document.secondPath};
}

}  // namespace

int32_t PostOpenMessage(const OpenEvent& event, Dispatcher dispatcher) {
    // Closes the old document, including its pending saves, before anything of the new one is
    // stored.
    EndDocument();
    OpenEvent request = event;
    request.path = NormalizePathSeparators(event.path);

    EngineGlobals& globals = Globals();
    globals.landscape = event.landscape;
    const bool appColors = TakesAppColors(event);
    // Both colours are written on each opening, so those of the previous file do not stay: without
    // app colours it is black on white.
    globals.textBackgroundColor = appColors ? event.backgroundColor : 0xFFFFFF;
    globals.textColor = appColors ? event.textColor : 0;
    return Post({MessageCode::open, Number(EventCode::open), dispatcher, std::move(request)});
}

int32_t PostOpenExMessage(const OpenWithPasswordEvent& event, Dispatcher dispatcher) {
    OpenWithPasswordEvent request = event;
    request.path = NormalizePathSeparators(event.path);
    // Compared with the normalized path, since that is the form in which paths are posted. The
    // settings must be copied before EndDocument() resets the document and put back after it;
    // another path starts with defaults.
    const bool isAskedAgain = request.path == Globals().document.path;
    DocumentGlobals settings = isAskedAgain ? SettingsOf(Globals().document) : DocumentGlobals();
    EndDocument();
    Globals().document = std::move(settings);
    Globals().landscape = event.landscape;
    return Post(
        {MessageCode::openWithPassword, Number(EventCode::openWithPassword), dispatcher, std::move(request)});
}

int32_t OpenForInsertWorker(const NewDocumentEvent& event, Dispatcher dispatcher) {
    if (event.path.empty()) return 0;
    const DocumentType type = TypeOfNewDocument(event.path);
    // Both checks come before EndDocument(), so an empty path or an unknown extension leaves the
    // open document as it is.
    if (type == DocumentType::none) return kRequestWhileSaving;

    EndDocument();
    Globals().landscape = event.landscape;
    Globals().document.type = type;
    NewDocumentEvent request = event;
    request.path = NormalizePathSeparators(event.path);
    return Post({MessageCode::newDocument, Number(EventCode::newDocument), dispatcher, std::move(request)});
}

int32_t SaveWorker(const SaveEvent& event, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return kRequestRefused;
    if (IsOwnSaveQueued()) return kRequestWhileSaving;  // which the new job would end
    EndOtherWork();
    SaveEvent request = event;
    request.path = NormalizePathSeparators(event.path);
    // Stored before posting, and posted as a copy, so that RepeatSave can queue the same request
    // later.
    lastSave = {MessageCode::save, Number(EventCode::save), dispatcher, std::move(request)};
    Status().save.state = SaveState::waiting;
    return Post(*lastSave);
}

int32_t PrintWorker(const PrintEvent& event, Dispatcher dispatcher) {
    if (IsTwoPagePreview()) return kRequestRefused;
    // Checked before EndOtherWork(), so that printing does not end a running save.
    if (Status().save.isRunning()) return kRequestWhileSaving;
    if (!HasOpenDocument()) {
        // Does not cancel anything, because a document may be opening.
        SendPrintImageResult({.kind = PrintResult::kPageCount, .page = 0}, dispatcher);
        // Counts as taken although nothing is queued: the result with page 0 has already answered
        // the request.
        return kRequestTaken;
    }
    EndOtherWork();
    return Post({MessageCode::print, Number(EventCode::print), dispatcher, event});
}

RequestOutcome RepeatSave() {
    StopSearch();
    // With nothing to repeat, the state goes back to idle, so that isRunning() does not keep
    // others waiting for a save.
    if (!lastSave) {
        Status().save.state = SaveState::idle;
        return {};
    }
    return {.posted = EngineMessagePost(*lastSave)};
}

bool IsSavingTemporaryCopy() {
    return Status().save.isRunning() && lastSave && lastSave->record.as<SaveEvent>().isTemporary;
}

void FinishSaves() {
    // On another task it returns at once, without waiting for any save.
    if (!IsOnMainTask()) return;
    Status().suspended = false;
    try {
        // Each pass finishes the current work, then takes the held requests, which may bring a new
        // save; hence the condition is tested again. The loop ends early if waiting is still
        // required or no held request was taken, as another pass would not get further.
        while (Status().save.isRunning() || IsSaveHeld()) {
            if (!MustWait({})) EndOtherWork();  // for which a copy has waited
            FinishWork();
            if (MustWait({}) || !TakeHeldRequests()) break;
        }
    } catch (const EngineError&) {
        NoteCaughtError("save that the app ends by closing the document within its answer");
    } catch (const TaskEnd&) {
        // The app has closed the document when it heard of the save.
    }
}

void EndDocument() {
    // Must precede the reset, because the saves still need the document.
    FinishSaves();
    ResetDocumentInstance();
}

void ForgetLastSave() { lastSave.reset(); }

}  // namespace kx
