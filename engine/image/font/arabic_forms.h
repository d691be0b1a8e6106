// Arabic letters change their form with their neighbours: the forms that are drawn.
#pragma once

namespace kx {

// Vowel signs and the like: they don't come between joined letters.
constexpr bool IsArabicDiacritic(char16_t unit) { return unit >= 0x064B && unit <= 0x0655; }

// Whether the letter joins with the one after it, too.
bool ArabicJoinsBoth(char16_t unit);
// The form of `unit` between its neighbours in reading order, diacritics left out; 0 stands for none.
// Anything but an Arabic letter is answered as it is.
char16_t ArabicContextForm(char16_t unit, char16_t previous, char16_t next);
// The one sign for a lam and the alef that follows it, or 0.
char16_t LamAlefLigature(char16_t alef, bool joinsBefore);

}  // namespace kx
