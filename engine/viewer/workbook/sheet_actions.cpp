#include "engine/viewer/workbook/sheet_actions.h"

#include "engine/api/protocol/events_document.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/sheet/frame/frame.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

using sheet::GetSheetFrame;
using sheet::xlsFrame;

void StartSheetView(EngineContext& context) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    context.kind = DocumentKind::sheet;
    context.editsSheet = true;
    UpdateZoomRange(context);
    if (!AllocateViewBuffers(context, GetScreenWidth(), GetScreenHeight()))
        throw EngineError(kErrorOutOfMemory);
    sheet::SheetView& view = PushViewToSheetFrame(context, *frame);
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
    sheet::SheetView& view = PushViewToSheetFrame(context, *frame);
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
    sheet::SheetView& view = PushViewToSheetFrame(context, *frame);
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
    Status().save.result = status == sheet::kDone ? 0 : status;
    return status;
}

int32_t RunAction(EngineContext& context, xlsFrame& frame, const EngineMessage& message) {
    if (message.code == MessageCode::save) return Save(frame, RecordOf<SaveEvent>(message));
    sheet::SheetView& view = PushViewToSheetFrame(context, frame);
    const auto event = static_cast<EventCode>(message.code);
    if (EventCode::caretUp <= event && event <= EventCode::caretPageDown) {
        const KeyEvent key = RecordOf<KeyEvent>(message);
        moveCursor(view, event, key.modifier == kShiftKey || key.extend, key.modifier == kControlKey);
        return sheet::kDone;
    }
    switch (event) {
        case EventCode::editMode:
        case EventCode::viewMode:
        case EventCode::refreshMode:
        case EventCode::focusSheet:
            return sheet::kDone;
        case EventCode::touch:
            return frame.pointer.touch(view, RecordOf<TouchEvent>(message)) ? sheet::kDone
                                                                            : sheet::kNothingDone;
        case EventCode::freezePanes:
            view.toggleFreezePanes();
            frame.noteChange();
            return sheet::kDone;
        case EventCode::recalculate:
            frame.workbook().recalculateNow();
            return sheet::kDone;
        default:
            return sheet::kNothingDone;
    }
}

}  // namespace

bool DispatchSheetAction(EngineContext& context, const EngineMessage& message, SheetActionResult& result) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    result.status = RunAction(context, *frame, message);
    if (context.kind == DocumentKind::sheet) PullViewFromSheetFrame(context, *frame);
    return result.status >= sheet::kDone;
}

}  // namespace kx
