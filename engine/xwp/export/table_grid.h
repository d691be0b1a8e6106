// A table as a regular grid for writers. A cell that spans several rows is listed in each of them.
//
// The grid is that of the undivided table: parts are joined, and the pieces of a cell are one cell, whose
// text starts at getCellFirstLine (table/table_parts.h). Columns are in reading order, from the right in a
// right-to-left table. Lengths are twips.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CTable;
class CTableCell;

struct TableGridCell {
    CTableCell* cell = nullptr;  // its first piece; null for a place that no cell covers
    int32_t column = 0;
    int32_t columnSpan = 1;
    int32_t rowSpan = 1;          // of the whole cell
    bool isContinuation = false;  // the cell begins in a row above
};

struct TableGridRow {
    std::vector<TableGridCell> cells;  // by column, from the first to the last without a gap
    int32_t height = 0;                // of the layout

    // The cell that gives the row its least height: of those that are only in this row, the first with the
    // greatest. Null for none.
    const CTableCell* findOwnCell() const;
};

struct TableCellGrid {
    std::vector<int32_t>
        columnBounds;                // ascending, from the table's own edge; one more than there are columns
    std::vector<TableGridRow> rows;  // none for a table without cells

    int32_t getColumnCount() const { return static_cast<int32_t>(columnBounds.size()) - 1; }
    int32_t getWidth(const TableGridCell& place) const {
        return columnBounds[place.column + place.columnSpan] - columnBounds[place.column];
    }
};

// `table` may be any of the parts. The grid has every cell, even overlapping ones. May yield.
TableCellGrid BuildTableCellGrid(CTable& table);

}  // namespace kx
