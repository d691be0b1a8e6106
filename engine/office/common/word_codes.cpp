/*
 * Translates codes mostly through constant tables, with the code as index or as the value searched
 * for, and gives a fallback where a table has no entry. The later functions deal with symbol
 * fonts: IsSymbolFont decides by face name, HasSymbolFont applies it to a character's Latin font,
 * and CharInFile uses that through SignWithHighCode for the signs of lists.
 */
#include "engine/office/common/word_codes.h"

#include <algorithm>

#include "engine/common/text/scripts.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

namespace {

// The index is the code, and blue is in the high byte: 0xFF0000 is blue, code 2.
constexpr uint32_t kIcoColors[] = {0x000000, 0x000000, 0xFF0000, 0xFFFF00, 0x00FF00, 0xFF00FF,
                                   0x0000FF, 0x00FFFF, 0xFFFFFF, 0x800000, 0x808000, 0x008000,
                                   0x800080, 0x000080, 0x008080, 0x808080, 0xC0C0C0};

// From the pattern -1 on. Patterns that files do not have become a light grey.
constexpr uint8_t kTenPercent = 3;
constexpr uint8_t kWordPatterns[] = {0,  1,  2,  3,  4,  5,  6,  7,  8,  10, 3, 14, 15, 3,
                                     3,  18, 19, 20, 21, 22, 23, 24, 25, 3,  3, 3,  3,  9,
                                     11, 12, 13, 3,  3,  3,  3,  3,  3,  3,  3, 3,  16, 17};

constexpr int32_t kFirstCompoundKind = 2;
constexpr uint8_t kCompoundBorders[] = {3, 12, 11, 10};
constexpr uint8_t kDashedBorders[] = {0, 1, 6, 0, 7, 8, 0, 0, 0, 9};

constexpr std::pair<char16_t, char16_t> kPlainCharacters[] = {{0x85, u'…'}, {0x92, u'\''}, {0x93, u'"'},
                                                              {0x94, u'"'}, {0x96, u'-'},  {0x97, u'-'}};

constexpr std::u16string_view kSymbolFonts[] = {u"Symbol", u"Wingdings", u"Wingdings 2", u"Wingdings 3",
                                                u"Webdings"};

}  // namespace

int32_t ColorToIco(uint32_t color) {
    // Black is there twice, at 0 and 1. The search stops at the first, so black gives 0.
    const uint32_t* found = std::ranges::find(kIcoColors, RgbOf(color));
    return found == std::end(kIcoColors) ? 0 : static_cast<int32_t>(found - kIcoColors);
}

int32_t HighlightToIco(uint32_t color) {
    constexpr int32_t kIcoBlack = 1;
    const uint32_t rgb = RgbOf(color);
    // Black and white are settled before the palette, which would give 0 and 8 for them.
    return rgb == 0 ? kIcoBlack : rgb == kWhite ? 0 : ColorToIco(rgb);
}

uint32_t IcoToColor(uint32_t ico) { return ico < std::size(kIcoColors) ? kIcoColors[ico] : ico; }

int32_t ShadePatternToWord(int32_t pattern) {
    // The table begins with pattern -1, hence the shift by one: 8 is at index 9 and gives 10.
    // Outside -1 to 40 it is ten percent.
    return pattern >= -1 && pattern < std::ssize(kWordPatterns) - 1 ? kWordPatterns[pattern + 1]
                                                                    : kTenPercent;
}

int32_t LineStyleToBorderType(int32_t compoundKind, int32_t dashStyle) {
    // A compound kind from 2 to 5 wins over the dash style: 3 gives 12 even for a dashed line.
    if (compoundKind >= kFirstCompoundKind &&
        compoundKind < kFirstCompoundKind + std::ssize(kCompoundBorders))
        return kCompoundBorders[compoundKind - kFirstCompoundKind];
    return dashStyle >= 0 && dashStyle < std::ssize(kDashedBorders) ? kDashedBorders[dashStyle] : 0;
}

char16_t MapWordTextChar(char16_t code) {
    for (const auto& [special, plain] : kPlainCharacters)
        if (code == special) return plain;
    return code;
}

bool IsSymbolFont(std::u16string_view faceName) {
    // Exact, with case: "symbol" is not found.
    return std::ranges::find(kSymbolFonts, faceName) != std::end(kSymbolFonts);
}

bool HasSymbolFont(const CWpDocument& document, const CCharAttr& attr) {
    const FontRecord* font = document.m_FontTable->getFont(attr.fontIdLatin);
    return font && IsSymbolFont(font->faceName.view());
}

uint8_t CharSetInFile(const FontRecord& font) {
    constexpr uint8_t kSymbols = 2;
    return IsSymbolFont(font.faceName.view()) ? kSymbols : font.charSet;
}

char16_t LabelSignInModel(char16_t code) {
    const char16_t low = WithoutSymbolArea(code);
    // U+F0A0 would become U+00A0, a no-break space, so it keeps its high code.
    return low == kNoBreakSpace || low == kSoftHyphen ? code : low;
}

char16_t SignWithHighCode(const CWpDocument& document, char16_t code, const CCharAttr& attr) {
    return HasSymbolFont(document, attr) ? SymbolCharHigh(code) : code;
}

char16_t CharInFile(const CWpDocument& document, const CTextChar& cell) {
    const auto code = static_cast<char16_t>(cell.code);
    // Only labels of lists are raised: 0xB7 in Symbol becomes 0xF0B7.
    return IsListLabelChar(cell) ? SignWithHighCode(document, code, document.getCharAttr(cell)) : code;
}

}  // namespace kx
