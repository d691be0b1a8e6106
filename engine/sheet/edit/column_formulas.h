// The formulas that the lines of a list have in common go on in lines that are put there.
#pragma once

#include <span>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// To be called with the cells that have got values and were empty, in one row or several neighbouring ones,
// row by row.
//
// An empty cell gets the formula that the lines above and below it have in its column, "=B4*C4", once that
// reads one of the new values. In a running balance, "=C3+B4", the row behind goes on from the new one. The
// first and the last line have only one neighbour: that a line is there tells a table, or a total that counts
// it. What is written behind the end of a list gets nothing.
void continueFormulas(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
