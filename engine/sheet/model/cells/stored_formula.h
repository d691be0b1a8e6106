// Formulas that we cannot compile exist as text alone, and are saved as text. So that they stay true, the
// references in that text follow copies, moved cells and renamed sheets.
#pragma once

#include <functional>
#include <string_view>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

class AdjustRecorder;
class ReferenceChange;
class xlsSheet;
class xlsWorkbook;

struct TextReference {
    xlsStringBuffer sheet;     // empty for the formula's own
    bool isElsewhere = false;  // in another workbook, or on several sheets
    xlsRefParse cells;         // an invalid range is written as #REF!
};
// What `rewrite` leaves as it is keeps its spelling.
RefString RewriteReferences(std::u16string_view formula, const std::function<void(TextReference&)>& rewrite);

// The formula as it reads in a cell so many rows and columns away.
RefString OffsetFormulaText(std::u16string_view text, int32_t rows, int32_t columns);

// What becomes of a formula when sheets change. Use them while the sheets are still as they were. A reference
// to a deleted one becomes #REF!, and a run of sheets shrinks to those that stay.
using FormulaRewrite = std::function<RefString(std::u16string_view)>;
FormulaRewrite RenamingSheet(const xlsSheet& sheet, const RefString& newName);
FormulaRewrite RemovingSheets(const xlsWorkbook& workbook, int32_t first, int32_t last);

// Both for all cells and names of the workbook.
void AdjustStoredFormulas(xlsWorkbook& workbook, const ReferenceChange& change,
                          AdjustRecorder* recorder = nullptr);
void RewriteStoredFormulas(xlsWorkbook& workbook, const FormulaRewrite& rewrite,
                           AdjustRecorder* recorder = nullptr);

}  // namespace kx::sheet
