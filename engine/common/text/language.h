// The languages of text: packages name them by tags like "de-CH", binary files by numbers ([MS-LCID]).
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace kx {

constexpr uint16_t kUnknownLanguage = 0;

// The unknown one for a tag that has no number, and for every tag where the platform has no ICU.
uint16_t LanguageOfTag(std::string_view tag);
std::string TagOfLanguage(uint16_t language);

}  // namespace kx
