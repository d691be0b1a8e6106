// Converts between the codes of word-processor files and those of the model, for colours, shadings, borders
// and a few characters. Colours are 0x00BBGGRR.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

class CWpDocument;
struct CCharAttr;
struct CTextChar;
struct FontRecord;

// The palette of 16 colours ([MS-DOC] 2.9.119 Ico). Returns 0, "automatic", for black and for any colour
// outside the palette.
int32_t ColorToIco(uint32_t color);
// The same for the background of text, which can also be black. White is none of its highlighters here: web
// pages cover whole texts with it.
int32_t HighlightToIco(uint32_t color);
// Returns a value beyond the palette unchanged.
uint32_t IcoToColor(uint32_t ico);

// From the model's pattern, -1 for none, to an Ipat ([MS-DOC] 2.9.121).
int32_t ShadePatternToWord(int32_t pattern);
// From the compound kind and dash style of a stroke to a BrcType ([MS-DOC] 2.9.22).
int32_t LineStyleToBorderType(int32_t compoundKind, int32_t dashStyle);

// Converts punctuation that some programs store with its code in Windows-1252, which is a control character
// in Unicode.
char16_t MapWordTextChar(char16_t code);

// Symbol fonts have their characters at two codes: the low one, and the same from U+F000 on.
bool IsSymbolFont(std::u16string_view faceName);
bool HasSymbolFont(const CWpDocument& document, const CCharAttr& attr);  // as its Latin font
// That of a font in a file's table. Without the one for symbols, some programs take their codes for letters.
uint8_t CharSetInFile(const FontRecord& font);
// The code of a list's sign in the model: the low one, except where that is the one of a space or hyphen in
// any text. In Symbol those are the euro sign and an arrow.
char16_t LabelSignInModel(char16_t code);
constexpr char16_t SymbolCharHigh(char16_t code) {
    return code > u' ' && code <= 0xFF ? code | 0xF000 : code;
}
// A sign with its high code, where it may have the low one.
char16_t SignWithHighCode(const CWpDocument& document, char16_t code, const CCharAttr& attr);
// The code of a character in files.
char16_t CharInFile(const CWpDocument& document, const CTextChar& cell);

}  // namespace kx
