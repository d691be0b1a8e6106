// Dispatches editing requests. Text and slides have a table of worker functions
// (engine/viewer/paint_xwp/edit_workers.h); a spreadsheet handles its requests itself.
#pragma once

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/state/message_queue.h"

namespace kx {

void DispatchEditMessage(const EngineMessage& message);

// Executes a request for a spreadsheet. Returns false if it was refused or failed; the result is filled in
// any case.
bool SheetAction(const EngineMessage& message, SheetActionResult& result);

// Sends the result of a spreadsheet action. Some messages have none.
void SendEventActionResult(const EngineMessage& request, SheetActionResult result);

}  // namespace kx
