// Letters that a text holds in several characters, as file names of some systems do, but that fonts have as
// one: those with accents, kana with a voicing mark, and Hangul syllables in their parts.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

// What may be one letter with the character before it.
bool IsLetterPart(char32_t c);
// The single character for two, or 0. A third part is composed with the result for the first two.
char16_t ComposeLetter(char16_t first, char16_t part);
// The same for a Vietnamese vowel and a tone mark alone.
char16_t ComposeVietnameseChar(char16_t base, char16_t mark);

void ComposeLetters(RefString& text);
// Also keeps the marks of the characters in step.
void ComposeLetters(std::u16string& text, std::vector<uint8_t>& marks);

// Returns where each character of the composed text began, and the length of the former one.
std::vector<size_t> ComposeForSearch(std::u16string& text);
std::vector<size_t> ComposeForSearch(std::u32string& text);

}  // namespace kx
