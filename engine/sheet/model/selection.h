// The selection of a sheet window: ranges of cells with the active cell in one of them, all row or column
// headings, or drawing objects. The window's listener is notified of every change with kSelectionChanged.
#pragma once

#include <span>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsShapeBase;
class xlsSheetWindow;

class xlsSelection {
public:
    struct HeaderModes {
        bool wholeSheet = false;
        bool wholeRows = false;
        bool wholeColumns = false;

        bool any() const { return wholeSheet || wholeRows || wholeColumns; }
        friend bool operator==(const HeaderModes&, const HeaderModes&) = default;
    };
    enum class Step : uint8_t { down, up, right, left };

    explicit xlsSelection(xlsSheetWindow& window) : m_window(window) {}
    xlsSelection(const xlsSelection&) = delete;
    // When the other selection is of another sheet, the objects marked as selected on this sheet are used. A1
    // is selected if nothing else is.
    void copyFrom(const xlsSelection& other);
    void clear();
    bool hasSelection() const { return !m_ranges.empty() || !m_shapes.empty() || m_modes.any(); }

    // ---- Cells

    std::span<const xlsCellRange> ranges() const { return m_ranges; }
    int32_t activeRangeIndex() const { return m_activeRange; }
    // Without ranges, the active cell.
    xlsCellRange activeRange() const;
    CellPosition activeCell() const { return m_activeCell; }
    // The fixed and the moving corner of the active range.
    CellPosition anchor() const { return m_anchor; }
    CellPosition cursor() const { return m_cursor; }
    // Several ranges over the same rows, or columns, are counted once.
    int32_t countRows() const;
    int32_t countColumns() const;

    // This range alone, or one more.
    void select(CellPosition anchor, CellPosition cursor, CellPosition active);
    void addSelection(CellPosition anchor, CellPosition cursor, CellPosition active);
    void selectCell(CellPosition cell) { select(cell, cell, cell); }
    void selectRange(const xlsCellRange& range) {
        addSelection(range.topLeft(), range.bottomRight(), range.topLeft());
    }
    // For readers. Without ranges, the active cell is selected.
    void restore(std::span<const xlsCellRange> ranges, CellPosition active, int32_t activeRange);
    // Moves the cursor corner; whole rows and whole columns stay whole.
    void extendTo(CellPosition cell);
    // Without an index, the first range with the cell becomes the active one. When there is none, only the
    // cell is selected.
    void setActiveCell(CellPosition cell, int32_t rangeIndex = -1);
    // For Enter and Tab: moves through all ranges, or through the sheet when one cell is selected. A merged
    // block is one step, and hidden rows and columns are left out.
    void moveWithinSelection(Step step);

    // ---- Headings. Selecting any clears the ranges.

    void setHeaderModes(const HeaderModes& modes);

    // ---- Drawing objects, the last selected first. The sheet owns them.

    std::span<xlsShapeBase* const> shapes() const { return m_shapes; }
    bool containsShape(const xlsShapeBase& shape) const;
    void addShape(xlsShapeBase& shape);
    void selectShape(xlsShapeBase& shape);
    void removeShape(const xlsShapeBase& shape);
    // Returns whether there were any.
    bool clearShapes();

private:
    void setCorners(CellPosition anchor, CellPosition cursor);
    void updateActiveRange();
    xlsCellRange walkableRange(xlsCellRange range) const;
    void notify() const;

    xlsSheetWindow& m_window;
    std::vector<xlsCellRange> m_ranges;
    int32_t m_activeRange = 0;
    CellPosition m_activeCell;
    CellPosition m_anchor;
    CellPosition m_cursor;
    HeaderModes m_modes;
    std::vector<xlsShapeBase*> m_shapes;
};

}  // namespace kx::sheet
