// Operations on a range of cells. Those that change it notify; none records undo.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsCell;
class xlsSheet;
class xlsWorkbook;

struct RangeTextOptions {
    bool raw = false;    // without number formats
    bool quotes = true;  // around texts with tabs or line ends, so that they can be pasted
    std::u16string_view lineEnd = u"\n";
};
// The text of the cells, separated by tabs, with a line end after each row. Whole rows and columns end with
// their last cell, and a merged block is one field.
xlsStringBuffer getRangeText(xlsSheet& sheet, xlsCellRange range, const RangeTextOptions& options = {});

enum class ClearMode : uint8_t { formats = 1, contents = 2, everything = 3 };
// The formats of whole rows and columns are removed, too. With `resetRuns`, the format is also reset where
// the range intersects other formatted rows and columns.
void clearRange(xlsSheet& sheet, const xlsCellRange& range, ClearMode mode, bool resetRuns = false);

// What is attached to cells in the range alone, which clearRange leaves.
void removeLinks(xlsSheet& sheet, const xlsCellRange& range);
void removeComments(xlsSheet& sheet, const xlsCellRange& range);

enum RangeCheck : uint8_t { kCheckLocked = 1, kCheckArrays = 2, kCheckAll = kCheckLocked | kCheckArrays };
enum class RangeVerdict : uint8_t { allowed, locked, partOfArray };
// Whether the range may be changed. The cells of a pivot table are locked, unless the range has all of them.
RangeVerdict checkRange(const xlsSheet& sheet, const xlsCellRange& range, uint8_t checks = kCheckAll);

// The range of the cell's array formula. When that is kept as text, only its first cell has the range.
std::optional<xlsCellRange> arrayBlockOf(const xlsCell& cell);
bool hasPivotTable(const xlsSheet& sheet, const xlsCellRange& range);
// Whether a cell of the range belongs to an array formula of several cells, or to a pivot table.
bool hasArrayBlock(const xlsSheet& sheet, const xlsCellRange& range);

bool isHiddenByFilter(const xlsSheet& sheet, int32_t row);
// The rows of the range that the sheet's filter hides at present, from top to bottom and not adjacent. None
// if it hides all of them, as such a range was not selected for what is seen.
std::vector<xlsCellRange> rowsHiddenByFilter(const xlsSheet& sheet, const xlsCellRange& range);
// The rows of the range that the filter does not hide.
std::vector<xlsCellRange> rowsShownByFilter(const xlsSheet& sheet, xlsCellRange range);
// As many of them as the range has rows, from its first on; fewer at the end of the sheet.
std::vector<xlsCellRange> rowsShownFrom(const xlsSheet& sheet, xlsCellRange range);
int32_t countRows(std::span<const xlsCellRange> parts);

// Our sheets have more columns than those of files: what stands behind these is lost when the workbook is
// saved.
int32_t columnsOfFile(const xlsWorkbook& workbook);

xlsOperandMatrix loadRangeMatrix(const xlsSheet& sheet, const xlsCellRange& range);

// Visits every position of a range row by row, and creates the missing cells: while (cursor.next())
// cursor.cell().
class xlsRangeCellCursor {
public:
    xlsRangeCellCursor(xlsSheet& sheet, const xlsCellRange& range)
        : m_sheet(sheet), m_range(range), m_at{range.firstRow, range.firstCol - 1} {}

    bool next();
    CellPosition position() const { return m_at; }
    xlsCell& cell() const;

private:
    xlsSheet& m_sheet;
    xlsCellRange m_range;
    CellPosition m_at;
};

}  // namespace kx::sheet
