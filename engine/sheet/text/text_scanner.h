// The scanner that all parsers of the spreadsheet use: a text, which must outlive it, and a position in it.
// Beyond the text it returns 0. Functions that fail do not change the position.
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

// A letter, a digit or "_".
bool isIdentifierChar(char16_t unit);

class xlsString {
public:
    xlsString() = default;
    explicit xlsString(std::u16string_view text) : m_text(text) {}

    std::u16string_view text() const { return m_text; }
    std::u16string_view restText() const { return m_text.substr(m_pos); }
    size_t pos() const { return m_pos; }
    size_t remaining() const { return m_text.size() - m_pos; }
    bool atEnd() const { return m_pos == m_text.size(); }

    void seek(size_t pos) { m_pos = std::min(pos, m_text.size()); }
    void rewind() { m_pos = 0; }
    void skip(size_t count) { seek(m_pos + count); }
    void advance() { skip(1); }
    void back() { m_pos -= m_pos > 0; }
    // To where the last successful match began.
    void restoreMark() { m_pos = m_mark; }

    char16_t charAtIndex(size_t index) const { return index < m_text.size() ? m_text[index] : 0; }
    char16_t charAt(ptrdiff_t offset) const { return charAtIndex(m_pos + offset); }
    char16_t peek() const { return charAtIndex(m_pos); }
    bool peekIs(char16_t unit) const { return !atEnd() && peek() == unit; }
    char16_t next() { return atEnd() ? 0 : m_text[m_pos++]; }

    void skipWhitespace();  // blanks, tabs and line ends
    void skipBlanks();
    bool skipDigits();

    bool accept(char16_t unit);
    bool matchNoCase(std::u16string_view word);
    // False when the word in the text is longer.
    bool matchWord(std::u16string_view word);
    bool matchToEnd(std::u16string_view word);

    // A sign and digits.
    std::optional<int32_t> parseInt() { return parseIntInRange(INT32_MIN, INT32_MAX); }
    std::optional<int32_t> parseIntInRange(int32_t low, int32_t high);
    std::optional<int32_t> parseHex() { return parseHexInRange(0, INT32_MAX); }
    std::optional<int32_t> parseHexInRange(int32_t low, int32_t high);
    // Blanks, a sign, digits with a decimal separator, an exponent. Fails when the value is too large for a
    // double, and before a letter, a second separator, "!", "\" or ":", because then it is no number.
    std::optional<double> parseNumber(char16_t decimalSeparator = '.');

private:
    std::u16string_view m_text;
    size_t m_pos = 0;
    size_t m_mark = 0;
};

// Whether the whole text matches. "?" is one character, "*" any run, and "~" makes the next literal.
bool wildcardMatch(std::u16string_view pattern, std::u16string_view text,
                   CharacterForm form = ToCapitalLetter);
bool HasWildcards(std::u16string_view text);

}  // namespace kx::sheet
