// A sheet as the viewer's pages know it, which is enough to cut it into pieces for the printer: the number
// and the sizes of its rows and columns, and its margins. The cells stay in the workbook, and are painted
// from there.
#pragma once

#include <memory>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx {
class MemoPage;
}

namespace kx::sheet {

class xlsSheet;

// From A1 to the last row and column that have a cell, a merged block or a drawing object.
xlsCellRange getUsedExtent(const xlsSheet& sheet);
// Fits the rows that nobody has seen yet, and gives that extent with the columns that texts run into. It
// measures every row.
xlsCellRange fitForPaper(xlsSheet& sheet);
// Whether anything would be seen of these cells: a value, a fill, a border or a drawing object.
bool hasVisibleContent(const xlsSheet& sheet, const xlsCellRange& cells);

// With what getUsedExtent or fitForPaper has found.
std::unique_ptr<MemoPage> ConvertSheetToPageObjects(const xlsSheet& sheet, const xlsCellRange& extent,
                                                    int32_t page);

}  // namespace kx::sheet
