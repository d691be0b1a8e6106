// Cells come and go, and the others make room or close up. With them move the sizes, formats and labels of
// whole rows and columns, merged blocks, links, comments, the filter, page breaks, and every reference.
// Whether the sheet may be changed is for the caller to ask (checkRange), and new cells have no format.
//
// The recorder hears of the cells that move and of the references; edit/block_shift.h records the rest.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class AdjustRecorder;

// False, and nothing changes, when a value would be pushed off the sheet.
bool insertCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                 AdjustRecorder* recorder = nullptr);
void deleteCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                 AdjustRecorder* recorder = nullptr);

}  // namespace kx::sheet
