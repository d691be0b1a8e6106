// Converts a sheet to a page of the viewer, with the data needed to divide it into printed pages: the number
// and sizes of its rows and columns, and its margins. The cells are painted from the workbook.
#pragma once

#include <memory>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx {
class MemoPage;
}

namespace kx::sheet {

class xlsSheet;

// The range from A1 to the last row and column with a cell, a merged block or a drawing object.
xlsCellRange getUsedExtent(const xlsSheet& sheet);
// Fits the heights of rows that have not been shown yet, and returns what is printed: the print areas, each
// of which begins a page, or else the range from A1 to the last visible content, with the columns that texts
// overflow into. Measures every row.
std::vector<xlsCellRange> fitForPaper(xlsSheet& sheet);
// The rows and columns that are repeated on each printed page behind them. Not those that would take more
// than a third of it at this zoom.
struct PrintTitles {
    xlsSheetLayout::Lines rows;
    xlsSheetLayout::Lines columns;
};
PrintTitles getPrintTitles(const xlsSheet& sheet, int32_t zoom = 100);
// Whether the range has anything to print: a value, a fill, a border or a drawing object.
bool hasVisibleContent(const xlsSheet& sheet, const xlsCellRange& cells);

// The page has the rows and columns from A1 to the end of `extent`, and one more of each.
std::unique_ptr<MemoPage> ConvertSheetToPageObjects(const xlsSheet& sheet, const xlsCellRange& extent,
                                                    int32_t page);

}  // namespace kx::sheet
