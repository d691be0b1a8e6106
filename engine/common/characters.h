// Classes of ASCII characters, for bytes and UTF-16 units alike, whatever the locale. For the categories of
// Latin-1 see ref_string.h.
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
// What ends a word: spaces and ASCII punctuation.
constexpr bool IsWordSeparator(char32_t c) {
    return IsSpaceOrNbspCode(c) || (c > ' ' && c < 127 && !IsAsciiAlnum(c));
}

constexpr char16_t ToUpperCode(char16_t c) {
    return c >= 'a' && c <= 'z' ? static_cast<char16_t>(c - 32) : c;
}
// Also U+0110.
constexpr char16_t ToLowerCode(char16_t c) {
    if (c == 0x0110) return 0x0111;
    return c >= 'A' && c <= 'Z' ? static_cast<char16_t>(c + 32) : c;
}
void StrToLowerInPlace(std::string& text);

}  // namespace kx
