// Sorts the rows, or the columns, of a range. Formats, comments and links go with their cells, photos and
// other objects with their row, and relative references keep their distances, as in a copy.
#pragma once

#include "engine/sheet/model/cells/sort_lines.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

enum class SortOutcome : uint8_t { sorted, refused, hasMergedCells };

// Refuses a key outside the range, and array formulas. Within the sheet's filter, hidden rows stay hidden at
// their new positions.
SortOutcome sortByKeys(xlsSheet& sheet, SortRequest request, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
