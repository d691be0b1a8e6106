/*
 * Turns numbers, positions, ranges, password hashes and cell values into the text that goes into
 * the XML of a workbook. Strings go through EscapedText, which works on UTF-16 and gives UTF-8,
 * before AddTextElement or ValueTextOf hands them on. Rows and columns count from 0 in the model
 * and from 1 in the text, and columns are cut to the width of the format. The functions share no
 * state.
 */
#include "engine/ooxml/xlsx_writer/values.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::xlsx::writer {

using namespace sheet;

std::string NumberText(double number) {
    char digits[32];
    // Infinity and NaN have no form in the file and become 0. to_chars writes no terminator, so
    // the string ends at the pointer it returns.
    return {digits, std::to_chars(digits, std::end(digits), std::isfinite(number) ? number : 0).ptr};
}

std::string RangeText(xlsCellRange range) {
    range.clamp();
    // A range wholly beyond the last column collapses onto that column here, which is why merged
    // cells and links ask IsOnSheet first.
    for (int32_t* column : {&range.firstCol, &range.lastCol})
        *column = std::min(*column, kLargeGridColumns - 1);
    xlsStringBuffer text;
    AppendCellRefA1(text, range.topLeft());
    if (!range.isSingleCell()) AppendCellRefA1(text += ':', range.bottomRight());
    return Utf16ToUtf8(text);
}

int32_t RowsBelow(const xlsCellRange& range, std::string_view before) {
    const std::u16string source = Utf8ToUtf16(before);
    xlsString scanner(source);
    const std::optional<xlsRefParse> reference = parseReference(scanner);
    // Only a range of several rows that reaches our last row can go on below it.
    if (!reference || range.lastRow != kLastRow || range.firstRow == kLastRow) return 0;
    const bool isWhole = reference->range.spansAllRows() && reference->rowsBelow == 0;
    return isWhole ? kMostRowsBelow : reference->rowsBelow;
}

std::string RangeText(const xlsCellRange& range, std::string_view before) {
    std::string text = RangeText(range);
    const int32_t rowsBelow = RowsBelow(range, before);
    if (rowsBelow == 0) return text;
    // The range has two corners here, as RowsBelow gives 0 for one that starts in the last row.
    // Cutting the final digits leaves something like "B3:C", to which the new last row is added.
    text.erase(text.find_last_not_of("0123456789") + 1);
    return text + std::to_string(kRowCount + rowsBelow);
}

std::string HashText(uint16_t hash) {
    char digits[sizeof "FFFF"];
    std::snprintf(digits, sizeof digits, "%04X", hash);
    return digits;
}

std::string CellText(CellPosition cell) {
    char text[16];
    char* start = std::end(text);
    for (int32_t rest = cell.row + 1; rest > 0; rest /= 10) *--start = static_cast<char>('0' + rest % 10);
    // Letters have no zero, hence the - 1 in both places: column 27 gives rest 28, then 27 % 26 =
    // 1 for 'B' and 27 / 26 = 1 for 'A', together "AB".
    for (int32_t rest = std::min(cell.col, kLargeGridColumns - 1) + 1; rest > 0; rest = (rest - 1) / 26)
        *--start = static_cast<char>('A' + (rest - 1) % 26);
    return {start, std::end(text)};
}

std::string EscapedText(std::u16string_view text) {
    const auto looksEscaped = [](std::u16string_view rest) {
        return rest.size() >= 7 && rest.starts_with(u"_x") && rest[6] == '_' &&
               std::ranges::all_of(rest.substr(2, 4), IsHexDigit);
    };
    const auto isPlain = [](char16_t unit) {
        return (unit >= ' ' || unit == '\t' || unit == '\n') && unit < 0xFFFE;
    };
    if (std::ranges::all_of(text, isPlain) && text.find(u"_x") == text.npos) return Utf16ToUtf8(text);

    xlsStringBuffer escaped;
    for (; !text.empty(); text.remove_prefix(1)) {
        const char16_t unit = text.front();
        // A text that already looks like an escape has its first underscore escaped, or a reader
        // would decode it: of "_x0041_" the "x0041_" then follows unchanged.
        if (!isPlain(unit) || looksEscaped(text)) {
            escaped += u"_x";
            for (int shift : {12, 8, 4, 0}) appendHex(escaped, unit >> shift & 15);
            escaped += '_';
        } else {
            escaped += unit;
        }
    }
    return Utf16ToUtf8(escaped);
}

bool MustKeepSpaces(std::string_view text) {
    return !text.empty() &&
           (IsSpaceChar(text.front()) || IsSpaceChar(text.back()) || text.find('\n') != text.npos);
}

void AddTextElement(XmlElementNode& parent, const RefString& text) {
    const std::string escaped = EscapedText(text);
    XmlElementNode& element = parent.addChildElement("t").addText(escaped);
    if (MustKeepSpaces(escaped)) element.addAttribute("xml:space", "preserve");
}

ValueText ValueTextOf(const xlsOperand& value) {
    if (value.isText()) return {"str", EscapedText(value.getText())};
    if (value.isError()) return {"e", Utf16ToUtf8(ErrorText(ErrorFromBiff(value.getBiffErrorCode())))};
    return {value.isBoolean() ? "b" : "", NumberText(value.getValue())};
}

}  // namespace kx::xlsx::writer
