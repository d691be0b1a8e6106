/*
 * Finds, inserts, removes and moves cells in rows sorted by column. Searching, the spans of
 * columns and the used range all rest on that order. Assigning a cell leaves its column as it was,
 * so code that shifts cells within a row goes through relocate, and code that fills a slot sets
 * the column itself. CellStore adds rows on demand and leaves the work within a row to xlsRow,
 * while xlsCellIterator walks the rows without changing them.
 */
#include "engine/sheet/model/cells/cell_store.h"

#include <stdexcept>
#include <utility>

#include "engine/sheet/formula/compiled_formula.h"

namespace kx::sheet {

size_t xlsRow::search(int32_t col) const {
    return std::ranges::lower_bound(m_cells, col, {}, &xlsCell::column) - m_cells.begin();
}

// Assignment does not change the column of a cell, so vector operations that move elements cannot be used.
void xlsRow::relocate(xlsCell& to, xlsCell& from) {
    // eraseIf passes each cell as its own target until the first one is dropped.
    if (&to == &from) return;
    to = std::move(from);
    to.m_column = from.m_column;
}

void xlsRow::openGap(size_t at, size_t count) {
    m_cells.resize(m_cells.size() + count);
    // Runs from the back so that no cell is overwritten before it has moved: with 4 cells, `at` 1
    // and `count` 2, cells 3, 2 and 1 go to 5, 4 and 3. The gap has stale columns until the caller
    // fills it.
    for (size_t i = m_cells.size(); i-- > at + count;) relocate(m_cells[i], m_cells[i - count]);
}

xlsCell& xlsRow::createCell(int32_t col, XFIndex xf) {
    size_t at = lowerBound(col);
    if (at == m_cells.size()) {
        m_cells.emplace_back(xf);
    } else if (m_cells[at].m_column != col) {
        openGap(at, 1);
        m_cells[at] = xlsCell(xf);
    }
    // A new or reused slot does not have the right column yet. A cell that already existed is
    // returned unchanged, and `xf` is ignored.
    m_cells[at].m_column = static_cast<uint16_t>(col);
    return m_cells[at];
}

void xlsRow::erase(int32_t firstCol, int32_t lastCol) {
    eraseIf([&](const xlsCell& cell) { return cell.column() >= firstCol && cell.column() <= lastCol; });
}

xlsRow xlsRow::extract(int32_t firstCol, int32_t lastCol) {
    std::span<xlsCell> taken = cells(firstCol, lastCol);
    // Hands over the whole vector without touching single cells; an empty row ends here too.
    if (taken.size() == m_cells.size()) return std::exchange(*this, {});
    xlsRow part;
    part.reserve(taken.size());
    for (xlsCell& cell : taken) part.m_cells.push_back(std::move(cell));
    // The cells moved from still have their columns, by which erase finds them.
    erase(firstCol, lastCol);
    return part;
}

void xlsRow::splice(xlsRow other, int32_t shift) {
    if (other.isEmpty()) return;
    for (xlsCell& cell : other.m_cells) cell.m_column = static_cast<uint16_t>(cell.m_column + shift);
    if (isEmpty()) return m_cells.swap(other.m_cells);
    // As the columns in between are free, all cells fit in one gap at a single place.
    size_t at = lowerBound(other.m_cells.front().m_column);
    openGap(at, other.m_cells.size());
    for (xlsCell& cell : other.m_cells) relocate(m_cells[at++], cell);
}

xlsRow& CellStore::getOrCreateRow(int32_t row) {
    if (row < 0 || row > kLastRow) throw std::out_of_range("no such row");
    if (row >= rowCount()) m_rows.resize(row + 1);
    return m_rows[row];
}

xlsCell& CellStore::getOrCreateCell(int32_t row, int32_t col, XFIndex xf) {
    if (col < 0 || col > kLastColumn) throw std::out_of_range("no such column");
    xlsRow& cells = getOrCreateRow(row);
    // Most rows have as many cells as the one above.
    if (cells.isEmpty() && row > 0) cells.reserve(m_rows[row - 1].cells().size());
    return cells.createCell(col, xf);
}

FormulaPtr CellStore::sharedWithCellAbove(CellPosition cell, FormulaPtr formula) const {
    // In row 0 this looks in row -1 and gets null, so the formula comes back as it is.
    const xlsCell* above = formula && !formula->isArray() ? getCell(cell.row - 1, cell.col) : nullptr;
    return above && above->hasFormula() && above->formula()->equals(*formula) ? above->formula() : formula;
}

xlsCellRange CellStore::getUsedRange() const {
    // Not started with unset(), whose -1 would stay in the union.
    std::optional<xlsCellRange> used;
    for (int32_t row = 0; row < rowCount(); ++row) {
        std::span<const xlsCell> cells = m_rows[row].cells();
        if (cells.empty()) continue;
        xlsCellRange own(row, cells.front().column(), row, cells.back().column());
        used = used ? used->united(own) : own;
    }
    return used.value_or(xlsCellRange::unset());
}

int32_t CellStore::getLastUsedRow() const {
    int32_t row = rowCount() - 1;
    while (row >= 0 && m_rows[row].isEmpty()) --row;
    return row;
}

// A cell that exists without a value also counts as content.
bool CellStore::isBlockEmpty(const xlsCellRange& range) const {
    return !xlsCellIterator(*this, range).next();
}

void CellStore::removeCells(const xlsCellRange& range) {
    for (int32_t row = std::max(range.firstRow, 0); row <= range.lastRow && row < rowCount(); ++row)
        m_rows[row].erase(range.firstCol, range.lastCol);
}

// The block is lifted out completely before the target is cleared, so the two may overlap.
// Clearing also frees the columns that splice needs.
void CellStore::moveCells(const xlsCellRange& block, int32_t rowShift, int32_t columnShift) {
    std::vector<std::pair<int32_t, xlsRow>> moved;
    for (int32_t row = std::max(block.firstRow, 0); row <= block.lastRow && row < rowCount(); ++row) {
        xlsRow part = m_rows[row].extract(block.firstCol, block.lastCol);
        part.eraseIf([&](const xlsCell& cell) {
            // The cells still have their old columns here; splice shifts them later. With a shift
            // of -2, those in columns 0 and 1 are dropped.
            return !CellPosition{row + rowShift, cell.column() + columnShift}.isValid();
        });
        if (!part.isEmpty()) moved.emplace_back(row + rowShift, std::move(part));
    }
    removeCells({block.firstRow + rowShift, block.firstCol + columnShift, block.lastRow + rowShift,
                 block.lastCol + columnShift});
    for (auto& [row, part] : moved) getOrCreateRow(row).splice(std::move(part), columnShift);
}

void CellStore::compact() {
    // Without any cell the last used row is -1, and no row remains.
    m_rows.resize(getLastUsedRow() + 1);
    m_rows.shrink_to_fit();
    for (xlsRow& row : m_rows) row.shrink();
}

// The row starts one in front of the window, so it is advanced before each look. At the end the
// rest stays empty, and further calls return false again.
bool xlsCellIterator::nextRow() {
    int32_t last = std::min(m_window.lastRow, m_store.rowCount() - 1);
    m_rest = {};
    while (m_rest.empty() && m_row < last)
        m_rest = m_store.getRow(++m_row)->cells(m_window.firstCol, m_window.lastCol);
    return !m_rest.empty();
}

}  // namespace kx::sheet
