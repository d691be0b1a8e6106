// Capital and small letters of Latin, Greek, Cyrillic and Armenian, where one character changes into one.
// Every other character stays as it is. Keywords and file formats want the ASCII rules of characters.h.
#pragma once

#include <string_view>

namespace kx {

char16_t ToCapitalLetter(char16_t unit);
char16_t ToSmallLetter(char16_t unit);

// By the code units of the capitals: below, at or above 0.
int CompareCaseless(std::u16string_view a, std::u16string_view b);

}  // namespace kx
