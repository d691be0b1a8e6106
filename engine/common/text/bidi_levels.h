// The order of text that runs both ways: the implicit rules of the Unicode bidirectional algorithm (UAX #9)
// for one line. Embeddings, overrides and isolates don't count.
//
// A number keeps its separators, minus and % in Arabic text as well, where the algorithm would part them.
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
    numberSign,  // beside one, as % and currencies
    neutral,
    mark,  // takes the type of the character before it: accents, vowel signs, invisible characters
};
// Of a character, or of a half of a surrogate pair.
BidiType BidiTypeOf(char32_t code);

struct BidiCharacter {
    char32_t code = 0;
    BidiType type = BidiType::neutral;
    // For a neutral character between text of different directions, in place of the line's direction.
    bool prefersRight = false;

    BidiCharacter() = default;
    explicit BidiCharacter(char32_t character) : code(character), type(BidiTypeOf(character)) {}
};

// For each character: 1 where it runs from right to left, else 0, or 2 within text from right to left.
std::vector<uint8_t> ResolveBidiLevels(std::vector<BidiCharacter> line, bool rightToLeft);

// Puts items from logical (reading) order into visual order, from left to right.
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
