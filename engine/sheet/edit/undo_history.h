// The last changes of a workbook, to take back and to make again. Records name formats by their indexes, so
// the workbook's pools only grow while there are any, and they point at their sheets: clear the history
// before one is deleted.
#pragma once

#include <deque>
#include <memory>
#include <span>

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class UndoableEdit {
public:
    explicit UndoableEdit(xlsSheet& changed) : sheet(changed) {}
    virtual ~UndoableEdit() = default;
    // Called in turn, `undo` first.
    virtual void undo() = 0;
    virtual void redo() = 0;

    xlsSheet& sheet;
};

// Both are made before the change. The first covers the cells of these ranges and next to them, and all of
// the sheet that is no cell: rows and columns, merged blocks, comments, links, filter, page setup.
std::unique_ptr<UndoableEdit> recordCells(xlsSheet& sheet, std::span<const xlsCellRange> ranges);
// For one call of insertCells or deleteCells.
std::unique_ptr<UndoableEdit> recordShift(xlsSheet& sheet, const xlsCellRange& cells, ShiftAxis axis,
                                          bool inserts);

class UndoHistory {
public:
    static constexpr size_t kLimit = 10;

    void add(std::unique_ptr<UndoableEdit> edit);
    void clear() { *this = {}; }
    void dropRedo() { m_edits.resize(m_done); }

    // What would be undone, or redone; null for nothing.
    UndoableEdit* nextUndo() const { return m_done > 0 ? m_edits[m_done - 1].get() : nullptr; }
    UndoableEdit* nextRedo() const { return m_done < m_edits.size() ? m_edits[m_done].get() : nullptr; }
    void undo() { m_edits.at(--m_done)->undo(); }
    void redo() { m_edits.at(m_done++)->redo(); }

private:
    std::deque<std::unique_ptr<UndoableEdit>> m_edits;
    size_t m_done = 0;
};

}  // namespace kx::sheet
