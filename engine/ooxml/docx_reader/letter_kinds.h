// Hebrew, Arabic, and the scripts of India and South East Asia have a font, a size and a weight of their own,
// also within a run with other text (ECMA-376 17.3.2.26).
#pragma once

#include <algorithm>
#include <string_view>

#include "engine/common/text/scripts.h"

namespace kx::docx {

constexpr bool IsComplexScript(char16_t unit) {
    return (unit >= 0x0590 && unit <= 0x109F) || (unit >= 0x1780 && unit <= 0x17FF) ||
           IsHebrewOrArabicForm(unit);
}

// Signs and digits go with the letters around them.
constexpr bool IsOtherLetter(char16_t unit) {
    const bool isLatin = (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z');
    return isLatin || (unit >= 0xC0 && !(unit >= 0x2000 && unit <= 0x2BFF) && !IsComplexScript(unit));
}

// Which letters a text has, or which ones have a certain look.
struct LetterKinds {
    bool complex = false;
    bool others = false;

    static LetterKinds of(std::u16string_view text) {
        const bool hasComplex = std::ranges::any_of(text, IsComplexScript);
        return {hasComplex, !hasComplex || std::ranges::any_of(text, IsOtherLetter)};
    }
    bool contains(LetterKinds kinds) const {
        return (complex || !kinds.complex) && (others || !kinds.others);
    }
};

}  // namespace kx::docx
