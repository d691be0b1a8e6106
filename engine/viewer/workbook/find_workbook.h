// Finds and replaces text in spreadsheets.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_view.h"

namespace kx {

struct EngineContext;

// Finding goes on behind the match of before, through all sheets; replacing keeps to the one that is shown.
// Answers what SearchStatus::result has.
int32_t FindInWorkbook(EngineContext& context, const SheetFindEvent& search);

void ResetSheetSearch();

}  // namespace kx
