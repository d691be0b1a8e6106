// The words of a text as people point at them: without the signs around them, and in scripts that are written
// without spaces as a dictionary has them.
#pragma once

#include <cstddef>
#include <string_view>

namespace kx {

// The sentence signs and brackets of East Asian text, which stand there without spaces.
constexpr bool IsClauseSign(char32_t c) {
    constexpr std::u16string_view kSigns = u"\u3000、。，．：；！？〈〉《》「」『』【】〔〕（）";
    return c < 0x10000 && kSigns.find(static_cast<char16_t>(c)) != kSigns.npos;
}

// Whether a whole word may end before this unit, or begin behind it: at spaces and the signs of any script.
bool EndsWord(char16_t unit);

// Whether it is a letter of a script that has no spaces between its words.
bool IsOfUnspacedScript(char16_t unit);

struct TextSpan {
    size_t from = 0;
    size_t to = 0;

    friend bool operator==(const TextSpan&, const TextSpan&) = default;
};

// The word at a place of a text that has no spaces. Numbers, addresses and hyphenated words are whole. Where
// there are only signs it is the nearest word, and in a text of signs all of it.
TextSpan FindWordAt(std::u16string_view text, size_t place);

}  // namespace kx
