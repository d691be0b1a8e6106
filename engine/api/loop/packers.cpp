/*
 * Checks a request of the app against its row in the request table and turns it into a message for
 * the engine's queue. The row decides whether the record type fits and whether the state of the
 * document allows the request; a few events are then adjusted, answered at once or put aside for
 * the timer. What remains is posted with the row's message code, the event number, the dispatcher
 * and the record. The return code tells the app how far the request came.
 */
#include "engine/api/loop/packers.h"

#include "engine/api/loop/life_cycle.h"
#include "engine/api/loop/request_table.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/viewer/output/speech.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

namespace {

// The plain view includes the need for a document: it fails without one, and also during the
// two-page preview.
bool IsMet(Needs needs) {
    if (needs == Needs::nothing) return true;
    return HasOpenDocument() && !(needs == Needs::plainView && IsTwoPagePreview());
}

// Converts the record of an ordinary search to that of a spreadsheet search, if necessary.
AnyRecord SearchRecord(const AnyRecord& record) {
    // The canvas decides, not the event: an app may send either record type for either kind of
    // document. A record that already suits the canvas is returned unchanged.
    if (IsSheetCanvas() && record.holds<SearchEvent>()) {
        const auto& search = record.as<SearchEvent>();
        SheetFindEvent find{search.text, search.replacement};
        if (search.matchCase) find.options |= SheetFindEvent::kMatchCase;
        if (search.wholeWord) find.options |= SheetFindEvent::kWholeWord;
        if (search.backward) find.options |= SheetFindEvent::kBackward;
        if (search.replace == SearchEvent::Replace::one) find.options |= SheetFindEvent::kReplace;
        if (search.replace == SearchEvent::Replace::all) find.options |= SheetFindEvent::kReplaceAll;
        return find;
    }
    if (!IsSheetCanvas() && record.holds<SheetFindEvent>()) {
        const auto& find = record.as<SheetFindEvent>();
        SearchEvent search{.text = find.text, .replacement = find.replacement};
        search.matchCase = find.options & SheetFindEvent::kMatchCase;
        search.wholeWord = find.options & SheetFindEvent::kWholeWord;
        search.backward = find.options & SheetFindEvent::kBackward;
        // With both flags set, replacing all wins, because it is tested last.
        if (find.options & SheetFindEvent::kReplace) search.replace = SearchEvent::Replace::one;
        if (find.options & SheetFindEvent::kReplaceAll) search.replace = SearchEvent::Replace::all;
        return search;
    }
    return record;
}

// Queues low-priority thumbnails, which are made at the ticks of the app's timer.
int32_t RegisterIdleThumbnail(const PageThumbnailEvent& request, Dispatcher dispatcher) {
    // There is one slot: a new request overwrites one that is still waiting. Other kinds are not
    // queued, but get the same return code.
    if (request.kind == ThumbnailKind::fromPage) {
        ThumbnailStatus& thumbnails = Status().thumbnails;
        thumbnails = {.active = true,
                      .kind = ThumbnailKind::fromPage,
                      .width = request.width,
                      .height = request.height,
                      .secondPage = request.page,
                      .option = request.option};
        NotifyThreadSuspend(AppTimer::running, dispatcher);
    }
    return kRequestWhileSaving;
}

// The request for the next text to read aloud: the first one of the page, or the one after the last.
SpeechEvent NextBlockToRead(bool fromPageStart) {
    constexpr int32_t kGoesOn = 1;
    return {.flags = SpeechFlags::kWholeBlocks | SpeechFlags::kMarks | SpeechFlags::kShows,
            .maximumLength = -1,
            .mode = fromPageStart ? SpeechMode::kFromPageStart : kGoesOn};
}

}  // namespace

// The checks run in order: unknown code or wrong record first, then the state. The casts of the
// record below rely on the row's type check.
int32_t PackEvent(const GuiEventRecord& event, Dispatcher dispatcher) {
    const Request* row = FindRequest(event.code);
    if (!row || !row->fits(event.record)) return kRequestNotApplicable;
    if (!IsMet(row->needs)) return kRequestRefused;

    EngineMessage message{row->message, Number(event.code), dispatcher, event.record};
    switch (event.code) {
        case EventCode::editMode:
        case EventCode::viewMode:
        case EventCode::webLayout:
        case EventCode::printLayout:
        case EventCode::refreshMode:
            // Messages for the view that still wait are dropped, since the new mode makes them
            // obsolete.
            PurgeViewMessages();
            break;
        case EventCode::showPageMap:
        case EventCode::setPageMap: {
            // A copy, so the change to show below does not reach the message, which already holds
            // the record. During a zoom gesture the map counts as hidden; then just the setting is
            // stored and nothing is posted.
            auto map = event.record.as<PageMapEvent>();
            if (Globals().gesture.targetZoom != 0) map.show = false;
            if (!map.show) {
                Globals().properties.externalPageMap = map.isExternal;
                return kRequestTaken;
            }
            break;
        }
        case EventCode::search:
            // Two record types are valid here, which the single type check of a row cannot
            // express, so the row names none.
            if (!Is<SearchEvent>(event.record) && !Is<SheetFindEvent>(event.record))
                return kRequestNotApplicable;
            message.record = SearchRecord(event.record);
            break;
        case EventCode::readAloud:
            // Other kinds keep the message of the row. For pages the code becomes speechText,
            // while the event number still says readAloud. A value other than 0 starts at the top
            // of the page.
            if (GetDocumentKind() != DocumentKind::pages) break;
            message.code = MessageCode::speechText;
            message.record = NextBlockToRead(event.record.as<NumberEvent>().value != 0);
            break;
        case EventCode::pageThumbnail: {
            const auto& request = event.record.as<PageThumbnailEvent>();
            // A thumbnail of kind none goes on to the queue as an ordinary message.
            if (request.kind != ThumbnailKind::none) return RegisterIdleThumbnail(request, dispatcher);
            break;
        }
        default:
            break;
    }
    return EngineMessagePost(std::move(message)) ? kRequestTaken : kRequestWhileSaving;
}

}  // namespace kx
