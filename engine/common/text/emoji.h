// Emoji of several characters: families, flags, skin colours and keycaps (UAX #29, GB9 to GB13).
#pragma once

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

}  // namespace kx
