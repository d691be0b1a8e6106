// The cells of a sheet. Only those that exist take memory: each row is a vector of them, sorted by column.
//
// A pointer to a cell is valid until a cell is added to or removed from its row. Nothing here notifies
// anybody.
#pragma once

#include <span>

#include "engine/common/memory/heap_allocator.h"
#include "engine/sheet/model/cells/cell.h"

namespace kx::sheet {

class xlsRow {
public:
    xlsRow() = default;
    xlsRow(const xlsRow&) = default;
    xlsRow(xlsRow&&) noexcept = default;
    xlsRow& operator=(xlsRow other) noexcept {
        m_cells.swap(other.m_cells);
        return *this;
    }

    bool isEmpty() const { return m_cells.empty(); }
    std::span<xlsCell> cells() { return m_cells; }
    std::span<const xlsCell> cells() const { return m_cells; }
    // The cells in these columns.
    std::span<xlsCell> cells(int32_t firstCol, int32_t lastCol) {
        size_t first = lowerBound(firstCol);
        return cells().subspan(first, std::max(first, lowerBound(lastCol + 1)) - first);
    }
    std::span<const xlsCell> cells(int32_t firstCol, int32_t lastCol) const {
        return const_cast<xlsRow*>(this)->cells(firstCol, lastCol);
    }

    xlsCell* find(int32_t col) {
        size_t at = lowerBound(col);
        return at < m_cells.size() && m_cells[at].m_column == col ? &m_cells[at] : nullptr;
    }
    const xlsCell* find(int32_t col) const { return const_cast<xlsRow*>(this)->find(col); }
    // The cell of this column; a new one gets `xf`.
    xlsCell& createCell(int32_t col, XFIndex xf = kDefaultXF);

    void erase(int32_t firstCol, int32_t lastCol);
    template <typename Predicate>
    void eraseIf(Predicate isUnwanted) {
        size_t kept = 0;
        for (xlsCell& cell : m_cells) {
            if (!isUnwanted(cell)) relocate(m_cells[kept++], cell);
        }
        m_cells.resize(kept);
    }
    // Removes the cells of these columns and returns them as a row.
    xlsRow extract(int32_t firstCol, int32_t lastCol);
    // Adds the cells of `other`, moved by `shift` columns. The columns between its first and last must be
    // free.
    void splice(xlsRow other, int32_t shift);

    void reserve(size_t count) { m_cells.reserve(count); }
    void shrink() { m_cells.shrink_to_fit(); }

private:
    // The index of the first cell at or behind this column. Takes constant time in a row without gaps.
    size_t lowerBound(int32_t col) const {
        if (m_cells.empty() || col <= m_cells.front().m_column) return 0;
        if (col > m_cells.back().m_column) return m_cells.size();
        size_t guess = col - m_cells.front().m_column;
        return guess < m_cells.size() && m_cells[guess].m_column == col ? guess : search(col);
    }
    size_t search(int32_t col) const;
    static void relocate(xlsCell& to, xlsCell& from);
    void openGap(size_t at, size_t count);

    HeapVector<xlsCell> m_cells;
};

class CellStore {
public:
    // One more than the last row that has, or once had, a cell.
    int32_t rowCount() const { return static_cast<int32_t>(m_rows.size()); }
    // Null outside; a row inside may be empty.
    xlsRow* getRow(int32_t row) { return row >= 0 && row < rowCount() ? &m_rows[row] : nullptr; }
    const xlsRow* getRow(int32_t row) const { return row >= 0 && row < rowCount() ? &m_rows[row] : nullptr; }
    // Null where there is none, also outside the sheet.
    xlsCell* getCell(int32_t row, int32_t col) { return getRow(row) ? m_rows[row].find(col) : nullptr; }
    const xlsCell* getCell(int32_t row, int32_t col) const {
        return getRow(row) ? m_rows[row].find(col) : nullptr;
    }

    // These throw std::out_of_range outside the sheet. A new row may move the others, but not their cells.
    xlsRow& getOrCreateRow(int32_t row);
    xlsCell& getOrCreateCell(int32_t row, int32_t col, XFIndex xf = kDefaultXF);

    // For readers of files that repeat a formula in each cell: returns the formula of the cell above if it is
    // equal, else this one.
    FormulaPtr sharedWithCellAbove(CellPosition cell, FormulaPtr formula) const;

    // visit(row, column, cell) for each cell that exists in the range, row by row. It must not add or remove
    // cells.
    template <typename Visit>
    void forEachCell(const xlsCellRange& range, Visit visit) {
        walk(*this, range, visit);
    }
    template <typename Visit>
    void forEachCell(const xlsCellRange& range, Visit visit) const {
        walk(*this, range, visit);
    }

    // Around all cells, blank ones included; unset without any.
    xlsCellRange getUsedRange() const;
    int32_t getLastUsedRow() const;
    int32_t getLastUsedColumn() const { return getUsedRange().lastCol; }
    bool isBlockEmpty(const xlsCellRange& range) const;

    void removeCells(const xlsCellRange& range);
    // Replaces the cells at the target. Cells that would be outside the sheet are dropped.
    void moveCells(const xlsCellRange& block, int32_t rowShift, int32_t columnShift);
    // Drops the empty rows at the end and releases unused memory.
    void compact();
    void clear() { HeapVector<xlsRow>().swap(m_rows); }

private:
    template <typename Store, typename Visit>
    static void walk(Store& store, const xlsCellRange& range, Visit& visit) {
        int32_t last = std::min(range.lastRow, store.rowCount() - 1);
        for (int32_t row = std::max(range.firstRow, 0); row <= last; ++row) {
            for (auto& cell : store.m_rows[row].cells(range.firstCol, range.lastCol))
                visit(row, cell.column(), cell);
        }
    }

    HeapVector<xlsRow> m_rows;
};

// Visits the same cells as forEachCell, for callers that may stop early: while (cells.next())
// use(cells.cell()).
class xlsCellIterator {
public:
    xlsCellIterator(const CellStore& store, const xlsCellRange& window)
        : m_store(store), m_window(window), m_row(std::max(window.firstRow, 0) - 1) {}

    bool next() {
        if (m_rest.size() <= 1) return nextRow();
        m_rest = m_rest.subspan(1);
        return true;
    }
    // To the first cell of the next row that has one.
    bool nextRow();

    const xlsCell& cell() const { return m_rest.front(); }
    int32_t row() const { return m_row; }
    int32_t column() const { return cell().column(); }

private:
    const CellStore& m_store;
    xlsCellRange m_window;
    int32_t m_row;
    std::span<const xlsCell> m_rest;
};

}  // namespace kx::sheet
