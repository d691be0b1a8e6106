// The place of cells that were cut, from then until they are pasted. It follows what shifts on the sheets
// meanwhile, and undo and redo of the cut, of the paste and of all steps between them.
#pragma once

#include <memory>
#include <optional>

#include "engine/sheet/edit/cell_block.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::sheet {

class CutCells {
public:
    // To be made in the step that cuts them.
    CutCells(xlsSheet& sheet, const xlsCellRange& cells, xlsSSUndoableEdit& edit);

    // Whether they were cut and not pasted yet.
    bool isWaiting() const { return *m_isWaiting && m_place->sheet; }
    // Only while they are waiting.
    CutFrom from() const;
    void notePasted(xlsSSUndoableEdit& edit);

private:
    void exchangeState(xlsSSUndoableEdit& edit);

    xlsCellRange m_cells;
    SourceCells m_shifts;
    SourceSheet* m_place;  // without a sheet once that has been deleted
    std::shared_ptr<bool> m_isWaiting = std::make_shared<bool>(false);  // shared with the history
};

}  // namespace kx::sheet
