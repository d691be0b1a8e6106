#include "engine/api/loop/edit_dispatch.h"

#include <algorithm>

#include "engine/api/loop/jobs.h"
#include "engine/api/protocol/edit_results.h"
#include "engine/api/state/globals.h"
#include "engine/api/view/actions_view.h"
#include "engine/api/view/navigation.h"
#include "engine/viewer/output/preview_images.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/edit_workers.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/view_state.h"
#include "engine/viewer/workbook/sheet_actions.h"

namespace kx {

namespace {

// ---- The table of workers

using Worker = int32_t (*)(EngineContext&, const EngineMessage&);

template <auto worker>
struct Call;
template <int32_t (*worker)(EngineContext&)>
struct Call<worker> {
    static int32_t run(EngineContext& context, const EngineMessage&) { return worker(context); }
};
template <typename Record, int32_t (*worker)(EngineContext&, const Record&)>
struct Call<worker> {
    static int32_t run(EngineContext& context, const EngineMessage& message) {
        if constexpr (std::is_same_v<Record, EngineMessage>)
            return worker(context, message);
        else
            return worker(context, message.record.as<Record>());
    }
};
template <auto worker>
constexpr Worker Run = Call<worker>::run;

// A worker that does several requests takes which one as its first argument.
template <auto worker, auto command>
struct CallAs;
template <typename Command, int32_t (*worker)(EngineContext&, Command), Command command>
struct CallAs<worker, command> {
    static int32_t run(EngineContext& context, const EngineMessage&) { return worker(context, command); }
};
template <typename Command, typename Record, int32_t (*worker)(EngineContext&, Command, const Record&),
          Command command>
struct CallAs<worker, command> {
    static int32_t run(EngineContext& context, const EngineMessage& message) {
        return worker(context, command, message.record.as<Record>());
    }
};
template <auto worker, auto command>
constexpr Worker RunAs = CallAs<worker, command>::run;

template <CaretKeyMode mode>
int32_t KeyMode(EngineContext& context, const EngineMessage& message) {
    return XwpKeyMode(context, mode, message.record.as<NumberEvent>().value);
}
int32_t Key(EngineContext& context, const EngineMessage& message) {
    return XwpKeyCommand(context, static_cast<EventCode>(message.code), message.record.as<KeyEvent>());
}
int32_t Slide(EngineContext& context, const EngineMessage& message) {
    return ApplySlideCommand(context, static_cast<EventCode>(message.event), message.record.as<SlideEvent>());
}
int32_t ObjectWidth(EngineContext& context, const EngineMessage& message) {
    return XwpFrameSize(context, {.width = message.record.as<NumberEvent>().value, .height = -1});
}
int32_t ObjectHeight(EngineContext& context, const EngineMessage& message) {
    return XwpFrameSize(context, {.width = -1, .height = message.record.as<NumberEvent>().value});
}

// What follows when a worker has changed something.
enum class Then : uint8_t {
    nothing,
    draw,
    drawAll,  // and forget what was noted as changed: the worker has dealt with it
    job,      // the worker has drawn; a page may still have to be read
};

// When the app is told what came of it.
enum class Told : uint8_t {
    ofChanges,
    always,
    evenOfFailures,  // with -1
    never,
};

struct EditAction {
    int code;
    Worker run;
    Then then = Then::draw;
    Told told = Told::ofChanges;
};

// By the codes of their messages, which are those of the requests (event_codes.h) but for a few that
// message_codes.h names.
constexpr EditAction kEditActions[] = {
    {263, RunAs<XwpUndoRedo, UndoStep::undo>},
    {264, RunAs<XwpUndoRedo, UndoStep::redo>},
    {265, RunAs<XwpAlignment, TextAlignment::left>},
    {266, RunAs<XwpAlignment, TextAlignment::right>},
    {267, RunAs<XwpAlignment, TextAlignment::centre>},
    {268, RunAs<XwpAlignment, TextAlignment::justified>},
    {269, RunAs<XwpAlignment, TextAlignment::top>},
    {270, RunAs<XwpAlignment, TextAlignment::middle>},
    {271, RunAs<XwpAlignment, TextAlignment::bottom>},
    {273, Key, Then::drawAll},
    {274, Key, Then::drawAll},
    {275, Key, Then::drawAll},
    {276, Key, Then::drawAll},
    {277, Key, Then::drawAll},
    {278, Key, Then::drawAll},
    {279, Key, Then::drawAll},
    {280, Key, Then::drawAll},
    {281, Key, Then::drawAll},
    {282, Key, Then::drawAll},
    {283, Key, Then::drawAll},
    {285, Run<XwpClipboardCommand>, Then::draw, Told::never},
    {286, Run<XwpClipboardCommand>, Then::draw, Told::never},
    {287, Run<XwpClipboardCommand>, Then::draw, Told::never},
    {288, Run<XwpSelectAll>},
    {289, Run<XwpCharFormat>, Then::drawAll},
    {292, RunAs<XwpContinuousLayout, true>},
    {293, RunAs<XwpContinuousLayout, false>},
    {294, Run<XwpObjectStyle>},
    {295, Run<XwpInsertLine>},
    {296, Run<XwpInsertShapeAt>},
    {297, Run<XwpObjectOrder>},
    {298, Run<XwpObjectPattern>},
    {299, Run<XwpTableBorderProperties>},
    {300, Run<XwpTableColour>},
    {301, Run<XwpEditFrameText>},
    {302, Run<XwpDeleteCommand>},
    {303, Run<XwpFrameSize>},
    {304, Run<XwpInvalidateView>},
    {305, Run<XwpSelectionProperties>},
    {306, Run<XwpInsertShape>},
    {307, Run<XwpCharFormat>, Then::drawAll},
    {308, Run<XwpDiscardFormatChange>},
    {313, Run<XwpApplyStyleByIndex>},
    {320, Run<XwpSetNoteObjectStyle>},
    {322, Run<XwpGroupObjects>},
    {323, Run<XwpAlignObjects>},
    {324, Run<XwpTapCaretFlag>},
    {325, Run<XwpRotateHandleFlags>},
    {326, Run<XwpTableBorders>},
    {327, Run<XwpRotateFrame>},
    {328, ObjectWidth},
    {329, ObjectHeight},
    {336, Run<XwpClipboardCommand>, Then::draw, Told::never},
    {338, RunAs<XwpUndoRedo, UndoStep::undoAll>},
    {339, RunAs<XwpUndoRedo, UndoStep::redoAll>},
    {512, Run<XwpInsertPicture>, Then::draw, Told::evenOfFailures},
    {514, Run<XwpPageCaret>, Then::drawAll},
    {515, KeyMode<CaretKeyMode::leaveCells>},
    {516, KeyMode<CaretKeyMode::cellOperation>},
    {517, KeyMode<CaretKeyMode::extend>},
    {518, KeyMode<CaretKeyMode::plain>},
    {519, KeyMode<CaretKeyMode::table>},
    {520, Run<XwpBullets>},
    {521, Run<XwpNumbering>},
    {522, Run<ResetWpVisibleArea>},
    {523, RunAs<ResetVisibleAreaWithOption, true>},
    {524, RunAs<ResetVisibleAreaWithOption, false>},
    {525, RunAs<XwpTableCommand, TableCommand::insert>},
    {526, RunAs<XwpTableCommand, TableCommand::remove>},
    {527, RunAs<XwpTableCommand, TableCommand::merge>},
    {528, RunAs<XwpTableCommand, TableCommand::split>},
    {529, RunAs<XwpListLevel, true>},
    {530, RunAs<XwpListLevel, false>},
    {531, Run<XwpBookmarkCommand>},
    {532, Run<XwpHyperlinkCommand>},
    {533, Run<XwpPopupOffset>},
    {534, Run<XwpParagraphFormat>},
    {537, Run<XwpDragSelectionHandle>, Then::drawAll},
    {538, Run<XwpInsertText>, Then::drawAll},
    {539, Run<XwpLineSpacingRule>},
    {540, Run<XwpSetPageColumns>},
    {543, Run<XwpChartCommand>},
    {546, RunAs<XwpTableCommand, TableCommand::equalRows>},
    {547, RunAs<XwpTableCommand, TableCommand::equalColumns>},
    {548, RunAs<XwpTableCommand, TableCommand::equalBoth>},
    {549, Run<XwpFrameWrap>},
    {550, Run<XwpPageSetup>},
    {551, RunAs<XwpFormatCopy, true>},
    {552, RunAs<XwpFormatCopy, false>},
    {553, Run<XwpToggleFitWidth>},
    {561, Run<XwpTableStyle>},
    {562, Run<XwpReadAloud>, Then::nothing, Told::never},
    {563, Run<XwpEndEdit>},
    {564, RunAs<XwpPageCommand, PageCommand::move>},
    {565, RunAs<XwpPageCommand, PageCommand::remove>},
    {566, RunAs<XwpPageCommand, PageCommand::insertFilled>},
    {567, Run<XwpSetCurrentPageWord>},
    {568, Run<XwpInsertSignature>, Then::draw, Told::evenOfFailures},
    {569, Run<XwpDeleteSignature>, Then::draw, Told::evenOfFailures},
    {576, RunAs<XwpPageCommand, PageCommand::insertPlain>},
    {577, RunAs<XwpPageCommand, PageCommand::duplicate>},
    {578, Run<XwpSetWrapOption>},
    {1024, Slide},
    {1025, Slide},
    {1026, Run<InsertObjectAtPoint>},
    {1027, Slide},
    {1028, Slide},
    {1029, Slide},
    {1030, Run<SetSlideNoteFrameText>, Then::nothing},
    {1031, Slide},
    {1032, Run<MakeSlideThumbnails>, Then::nothing, Told::never},
    {1033, Run<MakeSlideThumbnails>, Then::nothing, Told::never},
    {1035, Run<MakeSlideThumbnails>, Then::draw, Told::never},
    {1036, Run<MakeSlideThumbnails>, Then::nothing, Told::never},
    {1037, Run<MakeSlideThumbnails>, Then::nothing, Told::never},
    {1280, Run<SetPenDrawMode>, Then::job, Told::never},
    {1281, Run<XwpDeleteMarkedObjects>, Then::job, Told::never},
    {1282, Run<XwpToggleNoteOption>, Then::job, Told::never},
    {1283, Run<SetPenColor>, Then::nothing, Told::never},
    {1284, Run<SetPenOption>, Then::nothing, Told::never},
    {1285, Run<SetPenSize>, Then::nothing, Told::never},
    {1286, Run<VxIsHighlightArea>, Then::nothing, Told::always},
    {1287, Run<XwpApplyLinkRun>, Then::job, Told::never},
    {1288, Run<XwpRemoveLinkRun>, Then::job, Told::never},
    {1289, Run<ForwardPenPoints>, Then::draw, Told::never},
    {1290, Run<XwpSelectLinkRun>, Then::job, Told::never},
    {1291, Run<XwpRenewPage>, Then::job, Told::never},
    {1293, Run<XwpSetFrameText>, Then::job, Told::never},
    {1295, Run<XwpSetSelectedFrameText>, Then::draw, Told::always},
    {1296, Run<XwpSetViewPosition>, Then::draw, Told::always},
    {1297, Run<XwpFillNoteFields>, Then::draw, Told::always},
    {1298, Run<XwpInsertTextAtCaret>, Then::draw, Told::always},
    {1299, Run<VxAddExternalUndoObject>, Then::job, Told::never},
    {1300, Run<XwpPlaceCaretAtPoint>, Then::draw, Told::always},
};
static_assert(std::ranges::is_sorted(kEditActions, {}, &EditAction::code));

// ---- Answers of text and slides

// What a worker answers. One that fails has changed nothing that could be shown.
template <typename Work>
int32_t AnswerOf(Work work, int32_t failure = 0) {
    try {
        return work();
    } catch (const std::exception&) {
        NoteCaughtError("edit");
        return failure;
    }
}

void Follow(EngineContext& context, const EngineMessage& message, Then then) {
    switch (then) {
        case Then::nothing:
            break;
        case Then::draw:
        case Then::drawAll:
            RepaintXwpView(context, then == Then::drawAll);
            RunEngineLoopStep(message);
            break;
        case Then::job:
            StartEngineTask(message);
            break;
    }
}

bool IsUndo(MessageCode code) {
    return code == MessageCode::undo || code == MessageCode::redo || code == MessageCode::undoAll ||
           code == MessageCode::redoAll;
}

void RunEditAction(EngineContext& context, const EngineMessage& message) {
    const int code = Number(message.code);
    const auto action = std::ranges::lower_bound(kEditActions, code, {}, &EditAction::code);
    if (action == std::end(kEditActions) || action->code != code) return;
    int32_t value = AnswerOf([&] { return action->run(context, message); });
    const bool changed = value > 0;
    if (action->told == Told::evenOfFailures && !changed) value = -1;
    if (action->told != Told::never && (changed || action->told != Told::ofChanges)) {
        SendResult(message, EditResultCode(message.code), value,
                   IsUndo(message.code) ? AnyRecord(UndoResult{}) : AnyRecord());
    }
    if (changed) Follow(context, message, action->then);
}

// ---- Requests with a way of their own

// The worker says what the touch has changed; only some of that is seen.
void Touch(EngineContext& context, const EngineMessage& message) {
    constexpr int32_t kRepaint[] = {1, 3, 7, 9, 11, 12, 14, 16};
    const auto& touch = message.record.as<TouchEvent>();
    const int32_t change = XwpTouchEvent(context, touch);
    if (std::ranges::find(kRepaint, change) != std::end(kRepaint)) RepaintXwpView(context, false);
    SendResult(message, EditResultCode(message.code), static_cast<int32_t>(touch.kind));
    RunEngineLoopStep(message);
}

// 0 stands for a table that is there, everything else for the reason why it is not.
void InsertTable(EngineContext& context, const EngineMessage& message) {
    constexpr int32_t kCannotInsert = 2;
    const int32_t failure = AnswerOf(
        [&] { return XwpInsertTable(context, message.record.as<InsertTableEvent>()); }, kCannotInsert);
    SendResult(message, EditResultCode(message.code), failure);
    if (failure == 0) Follow(context, message, Then::draw);
}

void FindText(EngineContext& context, const EngineMessage& message) {
    const int32_t found = AnswerOf([&] { return XwpFindText(context, message.record.as<FindTextEvent>()); });
    SendSearchResult(message, found);
    if (found > 0) Follow(context, message, Then::draw);
}

// Slides that are shown move on at the ticks of the app's timer.
void ShowSlides(EngineContext& context, const EngineMessage& message) {
    GestureState& gesture = Globals().gesture;
    gesture.clear();
    if (AnswerOf([&] { return ShowSlide(context, message); }) <= 0) return;
    if (!IsSlideShowRunning()) return Follow(context, message, Then::draw);
    gesture.kind = EventCode::slideShow;
    RunEngineLoopStep(message);
}

void ShowPreview(const EngineMessage& message, ResultCode code, const PictureResult& preview) {
    if (preview.pixels) SendResult(message, code, 0, preview);
}

void ShowMemo(EngineContext& context, const EngineMessage& message) {
    if (const auto memo = XwpFieldNavigation(context, message.record.as<MemoEvent>())) {
        SendResult(message, ResultCode::memo, 0, *memo);
        RepaintXwpView(context, false);
        RunEngineLoopStep(message);
    }
}

// Into the editor and out of it, or from one of its layouts to another.
void ChangeMode(EngineContext& context, const EngineMessage& message) {
    if (!CanStartEngineJob()) return;
    EndDrawing();
    const auto mode = static_cast<EventCode>(message.event);
    const bool isLayout = mode == EventCode::webLayout || mode == EventCode::printLayout;
    const bool changed = isLayout ? XwpSetViewMode(context, mode)
                                  : SwitchEditMode(context, mode, message.record.as<ViewModeEvent>());
    if (!changed) return;
    SendResult(message, ResultCodeOf(Number(message.code)));
    Follow(context, message, context.isEdited() ? Then::draw : Then::job);
}

void EditText(EngineContext& context, const EngineMessage& message) {
    switch (message.code) {
        case MessageCode::editMode:
        case MessageCode::viewMode:
        case MessageCode::webLayout:
        case MessageCode::printLayout:
        case MessageCode::refreshMode:
            return ChangeMode(context, message);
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

// ---- Spreadsheets

bool IsSheetRequest(int code) {
    constexpr std::pair<int, int> kCodes[] = {
        {30, 30},   {256, 258}, {260, 260}, {263, 273}, {275, 289}, {294, 294}, {299, 299},
        {302, 303}, {307, 308}, {326, 326}, {336, 336}, {512, 512}, {768, 801}, {1023, 1023},
    };
    return std::ranges::any_of(kCodes,
                               [&](auto& range) { return range.first <= code && code <= range.second; });
}

bool NeedsJob(MessageCode code) {
    return code == MessageCode::viewMode || code == MessageCode::webLayout ||
           code == MessageCode::refreshMode || code == MessageCode::editSheets;
}

void RunEventActionMessage(EngineContext& context, const EngineMessage& message) {
    if (!IsSheetRequest(Number(message.code))) return;
    if (MessageCode::editMode <= message.code && message.code <= MessageCode::refreshMode) {
        context.editsSheet = message.code == MessageCode::editMode;
    }
    SheetActionResult result;
    if (message.record.holds<ClipboardEvent>()) {
        const auto& clipboard = message.record.as<ClipboardEvent>();
        result.clipboard = {.documentKind = 2, .kind = clipboard.format, .text = clipboard.text};
    }
    if (message.code == MessageCode::loadChartSheet) {
        context.chartSheetsLoaded = true;
        context.chartSheetsLoaded = !SheetAction(message, result);
        return;
    }
    const bool done = SheetAction(message, result);
    SendEventActionResult(message, result);
    if (!done) return;
    if (NeedsJob(message.code)) {
        StartEngineTask(message);
    } else {
        RefitAndRenderView(context);
        RunEngineLoopStep(message);
    }
}

}  // namespace

bool SheetAction(const EngineMessage& message, SheetActionResult& result) {
    EngineContext* context = GetEngineContext();
    if (!context || !IsSheetCanvas()) return false;
    const bool isForAnyView = message.code == MessageCode::editMode || message.code == MessageCode::save ||
                              message.code == MessageCode::loadChartSheet;
    if (context->kind != DocumentKind::sheet && !isForAnyView) return false;
    return DispatchSheetAction(*context, message, result);
}

void DispatchEditMessage(const EngineMessage& message) {
    EngineContext* context = GetEngineContext();
    if (!context) return;
    // These serve a document that is only shown too.
    const bool isForAnyView =
        message.code == MessageCode::editMode || message.code == MessageCode::refreshMode;
    if (IsSheetCanvas())
        RunEventActionMessage(*context, message);
    else if (context->isEdited() || isForAnyView)
        EditText(*context, message);
    else if (const auto key = static_cast<EventCode>(message.code);
             EventCode::caretUp <= key && key <= EventCode::caretRight)
        ArrowKeyRequest(key, message.dispatcher);
}

}  // namespace kx
