// A total takes in the first and the last line that are added to the cells it sums, as when a row is inserted
// above it and filled in. What else names just these cells goes along: averages, shares, other sheets,
// charts.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

// To be called when cells have got values that were empty: neighbours in one column (Vertical) or row.
//
// They count right behind the cells of a total, if nothing else stands between them and it, and in a column
// also right before them below a heading. So do only values of the same kind: no total of the same cells, no
// tax rate beside amounts, and nothing that another formula names by itself. A formula that has these cells
// in another part stays as it is.
void growTotals(xlsSheet& sheet, const xlsCellRange& added, ShiftAxis axis, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
