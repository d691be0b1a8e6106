// The place of cells that were cut, and the objects that lay on them, from then until they are pasted. It
// follows what shifts on the sheets meanwhile, and undo and redo of the cut, of the paste and of all steps
// between them.
#pragma once

#include <memory>
#include <optional>

#include "engine/sheet/edit/cell_block.h"
#include "engine/sheet/edit/object_edits.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::sheet {

class CutCells {
public:
    // To be made in the step that cuts them.
    CutCells(xlsSheet& sheet, const xlsCellRange& cells, std::vector<HeldObject> objects,
             xlsSSUndoableEdit& edit);

    // Whether they were cut and not pasted yet.
    bool isWaiting() const { return *m_isWaiting && m_place->sheet; }
    // Only while they are waiting.
    CutFrom from() const;
    // Before the cells are pasted on their own sheet. Another one gets copies of the objects.
    std::vector<xlsShapeBase*> putBackObjects(xlsSSUndoableEdit& edit) const;
    void notePasted(xlsSSUndoableEdit& edit);

private:
    void exchangeState(xlsSSUndoableEdit& edit);

    struct Reader {
        const SourceSheet& sheet;
        CellPosition cell;
        FormulaPtr formula;
    };

    void findReaders(const SourceSheet& sheet);

    xlsCellRange m_cells;
    SourceCells m_shifts;
    const SourceSheet* m_place;  // without a sheet once that has been deleted
    std::vector<Reader> m_readers;
    std::vector<HeldObject> m_objects;
    std::shared_ptr<bool> m_isWaiting = std::make_shared<bool>(false);  // shared with the history
};

}  // namespace kx::sheet
