// The implicit rules of the Unicode bidirectional algorithm (UAX #9) for one line of text. Embeddings,
// overrides and isolates are ignored.
//
// Unlike in the algorithm, a number in Arabic text stays together with its separators, minus and percent
// signs.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

namespace kx {

enum class BidiType : uint8_t {
    left,
    right,
    number,
    arabicNumber,
    plusMinus,   // within a number
    separator,   // within a number
    numberSign,  // next to a number, as % and currencies
    neutral,
    mark,  // takes the type of the character before it: accents, vowel signs, invisible characters
};
// The bidirectional type of a character, or of half a surrogate pair.
BidiType BidiTypeOf(char32_t code);

struct BidiCharacter {
    char32_t code = 0;
    BidiType type = BidiType::neutral;
    // The direction of a neutral character between texts of different directions, instead of that of the
    // line.
    bool prefersRight = false;

    BidiCharacter() = default;
    explicit BidiCharacter(char32_t character) : code(character), type(BidiTypeOf(character)) {}
};

// Returns the level of each character: 1 for right to left, 0 for left to right, or 2 for left to right
// within right-to-left text.
std::vector<uint8_t> ResolveBidiLevels(std::vector<BidiCharacter> line, bool rightToLeft);

// Reorders items from logical order to visual order, from left to right.
template <typename Item, typename LevelOf>
void OrderVisually(std::vector<Item>& items, LevelOf levelOf) {
    for (int level = 2; level > 0; --level) {
        auto isReversed = [&](const Item& item) { return levelOf(item) >= level; };
        for (auto from = items.begin();
             (from = std::find_if(from, items.end(), isReversed)) != items.end();) {
            const auto to = std::find_if_not(from, items.end(), isReversed);
            std::reverse(from, to);
            from = to;
        }
    }
}

// The glyph mirrored for text from right to left, such as ")" for "("; most characters have none and are
// returned as they are.
char32_t MirrorChar(char32_t code);

}  // namespace kx
