// Converts a sheet to a page of the viewer, with the data needed to divide it into printed pages: the number
// and sizes of its rows and columns, and its margins. The cells are painted from the workbook.
#pragma once

#include <memory>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx {
class MemoPage;
}

namespace kx::sheet {

class xlsSheet;

// The range from A1 to the last row and column with a cell, a merged block or a drawing object.
xlsCellRange getUsedExtent(const xlsSheet& sheet);
// Fits the heights of rows that have not been shown yet, and returns the used range, extended by the columns
// that texts overflow into. Measures every row.
xlsCellRange fitForPaper(xlsSheet& sheet);
// Whether the range has any visible content: a value, a fill, a border or a drawing object.
bool hasVisibleContent(const xlsSheet& sheet, const xlsCellRange& cells);

// `extent` is the result of getUsedExtent or fitForPaper.
std::unique_ptr<MemoPage> ConvertSheetToPageObjects(const xlsSheet& sheet, const xlsCellRange& extent,
                                                    int32_t page);

}  // namespace kx::sheet
