// The platform's ICU. The library is found at run time, because the names that it exports carry
// its version: when it is first needed, or earlier by loadUCNVlib.
#pragma once

#include <string>
#include <string_view>

namespace kx {

// False when the platform has no such library.
bool loadUCNVlib();
void unloadUCNVlib();

// What becomes of a character that the target lacks.
enum class Unmapped { questionMark, characterReference };  // "?" or "&#44032;"

// Empty without the library, and for a converter that it does not know.
std::u16string DecodeWithIcu(const char* converter, std::string_view text);
std::string EncodeWithIcu(const char* converter, std::u16string_view text, Unmapped unmapped);

// Between locales like "de_CH" and Windows' numbers for them. 0 and an empty text without the library, and
// for a locale that it does not know.
uint32_t LcidOfLocale(const std::string& locale);
std::string LocaleOfLcid(uint32_t lcid);

}  // namespace kx
