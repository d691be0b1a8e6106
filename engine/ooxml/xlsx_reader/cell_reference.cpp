/*
 * Parses cell names, ranges and lists of ranges from attributes, and decodes the escapes in
 * strings.
 */
#include "engine/ooxml/xlsx_reader/cell_reference.h"

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::xlsx {

using namespace sheet;

// Every cell of a file comes through here, so it reads the bytes themselves.
std::optional<CellPosition> ParseCellName(std::string_view text) {
    // Takes its characters off the front of `text`, so the column must be read before the row.
    // Reading stops once the number passes `highest`, which keeps it from overflowing; that and a
    // missing number both give 0, which the caller rejects. With A as 1, "AB" is 1 * 26 + 2 = 28,
    // hence column 27.
    auto readNumber = [&](auto isDigit, int32_t base, char zero, int32_t highest) {
        if (text.starts_with('$')) text.remove_prefix(1);
        int32_t number = 0;
        for (; !text.empty() && isDigit(text[0]) && number <= highest; text.remove_prefix(1))
            number = number * base + ToUpperChar(text[0]) - zero;
        return number <= highest ? number : 0;
    };
    int32_t column = readNumber(IsAsciiLetter, 26, 'A' - 1, kColumnCount);
    int32_t row = readNumber(IsAsciiDigit, 10, '0', kLargeGridRows);
    return text.empty() && row > 0 && column > 0 ? std::optional(CellPosition{row - 1, column - 1})
                                                 : std::nullopt;
}

std::optional<xlsCellRange> ParseRangeName(std::string_view text) {
    std::optional<xlsCellRange> range = parseRangeReference(Utf8ToUtf16(text));
    // Whole rows end at the last column of the larger grid and are cut to ours.
    if (range && range->firstCol == 0 && range->lastCol == kLargeGridColumns - 1)
        range->lastCol = kLastColumn;
    return range;
}

std::vector<xlsCellRange> parseRangeList(std::string_view text) {
    std::vector<xlsCellRange> ranges;
    while (!text.empty()) {
        std::string_view word = text.substr(0, text.find(' '));
        if (std::optional<xlsCellRange> range = ParseRangeName(word)) ranges.push_back(*range);
        text.remove_prefix(std::min(word.size() + 1, text.size()));
    }
    return ranges;
}

std::u16string DecodeXstring(std::string_view text) {
    constexpr size_t kEscapeSize = 7;
    std::u16string units = Utf8ToUtf16(text);
    if (text.find("_x") == text.npos) return units;
    std::u16string decoded;
    for (std::u16string_view rest = units; !rest.empty();) {
        // Decoded units are not read again: "_x005F_x000D_" gives "_" and then the plain text
        // "x000D_".
        bool isEscape = rest.size() >= kEscapeSize && rest.starts_with(u"_x") &&
                        rest[kEscapeSize - 1] == '_' && std::ranges::all_of(rest.substr(2, 4), IsHexDigit);
        decoded += isEscape ? static_cast<char16_t>(ParseHexW(rest.substr(2, 4))) : rest[0];
        rest.remove_prefix(isEscape ? kEscapeSize : 1);
    }
    return decoded;
}

}  // namespace kx::xlsx
