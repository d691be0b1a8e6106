// Classifies characters by script for fonts and line layout. The ranges are Unicode blocks.
#pragma once

namespace kx {

constexpr char16_t kNoBreakSpace = 0xA0;
constexpr char16_t kZeroWidthSpace = 0x200B;
constexpr char16_t kByteOrderMark = 0xFEFF;  // within a text a space without width

constexpr bool IsHebrewOrArabic(char32_t c) { return c >= 0x0590 && c <= 0x06FF; }
// Presentation forms of letters, which older files store.
constexpr bool IsHebrewOrArabicForm(char32_t c) {
    return (c >= 0xFB1D && c <= 0xFDFF) || (c >= 0xFE70 && c <= 0xFEFC);
}

// Hangul, Han, kana and their punctuation, for which text attributes have a separate font and size.
constexpr bool UsesEastAsianFont(char32_t c) {
    return (c >= 0x1100 && c <= 0x11FF) || (c >= 0x2E80 && c <= 0x2FDF) || (c >= 0x3040 && c <= 0xD7A3) ||
           (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFE30 && c <= 0xFE4F) || (c >= 0x20000 && c <= 0x3FFFF);
}

// ---- Symbol fonts, such as Wingdings, have each character twice: at its 8-bit code, and at U+F000 and that
// code, in the private use area.

constexpr char16_t kSymbolArea = 0xF000;

constexpr bool IsInSymbolArea(char32_t c) { return c >= kSymbolArea && c <= kSymbolArea + 0xFF; }
// Returns the 8-bit code of such a character, and any other one unchanged.
template <typename Character>
constexpr Character WithoutSymbolArea(Character c) {
    return IsInSymbolArea(c) ? c - kSymbolArea : c;
}

}  // namespace kx
