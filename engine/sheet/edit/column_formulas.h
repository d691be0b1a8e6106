// The formulas that all rows of a list have go on in new ones.
#pragma once

#include <span>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// To be called with the cells that have got values and were empty, in one row or several neighbouring ones,
// row by row. Returns those that got a formula.
//
// An empty cell gets the formula of its column, "=B4*C4", if that reads one of the new values. In a running
// balance, "=C3+B4", the row behind goes on from the new one. The list is a table, or else at least two rows
// with the same formula between a heading and a total.
std::vector<CellPosition> continueFormulas(xlsSheet& sheet, std::span<const CellPosition> added,
                                           xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
