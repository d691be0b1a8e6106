// Symbol fonts have their signs at the codes of letters: documents store a Greek alpha as "a" in Symbol. These
// tables map such codes to Unicode, so that any font can show the sign.
#pragma once

#include <cstdint>
#include <string_view>

#include "engine/image/font/font_names.h"

namespace kx {

// One character for each code from 0x20 on; a space for a code without a sign.
using SignTable = std::u16string_view;
extern const SignTable kSymbolSigns;
extern const SignTable kWingdingsSigns;
extern const SignTable kZapfDingbatsSigns;

// The table of a symbol font; empty for a font of letters.
SignTable SignsOfFont(FontId font);

// The character of a code, which may also come as U+F020 to U+F0FF; others stay as they are.
char32_t CharacterOfSign(SignTable table, char32_t code);
// The code of a character, or 0.
char16_t SignOfCharacter(SignTable table, char32_t character);

}  // namespace kx
