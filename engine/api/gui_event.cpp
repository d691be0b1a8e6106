#include "engine/api/gui_event.h"

#include "engine/api/actions_view.h"
#include "engine/api/api_guard.h"
#include "engine/api/dispatch.h"
#include "engine/api/document_requests.h"
#include "engine/api/jobs.h"
#include "engine/api/life_cycle.h"
#include "engine/api/packers.h"
#include "engine/api/senders.h"
#include "engine/api/timer_tick.h"
#include "engine/api/view_state.h"
#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/task.h"
#include "engine/pdf4/pdf_module.h"
#include "engine/viewer/context.h"

namespace kx {

namespace {

// ---- Admission

bool IsBetween(EventCode code, EventCode first, EventCode last) { return first <= code && code <= last; }

// Which requests a view that is a single bitmap cannot take.
bool NeedsPageView(EventCode code) {
    return IsBetween(code, EventCode::toggleTextFit, EventCode::rotateLeft) ||
           IsBetween(code, EventCode::waitForPage, EventCode::setPageMap);
}

bool SuitsCaptionTicker(EventCode code) {
    return IsBetween(code, EventCode::firstPage, EventCode::goToPage) || code == EventCode::pivotScreen ||
           code == EventCode::captionTicker || code == EventCode::changeScreen || code == EventCode::redraw;
}

bool SuitsSheet(EventCode code) {
    switch (code) {
        case EventCode::togglePageBitmap:
        case EventCode::toggleTextFit:
        case EventCode::rotateTo:
        case EventCode::rotateRight:
        case EventCode::rotateLeft:
        case EventCode::waitForPage:
        case EventCode::captionTicker:
        case EventCode::findWord:
        case EventCode::hyperlink:
        case EventCode::thumbnails:
        case EventCode::changeDisplay:
        case EventCode::speechText:
            return false;
        default:
            return true;
    }
}

int32_t EventAdmissionTest(EventCode code) {
    if (Status().suspended) {
        const bool passes =
            code == EventCode::close || code == EventCode::resume || code == EventCode::finalise;
        if (!passes) return kRequestSuspended;
    } else if (!Globals().initialised && code != EventCode::initialise) {
        return kRequestNotInitialised;
    }
    if (Globals().viewMode == 1 && NeedsPageView(code)) return kRequestNotInBitmapView;
    if (code == EventCode::finalise || code == EventCode::close ||
        IsBetween(code, EventCode::timer, EventCode::cancel)) {
        return kRequestTaken;
    }
    const EngineContext* context = GetEngineContext();
    if (context && context->hasFlag(EngineContext::kCaptionTicker)) {
        return SuitsCaptionTicker(code) ? kRequestTaken : kRequestRefused;
    }
    if (GetDocumentKind() != DocumentKind::pages) {
        if (Status().save.isRunning()) return kRequestWhileSaving;
        if (GetDocumentKind() == DocumentKind::sheet && !SuitsSheet(code)) return kRequestNotApplicable;
    }
    return Status().refusesRequests ? kRequestNotApplicable : kRequestTaken;
}

// ---- Requests that are handled here

Handled FromRequest(int32_t answer) { return {answer, answer == kRequestTaken}; }

Handled Finalise(const FinaliseEvent& event, Dispatcher dispatcher) {
    if (event.closeFirst) {
        ResetDocumentInstance();
        SendCloseResult(EventCode::finalise, dispatcher);
    }
    TerminateEngine();
    NotifyThreadSuspend(false, dispatcher);
    SendFinalizeResult(dispatcher);
    return {};
}

Handled Close(Dispatcher dispatcher) {
    if (IsOnMainTask()) {
        ResetDocumentInstance();
        Status().suspended = false;
    }
    NotifyThreadSuspend(false, dispatcher);
    SendCloseResult(EventCode::close, dispatcher);
    return {};
}

Handled Suspend(Dispatcher dispatcher) {
    Status().suspended = true;
    NotifyThreadSuspend(false, dispatcher);
    return {};
}

Handled Resume(Dispatcher dispatcher) {
    Status().suspended = false;
    NotifyThreadSuspend(true, dispatcher);
    Globals().lastActivity = BGetTickCount();
    return {};
}

Handled Cancel(Dispatcher dispatcher) {
    CancelRunningJob();
    SendCancelResult(dispatcher);
    return {};
}

Handled Redraw(const GuiEvent& event, Dispatcher dispatcher) {
    if (!HasOpenDocument() || IsTwoPagePreview()) return {kRequestRefused};
    return FromRequest(EngineMessagePost({MessageCode::refresh, Number(event.code), dispatcher, {}})
                           ? kRequestTaken
                           : kRequestRefused);
}

Handled EndSearch(const GuiEvent& event, Dispatcher dispatcher) {
    const bool hadResult = Status().search.result != 0;
    StopSearch();
    if (!hadResult) return {};
    const DocumentKind kind = GetDocumentKind();
    EngineMessage message{MessageCode::refresh, Number(event.code), dispatcher, {}};
    if (kind == DocumentKind::text || kind == DocumentKind::slides) {
        SendSearchResult(message, GetSearchHitCount());
        message.code = MessageCode::resetVisibleArea;
    }
    return {.posted = EngineMessagePost(std::move(message))};
}

// The arrows scroll a page and move the cursor of a spreadsheet.
Handled Scroll(const GuiEvent& event, Dispatcher dispatcher) {
    if (!IsSheetCanvas() || event.code == EventCode::scrollBy)
        return FromRequest(ScrollRequest(event, dispatcher));
    if (event.code > EventCode::scrollRight) return {0};
    const int key = Number(EventCode::caretUp) + Number(event.code) - Number(EventCode::scrollUp);
    return FromRequest(PackEvent({static_cast<EventCode>(key), {}}, dispatcher));
}

Handled HandleEvent(const GuiEvent& event, Dispatcher dispatcher) {
    switch (event.code) {
        case EventCode::initialise:
            return {InitEngineWorker(event.record.as<InitialiseEvent>(), dispatcher)};
        case EventCode::finalise:
            return Finalise(event.record.as<FinaliseEvent>(), dispatcher);
        case EventCode::open:
            return FromRequest(PostOpenMessage(event.record.as<OpenEvent>(), dispatcher));
        case EventCode::openWithPassword:
            return FromRequest(PostOpenExMessage(event.record.as<OpenWithPasswordEvent>(), dispatcher));
        case EventCode::close:
            return Close(dispatcher);
        case EventCode::newDocument:
            return FromRequest(OpenForInsertWorker(event.record.as<NewDocumentEvent>(), dispatcher));
        case EventCode::save:
            return FromRequest(SaveWorker(event.record.as<SaveEvent>(), dispatcher));
        case EventCode::print:
            return FromRequest(PrintWorker(event.record.as<PrintEvent>(), dispatcher));

        case EventCode::timer:
            return HandleTimer(event.record.as<TimerEvent>(), dispatcher);
        case EventCode::suspend:
            return Suspend(dispatcher);
        case EventCode::resume:
            return Resume(dispatcher);
        case EventCode::cancel:
            return Cancel(dispatcher);
        case EventCode::redraw:
            return Redraw(event, dispatcher);
        case EventCode::stopSearch:
            return EndSearch(event, dispatcher);
        case EventCode::loadingEnded:
            SendTotalLoadResult(dispatcher);
            return {};

        case EventCode::firstPage:
        case EventCode::previousPage:
        case EventCode::endOfPreviousPage:
        case EventCode::nextPage:
        case EventCode::startOfNextPage:
        case EventCode::lastPage:
        case EventCode::goToPage:
            return FromRequest(PageMoveRequest(event, dispatcher));
        case EventCode::zoomIn:
        case EventCode::zoomOut:
        case EventCode::setZoom:
        case EventCode::zoomToRectangle:
        case EventCode::fitWidth:
        case EventCode::fitHeight:
        case EventCode::actualSize:
        case EventCode::fitPage:
        case EventCode::togglePageBitmap:
        case EventCode::toggleTextFit:
            return FromRequest(ZoomRequest(event, dispatcher));
        case EventCode::scrollUp:
        case EventCode::scrollDown:
        case EventCode::scrollLeft:
        case EventCode::scrollRight:
        case EventCode::scrollToStart:
        case EventCode::scrollToEnd:
        case EventCode::scrollBy:
            return Scroll(event, dispatcher);
        case EventCode::bookmarkOnOff: {
            // Without a document the switch holds for the next one.
            const int32_t answer = BookmarkRequest(event, dispatcher);
            return answer == kRequestNotApplicable ? Handled{} : FromRequest(answer);
        }
        case EventCode::saveBookmark:
        case EventCode::applyBookmark:
        case EventCode::removeBookmark:
            return FromRequest(BookmarkRequest(event, dispatcher));
        case EventCode::changeScreen:
            return FromRequest(ScreenChangeRequest(event, dispatcher));
        case EventCode::thumbnails:
            return FromRequest(ThumbnailRequest(event, dispatcher));
        case EventCode::flick:
            if (GetDocumentType() == DocumentType::slideShow) return {};
            return FromRequest(PackEvent(event, dispatcher));
        case EventCode::touch:
            if (IsPdfDocument()) return {PdfModuleTouch(event.record.as<TouchEvent>())};
            return FromRequest(PackEvent(event, dispatcher));

        case EventCode::waitForPage:
        case EventCode::holdView:
            return {kRequestRefused};
        default:
            return FromRequest(PackEvent(event, dispatcher));
    }
}

// ---- Afterwards

void ReportTrouble(Dispatcher dispatcher) {
    if (!IsOnMainTask()) return;
    if (Globals().fatalError) {
        ResetDocumentInstance();
        Globals().fatalError = false;
        NotifyThreadSuspend(false, dispatcher);
        SendTerminateResult(dispatcher);
    } else if (Dispatcher opener = std::exchange(Globals().failedLoad, nullptr)) {
        SendLoadFailure({MessageCode::open, Number(EventCode::open), opener, {}});
    }
}

// Whatever the app asks for from within an answer joins the queue and waits for its turn.
void WorkOffQueue() {
    static bool isWorking = false;
    if (isWorking) return;
    struct Working {
        Working() { isWorking = true; }
        ~Working() { isWorking = false; }
    } working;
    while (auto message = EngineMessageDequeue()) {
        DispatchAlone(*message);
        ReportTrouble(message->dispatcher);
    }
}

// Quick requests are done at once. A search or a page that has to be waited for is left to a task.
int32_t SeeToQueue(int32_t answer, Dispatcher dispatcher) {
    if (IsTaskSlotActive(TaskSlot::messagePump)) return kRequestRefused;
    const EngineMessage* last = EngineMessagePeekLast();
    if (!last) return answer;
    NotifyThreadSuspend(true, dispatcher);
    Globals().lastActivity = BGetTickCount();
    if (last->code == MessageCode::search || last->code == MessageCode::waitForPage)
        StartMessagePump();
    else
        WorkOffQueue();
    return answer;
}

int32_t TakeRequest(const GuiEvent& event, Dispatcher dispatcher) {
    if (Globals().noteCall && event.code == EventCode::finalise) {
        Globals().noteCall = false;
        return kRequestNotInitialised;
    }
    if (std::exchange(Globals().containerOperation, false)) TerminateEngine();
    const int32_t admission = EventAdmissionTest(event.code);
    if (admission != kRequestTaken) return admission;

    const int32_t answer = Answer(kRequestRefused, [&] {
        const Handled handled = HandleEvent(event, dispatcher);
        return handled.posted ? SeeToQueue(handled.answer, dispatcher) : handled.answer;
    });
    ReportTrouble(dispatcher);
    return answer;
}

}  // namespace

int32_t VxSetGUIEvent(const GuiEvent& event, Dispatcher dispatcher) noexcept {
    return Answer(kRequestRefused, [&] { return TakeRequest(event, dispatcher); });
}

}  // namespace kx
