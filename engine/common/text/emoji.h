// Emoji of several characters: families, flags, skin colours and keycaps (UAX #29, GB9 to GB13).
#pragma once

#include <cstddef>

#include "engine/common/text/utf8.h"

namespace kx {

// Two of these letters make a flag.
constexpr bool IsFlagLetter(char32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; }

// Whether a character belongs to the emoji that ends before it. For flag letters, count those before it.
constexpr bool ContinuesEmoji(char32_t before, char32_t c) {
    constexpr char32_t kJoiner = 0x200D, kKeycap = 0x20E3, kFirstSymbol = 0x2190, kFirstEmoji = 0x1F000;
    const bool isSelector = c >= 0xFE00 && c <= 0xFE0F, isTag = c >= 0xE0020 && c <= 0xE007F;
    if (c == kJoiner || c == kKeycap || isSelector || isTag) return true;
    const bool isSymbol = c >= kFirstEmoji || (c >= kFirstSymbol && c < 0x2C00);
    const bool isSkinColor = c >= 0x1F3FB && c <= 0x1F3FF;
    return before == kJoiner ? isSymbol : isSkinColor && before >= kFirstSymbol;
}

// Whether the character that begins at an index belongs to the emoji before it. `unitAt` returns a unit of
// the UTF-16 text, and 0 outside it.
template <typename UnitAt>
constexpr bool IsWithinEmoji(std::ptrdiff_t index, const UnitAt& unitAt) {
    const char32_t unit = unitAt(index);
    if (!IsHighSurrogate(unit) && (unit < 0x2000 || unit >= 0x2C00)) return false;
    const auto characterBefore = [&](std::ptrdiff_t end) -> char32_t {
        const char32_t last = unitAt(end - 1);
        return IsLowSurrogate(last) ? JoinSurrogates(unitAt(end - 2), last) : last;
    };
    const char32_t character = JoinSurrogates(unit, unitAt(index + 1));
    if (!IsFlagLetter(character)) return ContinuesEmoji(characterBefore(index), character);
    std::ptrdiff_t first = index;
    while (IsFlagLetter(characterBefore(first))) first -= 2;
    return (index - first) / 2 % 2 == 1;
}

}  // namespace kx
