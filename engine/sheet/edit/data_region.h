// The table that cells belong to: what sorting, filtering and a new chart take when the user has not selected
// all of it. Every cell of a merged block counts with the block's value.
#pragma once

#include <optional>

#include "engine/sheet/formula/reference_change.h"

namespace kx::sheet {

class xlsCell;

// Whether there is a value or formula; null is an empty cell.
bool hasContent(const xlsCell* cell);

// Whether the range has only one cell, or one merged block.
bool isOneCell(const xlsSheet& sheet, const xlsCellRange& range);
// The bounds of the cells with content in the range; nothing without any.
std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range);
// The list around it, without totals: a table, or else the range grown until it is surrounded by empty rows
// and columns, and then trimmed.
std::optional<xlsCellRange> expandToDataRegion(xlsSheet& sheet, xlsCellRange range);

// Whether the cell's formula reads the list, but nothing right in its own row: a total, which says something
// of all rows and stays where it is while they are sorted.
bool isTotalBeside(const xlsSheet& sheet, const xlsCellRange& list, CellPosition at);
// Whether a formula in this row adds up rows above it, or the like, and those beside it do not go on so.
// Gives the first of the rows that it reads.
std::optional<int32_t> firstRowOfTotal(const xlsSheet& sheet, const xlsCellRange& list, int32_t row);
// Without its totals, and what is reckoned from them below. Those of groups within the list stay, and so do
// all when there are more numbers below them.
xlsCellRange withoutTotals(const xlsSheet& sheet, xlsCellRange list);

// Whether the cell has the formula of a neighbour, as formulas that were copied along a list do. Along the
// axis: below or above it, or beside it.
bool goesOnFromNeighbour(const xlsSheet& sheet, CellPosition at, ShiftAxis axis);

// Whether the first row of the table names its columns: it stays above them while they scroll, has filter
// menus, looks unlike the row below it, or has words where that has numbers.
bool hasHeading(xlsSheet& sheet, const xlsCellRange& table);
// Whether no number stands above the list but for headings. Nothing is above the first row.
bool isBelowHeading(xlsSheet& sheet, const xlsCellRange& list);
// The table without a title over its headings.
xlsCellRange withoutTitle(xlsSheet& sheet, xlsCellRange table);
// Also without these.
xlsCellRange withoutHeading(xlsSheet& sheet, xlsCellRange table);

}  // namespace kx::sheet
