// The results of formulas in a workbook that was read only in part, for lack of memory, say.
#pragma once

namespace kx::sheet {

class xlsWorkbook;

// Finds the formulas that need cells which are missing: from those that are there they do not get the result
// that their file has. They keep it from now on, like formulas that cannot be calculated (StoredFormula).
void KeepFileResults(xlsWorkbook& workbook);

}  // namespace kx::sheet
