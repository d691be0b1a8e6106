// A chart of a list shows its new lines.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class xlsSSUndoableEdit;

// To be called when the list has got rows (Vertical) or columns before or behind those of `before`. Of a
// chart with values from all of them, everything that belongs to these lines goes along: other series, and
// the categories beside the list.
void growCharts(xlsSheet& sheet, const xlsCellRange& before, const xlsCellRange& now, ShiftAxis axis,
                xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
