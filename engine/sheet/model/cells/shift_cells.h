// Inserting and deleting cells, which moves the cells behind them. Sizes, formats and labels of whole rows
// and columns, merged blocks, links, comments, the filter, page breaks and all references are adjusted. The
// caller must check that the sheet may be changed (checkRange). New cells have no format.
//
// The recorder is notified of moved cells and changed references; edit/block_shift.h records everything else.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class AdjustRecorder;

// False, and nothing changes, when a value would be pushed off the sheet, or off that of the workbook's file.
// `lists` are those that take in the cells at their ends, as ReferenceChange::insertion has them.
bool insertCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                 AdjustRecorder* recorder = nullptr, std::vector<LineSpan> lists = {});
// Several blocks at once are of the same columns, from top to bottom, and not adjacent.
void deleteCells(xlsSheet& sheet, std::span<const xlsCellRange> blocks, ShiftAxis axis,
                 AdjustRecorder* recorder = nullptr);
inline void deleteCells(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                        AdjustRecorder* recorder = nullptr) {
    deleteCells(sheet, {&cells, 1}, axis, recorder);
}

}  // namespace kx::sheet
