// The platform's ICU library. It is loaded at run time, because its exported names contain the version
// number: on first use, or earlier by loadUCNVlib. Phones keep the converters to themselves since Android 7,
// and have the dictionaries for all apps since Android 12.
#pragma once

#include <string>
#include <string_view>

#include "engine/common/text/words.h"

namespace kx {

// Returns whether it converts texts.
bool loadUCNVlib();
// Without the library until it is loaded again.
void unloadUCNVlib();

// The replacement for a character that the target encoding lacks.
enum class Unmapped { questionMark, characterReference };  // "?" or "&#44032;"

bool HasIcuConverter(const char* converter);
// Both return an empty text without the converter.
std::u16string DecodeWithIcu(const char* converter, std::string_view text);
std::string EncodeWithIcu(const char* converter, std::u16string_view text, Unmapped unmapped);

// The word with the letter at this index, by the dictionaries of languages that are written without spaces.
// Empty if there is no library.
TextSpan FindWordWithIcu(std::u16string_view text, size_t letter);

}  // namespace kx
