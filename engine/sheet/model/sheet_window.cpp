/*
 * Copies, resets and freezes a sheet's view state. Copying and resetting replace settings and
 * selection but keep the owner and listener; changes of the panes end in notifyChanged, which does
 * nothing without a listener.
 */
#include "engine/sheet/model/sheet_window.h"

#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

void xlsSheetWindow::copyFrom(const xlsSheetWindow& other) {
    SheetWindowSettings::operator=(other);
    m_selection.copyFrom(other.m_selection);
}

void xlsSheetWindow::reset() {
    SheetWindowSettings::operator=({});
    m_selection.clear();
}

void xlsSheetWindow::setFrozen(CellPosition first, int32_t rowCount, int32_t columnCount) {
    frozenFirst = first;
    frozenRowCount = rowCount;
    frozenColumnCount = columnCount;
    notifyChanged();
}

void xlsSheetWindow::freezeAtScrollPosition(int32_t rowCount, int32_t columnCount, CellPosition scrolled) {
    // The limit leaves at least one row to scroll.
    rowCount = std::clamp(rowCount, 0, kLastRow - firstVisible.row);
    columnCount = std::clamp(columnCount, 0, kLastColumn - firstVisible.col);
    CellPosition first{rowCount > 0 ? firstVisible.row : 0, columnCount > 0 ? firstVisible.col : 0};
    // The scrolling pane cannot start inside the frozen one: 3 rows frozen from row 10 with
    // `scrolled` at 5 give 13.
    if (rowCount > 0) firstVisible.row = std::clamp(scrolled.row, first.row + rowCount, kLastRow);
    if (columnCount > 0) firstVisible.col = std::clamp(scrolled.col, first.col + columnCount, kLastColumn);
    setFrozen(first, rowCount, columnCount);
}

void xlsSheetWindow::notifyChanged() const {
    if (!m_listener) return;
    m_owner.workbook().countChange();
    m_listener->onChanged(kSheetWindowChanged, 0);
}

}  // namespace kx::sheet
