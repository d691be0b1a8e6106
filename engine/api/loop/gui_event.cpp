/*
 * Takes a request of the app from its arrival to its answer. VxSetGUIEvent puts it off while the
 * app is answering a question, and otherwise works off what was held, both before and after it.
 * TakeRequest asks EventAdmissionTest, may hold the request until a save has ended, and passes an
 * admitted one to its handler in kHandlers or to PackEvent. Handlers answer directly or queue
 * messages, which SeeToQueue executes at once or leaves to a pump task. TakeRequest can be entered
 * again while results are sent, so the flags in Status() and Globals() may change under it.
 */
#include "engine/api/loop/gui_event.h"

#include <type_traits>

#include "engine/api/loop/dispatch.h"
#include "engine/api/loop/document_requests.h"
#include "engine/api/loop/held_requests.h"
#include "engine/api/loop/jobs.h"
#include "engine/api/loop/life_cycle.h"
#include "engine/api/loop/packers.h"
#include "engine/api/loop/timer_tick.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/navigation.h"
#include "engine/common/errors.h"
#include "engine/common/log.h"
#include "engine/common/platform.h"
#include "engine/common/platform_java.h"
#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

// ---- Admission

bool IsBetween(EventCode code, EventCode first, EventCode last) { return first <= code && code <= last; }

// Whether the request is not possible in the reflow view.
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

// By opening the next one.
bool EndsDocument(EventCode code) {
    return code == EventCode::open || code == EventCode::openWithPassword || code == EventCode::newDocument;
}

// A keyboard may do that after the app has gone to the background. What it writes next is another word.
bool EndsComposing(const GuiEventRecord& event) {
    if (event.code != EventCode::insertText || !event.record.as<InsertTextEvent>().committed) return false;
    const CWpDocument* document = GetOpenTextDocument();
    const bool isComposing = document && document->m_Caret && document->m_Caret->m_nCompositionLength > 0;
    return isComposing || AreEditsHeld();  // the word itself may still wait
}

// Answers kRequestTaken or the reason for a refusal. The first test that applies decides, so the
// order counts: suspension is tested before initialisation, and both before anything that depends
// on the document.
int32_t EventAdmissionTest(const GuiEventRecord& event) {
    const EventCode code = event.code;
    if (Status().suspended) {
        const bool passes =
            code == EventCode::close || code == EventCode::resume || code == EventCode::finalise;
        // A word that ends composing gets kRequestWhileSaving, the one answer for which
        // TakeRequest tries to hold a request. It then waits among the held ones, which
        // TakeHeldRequest does not hand out while the engine is suspended.
        if (!passes) return EndsComposing(event) ? kRequestWhileSaving : kRequestSuspended;
    } else if (!Globals().initialised && code != EventCode::initialise) {
        return kRequestNotInitialised;
    }
    if (IsPageBitmapMode() && NeedsPageView(code)) return kRequestNotInBitmapView;
    // These come before the test for a running save, since closing, ticks and cancelling must get
    // through while one runs.
    if (code == EventCode::finalise || code == EventCode::close ||
        IsBetween(code, EventCode::timer, EventCode::cancel)) {
        return kRequestTaken;
    }
    const EngineContext* context = GetEngineContext();
    if (context && context->hasFlag(EngineContext::kCaptionTicker)) {
        return SuitsCaptionTicker(code) ? kRequestTaken : kRequestRefused;
    }
    if (GetDocumentKind() != DocumentKind::pages) {
        // A request that opens or creates a document does not wait for a save of the old one.
        // MustWait is also true while all matches are being replaced, so kRequestWhileSaving
        // covers that too.
        if (!EndsDocument(code) && MustWait(event)) return kRequestWhileSaving;
        if (GetDocumentKind() == DocumentKind::sheet && !SuitsSheet(code)) return kRequestNotApplicable;
    }
    return Status().refusesRequests ? kRequestNotApplicable : kRequestTaken;
}

// ---- Requests that are handled here

RequestOutcome Initialise(const InitialiseEvent& event, Dispatcher dispatcher) {
    return {InitEngineWorker(event, dispatcher)};
}

RequestOutcome Finalise(const FinaliseEvent& event, Dispatcher dispatcher) {
    FinishSaves();
    if (event.closeFirst) {
        ResetDocumentInstance();
        SendCloseResult(EventCode::finalise, dispatcher);
    }
    TerminateEngine();
    NotifyThreadSuspend(AppTimer::stopped, dispatcher);
    SendFinalizeResult(dispatcher);
    return {};
}

RequestOutcome Close(Dispatcher dispatcher) {
    if (IsOnMainTask()) EndDocument();
    NotifyThreadSuspend(AppTimer::stopped, dispatcher);
    SendCloseResult(EventCode::close, dispatcher);
    return {};
}

// The system may end an app that is in the background: nothing that the user has written may depend on more
// ticks.
RequestOutcome Suspend(Dispatcher dispatcher) {
    // Must run before suspended is set: from then on TakeHeldRequest gives out nothing that waited
    // for a save, so a held save would stay unwritten in the background.
    FinishSaves();
    Status().suspended = true;
    NotifyThreadSuspend(AppTimer::stopped, dispatcher);
    return {};
}

RequestOutcome Resume(Dispatcher dispatcher) {
    Status().suspended = false;
    NotifyThreadSuspend(AppTimer::running, dispatcher);
    Globals().lastActivity = BGetTickCount();
    return {};
}

RequestOutcome Cancel(Dispatcher dispatcher) {
    CancelRunningJob();
    SendCancelResult(dispatcher);
    // A document that was just opened would stay invisible.
    const EngineContext* context = GetEngineContext();
    const bool awaitsPicture = context && !context->isOpening && context->firstDrawTick == 0;
    if (awaitsPicture && EngineMessagePost({MessageCode::redraw, Number(EventCode::redraw), dispatcher, {}}))
        return RequestOutcome::ofPost(kRequestTaken);
    return {};
}

RequestOutcome EndLoading(Dispatcher dispatcher) {
    SendTotalLoadResult(dispatcher);
    return {};
}

RequestOutcome Redraw(const GuiEventRecord& event, Dispatcher dispatcher) {
    if (!HasOpenDocument() || IsTwoPagePreview()) return {kRequestRefused};
    return RequestOutcome::ofPost(
        EngineMessagePost({MessageCode::refresh, Number(event.code), dispatcher, {}}) ? kRequestTaken
                                                                                      : kRequestRefused);
}

RequestOutcome EndSearch(const GuiEventRecord& event, Dispatcher dispatcher) {
    const bool hadResult = Status().search.result != SearchOutcome::nothing;
    StopSearch();
    if (!hadResult) return {};
    const DocumentKind kind = GetDocumentKind();
    EngineMessage message{MessageCode::refresh, Number(event.code), dispatcher, {}};
    if (kind == DocumentKind::text || kind == DocumentKind::slides) {
        SendSearchResult(message, GetSearchOutcome());
        // The same message serves twice: as refresh it identifies the request in the search
        // result, then it is queued under another code. Other kinds of document keep refresh.
        message.code = MessageCode::resetVisibleArea;
    }
    return {.posted = EngineMessagePost(std::move(message))};
}

// The arrows scroll a page and move the cursor of a spreadsheet.
RequestOutcome Scroll(const GuiEventRecord& event, Dispatcher dispatcher) {
    if (!IsSheetCanvas() || event.code == EventCode::scrollBy)
        return RequestOutcome::ofPost(ScrollRequest(event, dispatcher));
    if (event.code > EventCode::scrollRight) return {0};
    // Maps by distance, so the scroll events from scrollUp to scrollRight and the caret events
    // from caretUp must be declared in the same order. The event 2 places after scrollUp becomes
    // the one 2 places after caretUp: caretUp + (scrollUp + 2) - scrollUp.
    const int key = Number(EventCode::caretUp) + Number(event.code) - Number(EventCode::scrollUp);
    return RequestOutcome::ofPost(PackEvent({static_cast<EventCode>(key), {}}, dispatcher));
}

// Without a document the setting applies to the next one.
RequestOutcome SwitchBookmark(const GuiEventRecord& event, Dispatcher dispatcher) {
    const int32_t answer = BookmarkRequest(event, dispatcher);
    return answer == kRequestNotApplicable ? RequestOutcome{} : RequestOutcome::ofPost(answer);
}

RequestOutcome Flick(const GuiEventRecord& event, Dispatcher dispatcher) {
    if (GetDocumentType() == DocumentType::slideShow) return {};
    return RequestOutcome::ofPost(PackEvent(event, dispatcher));
}

RequestOutcome Refuse(Dispatcher) { return {kRequestRefused}; }

// ---- The table. A handler has the whole event, its record or neither as parameter, and returns a
// RequestOutcome or, if it only queues a message, a RequestAnswer.

RequestOutcome OutcomeOf(RequestOutcome outcome) { return outcome; }
// The overload follows from the handler's return type. A plain number means that the handler has
// only queued a message, so it becomes the outcome of a post, for which TakeRequest looks after
// the queue.
RequestOutcome OutcomeOf(int32_t answer) { return RequestOutcome::ofPost(answer); }

// Turns handlers with different parameters into functions of one type, which a table can hold. The
// handler is a template argument, so the compiler deduces its answer and record types. One that
// fits neither specialisation does not compile, because this general form has no definition.
template <auto handler>
struct HandlerCall;
template <typename Answer, Answer (*handler)(Dispatcher)>
struct HandlerCall<handler> {
    static RequestOutcome run(const GuiEventRecord&, Dispatcher dispatcher) {
        return OutcomeOf(handler(dispatcher));
    }
};
// Record is deduced from the handler's first parameter. GuiEventRecord itself gets the whole
// event; for another type the record is taken out of the event, so such a handler may only be
// listed for codes whose events carry that record.
template <typename Answer, typename Record, Answer (*handler)(const Record&, Dispatcher)>
struct HandlerCall<handler> {
    static RequestOutcome run(const GuiEventRecord& event, Dispatcher dispatcher) {
        if constexpr (std::is_same_v<Record, GuiEventRecord>)
            return OutcomeOf(handler(event, dispatcher));
        else
            return OutcomeOf(handler(event.record.as<Record>(), dispatcher));
    }
};

struct EventHandler {
    EventCode first;
    EventCode last;
    RequestOutcome (*run)(const GuiEventRecord&, Dispatcher);
};

template <auto handler>
constexpr EventHandler For(EventCode first, EventCode last) {
    return {first, last, HandlerCall<handler>::run};
}
template <auto handler>
constexpr EventHandler For(EventCode code) {
    return For<handler>(code, code);
}

// Searched from the top, and the first range that contains the code wins, both ends included.
// Codes without an entry are no error: HandleEvent packs them into a message. A new range must not
// cover codes of an entry further down, which would then no longer be reached.
constexpr EventHandler kHandlers[] = {
    For<Initialise>(EventCode::initialise),
    For<Finalise>(EventCode::finalise),
    For<PostOpenMessage>(EventCode::open),
    For<PostOpenExMessage>(EventCode::openWithPassword),
    For<Close>(EventCode::close),
    For<PageMoveRequest>(EventCode::firstPage, EventCode::goToPage),
    For<ZoomRequest>(EventCode::zoomIn, EventCode::togglePageBitmap),
    For<Scroll>(EventCode::scrollUp, EventCode::scrollBy),
    For<ZoomRequest>(EventCode::toggleTextFit),
    For<SwitchBookmark>(EventCode::bookmarkOnOff),
    For<BookmarkRequest>(EventCode::saveBookmark, EventCode::removeBookmark),
    For<Refuse>(EventCode::waitForPage),
    For<PrintWorker>(EventCode::print),
    For<Refuse>(EventCode::holdView),
    For<ScreenChangeRequest>(EventCode::changeScreen),
    For<HandleTimer>(EventCode::timer),
    For<Suspend>(EventCode::suspend),
    For<Resume>(EventCode::resume),
    For<Cancel>(EventCode::cancel),
    For<Redraw>(EventCode::redraw),
    For<EndSearch>(EventCode::stopSearch),
    For<ThumbnailRequest>(EventCode::thumbnails),
    For<Flick>(EventCode::flick),
    For<OpenForInsertWorker>(EventCode::newDocument),
    For<SaveWorker>(EventCode::save),
    For<EndLoading>(EventCode::loadingEnded),
};

RequestOutcome HandleEvent(const GuiEventRecord& event, Dispatcher dispatcher) {
    for (const EventHandler& handler : kHandlers)
        if (IsBetween(event.code, handler.first, handler.last)) return handler.run(event, dispatcher);
    return RequestOutcome::ofPost(PackEvent(event, dispatcher));
}

// ---- Afterwards

void ReportTrouble(Dispatcher dispatcher) {
    // On another task the document may still be in use. The flags stay set until a later call on
    // the main task deals with them.
    if (!IsOnMainTask()) return;
    if (Globals().fatalError) {
        ResetDocumentInstance();
        Globals().fatalError = false;
        NotifyThreadSuspend(AppTimer::stopped, dispatcher);
        SendTerminateResult(dispatcher);
    } else if (Dispatcher opener = std::exchange(Globals().failedLoad, nullptr)) {
        // ReportOpened in job_steps.cpp has left the dispatcher there. It is taken out before the
        // result is sent, so a request that the app makes while it receives the failure does not
        // report it again.
        SendLoadFailure({MessageCode::open, Number(EventCode::open), opener, {}});
    }
}

// Executes the queued messages. Requests that the app makes while it receives a result are added to the
// queue.
void WorkOffQueue() {
    static bool isWorking = false;
    if (isWorking) return;
    // An object, so that the flag is also reset when a message ends with an exception; otherwise
    // no later call would execute the queue.
    struct Working {
        Working() { isWorking = true; }
        ~Working() { isWorking = false; }
    } working;
    while (auto message = EngineMessageDequeue()) {
        DispatchAlone(*message);
        ReportTrouble(message->dispatcher);
    }
}

// Executes quick requests immediately. If one has to wait for a search or a page, a task continues the queue.
int32_t SeeToQueue(int32_t answer, Dispatcher dispatcher) {
    if (IsTaskSlotActive(TaskSlot::messagePump)) return kRequestRefused;
    if (!EngineMessagePeekLast()) return answer;
    NotifyThreadSuspend(AppTimer::running, dispatcher);
    Globals().lastActivity = BGetTickCount();
    // The app may have made another request while it received that result, which has already executed the
    // queue.
    const EngineMessage* last = EngineMessagePeekLast();
    if (!last || IsTaskSlotActive(TaskSlot::messagePump)) return answer;
    if (last->code == MessageCode::search || last->code == MessageCode::waitForPage)
        StartMessagePump();
    else
        WorkOffQueue();
    return answer;
}

// Runs for new requests as well as for held ones, whose calls end here again. So a held request is
// tested anew and may be held once more or be refused, in which case the app does not see the
// answer.
int32_t TakeRequest(const GuiEventRecord& event, Dispatcher dispatcher) {
    if (Globals().noteCall && event.code == EventCode::finalise) {
        Globals().noteCall = false;
        return kRequestNotInitialised;
    }
    // Work on a closed note has its own engine, which is terminated by any other request.
    const bool isForThatWork = event.code == EventCode::suspend || event.code == EventCode::resume;
    // std::exchange clears the flag, so the engine of that work is terminated once. For suspend
    // and resume the left operand is false and the flag stays.
    if (!isForThatWork && std::exchange(Globals().containerOperation, false)) TerminateEngine();
    int32_t admission = EventAdmissionTest(event);
    if (admission == kRequestWhileSaving) {
        // The call copies event and dispatcher, since it runs after this function has returned. If
        // the request cannot be held, a workbook may finish the save first. Then the test is
        // repeated, and if the save still runs the request is refused with kRequestWhileSaving.
        if (HoldRequest(event, [=] { TakeRequest(event, dispatcher); })) return kRequestTaken;
        FinishForWorkbook(event);
        admission = EventAdmissionTest(event);
    }
    if (admission != kRequestTaken) return admission;

    // Remains the answer if TaskEnd leaves the block before an outcome is assigned.
    int32_t answer = kRequestTaken;
    try {
        EndSearchForField(event);
        const RequestOutcome outcome = HandleEvent(event, dispatcher);
        answer = outcome.posted ? SeeToQueue(outcome.answer, dispatcher) : outcome.answer;
    } catch (const std::exception&) {
        NoteCaughtError("request");
        answer = kRequestRefused;
    } catch (const TaskEnd&) {
        // The app has closed the document meanwhile, or will now be notified why the engine closes it.
    }
    ReportTrouble(dispatcher);
    return answer;
}

// There are no ticks in the background, so this is written at once.
int32_t SaveInBackground(const GuiEventRecord& event, Dispatcher dispatcher) {
    // Lifted for a moment, because the admission test refuses a save while suspended. The held
    // requests go first so that the file contains the edits they bring.
    Status().suspended = false;
    TakeHeldRequests();
    const int32_t answer = TakeRequest(event, dispatcher);
    // Finishes the save that TakeRequest may only have started, sets suspended again and stops the
    // ticks.
    Suspend(dispatcher);
    return answer;
}

int32_t TakeLater(const GuiEventRecord& event, Dispatcher dispatcher) {
    // A tick is dropped, as another one follows. Other requests run when the question is answered.
    // Their real answer is not known yet, so the app is told that they were taken.
    if (event.code != EventCode::timer) DoOnceAnswered([=] { TakeRequest(event, dispatcher); }, dispatcher);
    return kRequestTaken;
}

}  // namespace

// In their order: one that comes back here by a call of its own ends before the next begins.
bool TakeHeldRequests() {
    static bool isTaking = false;
    if (isTaking) return false;
    const ScopedValue taking(isTaking, true);
    bool hasTaken = false;
    // The next request is chosen after the last one has ended, because that may have started a
    // save for which the rest must wait. An empty HeldRequest is false and ends the loop.
    for (; const HeldRequest request = TakeHeldRequest(); hasTaken = true) request();
    return hasTaken;
}

void DoOnceAnswered(std::function<void()> call, Dispatcher dispatcher) {
    HoldUntilAnswered(std::move(call));
    // The question may have come from a query, which executes no requests: then a tick does. Work on a closed
    // note has ticks of its own.
    if (!Globals().containerOperation) NotifyThreadSuspend(AppTimer::running, dispatcher);
}

int32_t VxSetGUIEvent(const GuiEventRecord& event, Dispatcher dispatcher) noexcept {
    const int32_t answer = Answer(kRequestRefused, [&] {
        if (IsAppAnswering()) return TakeLater(event, dispatcher);
        TakeHeldRequests();
        const bool savesInBackground = Status().suspended && event.code == EventCode::save;
        const int32_t taken = (savesInBackground ? SaveInBackground : TakeRequest)(event, dispatcher);
        TakeHeldRequests();
        return taken;
    });
    if (answer < 0) BTrace("request %d is refused with %d", Number(event.code), answer);
    return answer;
}

}  // namespace kx
