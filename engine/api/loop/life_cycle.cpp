/*
 * Starts and ends the engine, closes its document, and cancels work on it. Both ways of starting
 * share one function that sets the limits and resets the global state; the app's way also records
 * the channel that owns the engine and answers it. Closing has a fixed order: queues and tasks are
 * cleared first, then the view position and the copied cells are kept, and only then is the
 * document closed. Terminating does all this and then frees what can outlive a document, such as
 * the fonts and the kept clipboard.
 */
#include "engine/api/loop/life_cycle.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/api/loop/actions_document.h"
#include "engine/api/loop/document_requests.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/loop/held_requests.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/task.h"
#include "engine/image/font/font_manager.h"
#include "engine/sheet/edit/kept_clipboard.h"
#include "engine/sheet/frame/frame.h"
#include "engine/viewer/open/view_record.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/view_state.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

// In bytes. InitEngineWorker refuses to start with less, while InitEngineForContainer starts
// anyway and uses this as the smallest heap limit.
constexpr uint64_t kLeastMemory = 1 << 20;

Dispatcher owner = nullptr;  // the channel that has initialised the engine

bool HoldsUnsavedWork() {
    const EngineContext* context = GetEngineContext();
    const CWpDocument* text = context ? GetTextDocument(*context) : nullptr;
    const sheet::xlsFrame* workbook = sheet::GetSheetFrame();
    return (text && text->m_bModified) || (workbook && workbook->isModified());
}

// A document with unsaved work stays open: only what needs the memory fails.
void NoteFatalError() {
    // The exception leaves fatalError unset, so closing the document later can still store the
    // view position and the copied cells.
    if (HoldsUnsavedWork()) throw EngineError(kErrorOutOfMemory);
    Globals().fatalError = true;
    Status().error = kErrorOutOfMemory;
    Status().job = {kErrorOutOfMemory, JobState::finished};
}

// The memory that the view needs, for the limits of caches and loaders.
ViewMemory MeasureView() {
    ViewMemory memory;
    // Twice the number of pixels: 1080 by 1920 gives 4,147,200. The size_t comes first so that the
    // whole product is computed in that type.
    memory.screenBytes = size_t{2} * GetScreenWidth() * GetScreenHeight();
    memory.isPdf = GetFileFormat() == FileFormat::pdf;
    const EngineContext* context = GetEngineContext();
    if (!context) return memory;
    const bool isShownSheet = IsSheetCanvas() && !context->hasFlag(EngineContext::kSingleBitmap);
    memory.keepsTenScreens =
        context->kind == DocumentKind::pages && (GetDocumentType() == DocumentType::pdf || isShownSheet);
    if (context->isContinuous())
        memory.cachedTileBytes = context->layout->tileBytes();
    else if (context->tiles)
        memory.cachedTileBytes = context->tiles->bitmapBytes();
    return memory;
}

void StartEngine(uint64_t memory, int32_t screenWidth, int32_t screenHeight, int32_t dpi) {
    SetFatalErrorHandler(NoteFatalError);
    SetEngineHeapLimit(memory);
    SetViewMemorySource(MeasureView);
    SetScreenSize(screenWidth, screenHeight);
    SetScreenDpi(dpi == 0 ? 96 : dpi);
    // The reset comes before the flag is set, and callers fill in their properties only after this
    // function returns, so that it cannot undo either.
    Globals().startAnew();
    Globals().initialised = true;
    Status() = {};
}

// Stores the view position for the next time. An error must not prevent the document from closing.
void RememberView() {
    EngineContext* context = GetEngineContext();
    if (!context || !context->hasDocument() || !Globals().properties.useBookmark) return;
    if (Globals().fatalError || Status().holdsDocument) return;
    const SpareEngine spare;
    try {
        ReturnToFirstLayout(*context);
        SaveViewRecord(*context);
    } catch (const std::exception&) {
        NoteCaughtError("view position");
    }
}

// For the next workbook. Of what the memory has no room for, the app only has the text: the workbook must
// close in any case.
void KeepCopiedCells() {
    if (Globals().fatalError) return sheet::ForgetKeptClipboard();
    const sheet::xlsFrame* frame = sheet::GetSheetFrame();
    if (!frame) return;
    const SpareEngine spare;
    try {
        sheet::KeepClipboard(frame->clipboard, frame->getActiveSheet());
    } catch (const std::exception&) {
        NoteCaughtError("clipboard");
    }
}

// While nothing else takes the memory. What fails now is done on the first use.
void OpenFonts() {
    const SpareEngine spare;
    try {
        CreateFontHandle();
    } catch (const std::exception&) {
        NoteCaughtError("fonts");
    }
}

}  // namespace

int32_t InitEngineWorker(const InitialiseEvent& settings, Dispatcher dispatcher) {
    const bool isScreen = IsScreenSize(settings.screenWidth, settings.screenHeight);
    if (isScreen) FitHeapSizeToScreen(settings.screenWidth, settings.screenHeight);
    // Measured after the heap is fitted to the screen, because the result is both tested against
    // the minimum and used as the heap limit.
    const uint64_t memory = BGetAvailableMemSize();
    if (Globals().initialised || memory < kLeastMemory || !isScreen) {
        SendInitResult(0, dispatcher);
        return kRequestNotInitialised;
    }
    StartEngine(memory, settings.screenWidth, settings.screenHeight, settings.dpi);
    ViewerProperties& properties = Globals().properties;
    properties.useBookmark = settings.useBookmark;
    properties.bookmarkType = settings.bookmarkType == 0 ? 1 : static_cast<uint8_t>(settings.bookmarkType);
    properties.scrollType = settings.scrollType;
    properties.frameBufferSwap = static_cast<uint8_t>(settings.frameBufferSwap);
    Globals().hasScreen = settings.hasScreen;
    // Set only on success, so a refused second initialisation leaves the first channel as the
    // owner.
    owner = dispatcher;
    OpenFonts();
    SendInitResult(1, dispatcher);
    return kRequestTaken;
}

void InitEngineForContainer(bool isPreview, int32_t width, int32_t height) {
    constexpr int32_t kLargestSide = 8192;
    constexpr VxPoint kPreview{200, 300};
    // Each side is capped, then doubled for the screen: 3000 by 9000 becomes 3000 by 8192, and the
    // screen 6000 by 16384. A preview ignores the given size.
    const VxPoint page{std::min(width, kLargestSide), std::min(height, kLargestSide)};
    const VxPoint screen = isPreview ? kPreview : VxPoint{2 * page.x, 2 * page.y};
    if (!isPreview) FitHeapSizeToScreen(page.x, page.y);
    StartEngine(std::max(BGetAvailableMemSize(), kLeastMemory), screen.x, screen.y, 0);
    SetScreenZoomable(false);
}

// Without the first test, a null channel would match an engine that has no owner.
bool IsEngineOf(Dispatcher channel) { return channel && owner == channel; }

void TerminateEngine() {
    // Must come first: it may open the fonts again and keep copied cells, which the next calls
    // then free. The heap is released only after them.
    ResetDocumentInstance();
    owner = nullptr;
    DestroyFontHandle();
    sheet::ForgetKeptClipboard();
    ReleaseHeapMemory();
    SetScreenZoomable(true);
    Globals().startAnew();
    Status() = {};
    DeleteTempDirectory();
}

void ResetDocumentInstance() {
    // The queues are emptied before the tasks are aborted, so that nothing left in them can start
    // new work on the closing document.
    EngineMessagePurge();
    ForgetHeldRequests();
    ForgetLastSave();
    ForgetPageMove();
    AbortAllTasks();
    EngineGlobals& globals = Globals();
    // The caption ticker changes the view temporarily; the previous view must be stored.
    if (globals.context && globals.context->captionTicker)
        globals.context->captionTicker->restoreView(*globals.context);
    RememberView();
    KeepCopiedCells();

    globals.closeDocument();
    FreeFileImage();
    // The clipboard content is kept after its document is closed, and its pictures are on that heap.
    const bool keepsClip = globals.clip || sheet::KeptClipboard();
    if (!DocumentWork::isRunning() && !keepsClip) ReleaseEngineHeapMemory();
    if (!AreFontsWhole()) {
        DestroyFontHandle();
        OpenFonts();
    }
    SetProgressState(false, ProgressKind::load);
    if (!Status().holdsDocument && Status().print.state != PrintState::asked) DeleteTempDirectory();
}

static void KeepQueued(bool (*isKept)(const EngineMessage&)) {
    std::vector<EngineMessage> kept;
    // The queue is drained completely before anything is posted again; otherwise the loop would
    // keep meeting the messages it has just kept.
    while (auto message = EngineMessageDequeue())
        if (isKept(*message)) kept.push_back(std::move(*message));
    for (EngineMessage& message : kept) std::ignore = EngineMessagePost(std::move(message));
}

void PurgeViewMessages() {
    KeepQueued([](const EngineMessage& message) {
        // Relies on the order of MessageCode: codes from editMode onwards count as edits, except
        // save. A new code must be placed accordingly.
        return message.code >= MessageCode::editMode && message.code != MessageCode::save;
    });
}

void EndOtherWork() {
    PurgeViewMessages();
    Globals().gesture.clear();  // its last step may have been among the purged messages
    // The pump is stopped before the job, since it could otherwise start another one.
    AbortTaskSlot(TaskSlot::messagePump, kJobCancelled);
    AbortTaskSlot(TaskSlot::job, kJobCancelled);
    EndPageTask();
}

void CancelRunningJob() {
    // Thumbnails for files are ended from any task; the rest of this function acts only on the
    // main task.
    if (Status().thumbnails.kind == ThumbnailKind::intoFiles) EndPageTask();
    if (!IsOnMainTask()) return;
    if (IsReplacingAll()) {  // what is replaced by now is one step, which the app must hear of
        // Replace all is asked to stop through the search state instead of being aborted, and only
        // while no other job may start.
        if (!CanStartEngineJob()) Status().search.state = SearchState::stopping;
        return;
    }
    AbortTaskSlot(TaskSlot::job, kJobCancelled);
    if (IsPdfDocument()) AbortTaskSlot(TaskSlot::pageTask, kJobCancelled);
}

void StopSearch() {
    KeepQueued([](const EngineMessage& message) { return message.code != MessageCode::search; });
    SearchState& state = Status().search.state;
    if (state != SearchState::done && state != SearchState::idle) {
        // Set before the abort, so that the job can see the stop while it ends, and changed to
        // done afterwards. A search that is idle or done skips this, but its marks are still
        // removed below.
        state = SearchState::stopping;
        AbortTaskSlot(TaskSlot::job, kJobCancelled);
        state = SearchState::done;
    }
    if (const EngineContext* context = GetEngineContext()) context->view().removeSearchMarks();
}

}  // namespace kx
