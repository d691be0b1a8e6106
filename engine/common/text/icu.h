// The platform's ICU library. It is loaded at run time, because its exported names contain the version
// number: on first use, or earlier by loadUCNVlib.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/text/words.h"

namespace kx {

// Returns false if the platform has no such library.
bool loadUCNVlib();
void unloadUCNVlib();

// The replacement for a character that the target encoding lacks.
enum class Unmapped { questionMark, characterReference };  // "?" or "&#44032;"

// Returns an empty text if there is no library, or if it does not have the converter.
std::u16string DecodeWithIcu(const char* converter, std::string_view text);
std::string EncodeWithIcu(const char* converter, std::u16string_view text, Unmapped unmapped);

// Convert between locale names like "de_CH" and Windows locale numbers. They return 0 or an empty text if
// there is no library, or for an unknown locale.
uint32_t LcidOfLocale(const std::string& locale);
std::string LocaleOfLcid(uint32_t lcid);

// The word with the letter at this index, by the dictionaries of languages that are written without spaces.
// Empty if there is no library.
TextSpan FindWordWithIcu(std::u16string_view text, size_t letter);

}  // namespace kx
