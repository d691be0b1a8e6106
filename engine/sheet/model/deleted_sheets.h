// What formulas that exist as text alone (stored_formula.h) make of sheets that are deleted.
#pragma once

#include <cstdint>

namespace kx::sheet {

class AdjustRecorder;
class xlsWorkbook;

// Call it while the sheets are still there. A reference to one of them becomes #REF!, and a run of sheets
// shrinks to those that stay.
void RemoveSheetsFromStoredFormulas(xlsWorkbook& workbook, int32_t first, int32_t last,
                                    AdjustRecorder* recorder = nullptr);

}  // namespace kx::sheet
