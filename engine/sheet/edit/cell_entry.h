// From the text that the user typed to what the cell holds: a formula, a value with a format that shows it,
// or the text itself. Whether the cell may be changed is for the caller to ask (checkRange), and so is
// calculating what depends on it.
#pragma once

#include <string_view>

#include "engine/sheet/model/cells/cell.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;
class xlsWorkbook;

// The cell that results from entering the text, which is no formula, in a cell with this format.
xlsCell cellFromText(xlsWorkbook& workbook, XFIndex format, std::u16string_view text);

// An empty text clears the contents. False, and the cell stays as it was, for a formula that does not parse,
// a text that is too long, or a value that the cell's rule refuses.
bool enterCellText(xlsSheet& sheet, CellPosition at, std::u16string_view text, xlsSSUndoableEdit& edit);
// The text is a formula.
bool enterArrayFormula(xlsSheet& sheet, const xlsCellRange& block, std::u16string_view text,
                       xlsSSUndoableEdit& edit);
// Whether the formula that was entered there depends on itself: its result would look right, and never change
// again. Calculates the workbook.
bool closesCircle(xlsSheet& sheet, CellPosition at);

}  // namespace kx::sheet
