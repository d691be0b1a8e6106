// Cells that were cut, when they are put down. Meanwhile other cells may have shifted, and even theirs may be
// gone. References among them move along; all others still refer to the same cells.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

struct MovedCells {
    xlsSheet& from;
    xlsCellRange cells;  // as they were cut
    xlsSheet& to;
    CellPosition first;                    // of the target
    std::vector<ReferenceChange> changes;  // since they were cut, and the move itself

    // The present place of what a formula refers to; nothing when it is gone. `formula` is the place of that
    // now.
    std::optional<ReferenceChange::Place> placeOf(xlsSheet& sheet, const xlsCellRange& range,
                                                  const ReferenceChange::Place* formula = nullptr) const;
    // Of some of these cells.
    xlsCellRange placeInTarget(const xlsCellRange& range) const;
    FormulaPtr formulaOf(const FormulaPtr& formula, CellPosition cell) const;
    // Of a cell elsewhere, which is no array and was at `before` when these were cut.
    FormulaPtr formulaOf(const FormulaPtr& formula, const FormulaSite& before, const FormulaSite& now) const;
};

}  // namespace kx::sheet
