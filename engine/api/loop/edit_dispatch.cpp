/*
 * Carries out one editing request. DispatchEditMessage chooses between the path for sheets, the
 * one for text and slides, and arrow keys in the viewer. Text requests run a worker from the
 * request table or a function of their own, with exceptions turned into a failure value; sheet
 * requests run through SheetAction. Where a result is sent to the app, it goes out before the loop
 * step or the job that follows the change.
 */
#include "engine/api/loop/edit_dispatch.h"

#include "engine/api/loop/jobs.h"
#include "engine/api/loop/request_table.h"
#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/document_kinds.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/navigation.h"
#include "engine/common/log.h"
#include "engine/common/platform_java.h"
#include "engine/viewer/edit_xwp/edit_memory.h"
#include "engine/viewer/output/preview_images.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/slides/near_slides.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/workbook/sheet_actions.h"
#include "engine/xwp/edit/edit_refused.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

// ---- Results of text and slides

// Returns the result of a worker function, or 0 if it throws: then there is no visible change.
template <typename Work, typename Answer = std::invoke_result_t<Work>>
Answer AnswerOf(Work work, Answer failure = {}) {
    // Only exceptions derived from std::exception are caught; anything else thrown passes through
    // to the caller.
    try {
        return work();
    } catch (const std::exception&) {
        NoteCaughtError("edit");
        return failure;
    }
}

// The same for a function that may change the document. If memory runs out, or the change is refused because
// something would be lost, the app is notified as for a page that cannot be shown.
template <typename Work, typename Answer = std::invoke_result_t<Work>>
Answer Edit(const EngineContext& context, const EngineMessage& message, Work work, Answer failure = {}) {
    // Created outside the try block, so that it still exists for takeBack() after an exception was
    // caught.
    EditMemory memory(context);
    int32_t code = 0;
    try {
        const Answer answer = work();
        // Inside the try block on purpose: if settling throws, the whole edit counts as failed and
        // the answer is dropped.
        memory.settle();
        return answer;
    } catch (const EditRefused&) {
        NoteCaughtError("edit");
        // A refusal returns from here, so it causes a notice but no page move result. This handler
        // must stay ahead of the general one.
        BCoreNotify(kNoticeOfRefusal);
        return failure;
    } catch (const std::exception& error) {
        NoteCaughtError("edit");
        code = ErrorCodeOf(error);
    }
    // Only running out of memory takes the edit memory back. Errors other than the two tested
    // below reach the caller just as the failure value.
    if (code == kErrorOutOfMemory) memory.takeBack();
    if (code == kErrorOutOfMemory || code == kErrorCannotWriteFile)
        SendPageMoveResult(message, code, context.currentPage, Globals().document.pageCount);
    // The page move result above carries the error code in the place where DispatchEditMessageEx
    // passes 1 for a real move.
    return failure;
}

// Called after a successful change. Both drawing variants repaint before the loop step; they
// differ only in whether the slide images are kept. With a job, nothing is repainted here, and the
// message goes to the task.
void Follow(EngineContext& context, const EngineMessage& message, Then then) {
    switch (then) {
        case Then::nothing:
            break;
        case Then::draw:
        case Then::drawAll:
            RepaintXwpView(context, then == Then::drawAll ? SlideImages::dropped : SlideImages::kept);
            RunEngineLoopStep(message);
            break;
        case Then::job:
            StartEngineTask(message);
            break;
    }
}

// For these codes RunEditAction sends an UndoResult record along instead of an empty one.
bool IsUndo(MessageCode code) {
    return code == MessageCode::undo || code == MessageCode::redo || code == MessageCode::undoAll ||
           code == MessageCode::redoAll;
}

// Dereferences the row without a check, so it may be called only for codes that the request table
// contains.
ResultCode EditResultCode(MessageCode message) { return FindRequest(message)->answer; }

void RunEditAction(EngineContext& context, const EngineMessage& message) {
    const Request* row = FindRequest(message.code);
    // A code without a text worker is ignored, and traced only from undo on, which relies on the
    // order of MessageCode.
    if (!row || !row->text.run) {
        if (message.code >= MessageCode::undo)
            BTrace("message %d has no worker for text", Number(message.code));
        return;
    }
    const TextAction* action = &row->text;
    // A positive value means a change; zero, also the value after an exception, means none.
    int32_t value = Edit(context, message, [&] { return action->run(context, message); });
    const bool changed = value > 0;
    // With evenOfFailures the app gets -1 for each value that is not positive: a worker that
    // throws gives 0 here, and -1 is sent.
    if (action->reported == Reported::evenOfFailures && !changed) value = -1;
    // With ofChanges a value of 3 is sent but 0 is not; with never, neither is. The other settings
    // send in both cases.
    if (action->reported != Reported::never && (changed || action->reported != Reported::ofChanges)) {
        SendResult(message, EditResultCode(message.code), value,
                   IsUndo(message.code) ? AnyRecord(UndoResult{}) : AnyRecord());
    }
    // Independent of the reporting above, so a change that is never reported is still drawn.
    if (changed) Follow(context, message, action->then);
}

// ---- Requests with special handling

void Touch(EngineContext& context, const EngineMessage& message) {
    const auto& touch = message.record.as<TouchEvent>();
    // After an exception the answer is wholeView, so the view is drawn anew even if the touch was
    // handled only in part.
    const Repaint repaint = Edit(
        context, message, [&] { return XwpTouchEvent(context, touch); }, Repaint::wholeView);
    if (repaint == Repaint::wholeView) RepaintXwpView(context, SlideImages::kept);
    // Sent after failures too, with the kind of touch as the value, so each touch gets its answer.
    SendResult(message, EditResultCode(message.code), static_cast<int32_t>(touch.kind));
    RunEngineLoopStep(message);
}

// The result is 0 if the table was inserted, otherwise an error code.
void InsertTable(EngineContext& context, const EngineMessage& message) {
    constexpr int32_t kCannotInsert = 2;
    // Here 0 means success, so the usual failure value of Edit would be taken for an inserted
    // table. An exception therefore has to give 2.
    const int32_t failure = Edit(
        context, message, [&] { return XwpInsertTable(context, message.record.as<InsertTableEvent>()); },
        kCannotInsert);
    SendResult(message, EditResultCode(message.code), failure);
    if (failure == 0) Follow(context, message, Then::draw);
}

void FindText(EngineContext& context, const EngineMessage& message) {
    // Uses AnswerOf and not Edit, so no edit memory is involved and an error sends no page move
    // result.
    const SearchOutcome found =
        AnswerOf([&] { return XwpFindText(context, message.record.as<FindTextEvent>()); });
    SendSearchResult(message, found);
    if (found != SearchOutcome::nothing) Follow(context, message, Then::draw);
}

// A slide show continues at the ticks of the app's timer.
void ShowSlides(EngineContext& context, const EngineMessage& message) {
    GestureState& gesture = Globals().gesture;
    // Cleared before anything can return, so that an earlier gesture does not go on if the slide
    // cannot be shown.
    gesture.clear();
    if (AnswerOf([&] { return ShowSlide(context, message); }) <= 0) return;
    if (!context.isEdited()) {  // the viewer is back
        // The task gets a new viewMode message with the same dispatcher, because the present one
        // still carries the slideShow code.
        StartEngineTask({MessageCode::viewMode, Number(EventCode::viewMode), message.dispatcher, {}});
        return;
    }
    // Still in the editor but with no show running: the view is drawn once, and no gesture is set
    // that would continue.
    if (!IsSlideShowRunning()) return Follow(context, message, Then::draw);
    gesture.kind = EventCode::slideShow;
    RunEngineLoopStep(message);
}

void ShowPreview(const EngineMessage& message, ResultCode code, const PictureResult& preview) {
    // A preview without pixels sends nothing, so the app gets no answer to that request.
    if (preview.pixels) SendResult(message, code, 0, preview);
}

void ShowMemo(EngineContext& context, const EngineMessage& message) {
    // Without a memo there is neither an answer nor a repaint.
    if (const auto memo = XwpFieldNavigation(context, message.record.as<MemoEvent>())) {
        SendResult(message, ResultCode::memo, 0, *memo);
        RepaintXwpView(context, SlideImages::kept);
        RunEngineLoopStep(message);
    }
}

// Enters or leaves the editor, or changes its layout.
void ApplyViewCommand(EngineContext& context, const EngineMessage& message) {
    // Tested before the drawing jobs are aborted, so that a command that cannot run does not stop
    // them for nothing.
    if (!CanStartEngineJob()) return;
    // Must come before the switch, so that no drawing job goes on while the mode or layout changes
    // under it.
    AbortRenderJobs();
    const auto mode = static_cast<EventCode>(message.event);
    // Only these two go to XwpSetViewMode; the remaining mode events, such as refreshMode, go to
    // SwitchEditMode.
    const bool isLayout = mode == EventCode::webLayout || mode == EventCode::printLayout;
    const bool changed = isLayout ? XwpSetViewMode(context, mode) : SwitchEditMode(context, mode);
    if (!changed) return;
    SendResult(message, ResultCodeOf(Number(message.code)));
    // An edited document is drawn right here, while the viewer needs a job.
    Follow(context, message, context.isEdited() ? Then::draw : Then::job);
}

void RunTextRequest(EngineContext& context, const EngineMessage& message) {
    // The codes listed here never reach the request table's text worker; to run a request through
    // the table, leave it to the default case.
    switch (message.code) {
        case MessageCode::editMode:
        case MessageCode::viewMode:
        case MessageCode::webLayout:
        case MessageCode::printLayout:
        case MessageCode::refreshMode:
            return ApplyViewCommand(context, message);
        case MessageCode::touch:
            return Touch(context, message);
        case MessageCode::insertTable:
            return InsertTable(context, message);
        case MessageCode::findText:
            return FindText(context, message);
        case MessageCode::slideShow:
            return ShowSlides(context, message);
        case MessageCode::fontPreview:
            return ShowPreview(message, ResultCode::fontPreview,
                               DrawFontPreview(message.record.as<FontEvent>()));
        case MessageCode::borderPreview:
            return ShowPreview(message, ResultCode::borderPreview,
                               DrawBorderPreview(message.record.as<BorderSample>()));
        case MessageCode::memo:
            return ShowMemo(context, message);
        default:
            return RunEditAction(context, message);
    }
}

// Compares the page and the page count before and after the request, and reports a difference to
// the app. The slides are read before the first look at both values. The lambda ends in 1 because
// AnswerOf needs a value and cannot work with void.
void DispatchEditMessageEx(EngineContext& context, const EngineMessage& message) {
    // Slides that a fling has not loaded must be loaded before they are edited.
    if (message.code >= MessageCode::editMode) AnswerOf([&] { return ReadVisibleSlides(context), 1; });
    // Copies, since the request may change both. Deleting a page on page 3 of 10, for example, can
    // leave page 3 of 9, which differs only in the count.
    const int32_t page = context.currentPage, pageCount = Globals().document.pageCount;
    RunTextRequest(context, message);
    // The app shows them, and gets no picture when only the caret has moved.
    const int32_t newPage = context.currentPage, newCount = Globals().document.pageCount;
    // If the last page move sent already has these two numbers, the request has reported them
    // itself, and a second result would repeat it.
    const bool isKnown = newPage == LastPageMove().page && newCount == LastPageMove().pageCount;
    if ((newPage != page || newCount != pageCount) && !isKnown)
        SendPageMoveResult(message, 1, newPage, newCount);
}

// ---- Spreadsheets

bool IsSheetRequest(MessageCode code) {
    const Request* row = FindRequest(code);
    // The one sheet request that is accepted without a row in the table.
    if (!row) return code == MessageCode::loadChartSheet;
    return row->sheet == InSheet::silent || row->sheet == InSheet::answered;
}

// These start a task after the sheet action; other requests continue with a loop step.
bool NeedsJob(MessageCode code) {
    return code == MessageCode::viewMode || code == MessageCode::webLayout ||
           code == MessageCode::refreshMode || code == MessageCode::editSheets;
}

void RunEventActionMessage(EngineContext& context, const EngineMessage& message) {
    // Drawn in the same way for sheets as for text, so it takes the text path and skips the sheet
    // action.
    if (message.code == MessageCode::fontPreview) return DispatchEditMessageEx(context, message);
    if (!IsSheetRequest(message.code)) return;
    // Relies on the mode codes being contiguous in MessageCode. Each code of the range other than
    // editMode clears editsSheet, and the flag is set before the action runs, whether or not that
    // succeeds.
    if (MessageCode::editMode <= message.code && message.code <= MessageCode::refreshMode) {
        context.editsSheet = message.code == MessageCode::editMode;
    }
    SheetActionResult result;
    // Filled in before the action, so that the result starts with the format and text of the
    // request.
    if (message.record.holds<ClipboardEvent>()) {
        const auto& clipboard = message.record.as<ClipboardEvent>();
        result.clipboard = {.documentKind = static_cast<int32_t>(DocumentKind::sheet),
                            .kind = clipboard.format,
                            .text = clipboard.text};
    }
    if (message.code == MessageCode::loadChartSheet) {
        // The flag is set while the action runs, and stays set afterwards only if the action
        // returns false. This request sends no result and starts no further work.
        context.chartSheetsLoaded = true;
        context.chartSheetsLoaded = !SheetAction(message, result);
        return;
    }
    const bool done = SheetAction(message, result);
    // Sent even if the action returned false; only the work after it depends on done.
    SendEventActionResult(message, result);
    if (!done) return;
    if (NeedsJob(message.code)) {
        StartEngineTask(message);
    } else {
        RunEngineLoopStep(message);
    }
}

}  // namespace

void SendEventActionResult(const EngineMessage& request, SheetActionResult result) {
    const Request* row = FindRequest(request.code);
    // Compares by the order of InSheet: a row below answered, or no row at all, sends nothing.
    if (!row || row->sheet < InSheet::answered) return;
    // The app uses these values to identify its requests.
    if (request.record.holds<TouchEvent>()) {
        // Replaces what the action has put into the first value. The result was passed by value,
        // so the caller's own copy does not change.
        result.values[0] = static_cast<uint16_t>(request.record.as<TouchEvent>().kind);
    } else if (request.record.holds<EditSheetsEvent>()) {
        result.values[0] = static_cast<uint16_t>(request.record.as<EditSheetsEvent>().action);
    }
    SendResult(request, row->answer, 0, std::move(result));
}

bool SheetAction(const EngineMessage& message, SheetActionResult& result) {
    EngineContext* context = GetEngineContext();
    // Returns false with the result untouched if there is no context or the canvas is not one for
    // sheets.
    if (!context || !IsSheetCanvas()) return false;
    const bool isForAnyView = message.code == MessageCode::editMode || message.code == MessageCode::save ||
                              message.code == MessageCode::loadChartSheet;
    // When the context shows another kind of document, only the three codes above get through.
    if (context->kind != DocumentKind::sheet && !isForAnyView) return false;
    return DispatchSheetAction(*context, message, result);
}

// The canvas is tested first, so the exceptions for any view matter only outside sheets. Without a
// context the request is dropped without an answer.
void DispatchEditMessage(const EngineMessage& message) {
    EngineContext* context = GetEngineContext();
    if (!context) return;
    // These also work for a document in the viewer.
    const bool isForAnyView = message.code == MessageCode::editMode ||
                              message.code == MessageCode::refreshMode ||
                              message.code == MessageCode::slideShow;
    if (IsSheetCanvas())
        RunEventActionMessage(*context, message);
    else if (context->isEdited() || isForAnyView)
        DispatchEditMessageEx(*context, message);
    else if (const auto key = static_cast<EventCode>(message.code);
             EventCode::caretUp <= key && key <= EventCode::caretRight)
        ArrowPageAction(key, message.dispatcher);
}

}  // namespace kx
