// Formulas that we cannot compile exist as text alone, and are saved as text. So that they stay true, the
// references in that text follow copies, moved cells and renamed sheets.
#pragma once

#include <string_view>

#include "engine/common/ref_string.h"

namespace kx::sheet {

class AdjustRecorder;
class ReferenceChange;
class xlsWorkbook;

// The formula as it reads in a cell so many rows and columns away.
RefString OffsetFormulaText(std::u16string_view text, int32_t rows, int32_t columns);

// Both for all cells and names of the workbook.
void AdjustStoredFormulas(xlsWorkbook& workbook, const ReferenceChange& change,
                          AdjustRecorder* recorder = nullptr);
void RenameSheetInStoredFormulas(xlsWorkbook& workbook, std::u16string_view oldName,
                                 std::u16string_view newName);

}  // namespace kx::sheet
