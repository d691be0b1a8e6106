// The table that cells belong to: what sorting, filtering and a new chart take when the user has not selected
// all of it. Every cell of a merged block counts with the block's value.
#pragma once

#include <optional>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

// The bounds of the cells with content in the range; nothing without any.
std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range);
// The range grown until it is surrounded by empty rows and columns, and then trimmed.
std::optional<xlsCellRange> expandToDataRegion(xlsSheet& sheet, xlsCellRange range);

}  // namespace kx::sheet
