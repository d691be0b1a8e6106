// Finds and replaces text in spreadsheets.
#pragma once

#include "engine/api/protocol/results.h"

namespace kx {

struct EngineContext;
struct EngineMessage;

// Finding goes on behind the match of before, through all sheets; replacing keeps to the one that is shown.
// The app is notified of each sheet before it is searched.
SearchOutcome FindInWorkbook(EngineContext& context, const EngineMessage& request);

void ResetSheetSearch();

}  // namespace kx
