/*
 * Tells whether one formula is another filled down by a number of rows, by comparing their texts
 * without parsing them. IsFilledDown walks both at once: words that name cells have to shift, and
 * everything else has to match exactly. HasNamesLikeCells finds defined names that this comparison
 * would take for cells.
 */
#include "engine/ooxml/xlsx_reader/filled_formula.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/sheet/model/workbook.h"

namespace kx::xlsx {

namespace {

bool IsWordChar(char byte) {
    return IsAsciiLetter(byte) || IsAsciiDigit(byte) || byte >= 0x80 ||
           std::string_view("$_.\\?").find(byte) != std::string_view::npos;
}

std::string_view WordAt(std::string_view text, size_t start) {
    const auto end = std::find_if_not(text.begin() + static_cast<ptrdiff_t>(start), text.end(), IsWordChar);
    return {text.begin() + static_cast<ptrdiff_t>(start), end};
}

// A text or the name of a sheet, with its quotes.
std::string_view QuotedAt(std::string_view text, size_t start) {
    // A doubled quote ends one part and starts the next, so "a""b" is compared as "a" and then
    // "b". Without a closing quote the part runs to the end.
    const size_t end = text.find(text[start], start + 1);
    return text.substr(start, end == text.npos ? end : end + 1 - start);
}

// A word that names a cell: what stands before the number of its row, and that number.
struct CellWord {
    std::string_view column;
    int row;
};

std::optional<CellWord> ReadCellWord(std::string_view word) {
    const size_t rowAt = word.find_first_of("0123456789");
    if (rowAt == word.npos || !ParseCellName(word)) return std::nullopt;
    // The cut is at the first digit, so "$B$7" gives the column "$B$" and the row 7. A trailing
    // "$" thus marks a fixed row.
    CellWord cell{word.substr(0, rowAt), 0};
    std::from_chars(word.data() + rowAt, word.data() + word.size(), cell.row);
    return cell;
}

bool IsSameWord(std::string_view above, std::string_view word, int rows) {
    const std::optional<CellWord> cellAbove = ReadCellWord(above);
    // Filled down by 2 rows, "B5" has to become "B7", while "B$5" and words that are no cells have
    // to stay as they are.
    if (!cellAbove || cellAbove->column.ends_with('$')) return above == word;
    const std::optional<CellWord> cell = ReadCellWord(word);
    return cell && cell->column == cellAbove->column && cell->row == cellAbove->row + rows &&
           cell->row <= sheet::kRowCount;
}

// Whether the corners of a range are in the order that the parser gives them.
bool IsSorted(std::string_view first, std::string_view last) {
    const std::optional<CellWord> start = ReadCellWord(first), end = ReadCellWord(last);
    return !start || !end || start->row <= end->row;
}

}  // namespace

bool IsFilledDown(std::string_view above, std::string_view text, int rows) {
    size_t at = 0, atAbove = 0;
    std::string_view lastWord, lastWordAbove;
    while (at < text.size() && atAbove < above.size()) {
        std::string_view part = text.substr(at, 1), partAbove = above.substr(atAbove, 1);
        bool isSame = false;
        if (IsWordChar(text[at])) {
            part = WordAt(text, at);
            partAbove = WordAt(above, atAbove);
            const char next = at + part.size() < text.size() ? text[at + part.size()] : '\0';
            const bool isName = next == '(' || next == '!';
            // "1:3" are rows, and in "Q1:Q4!A1" the first two words are sheets.
            const bool isRow = next == ':' && part.find_first_not_of("$0123456789") == part.npos;
            if (isRow || (next == '!' && at > 0 && text[at - 1] == ':')) return false;
            // Names of functions and sheets must not shift, though they may look like cells, as
            // LOG10 does before a bracket.
            isSame = isName ? part == partAbove : IsSameWord(partAbove, part, rows);
            const bool endsRange = at > 0 && text[at - 1] == ':';
            // Above "A$5:A4", two rows further down "A$5:A6" has its corners in the other order,
            // so it does not count as filled.
            if (endsRange && IsSorted(lastWord, part) != IsSorted(lastWordAbove, partAbove)) return false;
            lastWord = part;
            lastWordAbove = partAbove;
        } else if (text[at] == '"' || text[at] == '\'') {
            part = QuotedAt(text, at);
            partAbove = QuotedAt(above, atAbove);
            isSame = part == partAbove;
        } else {
            // A square bracket ends the comparison with false, even if both texts have it.
            isSame = part == partAbove && text[at] != '[';
        }
        if (!isSame) return false;
        at += part.size();
        atAbove += partAbove.size();
    }
    // Both texts must be used up: "A1" and "A2+1" agree only at the start.
    return at == text.size() && atAbove == above.size();
}

bool HasNamesLikeCells(const sheet::xlsWorkbook& workbook) {
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        // A name such as TAX2024 reads as column TAX, row 2024.
        if (ParseCellName(Utf16ToUtf8(workbook.getName(index)->getNameText().view()))) return true;
    }
    return false;
}

}  // namespace kx::xlsx
