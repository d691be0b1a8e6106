// Contextual forms of Arabic letters, which depend on their neighbours.
#pragma once

namespace kx {

// Vowel signs and other diacritics, which do not interrupt the joining of letters.
constexpr bool IsArabicDiacritic(char16_t unit) { return unit >= 0x064B && unit <= 0x0655; }

// Whether the letter joins with the one after it, too.
bool ArabicJoinsBoth(char16_t unit);
// The form of `unit` between its neighbours in reading order, ignoring diacritics; 0 means no neighbour.
// Other characters are returned unchanged.
char16_t ArabicContextForm(char16_t unit, char16_t previous, char16_t next);
// The ligature of a lam and the alef that follows it, or 0.
char16_t LamAlefLigature(char16_t alef, bool joinsBefore);

}  // namespace kx
