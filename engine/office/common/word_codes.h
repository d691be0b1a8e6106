// The codes that word-processor files have for colours, shadings, borders and a few characters, and those of
// the model. Colours are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

class CWpDocument;
struct CCharAttr;

// The palette of 16 colours ([MS-DOC] 2.9.119 Ico). 0, "automatic", for black and for any colour outside it.
int32_t ColorToIco(uint32_t color);
// A value beyond the palette comes back as it is.
uint32_t IcoToColor(uint32_t ico);

// From the model's pattern, -1 for none, to an Ipat ([MS-DOC] 2.9.121).
int32_t ShadePatternToWord(int32_t pattern);
// From the compound kind and dash style of a stroke to a BrcType ([MS-DOC] 2.9.22).
int32_t LineStyleToBorderType(int32_t compoundKind, int32_t dashStyle);

// Plain characters for the punctuation of Windows-1252 and for the spaces and hyphens that files have codes
// of their own for.
char16_t MapWordTextChar(char16_t code);

// Fonts of signs have their characters twice: as they are, and from U+F000 on.
bool IsSymbolFont(std::u16string_view faceName);
bool HasSymbolFont(const CWpDocument& document, const CCharAttr& attr);  // as its Latin one
constexpr char16_t SymbolCharLow(char16_t code) { return code & 0xFFF; }
constexpr char16_t SymbolCharHigh(char16_t code) {
    return code > u' ' && code <= 0xFF ? code | 0xF000 : code;
}
// The low form where the attribute has such a font.
char16_t MapSymbolFontChar(const CWpDocument& document, char16_t code, int32_t charAttrIndex);
// A character as files hold it: a sign in its high form, a small capital as the small letter it was made of.
char16_t CharInFile(const CWpDocument& document, char16_t code, const CCharAttr& attr);

}  // namespace kx
