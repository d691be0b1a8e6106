// Hands the requests of the app to the open spreadsheet.
#pragma once

#include "engine/api/message_queue.h"
#include "engine/api/results.h"

namespace kx {

struct EngineContext;

// Shows another sheet. False when there is no such one.
bool SelectWorksheet(EngineContext& context, int32_t page);

// True when the action was done or goes on by itself; the result then tells what came of it.
bool DispatchSheetAction(EngineContext& context, const EngineMessage& message, SheetActionResult& result);

}  // namespace kx
