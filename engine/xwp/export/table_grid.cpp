/*
 * Joins the parts into which the layout has divided a table into one grid of rows and columns.
 * BuildTableCellGrid hands the parts in their order to a GridBuilder, which settles the rows part
 * by part and remembers where each cell lies. Columns depend on the cells of all parts, so finish
 * derives them at the end, lists every cell in its rows and fills the holes. The order of parts
 * matters: a later piece of a cell lengthens the entry of its first piece, which must be there
 * already.
 */
#include "engine/xwp/export/table_grid.h"

#include <algorithm>
#include <unordered_map>

#include "engine/common/task/task.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {
namespace {

// Keeps differences of coordinates in range.
constexpr int32_t kFarthestEdge = 1 << 29;

struct PlacedCell {
    CTableCell* cell;
    int32_t start;  // across the table
    int32_t end;
    int32_t firstRow;
    int32_t endRow;
};

int32_t Clamped(int64_t edge) {
    return static_cast<int32_t>(std::clamp<int64_t>(edge, -kFarthestEdge, kFarthestEdge));
}
int32_t TopOf(const CTableCell& cell) { return Clamped(cell.getTop()); }
// At least one unit below the top, so that a cell without height still covers a row.
int32_t BottomOf(const CTableCell& cell) { return std::max(Clamped(cell.getBottom()), TopOf(cell) + 1); }

void SortDistinct(std::vector<int32_t>& bounds) {
    std::ranges::sort(bounds);
    bounds.erase(std::ranges::unique(bounds).begin(), bounds.end());
}

// An edge between two bounds counts as the next one. With row bounds 0, 300 and 700, a cell bottom
// of 280 gives 1, but 320 gives 2, and the cell covers the second row as well.
int32_t IndexOf(const std::vector<int32_t>& bounds, int32_t edge) {
    return static_cast<int32_t>(std::ranges::lower_bound(bounds, edge) - bounds.begin());
}

// A row begins where a cell does.
std::vector<int32_t> GetTableRowBounds(const std::vector<CTableCell*>& cells) {
    std::vector<int32_t> bounds;
    int32_t bottom = -kFarthestEdge;
    for (const CTableCell* cell : cells) {
        bounds.push_back(TopOf(*cell));
        bottom = std::max(bottom, BottomOf(*cell));
    }
    bounds.push_back(bottom);
    SortDistinct(bounds);
    return bounds;
}

std::vector<int32_t> GetTableColumnBounds(const std::vector<PlacedCell>& cells) {
    std::vector<int32_t> bounds;
    for (const PlacedCell& cell : cells) bounds.insert(bounds.end(), {cell.start, cell.end});
    SortDistinct(bounds);
    return bounds;
}

class GridBuilder {
public:
    void addPart(const CTable& part) {
        const std::vector<CTableCell*> cells = part.getCells();
        if (cells.empty()) return;
        const std::vector<int32_t> bounds = GetTableRowBounds(cells);
        // The first row of this part continues the last one of the grid if no new cell begins at
        // its top. With three rows so far and bounds 0, 200 and 500, `base` is then 2: the third
        // row grows by 200, and one row of 300 is added.
        const bool goesOnInRow =
            !m_grid.rows.empty() && std::ranges::all_of(cells, [&](const CTableCell* cell) {
                return cell->hasPrevPiece() || TopOf(*cell) != bounds.front();
            });
        const int32_t base = static_cast<int32_t>(m_grid.rows.size()) - goesOnInRow;
        m_grid.rows.resize(base + bounds.size() - 1);
        for (size_t i = 0; i + 1 < bounds.size(); ++i) {
            int32_t& height = m_grid.rows[base + i].height;
            height = Clamped(int64_t{height} + bounds[i + 1] - bounds[i]);
        }
        for (CTableCell* cell : cells)
            addCell(part, *cell, base + IndexOf(bounds, TopOf(*cell)),
                    base + IndexOf(bounds, BottomOf(*cell)));
    }

    TableCellGrid finish() {
        m_grid.columnBounds = GetTableColumnBounds(m_cells);
        for (const PlacedCell& placed : m_cells) {
            const int32_t column = IndexOf(m_grid.columnBounds, placed.start);
            const int32_t span = IndexOf(m_grid.columnBounds, placed.end) - column;
            for (int32_t row = placed.firstRow; row < placed.endRow; ++row)
                m_grid.rows[row].cells.push_back(
                    {placed.cell, column, span, placed.endRow - placed.firstRow, row != placed.firstRow});
        }
        for (TableGridRow& row : m_grid.rows) fillGaps(row.cells);
        return std::move(m_grid);
    }

private:
    void addCell(const CTable& part, CTableCell& cell, int32_t firstRow, int32_t endRow) {
        const int32_t link = cell.getFrame()->m_nLinkId;
        // A later piece just moves the end; column and width stay those of the first piece. A
        // piece whose first one was not noted is placed as a cell of its own.
        if (const auto first = m_byLink.find(link); cell.hasPrevPiece() && first != m_byLink.end()) {
            m_cells[first->second].endRow = endRow;
            return;
        }
        if (cell.hasNextPiece()) m_byLink[link] = m_cells.size();
        // Measured from the edge where reading begins: in a right-to-left table that ends at 9000,
        // a cell whose right edge is 9000 starts at 0.
        const int32_t start = Clamped(part.m_bRightToLeft ? int64_t{part.getRect().right} - cell.getRight()
                                                          : int64_t{cell.getLeft()} - part.getRect().left);
        m_cells.push_back({&cell, start, start + std::max(Clamped(cell.getWidth()), 1), firstRow, endRow});
    }

    void fillGaps(std::vector<TableGridCell>& cells) const {
        std::ranges::stable_sort(cells, {}, &TableGridCell::column);
        std::vector<TableGridCell> filled;
        int32_t next = 0;
        auto fillUpTo = [&](int32_t column) {
            if (next < column) filled.push_back({.column = next, .columnSpan = column - next});
        };
        for (const TableGridCell& cell : cells) {
            fillUpTo(cell.column);
            filled.push_back(cell);
            // Never goes back, so a wide cell that overlaps narrower ones leaves no false gap. In
            // a grid of four columns, single cells at 0 and 2 get empty places at 1 and 3.
            next = std::max(next, cell.column + cell.columnSpan);
        }
        fillUpTo(m_grid.getColumnCount());
        cells = std::move(filled);
    }

    TableCellGrid m_grid;
    std::vector<PlacedCell> m_cells;
    std::unordered_map<int32_t, size_t> m_byLink;  // the cells that continue in a later part
};

}  // namespace

const CTableCell* TableGridRow::findOwnCell() const {
    const CTableCell* own = nullptr;
    for (const TableGridCell& place : cells)
        if (place.cell && place.rowSpan == 1 && !place.cell->m_bFiller &&
            (!own || place.cell->m_nMinHeight > own->m_nMinHeight))
            own = place.cell;
    return own;
}

TableCellGrid BuildTableCellGrid(CTable& table) {
    GridBuilder builder;
    // The builder holds pointers to cells while other tasks run, so the table must not be laid out
    // again before finish.
    for (const CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        builder.addPart(*part);
        YieldToNextTask();
    }
    return builder.finish();
}

}  // namespace kx
