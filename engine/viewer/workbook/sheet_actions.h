// Dispatches the requests of the app to the open spreadsheet.
#pragma once

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/geometry.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct EngineContext;
namespace sheet {
class xlsFrame;
}

// Shows a workbook that was opened, for editing.
void ResetSheetView(EngineContext& context);
// Shows another sheet, and loads it if necessary. Returns false if it does not exist.
bool SelectWorksheet(EngineContext& context, int32_t page);
// Returns false if no workbook is open.
bool SetSheetZoom(EngineContext& context, int32_t zoom);
// From this cell on, as far as there is to scroll.
void ShowSheetFrom(EngineContext& context, GridPosition::Cell first, int32_t zoom);
// How far the view has moved, in pixels.
VxPoint ScrollSheetBy(EngineContext& context, VxPoint delta);
// Scrolls the cell at this point of the view to the top left corner, within the scroll range.
void ScrollSheetTo(EngineContext& context, VxPoint point);
// The possible scroll directions, as ScrollBits (scroll.h).
uint32_t GetSheetScrollBits(const EngineContext& context);

// Must be called after a change: recalculates, and updates the viewer's page and page number.
void FollowWorkbook(EngineContext& context, sheet::xlsFrame& frame);

// Returns true if the action was executed or is still running; `result` has the details.
bool DispatchSheetAction(EngineContext& context, const EngineMessage& message, SheetActionResult& result);

}  // namespace kx
