// A table takes in what is typed right below it, if it has no totals, and right behind its last column.
#pragma once

#include <span>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// To be called when these cells have got values, row by row. A table takes in a number below one, or a word
// below one in a table of words. Anything else may be the total that somebody writes there. What means all
// rows of the table goes along: formulas, names and charts.
void growTables(xlsSheet& sheet, std::span<const CellPosition> entered, xlsSSUndoableEdit& edit);

// To be called with the cells that were empty before, row by row. One behind a table begins a new column of
// it, unless other cells stand there. Else sorting would tear the rows apart. A heading alone begins none,
// nor does a total.
void widenTables(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
