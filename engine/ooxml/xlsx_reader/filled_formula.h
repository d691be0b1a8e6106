// Columns of formulas mostly repeat the formula above. To recognise that in the text takes a fraction of the
// time that parsing takes.
#pragma once

#include <string_view>

namespace kx::sheet {
class xlsWorkbook;
}

namespace kx::xlsx {

// Whether `text` is `above` filled down by this many rows. May be false for an unusual one that is.
// The workbook must not have names that look like cells.
bool IsFilledDown(std::string_view above, std::string_view text, int rows);

// "TAX1" is a cell too, unless a workbook has a name for it.
bool HasNamesLikeCells(const sheet::xlsWorkbook& workbook);

}  // namespace kx::xlsx
