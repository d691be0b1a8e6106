// One step of the undo history. Code that is about to change something must register that with the record
// first, and the record copies just that. Undo exchanges the copies with the present state, in reverse order;
// redo exchanges them again. Steps are undone strictly in order, so each one finds the workbook as it left
// it.
//
// Copies refer to formats by index: the workbook's pools must only grow while there are records.
#pragma once

#include <functional>
#include <vector>

#include "engine/sheet/edit/saved_selection.h"
#include "engine/sheet/formula/formula_engine.h"

namespace kx::sheet {

class xlsSSUndoableEdit final : public AdjustRecorder {
public:
    // `shown` is the sheet on which the user makes the change. Undo restores its selection.
    explicit xlsSSUndoableEdit(xlsSheet& shown);
    ~xlsSSUndoableEdit() override;

    xlsSheet& sheet() const { return *m_sheet; }
    // The sheets to show after undo and after redo, if the change has inserted or deleted one of them.
    void showInstead(xlsSheet& before, xlsSheet& after) { m_shownBefore = &before, m_shownAfter = &after; }
    xlsSheet& shownBefore() const { return *m_shownBefore; }
    xlsSheet& shownAfter() const { return *m_shownAfter; }
    // No two records have the same.
    uint64_t id() const { return m_id; }
    bool isEmpty() const { return m_parts.empty(); }

    // ---- Before a change; see also rememberValue

    // The cells, the heights and formats of their rows, and those of whole columns.
    void rememberCells(xlsSheet& sheet, const xlsCellRange& range);
    // Everything attached to ranges of cells: merged blocks, tables, links and comments.
    void rememberRanges(xlsSheet& sheet);

    void willChange(xlsSheet& sheet, std::function<void()> exchange) override;
    void cellWillChange(xlsSheet& sheet, int32_t row, int32_t column, const FormulaPtr& old) override;
    void nameWillChange(xlsDefinedName& name, const FormulaPtr& old) override;
    void shapeWillMove(xlsShapeBase& shape) override;

    // ---- For the history

    // To be called after the change: stores the selection that redo restores, and measures the memory.
    void finish();
    // What the change has taken, mostly for the copies, or keeps from being freed.
    size_t takenBytes() const { return m_takenBytes; }
    void noteKept(size_t bytes) { m_keptBytes += bytes; }
    // To be called alternately, `undo` first. The caller recalculates afterwards.
    void undo();
    void redo();

private:
    xlsSheet* m_sheet;
    xlsSheet* m_shownBefore = m_sheet;
    xlsSheet* m_shownAfter = m_sheet;
    uint64_t m_id;
    size_t m_bytesBefore;
    size_t m_keptBytes = 0;
    size_t m_takenBytes = 0;
    std::vector<std::function<void()>> m_parts;  // each exchanges its copy with the present state
    SavedSelection m_selectionBefore;
    SavedSelection m_selectionAfter;
};

}  // namespace kx::sheet
