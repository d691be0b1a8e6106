// Line breaks in texts that are laid out without a document, by the rules of the word processor. `Characters`
// are records with a member `unit`, of UTF-16.
#pragma once

#include <cstddef>

#include "engine/common/text/emoji.h"
#include "engine/common/text/thai_syllables.h"
#include "engine/common/text/utf8.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/model/settings.h"

namespace kx {

// An accent, the second half of a surrogate pair, or a further part of an emoji.
template <typename Characters>
bool JoinsPrevious(const Characters& text, size_t index) {
    const auto unitAt = [&](std::ptrdiff_t at) -> char16_t {
        return at >= 0 && at < std::ssize(text) ? text[static_cast<size_t>(at)].unit : 0;
    };
    return index > 0 && index < text.size() &&
           (IsAttachedMark(text[index].unit) || IsWithinEmoji(static_cast<std::ptrdiff_t>(index), unitAt));
}

// Whether a line may break before a character although there is no space. `index` is not 0.
template <typename Characters>
bool MayBreakInWord(const Characters& text, size_t index, bool breaksKoreanWords) {
    if (JoinsPrevious(text, index)) return false;
    const char16_t last = text[index - 1].unit, next = text[index].unit;
    if (IsThaiOrLao(last) && IsThaiOrLao(next)) return StartsThaiSyllableIn(text, index);
    const char32_t before =
        index > 1 && IsLowSurrogate(last) ? JoinSurrogates(text[index - 2].unit, last) : last;
    const char32_t after = index + 1 < text.size() ? JoinSurrogates(next, text[index + 1].unit) : next;
    return MayBreakWithoutSpace(before, after, breaksKoreanWords);
}

// Where a word that is wider than its line is divided, if `index` is the first character that does not fit.
// At least one character is before it.
template <typename Characters>
size_t DivideWord(const Characters& text, size_t first, size_t index) {
    size_t place = index;
    while (place > first && WpDefaults::isLineStartForbidden(text[place].unit)) --place;
    while (place > first && WpDefaults::isLineEndForbidden(text[place - 1].unit)) --place;
    if (place == first) place = index;
    while (place > first && JoinsPrevious(text, place)) --place;
    if (place > first) return place;
    do ++place;
    while (JoinsPrevious(text, place));
    return place;
}

}  // namespace kx
