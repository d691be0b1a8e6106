// Editing requests. Text and slides have a table of workers (engine/viewer/paint_xwp/edit_workers.h); a
// spreadsheet takes its requests whole.
#pragma once

#include "engine/api/protocol/edit_reports.h"
#include "engine/api/state/message_queue.h"

namespace kx {

void DispatchEditMessage(const EngineMessage& message);

// Runs a request of a spreadsheet. False when the spreadsheet refused it or failed; the result is filled
// either way.
bool SheetAction(const EngineMessage& message, SheetActionResult& result);

// The answer to an action of the spreadsheet. Some messages have none.
void SendEventActionResult(const EngineMessage& request, SheetActionResult result);

}  // namespace kx
