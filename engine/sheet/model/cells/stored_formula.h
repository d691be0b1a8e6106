// Formulas that cannot be compiled are kept and saved as text. The references in this text are adjusted when
// cells are copied or moved and when sheets are renamed or deleted.
#pragma once

#include <functional>
#include <string_view>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

class AdjustRecorder;
class ReferenceChange;
struct MovedCells;
class xlsSheet;
class xlsWorkbook;

struct TextReference {
    xlsStringBuffer sheet;     // empty for the formula's own
    bool isElsewhere = false;  // in another workbook, on several sheets, or on a deleted one
    xlsRefParse cells;         // an invalid range is written as #REF!
};
// References that `rewrite` does not change keep their spelling.
RefString RewriteReferences(std::u16string_view formula, const std::function<void(TextReference&)>& rewrite);

// Calls visit(word) for each word that may be a defined name.
void ForEachNameIn(std::u16string_view formula, const std::function<void(std::u16string_view)>& visit);

// Our sheets have more columns than those of XLSX. Whether a reference to these cells in one of them can name
// the last column of XLSX instead: both are empty.
bool IsEmptyLikeLastColumn(xlsSheet& sheet, const xlsCellRange& beyond);

// Relative parts of a defined name count from A1, and wrap around the grid where they go up or left: in an
// XLSX file "XFD1" is the cell to the left. More than so many rows or columns are taken for a way down or
// right.
constexpr int32_t kFarthestBack = 1000;
// The formula of such a name for our grid, which has another size.
RefString NameForOurGrid(std::u16string_view formula);

// The formula for a cell that is this many rows and columns away.
RefString OffsetFormulaText(std::u16string_view text, int32_t rows, int32_t columns);
// The formula of one of these cells.
RefString MovedFormulaText(std::u16string_view text, const MovedCells& cells);

// Adjust a formula to changed sheets. Call them before the sheets are changed. A reference to a deleted sheet
// becomes #REF!, and a run of sheets is reduced to the remaining ones.
using FormulaRewrite = std::function<RefString(std::u16string_view)>;
FormulaRewrite RenamingSheet(const xlsSheet& sheet, const RefString& newName);
FormulaRewrite RemovingSheets(const xlsWorkbook& workbook, int32_t first, int32_t last);

// Both adjust all cells and names of the workbook.
void AdjustStoredFormulas(xlsWorkbook& workbook, const ReferenceChange& change,
                          AdjustRecorder* recorder = nullptr);
void RewriteStoredFormulas(xlsWorkbook& workbook, const FormulaRewrite& rewrite,
                           AdjustRecorder* recorder = nullptr);

}  // namespace kx::sheet
