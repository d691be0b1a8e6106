#include "engine/viewer/workbook/sheet_requests.h"

#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/gui_event_record.h"
#include "engine/sheet/edit/filter_menus.h"
#include "engine/sheet/frame/commands.h"
#include "engine/sheet/input/key_input.h"
#include "engine/viewer/open/request_picture.h"
#include "engine/xwp/model/settings.h"

namespace kx {

using namespace sheet;

namespace {

// Those of the filter and of charts are numbered apart from their messages.
EventCode EventOf(const EngineMessage& message) {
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

int32_t ShiftCells(xlsFrame& frame, const SheetInsertEvent& request) {
    enum Kind : uint16_t { kSideways, kDownwards, kWholeRows, kWholeColumns };
    if (request.kind == kWholeRows || request.kind == kWholeColumns)
        return insertDeleteLines(frame, request.kind == kWholeRows ? Lines::rows : Lines::columns, 1,
                                 request.insert);
    return insertDeleteCells(frame, request.kind == kDownwards ? ShiftAxis::Vertical : ShiftAxis::Horizontal,
                             request.insert);
}

int32_t InsertImage(xlsFrame& frame, const ImageEvent& request) {
    constexpr int32_t kUnreadable = -3;
    SharedBytes file = PictureFileOf(request, PixelsAs::jpegUnlessTransparent);
    return file ? insertPicture(frame, std::move(file), {request.width, request.height}) : kUnreadable;
}

int32_t Paste(xlsFrame& frame, const ClipboardEvent& request, CopyMode mode) {
    constexpr uint16_t kPictureFile = 2;
    if (request.format != kPictureFile || frame.clipboard.isOwn(request.text))
        return paste(frame, request.text, mode);
    return frame.controller.endEdit() ? InsertImage(frame, {.path = request.text}) : kEntryStaysOpen;
}

bool WantsUndoStep(const EngineMessage& message) {
    if (message.event == Number(EventCode::fontAttributesWithUndo))
        return RecordOf<FontEvent>(message).recordUndo;
    return message.event != Number(EventCode::bordersWithUndo) || RecordOf<BordersEvent>(message).recordUndo;
}

// No entry is open.
int32_t RunCommand(xlsFrame& frame, EventCode event, const EngineMessage& message,
                   SheetActionResult& result) {
    const ScopedValue recording(frame.recordsSteps, WantsUndoStep(message));
    const auto linesOf = [&](EventCode ofRows) { return event == ofRows ? Lines::rows : Lines::columns; };
    switch (event) {
        case EventCode::viewMode:
            return kDone;
        case EventCode::selectAll:
            frame.selection().select({}, {kLastRow, kLastColumn}, frame.sheet().window.firstVisible);
            return kDone;
        case EventCode::freezePanes:
            frame.view().toggleFreezePanes();
            frame.noteChange();
            return kDone;
        case EventCode::recalculate:
            frame.workbook().recalculateNow();
            return kDone;
        case EventCode::sheetAlignment:
            return setAlignment(frame, RecordOf<SheetAlignmentEvent>(message));
        case EventCode::sheetColor:
            return setColor(frame, RecordOf<SheetColorEvent>(message));
        case EventCode::fontAttributes:
        case EventCode::fontAttributesWithUndo:
            return setFontAttributes(frame, RecordOf<FontEvent>(message));
        case EventCode::borders:
            return setBorder(frame, RecordOf<BordersEvent>(message));
        case EventCode::cellBorders:
            return setBorder(frame, RecordOf<CellBordersEvent>(message));
        case EventCode::sheetFormat:
            return setNumberFormat(frame, RecordOf<SheetFormatEvent>(message));
        case EventCode::wrapText:
            return toggleWrap(frame);
        case EventCode::mergeSheetCells:
            return toggleMerge(frame);
        case EventCode::clearFormats:
            return clearCells(frame, ClearMode::formats);
        case EventCode::clearContents:
            return clearCells(frame, ClearMode::contents);
        case EventCode::clearAll:
            return clearCells(frame, ClearMode::everything);
        case EventCode::shiftCells:
            return ShiftCells(frame, RecordOf<SheetInsertEvent>(message));
        case EventCode::insertRows:
        case EventCode::insertColumns: {
            const auto request = RecordOf<SheetInsertEvent>(message);
            return insertDeleteLines(frame, linesOf(EventCode::insertRows), request.kind, request.insert);
        }
        case EventCode::showRows:
        case EventCode::showColumns:
            return showLines(frame, linesOf(EventCode::showRows),
                             RecordOf<SheetLinesEvent>(message).value != 0);
        case EventCode::rowHeight:
        case EventCode::columnWidth: {
            const auto request = RecordOf<SheetLinesEvent>(message);
            const Lines lines = linesOf(EventCode::rowHeight);
            return request.fit ? fitLines(frame, lines) : setLineSize(frame, lines, request.value);
        }
        case EventCode::editSheets:
            return editSheets(frame, RecordOf<EditSheetsEvent>(message));
        case EventCode::pageBreak:
            return togglePageBreak(frame);
        case EventCode::protectSheet:
            return toggleProtection(frame);
        case EventCode::setComment:
        case EventCode::deleteComment:
            return setComment(frame, RecordOf<CommentEvent>(message).text);
        case EventCode::sheetFunction:
            return autoSum(frame, RecordOf<NumberEvent>(message).value);
        case EventCode::sort: {
            // The app's flag chooses between rows and columns; the sign of each key has its order.
            const auto request = RecordOf<SortEvent>(message);
            return sortCells(frame, request.ascending, request.keys);
        }
        case EventCode::toggleFilter: {
            const int32_t status = toggleAutoFilter(frame);
            result.values[0] = isAutoFilterRunning(frame.sheet());
            return status;
        }
        case EventCode::filterCommand:
            return sendFilterCommand(frame, RecordOf<FilterCommandEvent>(message));
        case EventCode::insertImage:
            return InsertImage(frame, RecordOf<ImageEvent>(message));
        case EventCode::insertChart:
            return insertChart(frame, RecordOf<InsertChartEvent>(message));
        case EventCode::chartTitle:
            return setChartTitleInfo(frame, RecordOf<ChartTitleEvent>(message));
        case EventCode::chartAxes:
            return setChartAxesInfo(frame, RecordOf<ChartAxesEvent>(message));
        case EventCode::chartDataLabels:
            return setChartDataLabels(frame, RecordOf<ChartDataLabelEvent>(message));
        case EventCode::chartFont:
            return setChartFont(frame, RecordOf<ChartFontEvent>(message));
        case EventCode::deleteObject:
            return deleteSelectedObjects(frame);
        case EventCode::resizeObject: {
            const auto request = RecordOf<ObjectSizeEvent>(message);
            return setObjectSize(frame, request.width, request.height);
        }
        case EventCode::objectAttributes: {
            const auto request = RecordOf<ObjectAttributesEvent>(message);
            return setObjectSize(frame, request.width, request.height);
        }
        default:
            // Each of the two passes over the other's codes.
            return setAlignment(frame, {Number(event), Number(event)});
    }
}

int32_t focusView(xlsFrame& frame) {
    if (frame.isAnySelectedSheetProtected()) return kSheetIsProtected;
    frame.pointer.setHoldFlag(false);
    frame.controller.beginEdit();
    return kDone;
}

// The requests that work on an open entry, or have their own way with it.
int32_t RunInput(xlsFrame& frame, EventCode event, const EngineMessage& message, SheetActionResult& result) {
    xlsSheetController& controller = frame.controller;
    const KeyEvent key = RecordOf<KeyEvent>(message);
    if (EventCode::caretUp <= event && event <= EventCode::caretPageDown)
        return onNavigationKey(frame, event, key.modifier == kShiftKey || key.extend,
                               key.modifier == kControlKey);
    switch (event) {
        case EventCode::editMode:
        case EventCode::refreshMode:
            return kDone;
        case EventCode::focusSheet:
            return focusView(frame);
        case EventCode::formulaRanges:
            return frame.isAnySelectedSheetProtected() ? kSheetIsProtected : kDone;
        case EventCode::inputField:
            result.values[0] = static_cast<uint16_t>(RecordOf<NumberEvent>(message).value);
            return endFieldEntry(frame, static_cast<FieldAction>(result.values[0]));
        case EventCode::sheetKey:
        case EventCode::insertCharacter:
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
            if (controller.hasChanges()) return kRequestNotApplicable;
            [[fallthrough]];
        default:
            return controller.endEdit() ? RunCommand(frame, event, message, result) : kEntryStaysOpen;
    }
}

}  // namespace

int32_t RunSheetRequest(xlsFrame& frame, const EngineMessage& message, SheetActionResult& result) {
    const EventCode event = EventOf(message);
    const auto touch = RecordOf<TouchEvent>(message);
    frame.isShiftHeld = touch.modifier == kShiftKey || RecordOf<KeyEvent>(message).modifier == kShiftKey;
    if (event == EventCode::touch) {
        // A drag works on the text that its press has found.
        const bool goesOn = touch.kind == TouchEvent::Kind::move || touch.kind == TouchEvent::Kind::up;
        if (!goesOn && frame.controller.isEditing()) frame.controller.takeField();
        return frame.pointer.dispatchPointer(touch) ? kDone : kNothingDone;
    }
    frame.pointer.cancel();
    if (frame.controller.isEditing() || event == EventCode::formulaRanges || event == EventCode::inputField)
        frame.controller.takeField();
    return RunInput(frame, event, message, result);
}

}  // namespace kx
