// What was copied or cut in a workbook: cells with the drawing objects on them, or objects alone. The app
// gets it as text, and that text identifies it when the app pastes. It must be destroyed before its workbook.
#pragma once

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/sheet/edit/cell_block.h"
#include "engine/sheet/edit/cut_cells.h"

namespace kx::sheet {

class SheetClipboard {
public:
    // Both return false for a selection of several ranges; cutting also for a part of an array formula. Rows
    // that a filter hides are cut, but not copied.
    bool copy(xlsSheet& sheet);
    bool cut(xlsSheet& sheet, xlsSSUndoableEdit& edit);
    void releaseClipboardState();
    // The same for the workbook of another sheet. `home` is any sheet of this one. Cut cells become copied
    // ones.
    SheetClipboard convertedFor(xlsSheet& target, const xlsSheet& home) const;
    void forEachKeptCell(const std::function<void(xlsCell&)>& visit) {
        if (m_cells) m_cells->forEachKeptCell(visit);
    }
    void forEachKeptLink(const std::function<void(xlsHyperlink&)>& visit) {
        if (m_cells) m_cells->forEachKeptLink(visit);
    }

    // And no cells.
    bool hasObjects() const { return m_objects && !m_cells; }
    void forEachObject(const std::function<void(const xlsShapeBase&)>& visit) const;
    bool isEmpty() const { return !m_cells && !m_objects; }
    size_t cellCount() const { return m_cells ? m_cells->cellCount() : 0; }
    // Whether the user had hidden this row or column of the copied cells, counted from the first: other kinds
    // of documents get what was seen.
    bool wasRowHidden(int32_t row) const { return std::ranges::binary_search(m_hiddenRows, row); }
    bool wasColumnHidden(int32_t column) const { return std::ranges::binary_search(m_hiddenColumns, column); }
    // What it holds was copied in another workbook.
    bool isConverted() const { return !isEmpty() && !m_source; }
    // Whether these cells of the sheet are among those that were copied.
    bool hasCells(const xlsSheet& sheet, const xlsCellRange& range) const {
        return m_cells && m_source == &sheet && m_cells->range().containsRange(range);
    }
    // Whether the next paste moves them. So it does whatever was done since, unless the cut was undone.
    bool holdsCutCells() const { return m_cells && m_cut && m_cut->isWaiting(); }
    // Tabs between the cells and a line end behind each row, or the name of the first object. UTF-8.
    const std::string& lastCopiedText() const { return m_lastCopiedText; }
    // Whether the app's clipboard, which holds this text, still has what was copied here.
    bool isOwn(std::string_view text) const;

    // Pastes into the one selected range, repeating the copy to fill it, and selects what was pasted. Cells
    // that were cut are moved the first time. False where they do not fit or may not be changed.
    bool paste(xlsSheet& sheet, CopyMode mode, xlsSSUndoableEdit& edit) const;

private:
    enum class Rows : uint8_t { all, seen };

    bool take(xlsSheet& sheet, Rows rows);
    void copyShapesToSheet(std::span<xlsShapeBase* const> objects, VxPoint origin);
    bool pasteCells(xlsSheet& sheet, CopyMode mode, xlsSSUndoableEdit& edit) const;
    bool pasteShapes(xlsSheet& sheet, xlsSSUndoableEdit& edit) const;
    // Whether the cells from there on are the copied ones, with the objects still on them.
    bool hasCopiedObjects(const xlsSheet& sheet, CellPosition first) const;
    // On cells that begin there. Those that are back on the sheet are only moved.
    void placeObjects(xlsSheet& sheet, CellPosition first, std::span<xlsShapeBase* const> back,
                      xlsSSUndoableEdit& edit) const;

    std::optional<CellBlock> m_cells;
    std::vector<int32_t> m_hiddenRows;  // both in order
    std::vector<int32_t> m_hiddenColumns;
    const xlsSheet* m_source = nullptr;   // may have been deleted: only its address counts
    std::unique_ptr<xlsSheet> m_objects;  // a sheet that the workbook does not list; null without any
    std::string m_lastCopiedText;
    std::unique_ptr<CutCells> m_cut;
};

}  // namespace kx::sheet
