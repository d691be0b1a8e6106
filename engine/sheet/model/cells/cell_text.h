// The content of a cell as text, empty where there is no cell. The functions that read the result of a
// formula first recalculate a workbook with automatic calculation.
#pragma once

#include "engine/common/text/ref_string.h"
#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/number_format/formatted_text.h"

namespace kx::sheet {

class xlsCell;
class xlsSheet;
class xlsWorkbook;

// The value in its number format; replaces what `out` held. It calculates nothing. An invalid date is shown
// as 255 "#", and the result is false.
bool formatCell(const xlsWorkbook& workbook, const xlsCell& cell, xlsFormattedText& out);
// The same without spacers and fill.
RefString getDisplayText(xlsSheet& sheet, int32_t row, int32_t col);
// Without a number format.
RefString getValueText(xlsSheet& sheet, int32_t row, int32_t col);
// The text that the user would type for this content: "=A1", "12.5%", a date, "'007". With `braces`,
// "{=A1:B2}" for an array formula. Empty for a hidden formula on a protected sheet.
RefString getEditText(xlsSheet& sheet, int32_t row, int32_t col, bool braces = false);
// Without the "="; also of a formula that could not be compiled.
RefString getFormulaText(xlsSheet& sheet, int32_t row, int32_t col);

struct ValueKind {
    ValueType type = ValueType::Empty;
    bool isFormula = false;
};
// The kind of the value that the cell shows: within a merged block, that of its first cell.
ValueKind getValueKind(xlsSheet& sheet, int32_t row, int32_t col);
bool isRangeBlank(xlsSheet& sheet, const xlsCellRange& range);

}  // namespace kx::sheet
