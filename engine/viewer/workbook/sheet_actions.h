// Hands the requests of the app to the open spreadsheet.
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
// Shows another sheet, and reads it if need be. False when there is no such one.
bool SelectWorksheet(EngineContext& context, int32_t page);
// False when no sheet is open.
bool SetSheetZoom(EngineContext& context, int32_t zoom);
// From this cell on, as far as there is to scroll.
void ShowSheetFrom(EngineContext& context, GridPosition::Cell first, int32_t zoom);
// How far the view has moved, in pixels.
VxPoint ScrollSheetBy(EngineContext& context, VxPoint delta);
// What is at this point of the view comes to where its cells begin, as far as there is to scroll.
void ScrollSheetTo(EngineContext& context, VxPoint point);
// The directions in which there is more: bits of scroll.h.
uint32_t GetSheetScrollBits(const EngineContext& context);

// After a change: calculates, and makes the viewer's page anew, whose number may be another now.
void FollowWorkbook(EngineContext& context, sheet::xlsFrame& frame);

// True when the action was done or goes on by itself; the result then says what came of it.
bool DispatchSheetAction(EngineContext& context, const EngineMessage& message, SheetActionResult& result);

}  // namespace kx
