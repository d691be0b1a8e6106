// Character classes and case conversion for bytes and UTF-16 units, independent of the locale.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx {

constexpr bool IsAsciiDigit(char32_t c) { return c >= '0' && c <= '9'; }
constexpr bool IsAsciiLetter(char32_t c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
constexpr bool IsAsciiAlnum(char32_t c) { return IsAsciiDigit(c) || IsAsciiLetter(c); }
constexpr bool IsHexDigit(char32_t c) {
    return IsAsciiDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
}
// Tab, line feed, vertical tab, form feed, carriage return, space.
constexpr bool IsSpaceChar(char32_t c) { return (c >= 9 && c <= 13) || c == ' '; }
constexpr bool IsSpaceOrNbspCode(char32_t c) { return IsSpaceChar(c) || c == 0xA0; }
constexpr bool IsSpaceUnit(char16_t unit) { return IsSpaceOrNbspCode(unit); }
// Spaces and ASCII punctuation.
constexpr bool IsWordSeparator(char32_t c) {
    return IsSpaceOrNbspCode(c) || (c > ' ' && c < 127 && !IsAsciiAlnum(c));
}

constexpr bool IsHangul(char32_t c) { return (c >= 0x3130 && c <= 0x318F) || (c >= 0xAC00 && c <= 0xD7A3); }
// Han ideographs, as Chinese, Japanese and Korean use them.
constexpr bool IsIdeograph(char32_t c) {
    return (c >= 0x3400 && c <= 0x4DBF) || (c >= 0x4E00 && c <= 0x9FAF) || (c >= 0xF900 && c <= 0xFAFF) ||
           (c >= 0x20000 && c <= 0x3FFFF);
}
// Joiners, direction marks and variation selectors: they are not drawn.
constexpr bool IsInvisible(char32_t c) {
    return (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) || (c >= 0x2060 && c <= 0x206F) ||
           (c >= 0xFE00 && c <= 0xFE0F) || c == 0xFEFF || (c >= 0xE0000 && c <= 0xE0FFF);
}
// Embeddings, overrides, joiners and direction marks: they only control the order of the text.
constexpr bool IsDirectionMark(char32_t c) {
    return (c >= 0x200C && c <= 0x200F) || (c >= 0x202A && c <= 0x202E);
}
// An accent or tone mark, drawn over the letter before it.
constexpr bool IsCombiningMark(char32_t c) { return c >= 0x0300 && c <= 0x036F; }

constexpr char16_t ToUpperCode(char16_t c) {
    return c >= 'a' && c <= 'z' ? static_cast<char16_t>(c - 32) : c;
}
// Also U+0110.
constexpr char16_t ToLowerCode(char16_t c) {
    if (c == 0x0110) return 0x0111;
    return c >= 'A' && c <= 'Z' ? static_cast<char16_t>(c + 32) : c;
}
// For units of UTF-16: ASCII letters only.
constexpr char16_t ToUpperChar(char16_t unit) { return ToUpperCode(unit); }
constexpr char16_t ToLowerChar(char16_t unit) { return unit > 0xFF ? unit : ToLowerCode(unit); }
void StrToLowerInPlace(std::string& text);

// Unicode general categories, numbered as the engine's tables use them.
enum class UnicodeCategory : uint8_t {
    nonSpacingMark = 1,
    spacingMark,
    enclosingMark,
    decimalDigit,
    letterNumber,
    otherNumber,
    spaceSeparator,
    lineSeparator,
    paragraphSeparator,
    control,
    format,
    surrogate,
    privateUse,
    unassigned,
    upperCaseLetter,
    lowerCaseLetter,
    titleCaseLetter,
    modifierLetter,
    otherLetter,
    connectorPunctuation,
    dash,
    openPunctuation,
    closePunctuation,
    initialQuote,
    finalQuote,
    otherPunctuation,
    mathSymbol,
    currencySymbol,
    modifierSymbol,
    otherSymbol,
};

// Supports only Latin-1; every unit above U+00FF counts as an upper-case letter.
UnicodeCategory UnicodeCategoryOfUnit(char16_t unit);

}  // namespace kx
