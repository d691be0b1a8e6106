/*
 * Gives the cells of a table their slots in three passes. Place puts each cell into the first free
 * column of its row, Fill closes the holes with fillers, and MergeColumns renumbers the columns.
 * The first two go through the rows with a map of the cells that reach into the current one.
 * Columns have the numbers of the page until the last pass.
 */
#include "engine/html/table/grid.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "engine/common/task/task.h"

namespace kx::html {

namespace {

using Cell = HtmlTableGrid::HtmlTableCellLayout;
// The indexes of the cells that cover a row, by their first column.
using Covering = std::map<int32_t, size_t>;

void DropEnded(Covering& covering, const std::vector<Cell>& cells, int32_t row) {
    std::erase_if(covering, [&](const auto& entry) { return cells[entry.second].endRow <= row; });
}

std::vector<Cell> Place(std::span<const std::vector<CellSpan>> rows) {
    // After this, each cell spans one column, so that the number of columns cannot overflow.
    constexpr int32_t kMostSpannedColumns = 1 << 20;
    const auto rowCount = static_cast<int32_t>(rows.size());
    std::vector<Cell> cells;
    Covering covering;
    for (int32_t row = 0; row < rowCount; ++row) {
        YieldToNextTask();
        DropEnded(covering, cells, row);
        int32_t column = 0, source = 0;
        for (const CellSpan& span : rows[row]) {
            // A cell from above can only begin exactly here, never reach across, because
            // overlapping ones are cut below.
            for (auto above = covering.find(column); above != covering.end(); above = covering.find(column))
                column = cells[above->second].endColumn;
            const int32_t end =
                column + std::clamp(span.columns, 1, column < kMostSpannedColumns ? CellSpan::kWidest : 1);
            // A cell from above that begins within the new one ends at this row, even if it is
            // wider. What it leaves uncovered is filled later.
            for (auto hit = covering.lower_bound(column); hit != covering.end() && hit->first < end;) {
                cells[hit->second].endRow = row;
                hit = covering.erase(hit);
            }
            covering[column] = cells.size();
            cells.push_back({source++, column, end, row,
                             std::min(row + std::clamp(span.rows, 1, CellSpan::kWidest), rowCount)});
            column = end;
        }
    }
    return cells;
}

void Fill(std::vector<Cell>& cells, int32_t rowCount) {
    const int32_t width = std::ranges::max(cells, {}, &Cell::endColumn).endColumn;
    // Fillers are appended behind this index while the loop runs and must not be taken for placed
    // cells.
    const size_t placed = cells.size();
    Covering covering;
    size_t next = 0;
    for (int32_t row = 0; row < rowCount; ++row) {
        YieldToNextTask();
        DropEnded(covering, cells, row);
        for (; next < placed && cells[next].firstRow == row; ++next) covering[cells[next].firstColumn] = next;
        int32_t column = 0;
        for (const auto& [first, index] : covering) {
            if (column < first) cells.push_back({Cell::kFiller, column, first, row, row + 1});
            column = cells[index].endColumn;
        }
        if (column < width) cells.push_back({Cell::kFiller, column, width, row, row + 1});
    }
    // Restores the reading order that callers rely on. It invalidates the indexes in the map, so
    // it comes last.
    std::ranges::sort(cells, {},
                      [](const Cell& cell) { return std::tuple(cell.firstRow, cell.firstColumn); });
}

// With cells of 3 and 1 columns in the only row, the edges are 0, 3 and 4, and the columns 0 to 3
// become the single column 0. Each first column is 0 or the end of another cell, so it is found
// among the edges.
std::vector<int32_t> MergeColumns(std::vector<Cell>& cells) {
    std::vector<int32_t> edges{0};
    for (const Cell& cell : cells) edges.push_back(cell.endColumn);
    std::ranges::sort(edges);
    edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    for (Cell& cell : cells) {
        for (int32_t* column : {&cell.firstColumn, &cell.endColumn})
            *column = static_cast<int32_t>(std::ranges::lower_bound(edges, *column) - edges.begin());
    }
    return edges;
}

}  // namespace

HtmlTableGrid HtmlTableGrid::build(std::span<const std::vector<CellSpan>> rows) {
    HtmlTableGrid grid{.cells = Place(rows)};
    if (!grid.cells.empty()) Fill(grid.cells, static_cast<int32_t>(rows.size()));
    grid.statedColumns = MergeColumns(grid.cells);
    return grid;
}

}  // namespace kx::html
