// The table that cells belong to: what sorting, filtering and a new chart take when the user has not selected
// all of it. Every cell of a merged block counts with the block's value.
#pragma once

#include <optional>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

// Whether the range has only one cell, or one merged block.
bool isOneCell(const xlsSheet& sheet, const xlsCellRange& range);
// The bounds of the cells with content in the range; nothing without any.
std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range);
// The table around it, without totals. Elsewhere the range grown until it is surrounded by empty rows and
// columns, and then trimmed.
std::optional<xlsCellRange> expandToDataRegion(xlsSheet& sheet, xlsCellRange range);

// Whether the first row of the table names its columns: it stays above them while they scroll, has filter
// menus, looks unlike the row below it, or has words where that has numbers.
bool hasHeading(xlsSheet& sheet, const xlsCellRange& table);
// The table without a title over its headings.
xlsCellRange withoutTitle(xlsSheet& sheet, xlsCellRange table);
// Also without these.
xlsCellRange withoutHeading(xlsSheet& sheet, xlsCellRange table);

}  // namespace kx::sheet
