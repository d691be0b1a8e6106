// Finds and replaces text in spreadsheets.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_view.h"

namespace kx {

struct EngineContext;

// Goes on behind the match of before. Answers what SearchStatus::result has.
int32_t FindInWorkbook(EngineContext& context, const SheetFindEvent& search);

void ResetSheetSearch();

}  // namespace kx
