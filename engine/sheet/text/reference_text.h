// Writes and parses references in A1 notation.
#pragma once

#include <optional>
#include <string_view>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class xlsString;

// Which parts of a reference's corner are absolute ("$").
struct Absolute {
    bool row = false;
    bool column = false;
    friend bool operator==(const Absolute&, const Absolute&) = default;
};

void AppendRowNumber(xlsStringBuffer& out, int32_t row);
void AppendColumnLetters(xlsStringBuffer& out, int32_t column);
void AppendCellRefA1(xlsStringBuffer& out, CellPosition cell, Absolute absolute = {});
// One cell has no colon, unless `forceRange` asks for it.
void AppendRangeRefA1(xlsStringBuffer& out, const xlsCellRange& range, Absolute first = {},
                      Absolute last = {}, bool forceRange = false);
// In apostrophes if necessary.
void AppendSheetName(xlsStringBuffer& out, std::u16string_view name);
void AppendSheetRangeRef(xlsStringBuffer& out, std::u16string_view sheetName, const xlsCellRange& range,
                         Absolute first = {}, Absolute last = {});
// "3Rx2C" while several cells are being selected, else the first cell.
void AppendSelectionSize(xlsStringBuffer& out, const xlsCellRange& range, bool multi);
RefString CellRefText(CellPosition cell);

// The size of XLSX sheets, to which the text of a reference may refer.
constexpr int32_t kLargeGridRows = 1048576;
constexpr int32_t kLargeGridColumns = 16384;
constexpr int32_t kMostRowsBelow = kLargeGridRows - kRowCount;
constexpr int32_t RowsBelowOurGrid(int32_t row) { return std::clamp(row - kLastRow, 0, kMostRowsBelow); }
constexpr bool IsEndOfSheet(int32_t row) { return row == kLastRow || row == kLargeGridRows - 1; }
// Ours has more columns. An area to the last one of XLSX reaches the last of ours; it is written as before.
void ExtendToOurGrid(xlsCellRange& range);
int32_t WrittenLastColumn(const xlsCellRange& range);

struct xlsRefParse {
    xlsCellRange range;
    bool isRange = false;  // two corners were read, or whole rows or columns
    Absolute first;
    Absolute last;
    // How many rows further down it ends in the grid of XLSX, if it ends below ours. Whole columns have none.
    int32_t rowsBelow = 0;
};

// "B3", "$B$3:D5", "B3..D5", "B:D" or "3:5". A range that extends below the sheet is cut at the last row; one
// that begins below is no reference. `normalize` puts the smaller bounds first. A failure does not move the
// scanner.
std::optional<xlsRefParse> parseReference(xlsString& text, bool normalize = true);
std::optional<CellPosition> parseCellReference(xlsString& text);
// The whole text, normalized.
std::optional<xlsCellRange> parseRangeReference(std::u16string_view text);

}  // namespace kx::sheet
