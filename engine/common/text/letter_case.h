// Case conversion for Latin, Greek, Cyrillic and Armenian letters, character by character. Other characters
// are unchanged. For keywords and file formats use the ASCII functions of characters.h.
#pragma once

#include <string_view>

namespace kx {

char16_t ToCapitalLetter(char16_t unit);
char16_t ToSmallLetter(char16_t unit);

// Compares the code units of the capital letters. The result is negative, 0 or positive.
int CompareCaseless(std::u16string_view a, std::u16string_view b);

}  // namespace kx
