// Where a line of Thai or Lao text may break. Both are written without spaces between words, and only a
// dictionary knows where a word ends; but the letters show where most syllables do.
#pragma once

#include <algorithm>
#include <cstddef>
#include <string>
#include <string_view>

namespace kx {

constexpr bool IsThaiOrLao(char32_t unit) { return unit >= 0x0E00 && unit <= 0x0EFF; }

// Whether a syllable surely starts at `index`, with Thai or Lao on both sides. One after a syllable without a
// vowel sign is not found.
bool StartsThaiSyllable(std::u16string_view text, size_t index);

// More letters on either side have no influence.
constexpr size_t kThaiNeighbours = 4;

// The same for records with a member `unit`.
template <typename Characters>
bool StartsThaiSyllableIn(const Characters& text, size_t index) {
    const size_t first = index - std::min(index, kThaiNeighbours);
    std::u16string around;
    for (size_t i = first; i < std::min(text.size(), index + kThaiNeighbours); ++i) around += text[i].unit;
    return StartsThaiSyllable(around, index - first);
}

}  // namespace kx
