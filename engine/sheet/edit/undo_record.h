// One step of the history. Whoever is about to change something tells the record first, which keeps a copy
// of just that. Undo exchanges the copies with what is there, the last first; redo exchanges them again.
// Steps are undone strictly in turn, so each finds the workbook as it left it.
//
// Copies name formats by their indexes: the workbook's pools must only grow while there are records.
#pragma once

#include <functional>
#include <vector>

#include "engine/sheet/edit/saved_selection.h"
#include "engine/sheet/formula/formula_engine.h"

namespace kx::sheet {

class xlsCell;

class xlsSSUndoableEdit final : public AdjustRecorder {
public:
    // `shown` is where the user makes the change. Its selection comes back with the step.
    explicit xlsSSUndoableEdit(xlsSheet& shown);
    ~xlsSSUndoableEdit() override;

    xlsSheet& sheet() const { return *m_sheet; }
    // No two records have the same.
    uint64_t id() const { return m_id; }
    bool isEmpty() const { return m_parts.empty(); }

    // ---- Before a change; see also rememberValue

    // The cells, the heights and formats of their rows, and those of whole columns.
    void rememberCells(xlsSheet& sheet, const xlsCellRange& range);
    // What lies on ranges of cells: merged blocks, links and comments.
    void rememberRanges(xlsSheet& sheet);

    void willChange(xlsSheet& sheet, std::function<void()> exchange) override;
    void cellWillChange(xlsSheet& sheet, int32_t row, int32_t column, const FormulaPtr& old) override;
    void nameWillChange(xlsDefinedName& name, const FormulaPtr& old) override;
    void shapeWillMove(xlsShapeBase& shape) override;
    void externSheetWillChange(xlsExternSheet& entry) override;

    // ---- For the history

    // After the change: notes the selection that redo brings back.
    void finish();
    // In turn, `undo` first. Both leave calculating to the caller.
    void undo();
    void redo();
    // Drops what concerns a sheet that is about to be deleted. False when nothing is left.
    bool forgetSheet(const xlsSheet& leaving);
    // The copies that the next exchange will put into the sheets.
    void forEachKeptCell(const std::function<void(xlsCell&)>& visit);

private:
    struct Part {
        xlsSheet* sheet;  // null for what is the workbook's
        std::function<void()> exchange;
    };

    xlsSheet* m_sheet;
    uint64_t m_id;
    std::vector<Part> m_parts;
    SavedSelection m_selectionBefore;
    SavedSelection m_selectionAfter;
};

}  // namespace kx::sheet
