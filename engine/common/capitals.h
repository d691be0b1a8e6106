// Capital letters for text that is shown in them: Latin with its accents, Greek and Cyrillic.
#pragma once

namespace kx {

// Other characters stay, and so do letters whose capital is two letters.
constexpr char16_t ToCapital(char16_t unit) {
    struct Range {
        char16_t first;
        char16_t last;
        int stride;  // 2 where small letters and capitals alternate
        int shift;
    };
    // clang-format off
    constexpr Range kSmallLetters[] = {
        {u'a', u'z', 1, -32}, {u'à', u'ö', 1, -32}, {u'ø', u'þ', 1, -32}, {u'ā', u'į', 2, -1},
        {u'ı', u'ı', 1, u'I' - u'ı'}, {u'ĳ', u'ķ', 2, -1}, {u'ĺ', u'ň', 2, -1}, {u'ŋ', u'ŷ', 2, -1},
        {u'ź', u'ž', 2, -1}, {u'ơ', u'ơ', 1, -1}, {u'ư', u'ư', 1, -1}, {u'ș', u'ț', 2, -1},
        {u'ά', u'ά', 1, -38}, {u'έ', u'ί', 1, -37}, {u'α', u'ρ', 1, -32}, {u'ς', u'ς', 1, -31},
        {u'σ', u'ϋ', 1, -32}, {u'ό', u'ό', 1, -64}, {u'ύ', u'ώ', 1, -63}, {u'а', u'я', 1, -32},
        {u'ѐ', u'џ', 1, -80}, {u'ґ', u'ҿ', 2, -1}, {u'ḁ', u'ẕ', 2, -1}, {u'ạ', u'ỹ', 2, -1}};
    // clang-format on
    for (const Range& range : kSmallLetters)
        if (unit >= range.first && unit <= range.last && (unit - range.first) % range.stride == 0)
            return static_cast<char16_t>(unit + range.shift);
    return unit;
}

}  // namespace kx
