/*
 * Moves a position through a UTF-16 text to recognise characters, words and numbers, and compares
 * whole texts with wildcard patterns. A successful match sets the mark to where it began, so
 * restoreMark can undo just the last one. The number parsers run ahead on a copy of the scanner
 * and take over its position once the value is accepted, so that a failure leaves both position
 * and mark as they were. The wildcard functions need no scanner.
 */
#include "engine/sheet/text/text_scanner.h"

#include <string>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/letter_case.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

namespace {

// Digits beyond this no longer change the value, so a very long number fails the range check
// instead of overflowing 64 bits.
constexpr int64_t kBeyondAnyInt = int64_t{1} << 32;

int HexValue(char16_t digit) { return IsAsciiDigit(digit) ? digit - '0' : ToUpperChar(digit) - 'A' + 10; }

}  // namespace

bool isIdentifierChar(char16_t unit) { return isLetter(unit) || IsAsciiDigit(unit) || unit == '_'; }

void xlsString::skipWhitespace() {
    while (peek() == ' ' || peek() == '\t' || peek() == '\n' || peek() == '\r') advance();
}

void xlsString::skipBlanks() {
    while (peek() == ' ') advance();
}

bool xlsString::skipDigits() {
    size_t start = m_pos;
    while (IsAsciiDigit(peek())) advance();
    return m_pos > start;
}

bool xlsString::accept(char16_t unit) {
    if (!peekIs(unit)) return false;
    m_mark = m_pos++;
    return true;
}

bool xlsString::matchNoCase(std::u16string_view word) {
    if (word.empty() || !equalsIgnoreCase(restText().substr(0, word.size()), word)) return false;
    m_mark = m_pos;
    m_pos += word.size();
    return true;
}

// The character behind the word counts only if the word itself ends in an identifier character:
// "IF" does not match in "IFS", but "IF(" matches whatever follows.
bool xlsString::matchWord(std::u16string_view word) {
    if (!word.empty() && isIdentifierChar(word.back()) && isIdentifierChar(charAt(word.size()))) return false;
    return matchNoCase(word);
}

bool xlsString::matchToEnd(std::u16string_view word) {
    return word.size() == remaining() && matchNoCase(word);
}

std::optional<int32_t> xlsString::parseIntInRange(int32_t low, int32_t high) {
    xlsString ahead = *this;
    bool negative = ahead.accept('-');
    if (!negative) ahead.accept('+');
    if (!IsAsciiDigit(ahead.peek())) return std::nullopt;
    int64_t value = 0;
    while (IsAsciiDigit(ahead.peek())) value = std::min(value * 10 + (ahead.next() - '0'), kBeyondAnyInt);
    // The sign is applied in 64 bits before the range check, so "-2147483648" is accepted although
    // 2147483648 is not.
    if (negative) value = -value;
    if (value < low || value > high) return std::nullopt;
    m_mark = m_pos;
    m_pos = ahead.m_pos;
    return static_cast<int32_t>(value);
}

std::optional<int32_t> xlsString::parseHexInRange(int32_t low, int32_t high) {
    xlsString ahead = *this;
    int64_t value = 0;
    while (IsHexDigit(ahead.peek())) value = std::min(value * 16 + HexValue(ahead.next()), kBeyondAnyInt);
    if (ahead.m_pos == m_pos || value < low || value > high) return std::nullopt;
    m_mark = m_pos;
    m_pos = ahead.m_pos;
    return static_cast<int32_t>(value);
}

std::optional<double> xlsString::parseNumber(char16_t decimalSeparator) {
    xlsString ahead = *this;
    std::string ascii;
    auto takeSign = [&] {
        if (ahead.accept('-'))
            ascii += '-';
        else
            ahead.accept('+');
    };
    auto takeDigits = [&] {
        bool any = IsAsciiDigit(ahead.peek());
        while (IsAsciiDigit(ahead.peek())) ascii += static_cast<char>(ahead.next());
        return any;
    };

    while (ahead.peek() == ' ' || ahead.peek() == '\t') ahead.advance();
    takeSign();
    bool hasDigits = takeDigits();
    if (ahead.accept(decimalSeparator)) {
        ascii += '.';
        hasDigits |= takeDigits();
    }
    if (!hasDigits) return std::nullopt;
    // After the exponent letter there must be digits: "5E" fails as a whole and is not read as 5.
    if (ahead.accept('E') || ahead.accept('e')) {
        ascii += 'e';
        takeSign();
        if (!takeDigits()) return std::nullopt;
    }
    char16_t following = ahead.peek();
    if (isLetter(following) || following == decimalSeparator || following == '!' || following == '\\' ||
        following == ':') {
        return std::nullopt;
    }
    size_t end = 0;
    const double value = StrToDouble(ascii, &end);
    if (end == 0) return std::nullopt;
    m_mark = m_pos;
    m_pos = ahead.m_pos;
    return value;
}

// Pattern "a*b" on "acb": "a" matches, the star first takes nothing, "b" fails on "c", so the star
// takes "c" and "b" then matches.
bool wildcardMatch(std::u16string_view pattern, std::u16string_view text, CharacterForm form) {
    size_t inPattern = 0;
    size_t inText = 0;
    // After a mismatch only the last "*" has to match one more character, never an earlier one.
    size_t afterStar = pattern.npos;
    size_t starEnd = 0;
    while (inText < text.size()) {
        if (inPattern < pattern.size()) {
            const char16_t unit = pattern[inPattern++];
            if (unit == '*') {
                afterStar = inPattern;
                starEnd = inText;
                continue;
            }
            // "~" is an ordinary character unless "*", "?" or "~" follows. For "~?" the unit stays
            // "~", so the test for "?" below does not take it as a wildcard.
            const bool escapes = unit == '~' && HasWildcards(pattern.substr(inPattern, 1));
            const char16_t literal = escapes ? pattern[inPattern++] : unit;
            const char16_t found = text[inText++];
            if (unit == '?' || literal == found || form(literal) == form(found)) continue;
        }
        if (afterStar == pattern.npos) return false;
        inPattern = afterStar;
        inText = ++starEnd;
    }
    // With the text used up, what is left of the pattern may be nothing but stars.
    return pattern.find_first_not_of('*', inPattern) == pattern.npos;
}

bool HasWildcards(std::u16string_view text) { return text.find_first_of(u"*?~") != text.npos; }

}  // namespace kx::sheet
