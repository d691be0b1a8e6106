/*
 * Translates references such as "R2C3" to A1 notation and writes them from numbers.
 * FromRowColumnNotation splits off the sheet, reads one or two corners, resolves distances against
 * the formula's cell, and writes the result with the functions for A1 text. If the cells are not
 * read completely, the text comes back unchanged.
 */
#include "engine/sheet/text/row_column_notation.h"

#include "engine/common/text/characters.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

// A corner without a row is a whole column, and the other way round.
struct Corner {
    std::optional<int32_t> row;
    std::optional<int32_t> column;
};

// "R5", "R[-2]" or "R", which is the formula's own row. False if the numbers are no part of the sheet.
bool ReadLine(xlsString& text, std::u16string_view letter, int32_t own, int32_t count,
              std::optional<int32_t>& line) {
    // A missing letter is no error: the line stays empty, and ReadCorner decides whether the other
    // one suffices.
    if (!text.matchNoCase(letter)) return true;
    const bool isDistance = text.accept('[');
    const bool hasNumber = isDistance || IsAsciiDigit(text.peek());
    const std::optional<int32_t> number = hasNumber ? text.parseIntInRange(-count, count) : 0;
    if (!number || (isDistance && !text.accept(']'))) return false;
    // From row index 9, "R5" gives 4, "R[-2]" gives 7 and "R" gives 9. "R0" gives -1 and is
    // refused below.
    line = hasNumber && !isDistance ? *number - 1 : own + *number;
    return *line >= 0 && *line < count;
}

std::optional<Corner> ReadCorner(xlsString& text, CellPosition formulaCell) {
    Corner corner;
    const bool isValid = ReadLine(text, u"R", formulaCell.row, kRowCount, corner.row) &&
                         ReadLine(text, u"C", formulaCell.col, kColumnCount, corner.column);
    return isValid && (corner.row || corner.column) ? std::optional(corner) : std::nullopt;
}

void AppendLine(xlsStringBuffer& out, char16_t letter, int32_t number, bool absolute) {
    out += letter;
    if (absolute) return appendInt(out, number);
    // A distance of 0 is the letter alone, which ReadLine reads as the formula's own line.
    if (number == 0) return;
    out += '[';
    appendInt(out, number);
    out += ']';
}

}  // namespace

xlsStringBuffer FromRowColumnNotation(std::u16string_view text, CellPosition formulaCell) {
    // The last "!" counts, so one inside a quoted sheet name does not split it. Without any, npos
    // + 1 wraps to 0.
    const size_t sheetEnd = text.rfind('!') + 1;  // 0 without a sheet
    xlsString cells(text.substr(sheetEnd));
    const std::optional<Corner> first = ReadCorner(cells, formulaCell);
    // A single corner also serves as the last one, so "R2" becomes "2:2" and "C3" becomes "C:C".
    const std::optional<Corner> last = first && cells.accept(':') ? ReadCorner(cells, formulaCell) : first;
    // Both corners must have the same parts; "R1:C2" stays as it is. So does a name like "RATE",
    // whose R is read as a row but whose other letters remain.
    const bool isWhole = last && cells.atEnd() && first->row.has_value() == last->row.has_value() &&
                         first->column.has_value() == last->column.has_value();
    if (!isWhole) return xlsStringBuffer(text);

    xlsStringBuffer result(text.substr(0, sheetEnd));
    const auto append = [&](const Corner& corner) {
        if (corner.column) AppendColumnLetters(result, *corner.column);
        if (corner.row) AppendRowNumber(result, *corner.row);
    };
    append(*first);
    // Equal corners are written once: "R2C3" and "R2C3:R2C3" both become "C2".
    const bool isCell =
        first->row && first->column && first->row == last->row && first->column == last->column;
    if (isCell) return result;
    result += ':';
    append(*last);
    return result;
}

// An absolute number is written as given, so it must already count from 1. Row 2 absolute with
// column -1 relative gives "R2C[-1]".
void AppendRowColumnRef(xlsStringBuffer& out, int32_t row, int32_t column, Absolute absolute) {
    AppendLine(out, 'R', row, absolute.row);
    AppendLine(out, 'C', column, absolute.column);
}

}  // namespace kx::sheet
