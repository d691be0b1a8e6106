/*
 * Turns A1 references into ranges and back. Each reader works on a copy of the scanner and assigns
 * it back only on success, so a failed attempt leaves the text in place for the next one.
 * ReadReference tries whole columns, then whole rows, then one or two cells, and MakeReference
 * turns the corners into a range cut to our grid. Indices are zero-based inside and one-based in
 * text. The writers append to the caller's buffer and build on each other, from column letters up
 * to a range with its sheet.
 */
#include "engine/sheet/text/reference_text.h"

#include "engine/common/text/characters.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

constexpr int32_t kLetters = 26;

// A row or a column, with the "$" in front of it.
struct Line {
    int32_t index;
    bool absolute;
};

std::optional<Line> ReadColumn(xlsString& text) {
    xlsString ahead = text;
    bool absolute = ahead.accept('$');
    int32_t number = 0;
    // Letters are digits from 1 to 26 without a zero: "AB" is 1 * 26 + 2 = 28, so index 27.
    // Stopping once the number is too large keeps a long word from overflowing it.
    while (IsAsciiLetter(ahead.peek()) && number <= kColumnCount)
        number = number * kLetters + ToUpperChar(ahead.next()) - 'A' + 1;
    if (number == 0 || number > kColumnCount) return std::nullopt;
    text = ahead;
    return Line{number - 1, absolute};
}

std::optional<Line> ReadRow(xlsString& text) {
    xlsString ahead = text;
    bool absolute = ahead.accept('$');
    // The digit is checked first so that a sign is not taken for part of a row number. Rows down
    // to the end of the XLSX grid are accepted here; MakeReference deals with those below ours.
    std::optional<int32_t> number =
        IsAsciiDigit(ahead.peek()) ? ahead.parseIntInRange(1, kLargeGridRows) : std::nullopt;
    if (!number) return std::nullopt;
    text = ahead;
    return Line{*number - 1, absolute};
}

// Whether the next character continues a name, so that this is no reference.
bool NameGoesOn(const xlsString& text) {
    return isIdentifierChar(text.peek()) || text.peek() == '\\' || text.peek() == '?';
}

struct Corner {
    Line row;
    Line column;
};

std::optional<Corner> ReadCell(xlsString& text) {
    xlsString ahead = text;
    std::optional<Line> column = ReadColumn(ahead);
    std::optional<Line> row = column ? ReadRow(ahead) : std::nullopt;
    if (!row || NameGoesOn(ahead)) return std::nullopt;
    text = ahead;
    return Corner{*row, *column};
}

// Reads "B:D" or "3:5", depending on the reader passed in. The two are put in order even if the
// caller did not ask to normalize, and each keeps its own "$": "$D:B" becomes B to $D.
std::optional<std::pair<Line, Line>> ReadLinePair(xlsString& text,
                                                  std::optional<Line> (*readLine)(xlsString&)) {
    xlsString ahead = text;
    std::optional<Line> first = readLine(ahead);
    std::optional<Line> last = first && ahead.accept(':') ? readLine(ahead) : std::nullopt;
    if (!last || NameGoesOn(ahead)) return std::nullopt;
    text = ahead;
    return last->index < first->index ? std::pair(*last, *first) : std::pair(*first, *last);
}

std::optional<Corner> ReadSecondCorner(xlsString& text) {
    xlsString ahead = text;
    // One dot or two separate the corners just as a colon does. If no cell follows, the separator
    // stays unread, so "B3:" yields B3 and leaves the colon to the caller.
    if (ahead.accept('.'))
        ahead.accept('.');
    else if (!ahead.accept(':'))
        return std::nullopt;
    std::optional<Corner> corner = ReadCell(ahead);
    if (corner) text = ahead;
    return corner;
}

std::optional<xlsRefParse> MakeReference(Corner first, Corner last, bool isRange) {
    if (std::min(first.row.index, last.row.index) > kLastRow) return std::nullopt;
    xlsCellRange range(first.row.index, first.column.index, last.row.index, last.column.index);
    const int32_t rowsBelow = RowsBelowOurGrid(last.row.index);
    range.clamp();
    // An area such as "A1:A1048576" covers every row of both grids. It counts as whole columns and
    // therefore gets 0 rows below.
    return xlsRefParse{range,
                       isRange,
                       {first.row.absolute, first.column.absolute},
                       {last.row.absolute, last.column.absolute},
                       range.spansAllRows() && rowsBelow == kMostRowsBelow ? 0 : rowsBelow};
}

std::optional<xlsRefParse> ReadReference(xlsString& text, bool normalize) {
    // Whole columns get absolute rows from the first to the last, and whole rows get absolute
    // columns.
    if (auto columns = ReadLinePair(text, ReadColumn))
        return MakeReference({{0, true}, columns->first}, {{kLastRow, true}, columns->second}, true);
    if (auto rows = ReadLinePair(text, ReadRow))
        return MakeReference({rows->first, {0, true}}, {rows->second, {kLastColumn, true}}, true);

    std::optional<Corner> first = ReadCell(text);
    if (!first) return std::nullopt;
    std::optional<Corner> last = ReadSecondCorner(text);
    if (!last) return MakeReference(*first, *first, false);
    // Rows and columns are swapped separately, each with its "$": "D$3:B5" becomes B$3 to D5.
    if (normalize && last->row.index < first->row.index) std::swap(first->row, last->row);
    if (normalize && last->column.index < first->column.index) std::swap(first->column, last->column);
    return MakeReference(*first, *last, true);
}

}  // namespace

void AppendRowNumber(xlsStringBuffer& out, int32_t row) { appendInt(out, int64_t{row} + 1); }

void AppendColumnLetters(xlsStringBuffer& out, int32_t column) {
    // The inverse of ReadColumn. The 1 is subtracted because there is no zero digit: column 27
    // gives 27 / 26 - 1 = 0, "A", then 27 % 26 = 1, "B". Without it, column 26 would be "BA"
    // instead of "AA".
    if (column >= kLetters) AppendColumnLetters(out, column / kLetters - 1);
    out += static_cast<char16_t>('A' + column % kLetters);
}

void AppendCellRefA1(xlsStringBuffer& out, CellPosition cell, Absolute absolute) {
    if (absolute.column) out += '$';
    AppendColumnLetters(out, cell.col);
    if (absolute.row) out += '$';
    AppendRowNumber(out, cell.row);
}

void AppendRangeRefA1(xlsStringBuffer& out, const xlsCellRange& range, Absolute first, Absolute last,
                      bool forceRange) {
    AppendCellRefA1(out, range.topLeft(), first);
    if (range.isSingleCell() && !forceRange) return;
    out += ':';
    AppendCellRefA1(out, range.bottomRight(), last);
}

void AppendSheetName(xlsStringBuffer& out, std::u16string_view name) {
    bool quoted = needsQuotes(name);
    if (quoted) out += '\'';
    // Apostrophes are doubled here, and a name that has one always needs quotes, so doubling
    // occurs only between them: it's becomes 'it''s'.
    appendQuotedName(out, name);
    if (quoted) out += '\'';
}

void AppendSheetRangeRef(xlsStringBuffer& out, std::u16string_view sheetName, const xlsCellRange& range,
                         Absolute first, Absolute last) {
    AppendSheetName(out, sheetName);
    out += '!';
    AppendRangeRefA1(out, range, first, last);
}

void AppendSelectionSize(xlsStringBuffer& out, const xlsCellRange& range, bool multi) {
    if (!multi || range.isSingleCell()) return AppendCellRefA1(out, range.topLeft());
    appendInt(out, range.getRowCount());
    out += u"Rx";
    appendInt(out, range.getColCount());
    out += 'C';
}

RefString CellRefText(CellPosition cell) {
    xlsStringBuffer text;
    AppendCellRefA1(text, cell);
    return RefString(text);
}

std::optional<xlsRefParse> parseReference(xlsString& text, bool normalize) {
    // The copy matters even though the readers restore their own position: a cell below our sheet
    // has already been read when MakeReference refuses it.
    xlsString ahead = text;
    std::optional<xlsRefParse> reference = ReadReference(ahead, normalize);
    if (reference) text = ahead;
    return reference;
}

std::optional<CellPosition> parseCellReference(xlsString& text) {
    xlsString ahead = text;
    std::optional<xlsRefParse> reference = parseReference(ahead, false);
    // A range is refused as a whole, even "B3:B3", and its first cell is not returned.
    if (!reference || reference->isRange) return std::nullopt;
    text = ahead;
    return reference->range.topLeft();
}

std::optional<xlsCellRange> parseRangeReference(std::u16string_view text) {
    xlsString scanner(text);
    std::optional<xlsRefParse> reference = parseReference(scanner);
    // Anything left over makes the text invalid, such as the colon in "B3:".
    return reference && scanner.atEnd() ? std::optional(reference->range) : std::nullopt;
}

void ExtendToOurGrid(xlsCellRange& range) {
    constexpr int32_t kLast = kLargeGridColumns - 1;
    // Index 16383 is column XFD. A range that begins there stays as it is, so a reference to XFD
    // alone does not grow.
    if (range.firstCol < kLast && range.lastCol == kLast) range.lastCol = kLastColumn;
}

int32_t WrittenLastColumn(const xlsCellRange& range) {
    constexpr int32_t kLast = kLargeGridColumns - 1;
    // Undoes ExtendToOurGrid: A to our last column is written as A to XFD. A range that begins at
    // XFD or beyond keeps its true last column.
    return range.firstCol < kLast && range.lastCol == kLastColumn ? kLast : range.lastCol;
}

}  // namespace kx::sheet
