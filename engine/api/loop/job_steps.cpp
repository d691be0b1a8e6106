/*
 * Executes a queued message as a job and then shows what it has changed. RunEngineJob lets DoWork
 * do the work for the message's code and, if that succeeds, prepares the page and adapts zoom and
 * position in SettleView. ShowJobResult draws the view and afterwards does the work that can wait.
 * The work functions send their results to the app themselves and keep their state in Status().
 * The app may close the document while a job runs or a result is sent, so the context is fetched
 * anew after such steps.
 */
#include "engine/api/loop/job_steps.h"

#include <algorithm>

#include "engine/api/loop/actions_document.h"
#include "engine/api/loop/edit_dispatch.h"
#include "engine/api/loop/end_notifiers.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/results.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/common/stream/scratch_file.h"
#include "engine/sheet/frame/commands.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

namespace {

// Reports the progress to the app until it is destroyed.
class ShownProgress {
public:
    ShownProgress(const EngineMessage& message, ProgressKind kind) {
        SendProgressStart(message, kind);
        SetProgressState(true, kind);
    }
    // Runs on exceptions too, so a failed or cancelled job does not leave the display of progress
    // on.
    ~ShownProgress() { SetProgressState(false, ProgressKind::load); }
};

bool IsEndOfLoading(const EngineMessage& message) {
    return message.code == MessageCode::waitForPage &&
           message.record.as<WaitMessage>().query == WaitMessage::kEndLoading;
}

// ---- Open

bool AskDriver(const EngineMessage& message) {
    const AnyRecord& record = message.record;
    switch (message.code) {
        case MessageCode::open:
            return Driver().open(record.as<OpenEvent>(), message.dispatcher);
        case MessageCode::openWithPassword:
            return Driver().openWithPassword(record.as<OpenWithPasswordEvent>(), message.dispatcher);
        default:
            return Driver().create(record.as<NewDocumentEvent>(), message.dispatcher);
    }
}

// Returns false on failure, with the error code in the status.
bool OpenDocument(const EngineMessage& message) {
    int32_t& error = Status().error;
    const int32_t before = error;
    try {
        if (AskDriver(message)) return true;
        // The driver may fail without saying why; then the app gets a general code instead of idle
        // or working, which are no errors.
        if (error == kStatusIdle || error == kStatusWorking) error = kErrorCannotOpen;
    } catch (const std::exception& failure) {
        // A cancelled job must end by the exception. Returning false would report it to the app as
        // a document that cannot be opened.
        if (ErrorCodeOf(failure) == kJobCancelled) throw;
        NoteCaughtError("job step");
        error = ErrorCodeOf(failure);
    }
    // What was copied before gives way to the document.
    if (error != kErrorOutOfMemory || !sheet::forgetCopies()) return false;
    // Without this the retry would start with the code for lack of memory. A failure that sets no
    // code of its own would keep it, since only idle and working are replaced above, and would be
    // taken for lack of memory again.
    error = before;
    return OpenDocument(message);
}

// The app hears all of this, although a request that it makes meanwhile may cancel this job.
void SendOpened(const EngineMessage& message, bool isForOtherScreen) {
    // The document's number is copied now and compared before later results, because the app may
    // close this document or open another while it receives one. Then the remaining results would
    // speak of the wrong document.
    RunOnMainTask([message, isForOtherScreen, document = Globals().documentNumber] {
        const auto isOpen = [document] { return Globals().documentNumber == document; };
        if (isForOtherScreen) {
            SendScreenSizeResult({message.code, Number(EventCode::changeScreen), message.dispatcher, {}}, 0);
        }
        if (isOpen()) SendLoadComplete(message);
        if (!isOpen()) return;
        if (!TellIfReadInPart(message, LoadPhase::opening))
            SendPageMoveResult(message, TakeLoadError(LoadPhase::opening), GetEngineContext()->currentPage,
                               Globals().document.pageCount);
        if (isOpen() && !GetEngineContext()->isLoading) SendTotalLoadResult(message.dispatcher);
    });
}

bool ReportOpened(const EngineMessage& message, bool opened) {
    SetProgressState(false, ProgressKind::load);
    Status().job = {Status().error, JobState::finished};
    EngineContext* context = GetEngineContext();
    if (!opened || !context) {
        // Work on a closed note is answered directly. Otherwise the dispatcher is kept in
        // failedLoad, and ReportTrouble in gui_event.cpp sends the failure when it is called on
        // the main task.
        if (Globals().containerOperation)
            SendLoadFailure(message);
        else
            Globals().failedLoad = message.dispatcher;
        return false;
    }
    const VxPoint screen{GetScreenWidth(), GetScreenHeight()};
    // Set before SendOpened, which reads it to decide whether the document is already complete.
    context->isLoading = GetTickPageCount() == DocumentDriver::kStillLoading;
    // True if the layout was made for another screen: laid out for 480 by 800 with a screen of 800
    // by 480, for example. A laidOutFor of zero by zero means no such layout and gives false.
    SendOpened(message, context->laidOutFor != VxPoint{} && context->laidOutFor != screen);
    return true;
}

bool ReportCreated(const EngineMessage& message, bool created) {
    if (created)
        SendEventActionResult(message, {.status = 1});
    else
        SendLoadFailure(message);
    return created;
}

// ---- Go to a page

bool GoToPage(const EngineMessage& message) {
    if (GetEngineContext()->isContinuous()) return true;  // the strip has already scrolled there
    const auto& target = message.record.as<GoToPageMessage>();
    return GoToPageAction(target) != 0;
}

// A page that cannot be read was replaced with an empty one.
void ReportUnreadablePage(const EngineContext& context, const EngineMessage& message) {
    if (Status().error >= 0) return;
    SendPageMoveResult(message, TakeLoadError(LoadPhase::afterwards), context.currentPage,
                       Globals().document.pageCount);
}

void SettleOnPage(EngineContext& context) {
    ThumbnailStatus& thumbnails = Status().thumbnails;
    if (thumbnails.kind != ThumbnailKind::fromPage) {
        thumbnails.active = true;
        if (thumbnails.kind == ThumbnailKind::twoPages) thumbnails.kind = ThumbnailKind::none;
    }
    Status().foundWord = false;
    ResetSearchMarks(context);
    FreeContextText();
}

// ---- Search

bool Search(const EngineMessage& message) {
    // The app hears of a search twice: here that it has begun, and from SearchText with the final
    // outcome.
    Status().search.result = SearchOutcome::begun;
    SendSearchResult(message, GetSearchOutcome());

    EngineContext& context = *GetEngineContext();
    const int32_t page = context.currentPage;
    std::optional<ShownProgress> progress;
    if (ReplacesAll(message.record)) progress.emplace(message, ProgressKind::search);
    SearchAction(message);
    if (context.currentPage != page) ClearFittedCopy(context);
    return true;
}

// ---- Save and print

bool HasDocumentWriter(DocumentType type) {
    switch (type) {
        case DocumentType::html:
        case DocumentType::mht:
        case DocumentType::doc:
        case DocumentType::plainText:
        case DocumentType::ppt:
        case DocumentType::docx:
        case DocumentType::pptx:
        case DocumentType::note:
            return true;
        default:
            return false;
    }
}

// Loads the rest of the document, which would otherwise be missing from the file. If that fails, so does the
// save, and the old file is unchanged. The loader still reports that the document is complete.
void FinishReading() {
    // Asks for page after page: with 12 pages loaded the next call is loadNextPage(13), and 0
    // means that it could not be loaded. Yielding between pages lets other tasks run and a
    // cancelled job end.
    while (!Driver().isFullyLoaded()) {
        if (Driver().loadNextPage(Driver().loadedPages() + 1) == 0) {
            // The writer reads on while there is any memory, and then knows what is missing.
            if (EngineHeapIsShort()) return;
            throw DamagedData("the document is incomplete");
        }
        YieldToNextTask();
    }
}

// Returns false if the memory does not suffice.
bool CanFinishReading() {
    try {
        FinishReading();
        return true;
    } catch (const std::exception& error) {
        // Other errors, such as that of an incomplete document, leave Save by the exception, and
        // SaveProgress then answers the app.
        if (ErrorCodeOf(error) != kErrorOutOfMemory) throw;
        NoteCaughtError("rest of the document");
        return false;
    }
}

// Returns the answer for a text; that for a workbook is stored in `sheet`.
int32_t WriteDocument(const EngineMessage& message, SheetActionResult& sheet) {
    constexpr int32_t kSaved = 1;
    int32_t result = 0;
    const ShownProgress progress(message, ProgressKind::save);
    // There must be room for the new version in any case.
    const std::string& target = message.record.as<SaveEvent>().path;
    // The folder of the target with its slash: /a/b/c.doc gives /a/b/. Without a slash rfind
    // returns npos, npos + 1 is 0, and the folder is empty.
    const SpareFolder folder(target.substr(0, target.rfind('/') + 1));
    BeginSaveStatus();
    if (IsSheetCanvas()) {
        SheetAction(message, sheet);
        result = sheet.status;
    } else if (HasDocumentWriter(GetDocumentType())) {
        ResetLoadError();
        result = SaveDocumentJobStep(message);
    }
    // What has failed because the job was cancelled has no error of its own to answer.
    if (result != kSaved) YieldToNextTask();
    return result;
}

bool Save(const EngineMessage& message) {
    SheetActionResult sheet;
    const bool needsWhole = IsSheetCanvas() || HasDocumentWriter(GetDocumentType());
    const bool isWhole = !needsWhole || CanFinishReading();
    // If the rest cannot be loaded, nothing is written. The error goes into sheet.status as well
    // as into result, because a workbook is answered from sheet and other documents from result.
    const int32_t result = isWhole ? WriteDocument(message, sheet) : sheet.status = kErrorOutOfMemory;
    // The state and the notifier are settled before the result is sent: the app may ask for the
    // next save while it receives it, and a notifier still attached would answer this request a
    // second time. If writing throws, these steps are skipped and the notifier answers.
    Status().save.state = SaveState::ended;
    ClearSaveProgress();
    if (IsSheetCanvas())
        SendEventActionResult(message, sheet);
    else
        SendResult(message, ResultCode::saved, result);
    return true;
}

bool Print(const EngineMessage& message) {
    {
        // In a block of its own so that the progress ends before the print result is sent.
        ShownProgress progress(message, ProgressKind::print);
        if (PrintAction(message.record.as<PrintEvent>(), message.dispatcher) == 1) Status().print.error = 0;
    }
    ClearSaveProgress();
    Status().print.state = PrintState::done;
    SendPrintResult(message);
    Status().print.error = 0;
    return true;
}

// Completes the progressive loading of a document.
void EndLoading(const EngineMessage& message) {
    // Loading the rest is treated as a save: while the save status runs, MustWait holds back what
    // the user does meanwhile.
    ShownProgress progress(message, ProgressKind::save);
    BeginSaveStatus();
    EndPageLoading();
    Status().save.state = SaveState::ended;
}

// ---- The work for each message. Returns false if it has failed, or if the view does not change.

bool TurnToPage(EngineContext& context, const EngineMessage& message) {
    if (!GoToPage(message)) return false;
    ReportUnreadablePage(context, message);
    SettleOnPage(context);
    return true;
}

bool GoToBookmark(EngineContext& context, const EngineMessage& message) {
    ClearFittedCopy(context);
    const int32_t pageBefore = context.currentPage;
    const bool found = ApplyBookmarkAction();
    SendUnlessMuted(message, ResultCode::bookmark, 0, ValueResult{found});
    if (context.currentPage != pageBefore)
        SendPageMoveResult(message, 1, context.currentPage, Globals().document.pageCount);
    return true;
}

bool SearchText(EngineContext& context, const EngineMessage& message) {
    const int32_t pageCount = Globals().document.pageCount;
    Search(message);
    SendSearchResult(message, GetSearchOutcome());
    if (Globals().document.pageCount != pageCount)  // of a text in which something was replaced
        SendPageMoveResult(message, 1, context.currentPage, Globals().document.pageCount);
    return true;
}

bool WaitForPage(const EngineMessage& message) {
    if (!IsEndOfLoading(message)) return Driver().preparePage(message);
    EndLoading(message);
    SendWaitResult(message, WaitMessage::kEndLoading, GetJobStatusWord());
    return false;
}

// Other documents have no such objects: the app is notified that none were found.
bool SearchObjects(EngineContext& context, const EngineMessage& message) {
    const auto& search = message.record.as<SearchObjectsEvent>();
    Status().search.result = SearchOutcome::begun;
    SendObjectSearchResult(message, context.isEdited() ? XwpFindNoteObjects(context, search)
                                                       : static_cast<int32_t>(search.mode));
    return false;
}

bool DoWork(const EngineMessage& message) {
    switch (message.code) {
        // Opening comes before the test for a context, because it creates the document that the
        // other messages need.
        case MessageCode::open:
        case MessageCode::openWithPassword:
            return ReportOpened(message, OpenDocument(message));
        case MessageCode::newDocument:
            return ReportCreated(message, OpenDocument(message));
        default:
            break;
    }
    EngineContext* context = GetEngineContext();
    if (!context) return false;
    switch (message.code) {
        case MessageCode::goToPage:
            return TurnToPage(*context, message);
        case MessageCode::bookmark:
            return GoToBookmark(*context, message);
        case MessageCode::search:
            return SearchText(*context, message);
        case MessageCode::waitForPage:
            return WaitForPage(message);
        case MessageCode::print:
            return Print(message);
        case MessageCode::bookclip:
            ApplyBookClipAction(message.record.as<BookclipEvent>(), message.dispatcher);
            return true;
        case MessageCode::save:
            return Save(message);
        case MessageCode::searchObjects:
            return SearchObjects(*context, message);
        default:
            // A message without work of its own only needs its page, and a continuous strip not
            // even that.
            return context->isContinuous() || Driver().preparePage(message);
    }
}

// ---- Afterwards

void FollowSingleBitmap(EngineContext& context, int32_t zoomBefore) {
    if (context.isContinuous() || !context.hasFlag(EngineContext::kSingleBitmap)) return;
    KeepCentreOnZoom(context, zoomBefore, context.zoom);
    ScrollView(context, 0, 0);
}

void SettleView(const EngineMessage& message, EngineContext& context, int32_t zoomBefore) {
    switch (message.code) {
        case MessageCode::goToPage:
        case MessageCode::bookmark:
        case MessageCode::zoomStep:
            FollowSingleBitmap(context, zoomBefore);
            break;
        case MessageCode::changeView: {
            if (context.isContinuous()) break;
            const bool fits =
                Number(EventCode::fitWidth) <= message.event && message.event <= Number(EventCode::fitPage);
            if (fits) {
                // In this order: the range is computed for the new page size, and the zoom action
                // follows once the range is stored.
                UpdateCurrentPageSize(context);
                Globals().zoomRange = GetZoomRange(context);
                ZoomAction(message.record.as<ChangeViewMessage>());
                SendZoomDraw(message);
            } else {
                ScrollView(context, 0, 0);
            }
            break;
        }
        case MessageCode::viewMode:
            Globals().zoomRange = GetZoomRange(context);
            // Only raises the zoom: with a minimum of 40, a zoom of 25 becomes 40 and one of 100
            // stays. A zoom above the maximum is not changed here.
            context.zoom = std::max(context.zoom, Globals().zoomRange.minimum);
            ScrollView(context, 0, 0);
            break;
        default:
            break;
    }
}

}  // namespace

// A workbook marks this by a bit among its options, other documents by an enumerator. The record
// must be one of these two types, as whatever is no SheetFindEvent is read as SearchEvent.
bool ReplacesAll(const AnyRecord& search) {
    return search.holds<SheetFindEvent>() ? search.as<SheetFindEvent>().options & SheetFindEvent::kReplaceAll
                                          : search.as<SearchEvent>().replace == SearchEvent::Replace::all;
}

bool RunEngineJob(const EngineMessage& message) {
    const EngineContext* before = GetEngineContext();
    // The zoom is copied now, because the job may replace or free the context. It is 0 if no
    // document was open.
    const int32_t zoomBefore = before ? before->zoom : 0;
    const bool done = DoWork(message);

    EngineContext* context = GetEngineContext();
    if (!done || !context) return false;
    // The job may have cancelled another one while that was loading a page.
    Driver().preparePage(message);
    // No other task may run from here on, so that the context stays valid while SettleView uses
    // it.
    NoYield noYield;
    SettleView(message, *context, zoomBefore);
    return true;
}

void ShowJobResult(const EngineMessage& message, void (*onShown)()) {
    // Without a screen there is nothing to draw, but whoever waits for onShown must still be
    // called.
    if (!Globals().hasScreen) return onShown();
    Driver().renderView(message);
    if (message.code == MessageCode::waitForPage &&
        message.record.as<WaitMessage>().query == WaitMessage::kAndRedraw) {
        SendWaitResult(message, WaitMessage::kAndRedraw, 1);
    }
    RunEngineLoopStep(message);
    // Called as soon as the visible part is done; drawing ahead and thumbnails come afterwards, so
    // that they do not delay it.
    onShown();

    Driver().renderAhead(message);
    if (Globals().containerOperation) return;
    RunEngineLoopStep({MessageCode::timer, message.event, message.dispatcher, message.record});
    // Fetched again, because the loop steps may have closed the document.
    EngineContext* context = GetEngineContext();
    if (context && context->isContinuous()) context->layout->makeThumbnails();
}

}  // namespace kx
