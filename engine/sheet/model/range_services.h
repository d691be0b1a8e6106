// Operations on a range of cells. Those that change it notify; none records undo.
#pragma once

#include <string_view>

#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsCell;
class xlsSheet;

struct RangeTextOptions {
    bool raw = false;  // without number formats
    std::u16string_view lineEnd = u"\n";
};
// Tabs between the cells and a line end behind each row. Whole rows and columns end with their last cell, and
// a merged block is one field.
xlsStringBuffer getRangeText(xlsSheet& sheet, xlsCellRange range, const RangeTextOptions& options = {});

// The reverse: each field becomes the value that it denotes. Gives the range that was filled; nothing, with
// the sheet unchanged, where that would not fit or checkRange refuses it.
std::optional<xlsCellRange> pasteText(xlsSheet& sheet, std::u16string_view text, CellPosition first,
                                      bool keepFormats);

// What that would fill; invalid where it would not fit.
xlsCellRange rangeOfText(std::u16string_view text, CellPosition first);

enum class ClearMode : uint8_t { formats = 1, contents = 2, everything = 3 };
// Whole rows and columns lose their own formats too. With `resetRuns`, so do the parts of other formatted
// rows and columns that lie in the range.
void clearRange(xlsSheet& sheet, const xlsCellRange& range, ClearMode mode, bool resetRuns = false);

enum RangeCheck : uint8_t { kCheckLocked = 1, kCheckArrays = 2, kCheckAll = kCheckLocked | kCheckArrays };
enum class RangeVerdict : uint8_t { allowed, locked, partOfArray };
// Whether the range may be changed.
RangeVerdict checkRange(const xlsSheet& sheet, const xlsCellRange& range, uint8_t checks = kCheckAll);

// Of its array formula; for one that is kept as text, only the first cell has it.
std::optional<xlsCellRange> arrayBlockOf(const xlsCell& cell);
// Whether a cell of the range belongs to an array formula of several cells.
bool hasArrayBlock(const xlsSheet& sheet, const xlsCellRange& range);

xlsOperandMatrix loadRangeMatrix(const xlsSheet& sheet, const xlsCellRange& range);

// Every position of a range row by row, making the cells that are missing: while (cursor.next())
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
