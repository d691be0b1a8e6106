// New rows of the tables that an XLSX file has.
#pragma once

#include <string_view>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// A number that is about to be typed right below a table makes its row one of the table: formulas, charts and
// rules for all of a column take it in, and it gets the formats and formulas of the row above. What reckons
// with the table there is a total, and stays outside.
void takeIntoTable(xlsSheet& sheet, CellPosition at, std::u16string_view text, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
