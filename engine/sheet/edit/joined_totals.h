// A total stands behind its numbers. One that is typed between them, such as into a row inserted above the
// total, is meant to count as well.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// To be called when an empty cell has got a value. The next formulas below it, or to its right, whose area of
// numbers ended right before it go on to it. One that reads the cell already stays, and so does any behind
// what is no number of their kind, such as the rate of a tax.
void joinTotals(xlsSheet& sheet, CellPosition entered, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
