/*
 * Lowers the ASCII letters of a byte string, and looks up the category of a UTF-16 unit in a table
 * of 256 entries that is filled at compile time.
 */
#include "engine/common/text/characters.h"

#include <array>

namespace kx {

void StrToLowerInPlace(std::string& text) {
    // Bytes from 0x80 up come back unchanged, so UTF-8 sequences stay whole.
    for (char& c : text) c = static_cast<char>(ToLowerCode(c));
}

namespace {

using Category = UnicodeCategory;

constexpr auto kLatin1Categories = [] {
    std::array<Category, 256> table;
    auto set = [&table](std::u16string_view units, Category category) {
        for (char16_t unit : units) table[unit] = category;
    };
    auto setRange = [&table](int first, int last, Category category) {
        for (int unit = first; unit <= last; ++unit) table[unit] = category;
    };
    // Later calls overwrite earlier ones, so their order matters. This one gives every unit a
    // category to begin with; "!" and "%" keep it.
    table.fill(Category::otherPunctuation);
    setRange(0x00, 0x1F, Category::control);
    setRange(0x7F, 0x9F, Category::control);
    setRange('0', '9', Category::decimalDigit);
    setRange('A', 'Z', Category::upperCaseLetter);
    setRange('a', 'z', Category::lowerCaseLetter);
    // Takes in the multiplication sign at 0xD7, as the next range does the division sign at 0xF7.
    // The call for mathSymbol sets both again and must stay after these.
    setRange(0xC0, 0xDE, Category::upperCaseLetter);
    setRange(0xDF, 0xFF, Category::lowerCaseLetter);
    set(u"\u00AA\u00B5\u00BA", Category::lowerCaseLetter);
    set(u"\u00B2\u00B3\u00B9\u00BC\u00BD\u00BE", Category::otherNumber);
    set(u" \u00A0", Category::spaceSeparator);
    set(u"\u00AD", Category::format);
    set(u"_", Category::connectorPunctuation);
    set(u"-", Category::dash);
    set(u"([{", Category::openPunctuation);
    set(u")]}", Category::closePunctuation);
    set(u"\u00AB", Category::initialQuote);
    set(u"\u00BB", Category::finalQuote);
    set(u"+<=>|~\u00AC\u00B1\u00D7\u00F7", Category::mathSymbol);
    set(u"$\u00A2\u00A3\u00A4\u00A5", Category::currencySymbol);
    set(u"^`\u00A8\u00AF\u00B4\u00B8", Category::modifierSymbol);
    set(u"\u00A6\u00A9\u00AE\u00B0", Category::otherSymbol);
    return table;
}();

}  // namespace

UnicodeCategory UnicodeCategoryOfUnit(char16_t unit) {
    return unit > 0xFF ? Category::upperCaseLetter : kLatin1Categories[unit];
}

}  // namespace kx
