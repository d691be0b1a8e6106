// Symbol fonts have their symbols at the codes of letters: documents store a Greek alpha as "a" in Symbol.
// These tables map the codes to Unicode, so that any font can show the symbols.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/image/font/font_names.h"

namespace kx {

// One character for each code from 0x20 on. An unused code is a space, or the empty box that the font shows
// there.
using SignTable = std::u16string_view;
extern const SignTable kSymbolSigns;
extern const SignTable kWingdingsSigns;
extern const SignTable kZapfDingbatsSigns;

// The table of a symbol font; empty for a text font.
SignTable SignsOfFont(FontId font);

// The character for a code, which may also be U+F020 to U+F0FF; others are returned unchanged.
char32_t CharacterOfSign(SignTable table, char32_t code);
// The same for a whole text, whose length stays.
std::u16string CharactersOfSigns(SignTable table, std::u16string text);
// The code of a character, or 0.
char16_t SignOfCharacter(SignTable table, char32_t character);

}  // namespace kx
