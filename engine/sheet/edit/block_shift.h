// Inserting and deleting cells as the user does it: checked, recorded, and with new cells in the format of
// those above or left of them. Whole rows are a range over all columns that shifts vertically.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

// Both return false, and change nothing, where a merged block or an array formula would be split, or a value
// pushed off the sheet.
bool insertBlock(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis, xlsSSUndoableEdit& edit);
// One block or several at once, as deleteCells takes them.
bool deleteBlocks(xlsSheet& sheet, std::span<const xlsCellRange> blocks, ShiftAxis axis,
                  xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
