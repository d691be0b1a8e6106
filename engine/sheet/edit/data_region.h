// Where a list has its headings, its lines and its totals. Sorting, filtering, charts, new totals and
// inserted lines all go by this. Every cell of a merged block counts with the block's value.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class xlsCell;

// Whether there is a value or formula; null is an empty cell.
bool hasContent(const xlsCell* cell);

// Whether the range has only one cell, or one merged block.
bool isOneCell(const xlsSheet& sheet, const xlsCellRange& range);
// The bounds of the cells with content in the range; nothing without any.
std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range);

// The headings and lines, but neither a title above them nor totals.
struct DataList {
    xlsCellRange cells;
    bool hasHeadings;

    xlsCellRange lines() const {
        return {cells.firstRow + hasHeadings, cells.firstCol, cells.lastRow, cells.lastCol};
    }
};
// The one around these cells: a table, or what is surrounded by empty rows and columns. The totals between
// its groups belong to it, those at its end do not.
std::optional<DataList> findList(xlsSheet& sheet, const xlsCellRange& cells);
// The same within cells that somebody has selected.
DataList listWithin(xlsSheet& sheet, const xlsCellRange& selected);
// The part of a list that a sort leaves in one piece: a total ends it, and what is reckoned from totals
// belongs to them. From there, it is the part above.
std::optional<DataList> findGroup(xlsSheet& sheet, const xlsCellRange& cells);

// The cells of this sheet that the formula there reads, by its references; none without a formula.
std::vector<xlsCellRange> cellsReadAt(const xlsSheet& sheet, CellPosition at);
// The cells above it of which a total tells something, as SUM does; along the rows, those left of it. Nothing
// for other cells: those with formulas that go on from cell to cell are lines.
std::optional<xlsCellRange> totalledAt(const xlsSheet& sheet, CellPosition at,
                                       ShiftAxis axis = ShiftAxis::Vertical);
// Whether a total of the list stands in the row. The lines of a summary may be totals of another list.
bool hasTotal(const xlsSheet& sheet, const xlsCellRange& list, int32_t row);
// Whether the cell's formula reads the list, but nothing right in its own row: a total, which says something
// of all rows and stays where it is while they are sorted.
bool isTotalBeside(const xlsSheet& sheet, const xlsCellRange& list, CellPosition at);

// Whether the cell has the formula of a neighbour, as formulas that were copied along a list do. Along the
// axis: below or above it, or beside it.
bool goesOnFromNeighbour(const xlsSheet& sheet, CellPosition at, ShiftAxis axis);

// Whether the first row of the table names its columns: it stays above them while they scroll, has filter
// menus, looks unlike the row below it, or has words where that has numbers.
bool hasHeading(xlsSheet& sheet, const xlsCellRange& table);
// Whether no number stands above the list but for headings. Nothing is above the first row.
bool isBelowHeading(xlsSheet& sheet, const xlsCellRange& list);

}  // namespace kx::sheet
