/*
 * Merges an accent glyph and the letter glyph right after it into one composed character. Each
 * neighbouring pair of a word is looked up in a table and tested for overlap. On success the
 * letter receives the composed character and the sign is only flagged, so the word keeps its
 * number of entries.
 */
#include "engine/pdf4/text/accents.h"

namespace kx::pdf {

namespace {

struct Accent {
    char32_t sign;
    std::u32string_view letters;
    // Parallel to letters: the same index holds the letter with its accent. A dotless ı gives the
    // same result as i.
    std::u32string_view composed;
};

constexpr Accent kAccents[] = {
    {U'`', U"AEIOUaeiouı", U"ÀÈÌÒÙàèìòùì"},
    {U'´', U"ACEILNORSUYZaceilnorsuyzı", U"ÁĆÉÍĹŃÓŔŚÚÝŹáćéíĺńóŕśúýźí"},
    {U'ˆ', U"AEIOUaeiouı", U"ÂÊÎÔÛâêîôûî"},
    {U'¨', U"AEIOUYaeiouyı", U"ÄËÏÖÜŸäëïöüÿï"},
    {U'˜', U"ANOano", U"ÃÑÕãñõ"},
    {U'¸', U"CSTcst", U"ÇŞŢçşţ"},
    {U'˚', U"AUau", U"ÅŮåů"},
    {U'ˇ', U"CDELNRSTZcdelnrstz", U"ČĎĚĽŇŘŠŤŽčďěľňřšťž"},
    {U'˘', U"AGag", U"ĂĞăğ"},
    {U'˙', U"IZz", U"İŻż"},
    {U'˝', U"OUou", U"ŐŰőű"},
};
static_assert(std::ranges::all_of(kAccents, [](const Accent& accent) {
    return accent.letters.size() == accent.composed.size();
}));

// 0 for what does not go together.
char32_t Composed(char32_t sign, char32_t letter) {
    const auto* accent = std::ranges::find(kAccents, sign, &Accent::sign);
    if (accent == std::end(kAccents)) return 0;
    const size_t index = accent->letters.find(letter);
    return index == accent->letters.npos ? 0 : accent->composed[index];
}

// By more than half of the narrower one.
bool LiesOver(const Box& sign, const Box& letter) {
    // Negative if the two lie apart. A sign at 0 to 10 and a letter at 6 to 30 share 4, and 8 > 10
    // fails.
    const int32_t shared = std::min(sign.x1, letter.x1) - std::max(sign.x0, letter.x0);
    return 2 * shared > std::min(sign.width(), letter.width());
}

}  // namespace

void ComposeAccents(std::span<PdfTextChar> word) {
    for (size_t i = 0; i + 1 < word.size(); ++i) {
        PdfTextChar &sign = word[i], &letter = word[i + 1];
        const char32_t composed = Composed(sign.unicode(), letter.unicode());
        if (composed == 0 || !LiesOver(sign.extent, letter.extent)) continue;
        letter.composed = composed;
        sign.isAccent = true;
    }
}

}  // namespace kx::pdf
