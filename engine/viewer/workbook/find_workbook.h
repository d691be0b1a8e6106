// Finds and replaces text in spreadsheets.
#pragma once

#include "engine/api/protocol/results.h"

namespace kx {

struct EngineContext;
struct EngineMessage;

// Searching continues after the previous match, through all sheets; replacing is limited to the active sheet.
// The app is notified of each sheet before it is searched.
SearchOutcome FindInWorkbook(EngineContext& context, const EngineMessage& request);

void ResetSheetSearch();

}  // namespace kx
