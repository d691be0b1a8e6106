/*
 * Turns one message of the app into one operation on the spreadsheet frame, and returns its
 * status. RunSheetRequest first settles the shift state, the pointer and the entry field; RunInput
 * then serves what works on an open entry or ends it in a special way; RunCommand looks up the
 * rest in a table. These stages share the frame, whose controller holds the entry being typed, and
 * a result record that some requests fill. The order matters: the field is read before the entry
 * is ended, and the entry must have ended before a table command runs.
 */
#include "engine/viewer/workbook/sheet_requests.h"

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/gui_event_record.h"
#include "engine/api/state/worker_call.h"
#include "engine/common/scoped_value.h"
#include "engine/common/text/utf8.h"
#include "engine/html/clipboard.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/input/key_input.h"
#include "engine/viewer/open/request_picture.h"
#include "engine/xwp/clip/clipboard.h"

namespace kx {

using namespace sheet;

namespace {

// The event codes of filter and chart requests differ from their message codes.
EventCode EventOf(const EngineMessage& message) {
    // Codes without a case are taken over by number, so the two enums must agree on them.
    switch (message.code) {
        case MessageCode::toggleFilter:
            return EventCode::toggleFilter;
        case MessageCode::filterCommand:
            return EventCode::filterCommand;
        case MessageCode::chartTitle:
            return EventCode::chartTitle;
        case MessageCode::chartAxes:
            return EventCode::chartAxes;
        case MessageCode::chartDataLabels:
            return EventCode::chartDataLabels;
        case MessageCode::chartFont:
            return EventCode::chartFont;
        default:
            return static_cast<EventCode>(message.code);
    }
}

// ---- Commands that require that no entry is open

int32_t ShowOnly(xlsFrame& frame) {
    // From here on RunCommand refuses all but the viewing events, until an editMode request clears
    // the flag in RunInput.
    frame.selection().clearShapes();
    frame.isViewOnly = true;
    return kDone;
}

int32_t SelectAll(xlsFrame& frame) {
    // The range reaches to the last row and column of the grid, not just to the last cell in use.
    frame.selection().select({}, {kLastRow, kLastColumn}, frame.getActiveSheet().window.firstVisible);
    return kDone;
}

int32_t ToggleFreezePanes(xlsFrame& frame) {
    // A chart sheet has no grid of cells to freeze, so this returns before a change is noted.
    if (frame.getActiveSheet().sheetKind == SheetKind::chartSheet) return kNothingDone;
    frame.view().toggleFreezePanes();
    frame.noteChange();
    return kDone;
}

int32_t Recalculate(xlsFrame& frame) {
    frame.getWorkbook().recalculateNow();
    return kDone;
}

// Instantiated for two records that setBorder accepts alike, so that each row of the table names
// the record its message carries.
template <typename Borders>
int32_t SetBorders(xlsFrame& frame, const Borders& request) {
    return setBorder(frame, request);
}

// The app's number becomes a CellShift unchanged, so the two numberings must match.
int32_t ShiftCells(xlsFrame& frame, const SheetInsertEvent& request) {
    return insertDeleteCells(frame, static_cast<CellShift>(request.kind), request.insert);
}

// `lines` is not in the record: the row of the table binds it, so one function serves rows and
// columns. ShowLines and ResizeLines work the same way.
int32_t InsertLines(xlsFrame& frame, Lines lines, const SheetInsertEvent& request) {
    return insertDeleteLines(frame, lines, request.kind, request.insert);
}

// Any value but 0 counts as true, also a negative one.
int32_t ShowLines(xlsFrame& frame, Lines lines, const SheetLinesEvent& request) {
    return showLines(frame, lines, request.value != 0);
}

// `fit` takes precedence: if it is set, the value of the record is ignored.
int32_t ResizeLines(xlsFrame& frame, Lines lines, const SheetLinesEvent& request) {
    return request.fit ? fitLines(frame, lines) : setLineSize(frame, lines, request.value);
}

// Stands in the table for setting and for deleting a comment; the two requests differ here only in
// the text they bring.
int32_t SetComment(xlsFrame& frame, const CommentEvent& request) { return setComment(frame, request.text); }

int32_t InsertFunction(xlsFrame& frame, const NumberEvent& request) { return autoSum(frame, request.value); }

// A flag selects rows or columns; the sign of each key is its sort order.
int32_t Sort(xlsFrame& frame, const SortEvent& request) {
    return sortCells(frame, request.ascending, request.keys);
}

// Returns kUnreadable before the frame is touched if no picture file can be made from the request.
// Paste also calls this, with a record that has only a path.
int32_t InsertImage(xlsFrame& frame, const ImageEvent& request) {
    constexpr int32_t kUnreadable = -3;
    const SharedBytes file = PictureFileOf(request, PixelsAs::jpegUnlessTransparent);
    if (!file) return kUnreadable;
    const auto insert = request.replace ? replacePicture : insertPicture;
    return insert(frame, file, {request.width, request.height});
}

// Serves two records that have nothing in common here but a width and a height.
template <typename Size>
int32_t ResizeObjects(xlsFrame& frame, const Size& request) {
    return setObjectSize(frame, request.width, request.height);
}

// One row of the table. The functions behind `run` take different records and extra arguments; Run
// and RunAs give them all this one signature.
struct SheetCommand {
    EventCode event;
    int32_t (*run)(xlsFrame&, const EngineMessage&);
};

// Searched by event from the front, so the order matters only if an event had two rows. An event
// without a row ends as an alignment in RunCommand, so a new command needs its row here, or its
// number goes to setAlignment.
constexpr SheetCommand kCommands[] = {
    {EventCode::viewMode, Run<ShowOnly>},
    {EventCode::selectAll, Run<SelectAll>},
    {EventCode::freezePanes, Run<ToggleFreezePanes>},
    {EventCode::recalculate, Run<Recalculate>},

    {EventCode::sheetAlignment, Run<setAlignment>},
    {EventCode::sheetColor, Run<setColor>},
    {EventCode::fontAttributes, Run<setFontAttributes>},
    {EventCode::fontAttributesWithUndo, Run<setFontAttributes>},
    {EventCode::borders, Run<SetBorders<BordersEvent>>},
    {EventCode::cellBorders, Run<SetBorders<CellBordersEvent>>},
    {EventCode::sheetFormat, Run<setNumberFormat>},
    {EventCode::wrapText, Run<toggleWrap>},
    {EventCode::mergeSheetCells, Run<toggleMerge>},
    {EventCode::clearFormats, RunAs<clearCells, ClearMode::formats>},
    {EventCode::clearContents, RunAs<clearCells, ClearMode::contents>},
    {EventCode::clearAll, RunAs<clearCells, ClearMode::everything>},

    {EventCode::shiftCells, Run<ShiftCells>},
    {EventCode::insertRows, RunAs<InsertLines, Lines::rows>},
    {EventCode::insertColumns, RunAs<InsertLines, Lines::columns>},
    {EventCode::showRows, RunAs<ShowLines, Lines::rows>},
    {EventCode::showColumns, RunAs<ShowLines, Lines::columns>},
    {EventCode::rowHeight, RunAs<ResizeLines, Lines::rows>},
    {EventCode::columnWidth, RunAs<ResizeLines, Lines::columns>},

    {EventCode::editSheets, Run<editSheets>},
    {EventCode::pageBreak, Run<togglePageBreak>},
    {EventCode::protectSheet, Run<toggleProtection>},
    {EventCode::setComment, Run<SetComment>},
    {EventCode::deleteComment, Run<SetComment>},
    {EventCode::sheetFunction, Run<InsertFunction>},
    {EventCode::sort, Run<Sort>},
    {EventCode::toggleFilter, Run<toggleAutoFilter>},
    {EventCode::filterCommand, Run<sendFilterCommand>},

    {EventCode::insertImage, Run<InsertImage>},
    {EventCode::deleteObject, Run<deleteSelectedObjects>},
    {EventCode::resizeObject, Run<ResizeObjects<ObjectSizeEvent>>},
    {EventCode::objectAttributes, Run<ResizeObjects<ObjectAttributesEvent>>},
    {EventCode::insertChart, Run<insertChart>},
    {EventCode::chartTitle, Run<setChartTitleInfo>},
    {EventCode::chartAxes, Run<setChartAxesInfo>},
    {EventCode::chartDataLabels, Run<setChartDataLabels>},
    {EventCode::chartFont, Run<setChartFont>},
};

// What is still possible while the frame is view-only. viewMode is included, so that asking for it
// twice is not refused.
bool IsForViewing(EventCode event) {
    return event == EventCode::viewMode || event == EventCode::selectAll || event == EventCode::recalculate;
}

// For that one event the app's recordUndo flag decides. Otherwise the answer is yes, and the
// record is not read as a FontEvent.
bool WantsUndoStep(const EngineMessage& message) {
    return message.event != Number(EventCode::fontAttributesWithUndo) ||
           RecordOf<FontEvent>(message).recordUndo;
}

// Expects that no entry is open: RunInput calls it only after endEdit succeeded.
int32_t RunCommand(xlsFrame& frame, EventCode event, const EngineMessage& message,
                   SheetActionResult& result) {
    if (frame.isViewOnly && !IsForViewing(event)) return kSheetIsProtected;
    // Set before the lookup, so that it also covers the alignments that have no row in the table.
    const ScopedValue recording(frame.recordsSteps, WantsUndoStep(message));
    const SheetCommand* command = std::ranges::find(kCommands, event, &SheetCommand::event);
    // All remaining requests are alignments. The code is passed as both values; setAlignment ignores the one
    // that does not apply.
    if (command == std::end(kCommands)) return setAlignment(frame, {Number(event), Number(event)});
    const int32_t status = command->run(frame, message);
    // The request only toggles, so the app learns the outcome from here. It is read after the
    // command, and also if that failed, so it is the state the sheet ended in.
    if (event == EventCode::toggleFilter) result.values[0] = isAutoFilterRunning(frame.getActiveSheet());
    return status;
}

// ---- Requests that work on an open entry, or end it in a special way

// What is no markup is text, however the app calls it.
bool IsMarkup(const ClipboardEvent& request) {
    // As kHtml, "\n <table>" is markup, since the first character that is not blank is '<', but "a
    // < b" is text. Blank text gives npos, which must be ruled out before the index is used.
    const size_t first = request.text.find_first_not_of(" \t\r\n");
    return request.format == kHtml && first != std::string::npos && request.text[first] == '<';
}

// Takes one of three ways: foreign markup is reduced to its text, the path of a foreign picture
// file becomes an image, and everything else goes to paste as it came.
int32_t Paste(xlsFrame& frame, const ClipboardEvent& request, CopyMode mode) {
    takeKeptClipboard(frame);
    if (IsMarkup(request) && !frame.clipboard.isOwn(request.text)) {
        const std::string text = Utf16ToUtf8(html::sheetTextOfMarkup(request.text));
        // Markup that holds no text for a sheet ends here, so that pasting it does not change the
        // cells.
        return text.empty() ? kNothingDone : paste(frame, text, mode);
    }
    if (request.format != kPictureFile || frame.clipboard.isOwn(request.text) ||
        request.text == nameOfCopiedObjects())
        return paste(frame, request.text, mode);
    // Here the text is the path of a picture. An open entry must be committed first; if it is
    // refused, no picture is inserted.
    return frame.controller.endEdit() ? InsertImage(frame, {.path = request.text}) : kEntryStaysOpen;
}

// The protection is tested first, so that no entry is opened on a protected sheet. One protected
// sheet among the selected ones is enough to refuse.
int32_t focusView(xlsFrame& frame) {
    if (frame.isAnySelectedSheetProtected()) return kSheetIsProtected;
    return frame.controller.beginEdit() ? kDone : kNothingDone;
}

int32_t RunInput(xlsFrame& frame, EventCode event, const EngineMessage& message, SheetActionResult& result) {
    xlsSheetController& controller = frame.controller;
    // A default record if the message carries another kind, so it can be read before the event is
    // known.
    const KeyEvent key = RecordOf<KeyEvent>(message);
    // Relies on the navigation events being numbered without gaps from caretUp to caretPageDown.
    // The modifier is a single value, so control together with extending is only possible through
    // `extend`.
    if (EventCode::caretUp <= event && event <= EventCode::caretPageDown)
        return onNavigationKey(frame, event, key.modifier == kShiftKey || key.extend,
                               key.modifier == kControlKey);
    switch (event) {
        case EventCode::editMode:
            frame.isViewOnly = false;
            return kDone;
        // Changes nothing. RunSheetRequest also leaves a pointer action alone for this event.
        case EventCode::refreshMode:
            return kDone;
        case EventCode::focusSheet:
            return focusView(frame);
        case EventCode::formulaRanges:
            return frame.isAnySelectedSheetProtected() ? kSheetIsProtected : kDone;
        case EventCode::inputField:
            // Cut to 16 bits, so -1 becomes 65535. The app gets back the same number that selects
            // the action.
            result.values[0] = static_cast<uint16_t>(RecordOf<NumberEvent>(message).value);
            return endFieldEntry(frame, static_cast<FieldAction>(result.values[0]));
        case EventCode::sheetKey:
        case EventCode::insertCharacter:
            // Only the tab key acts here; other keys report that nothing was done.
            return key.key == kTabKey ? onTabKey(frame, key.modifier == kShiftKey) : kNothingDone;
        case EventCode::deleteCharacter:
            return onDeleteKey(frame);
        case EventCode::copy:
            return copySelection(frame, result.clipboard);
        case EventCode::cut:
            return cutSelection(frame, result.clipboard);
        case EventCode::paste:
            return Paste(frame, RecordOf<ClipboardEvent>(message), CopyMode::everything);
        case EventCode::pasteSpecial:
            return Paste(frame, RecordOf<ClipboardEvent>(message), CopyMode::contents);
        case EventCode::undo:
        case EventCode::discardFormatChange:
            return undo(frame, event == EventCode::discardFormatChange);
        case EventCode::redo:
            return redo(frame);
        case EventCode::rowHeight:
        case EventCode::columnWidth:
            // Unlike other commands, these two do not commit typed changes but are turned down
            // while there are any. An entry without changes is ended below as usual.
            if (controller.hasChanges()) return kRequestNotApplicable;
            [[fallthrough]];
        default:
            // A refused entry stays open, and the command does not run at all.
            return controller.endEdit() ? RunCommand(frame, event, message, result) : kEntryStaysOpen;
    }
}

}  // namespace

int32_t RunSheetRequest(xlsFrame& frame, const EngineMessage& message, SheetActionResult& result) {
    const EventCode event = EventOf(message);
    const auto touch = RecordOf<TouchEvent>(message);
    // A message has one record, so one of the two is a default. Assigned on each request, so that
    // shift does not stick from an earlier one.
    frame.isShiftHeld = touch.modifier == kShiftKey || RecordOf<KeyEvent>(message).modifier == kShiftKey;
    if (event == EventCode::touch) {
        // A drag keeps the text of the entry from its start; only a new touch reads the app's input field
        // again.
        const bool goesOn = touch.kind == TouchEvent::Kind::move || touch.kind == TouchEvent::Kind::up;
        if (!goesOn && frame.controller.isEditing()) frame.controller.takeField();
        return frame.pointer.dispatchPointer(touch) ? kDone : kNothingDone;
    }
    // Touches have returned above, so any other request except a refresh ends a pointer action
    // before it can change the sheet.
    if (event != EventCode::refreshMode) frame.pointer.cancel();
    // For these two events the field is read even if no entry is open yet.
    if (frame.controller.isEditing() || event == EventCode::formulaRanges || event == EventCode::inputField)
        frame.controller.takeField();
    return RunInput(frame, event, message, result);
}

}  // namespace kx
