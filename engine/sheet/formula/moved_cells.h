// Cells that were cut or copied, when they are put down. Meanwhile other cells may have shifted, and even
// theirs may be gone.
#pragma once

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

// References among cells that were cut move along; all others still refer to the same cells.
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

// A copied formula reads as that of the copied cell does by now.
struct CopiedCells {
    xlsSheet& from;
    xlsCellRange cells;                    // as they were copied
    std::vector<ReferenceChange> changes;  // since then

    // The change that has inserted the cell where a copy goes, the last one of `changes` behind all others.
    size_t changeThatMadeRoom(FormulaSite target) const;
    // References that go along with a copy are not stretched over the room that was made for it: in a row
    // that was inserted above the copied one, "the cell above" is still that. Nor do they change when the
    // copied cell itself is moved or deleted, or when they mean another one of the copied cells.
    struct Formula {
        FormulaPtr formula;
        CellPosition cell;  // from which its references count
    };
    Formula formulaOf(const FormulaPtr& formula, CellPosition cell, size_t madeRoom) const;
};

}  // namespace kx::sheet
