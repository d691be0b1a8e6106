#include "engine/viewer/workbook/sheet_actions.h"

#include "engine/api/protocol/events_document.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/common/task.h"
#include "engine/sheet/frame/commands.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

using namespace sheet;

void StartSheetView(EngineContext& context) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    context.kind = DocumentKind::sheet;
    context.editsSheet = true;
    UpdateZoomRange(context);
    if (!AllocateViewBuffers(context, GetScreenWidth(), GetScreenHeight()))
        throw EngineError(kErrorOutOfMemory);
    SheetView& view = PushViewToSheetFrame(context, *frame);
    // Where the user has left it.
    if (const auto [row, column] = context.grid.first; row > 0 || column > 0) view.scrollTo({row, column});
    PullViewFromSheetFrame(context, *frame);
}

bool SelectWorksheet(EngineContext& context, int32_t page) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    if (page == kLastPage) page = frame->tabCount();
    if (page < 1 || page > frame->tabCount() || !LoadDocumentPage(context, page)) return false;
    PushViewToSheetFrame(context, *frame);
    PullViewFromSheetFrame(context, *frame);
    return true;
}

bool SetSheetZoom(EngineContext& context, int32_t zoom) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    SheetView& view = PushViewToSheetFrame(context, *frame);
    context.zoom = LimitZoom(context, zoom);
    view.setZoom(context.zoom, context.zoomCentre);
    PullViewFromSheetFrame(context, *frame);
    return true;
}

VxPoint ScrollSheetBy(EngineContext& context, VxPoint delta) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const VxPoint moved = PushViewToSheetFrame(context, *frame).scrollBy(delta);
    PullViewFromSheetFrame(context, *frame);
    return moved;
}

uint32_t GetSheetScrollBits(const EngineContext& context) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return 0;
    SheetView& view = PushViewToSheetFrame(context, *frame);
    const auto bit = [&](VxPoint way, uint32_t value) { return view.canScroll(way) ? value : 0; };
    return bit({-1, 0}, kCanScrollLeft) | bit({0, -1}, kCanScrollUp) | bit({1, 0}, kCanScrollRight) |
           bit({0, 1}, kCanScrollDown);
}

// ---- Actions

namespace {

constexpr uint16_t kShiftKey = 16, kControlKey = 17;

// A request without a record has the record's defaults.
template <typename Record>
Record RecordOf(const EngineMessage& message) {
    return message.record.holds<Record>() ? message.record.as<Record>() : Record{};
}

int32_t Save(xlsFrame& frame, const SaveEvent& request) {
    Status().save.state = SaveState::saving;
    const int32_t status = frame.save(request.path, request.isTemporary);
    Status().save.result = status == kDone ? 0 : status;
    return status;
}

int32_t ShiftCells(xlsFrame& frame, const SheetInsertEvent& request) {
    enum Kind : uint16_t { kSideways, kDownwards, kWholeRows, kWholeColumns };
    if (request.kind == kWholeRows || request.kind == kWholeColumns)
        return insertDeleteLines(frame, request.kind == kWholeRows ? Lines::rows : Lines::columns, 1,
                                 request.insert);
    return insertDeleteCells(frame, request.kind == kDownwards ? ShiftAxis::Vertical : ShiftAxis::Horizontal,
                             request.insert);
}

int32_t RunCommand(xlsFrame& frame, EventCode event, const EngineMessage& message) {
    const auto linesOf = [&](EventCode ofRows) { return event == ofRows ? Lines::rows : Lines::columns; };
    switch (event) {
        case EventCode::undo:
            return undo(frame);
        case EventCode::discardFormatChange:
            return undo(frame, true);
        case EventCode::redo:
            return redo(frame);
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
        case EventCode::deleteCharacter:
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
        default:
            // Each of the two passes over the other's codes.
            return setAlignment(frame, {Number(event), Number(event)});
    }
}

// The page of the viewer is made from the sheet, and its number may be another now.
void FollowWorkbook(EngineContext& context, xlsFrame& frame) {
    frame.workbook().recalculate(true);
    if (context.pages.count() > frame.tabCount()) context.pages.clear();
    if (!context.isReading) LoadDocumentPage(context, frame.activeTab() + 1);
    context.currentPage = frame.activeTab() + 1;
}

int32_t RunAction(EngineContext& context, xlsFrame& frame, const EngineMessage& message) {
    if (message.code == MessageCode::save) return Save(frame, RecordOf<SaveEvent>(message));
    SheetView& view = PushViewToSheetFrame(context, frame);
    const auto event = static_cast<EventCode>(message.code);
    if (EventCode::caretUp <= event && event <= EventCode::caretPageDown) {
        const KeyEvent key = RecordOf<KeyEvent>(message);
        moveCursor(view, event, key.modifier == kShiftKey || key.extend, key.modifier == kControlKey);
        return kDone;
    }
    switch (event) {
        case EventCode::editMode:
        case EventCode::viewMode:
        case EventCode::refreshMode:
        case EventCode::focusSheet:
            return kDone;
        case EventCode::touch:
            if (Globals().gesture.kind == EventCode::flick) Globals().gesture.clear();
            return frame.pointer.touch(view, RecordOf<TouchEvent>(message)) ? kDone : kNothingDone;
        case EventCode::freezePanes:
            view.toggleFreezePanes();
            frame.noteChange();
            return kDone;
        case EventCode::recalculate:
            frame.workbook().recalculateNow();
            return kDone;
        default:
            break;
    }
    // Neither a search nor a save may find a change half made.
    const NoYield noYield;
    const int32_t status = RunCommand(frame, event, message);
    if (status == kDone) FollowWorkbook(context, frame);
    return status;
}

}  // namespace

bool DispatchSheetAction(EngineContext& context, const EngineMessage& message, SheetActionResult& result) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    result.status = RunAction(context, *frame, message);
    if (context.kind == DocumentKind::sheet) PullViewFromSheetFrame(context, *frame);
    return result.status >= kDone;
}

}  // namespace kx
