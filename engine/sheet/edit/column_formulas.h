// New rows of a table get the formulas of its columns.
#pragma once

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;
struct xlsCellRange;

// To be called when cells were inserted, or a table has taken in what was written below it. A column has the
// formula that most of its rows have. What somebody has written stays.
void continueFormulas(xlsSheet& sheet, const xlsCellRange& added, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
