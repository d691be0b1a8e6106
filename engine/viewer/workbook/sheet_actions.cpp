/*
 * Connects the view held in the context with the frame of the open workbook, for zooming,
 * scrolling, changing sheets and carrying out the app's requests. The position and zoom exist on
 * both sides, so the view is pushed to the frame before it acts and pulled back after it has
 * moved. Requests enter through DispatchSheetAction, which runs them, lets the view follow any
 * change in the workbook and turns a lack of memory into a status. Without an open workbook, the
 * functions that the header offers for this do nothing and return false, zero or an empty
 * distance.
 */
#include "engine/viewer/workbook/sheet_actions.h"

#include <algorithm>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_sheet.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/sheet/frame/frame.h"
#include "engine/viewer/open/classify.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/output/print_pages.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_requests.h"
#include "engine/viewer/workbook/sheet_view.h"

namespace kx {

using namespace sheet;

void ResetSheetView(EngineContext& context) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    context.kind = DocumentKind::sheet;
    context.editsSheet = true;
    // The range has to be renewed first, since LimitZoom clamps to it; in the other order the zoom
    // would be held to the range from before.
    UpdateZoomRange(context);
    context.zoom = LimitZoom(context, context.zoom);
    if (!AllocateViewBuffers(context, GetScreenWidth(), GetScreenHeight()))
        throw EngineError(kErrorOutOfMemory);
    SheetView& view = PushViewToSheetFrame(context, *frame);
    // Restores the previous scroll position.
    if (const auto [row, column] = context.grid.first; row > 0 || column > 0)
        view.setScrollPosition({row, column});
    PullViewFromSheetFrame(context, *frame);
}

// Pages count from 1, tabs from 0. Nothing is pushed to the frame unless the page was loaded, so a
// failure leaves the frame's view as it was.
bool SelectWorksheet(EngineContext& context, int32_t page) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    if (page == kLastPage) page = frame->getTabCount();
    if (page < 1 || page > frame->getTabCount() || !LoadDocumentPage(context, page)) return false;
    PushViewToSheetFrame(context, *frame);
    PullViewFromSheetFrame(context, *frame);
    return true;
}

bool SetSheetZoom(EngineContext& context, int32_t zoom) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    // Pushed while context.zoom still has its old value; applyZoom then gets the new zoom together
    // with the point to zoom around.
    PushViewToSheetFrame(context, *frame);
    context.zoom = LimitZoom(context, zoom);
    frame->applyZoom(context.zoom, context.zoomCentre);
    PullViewFromSheetFrame(context, *frame);
    return true;
}

void ShowSheetFrom(EngineContext& context, GridPosition::Cell first, int32_t zoom) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    // Set before the push, unlike in SetSheetZoom: no point has to stay in place here, because the
    // given cell determines the position.
    context.zoom = LimitZoom(context, zoom);
    PushViewToSheetFrame(context, *frame).setScrollPosition({first.row, first.column});
    PullViewFromSheetFrame(context, *frame);
}

VxPoint ScrollSheetBy(EngineContext& context, VxPoint delta) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return {};
    const VxPoint moved = PushViewToSheetFrame(context, *frame).scrollByPixels(delta);
    // Once the content has shifted, what the pointer had begun no longer lies under the same
    // place. A scroll that moves nothing leaves it alone.
    if (moved != VxPoint()) frame->pointer.cancel();
    PullViewFromSheetFrame(context, *frame);
    return moved;
}

// Moves the content by the distance from its first pixel to the point. If the columns start at 40
// and the point is at 140, the start is 41 and the sheet scrolls by 99. A point before the start
// gives 0, so this never scrolls back.
void ScrollSheetTo(EngineContext& context, VxPoint point) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return;
    const xlsSheetLayout& layout = PushViewToSheetFrame(context, *frame).getLayout();
    const VxPoint start(layout.columns.contentStart() + 1, layout.rows.contentStart() + 1);
    ScrollSheetBy(context, {std::max(point.x - start.x, 0), std::max(point.y - start.y, 0)});
}

// Asks the view about one unit step in each direction. The push makes the answer fit the present
// context, which is const, and nothing is pulled back.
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

// Errors become the status that Save reports to the app. A cancelled job is thrown on, so that it
// isn't reported as a failed save.
int32_t ExportPdf(EngineContext& context, const SaveEvent& request) {
    try {
        return PrintPagesToPdf(context, request.path, request.pages) ? kDone : kSavedInPart;
    } catch (const EngineError& error) {
        if (error.code() == kJobCancelled) throw;
        NoteCaughtError("save");
        return error.code();
    }
}

int32_t Save(EngineContext& context, xlsFrame& frame, const SaveEvent& request) {
    Status().save.state = SaveState::saving;
    const bool isExport = GetExtensionLower(request.path) == ".pdf";
    const int32_t status = frame.controller.saveWithEntry([&] {
        return isExport ? ExportPdf(context, request) : frame.save(request.path, request.isTemporary);
    });
    // Later saves refer to this path, so it changes only after a complete save of the workbook
    // itself, not after a temporary copy, a PDF or a partial result.
    if (status == kDone && !request.isTemporary && !isExport) Globals().document.path = frame.path();
    Status().save.result = status == kDone ? 0 : status;
    return status;
}

std::vector<RefString> TabNames(const xlsFrame& frame) {
    std::vector<RefString> names;
    for (int32_t tab = 0; tab < frame.getTabCount(); ++tab) names.push_back(frame.getSheetOfTab(tab)->name());
    return names;
}

// Undo and redo may insert, delete, rename or move a sheet. The app hears it as if the user had asked for
// that.
void TellNewTabs(const EngineMessage& message, const std::vector<RefString>& before,
                 const std::vector<RefString>& now) {
    using enum EditSheetsEvent::Action;
    if (now == before) return;
    // The number of sheets decides first. With an equal number, the same names in another order
    // are a move, as A, B to B, A, and other names are a rename, as A, B to A, C.
    const auto action = now.size() > before.size()                 ? insert
                        : now.size() < before.size()               ? remove
                        : std::ranges::is_permutation(now, before) ? move
                                                                   : rename;
    SheetActionResult result{.status = kDone};
    result.values[0] = static_cast<uint16_t>(action);
    SendResult(message, ResultCode::editSheetsDone, 0, std::move(result));
}

int32_t RunAction(EngineContext& context, xlsFrame& frame, const EngineMessage& message,
                  SheetActionResult& result) {
    // Saving leaves before noYield is created, so the ban on yielding covers only the other
    // requests.
    if (message.code == MessageCode::save) return Save(context, frame, RecordOf<SaveEvent>(message));
    // A search or a save must not see a half-finished change.
    const NoYield noYield;
    PushViewToSheetFrame(context, frame);
    const int64_t revision = frame.revision();
    const bool isStep = message.code == MessageCode::undo || message.code == MessageCode::redo;
    // Names are collected only for undo and redo, and before the request runs, as TellNewTabs
    // needs both states to compare.
    const std::vector<RefString> tabs = isStep ? TabNames(frame) : std::vector<RefString>();
    const int32_t status = RunSheetRequest(frame, message, result);
    // Gliding on, the sheet would run away from what is touched or typed.
    const bool isUsed = message.code == MessageCode::touch || status > kNothingDone;
    if (isUsed && Globals().gesture.kind == EventCode::flick) Globals().gesture.clear();
    // Catches changed cells as well as a mere change of the active sheet: page 2 with active tab 0
    // gives 2 != 1.
    if (frame.revision() != revision || context.currentPage != frame.getActiveTab() + 1)
        frame.followUp([&] { FollowWorkbook(context, frame); });
    if (isStep) TellNewTabs(message, tabs, TabNames(frame));
    return status;
}

}  // namespace

// Recalculates before loading, so that the page is read with the new values. More stored pages
// than tabs means that a sheet has gone and the page numbers no longer fit, so all are dropped.
// While the context is reading, no page is loaded, but the current page is set all the same.
void FollowWorkbook(EngineContext& context, xlsFrame& frame) {
    frame.getWorkbook().recalculateIfAutomatic();
    if (context.pages.count() > frame.getTabCount()) context.pages.clear();
    if (!context.isReading) LoadDocumentPage(context, frame.getActiveTab() + 1);
    context.currentPage = frame.getActiveTab() + 1;
}

bool DispatchSheetAction(EngineContext& context, const EngineMessage& message, SheetActionResult& result) {
    xlsFrame* frame = GetSheetFrame();
    if (!frame) return false;
    // If memory runs out, only the request fails: the workbook stays open, with all that was not saved yet.
    const SpareEngine spare;
    try {
        result.status = RunAction(context, *frame, message, result);
        // Skipped when the view is not of a sheet, and also after an error, since the exception
        // leaves the block first.
        if (context.kind == DocumentKind::sheet) PullViewFromSheetFrame(context, *frame);
    } catch (const std::exception& error) {
        if (ErrorCodeOf(error) != kErrorOutOfMemory) throw;
        NoteCaughtError("workbook");
        result.status = kErrorOutOfMemory;
    }
    // If a request tried to end an invalid entry, notifies the app's input field that it stays open.
    if (frame->controller.takeRefusal() && Number(message.code) != Number(EventCode::inputField))
        SendResult(message, ResultCodeOf(Number(EventCode::inputField)), 0,
                   SheetActionResult{.status = kEntryStaysOpen});
    // An entry that stays open also counts as handled, although nothing was completed.
    return result.status >= kDone || result.status == kEntryStaysOpen;
}

}  // namespace kx
