// Converts language codes: packages use tags like "de-CH", binary files numbers ([MS-LCID]).
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx {

constexpr uint16_t kUnknownLanguage = 0;

// The unknown language for a tag without a number, and none for a number without a tag. A region that is not
// known gives the language alone.
uint16_t LanguageOfTag(std::string_view tag);
std::string TagOfLanguage(uint16_t language);

// The sign before the decimals of a number. A full stop for an unknown language.
char16_t DecimalSignOf(uint16_t language);

}  // namespace kx
