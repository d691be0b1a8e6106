// A table takes in what is typed right below it, if it has no totals, and right behind its last column.
#pragma once

#include <span>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// To be called when these cells have got values, row by row. A table takes in the filled rows below it once
// they have a number; of words, only a table of words does: another one's may be the name of a total. Totals
// end it. What means all rows of the table goes along: formulas, names and charts.
void growTables(xlsSheet& sheet, std::span<const CellPosition> entered, xlsSSUndoableEdit& edit);

// To be called with the cells that were empty before, row by row. One behind a table begins a new column of
// it, unless other cells stand there. Else sorting would tear the rows apart. A heading alone begins none,
// nor does a total.
void widenTables(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
