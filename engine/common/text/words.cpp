/*
 * Finds the word around a place. FindWordAt takes the nearest letter, widens to the dividers on
 * both sides, then trims the signs left at the ends. If the part holds letters of a script without
 * spaces, ICU is asked for the word in it, and RunOfLetters steps in when that gives an empty
 * span. The inner search counts from the start of the part, so its result is moved back at the
 * end.
 */
#include "engine/common/text/words.h"

#include <algorithm>
#include <utility>

#include "engine/common/text/characters.h"
#include "engine/common/text/icu.h"
#include "engine/common/text/thai_syllables.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

constexpr std::u16string_view kCurrencies = u"$¢£¥€₩₹₽₺₫";

bool IsOneOf(std::u16string_view signs, char16_t unit) { return signs.find(unit) != signs.npos; }

bool IsSign(char16_t unit) {
    // What lies in the gaps counts as a letter: "_" (0x5F) is left out, so names keep it even at
    // their ends.
    constexpr std::pair<char16_t, char16_t> kRanges[] = {
        {0x21, 0x2F},     {0x3A, 0x40},     {0x5B, 0x5E},     {0x60, 0x60},     {0x7B, 0x7E},
        {0xA0, 0xA9},     {0xAB, 0xB1},     {0xB4, 0xB4},     {0xB6, 0xB8},     {0xBB, 0xBB},
        {0xBF, 0xBF},     {0xD7, 0xD7},     {0xF7, 0xF7},     {0x0589, 0x058A}, {0x05BE, 0x05BE},
        {0x05C0, 0x05C0}, {0x05C3, 0x05C3}, {0x060C, 0x060D}, {0x061B, 0x061F}, {0x066A, 0x066D},
        {0x06D4, 0x06D4}, {0x0964, 0x0965}, {0x2010, 0x205E}, {0x20A0, 0x20CF}, {0x2190, 0x2BFF},
        {0x3000, 0x3004}, {0x3008, 0x3020}, {0x30FB, 0x30FB}, {0xFF01, 0xFF0F}, {0xFF1A, 0xFF20},
        {0xFF3B, 0xFF40}, {0xFF5B, 0xFF65}};
    return std::ranges::any_of(
        kRanges, [unit](const auto& range) { return range.first <= unit && unit <= range.second; });
}

// Whether a sign ends one word and begins another although there is no space.
bool IsDivider(std::u16string_view text, size_t index) {
    // The full stop, hyphen and slash are missing here, so "a-b" stays one word. The signs in
    // kDigitGroups divide unless digits stand on both sides: "1,000" is whole, "a,b" is two words.
    constexpr std::u16string_view kDividers = u"\"“”„«»‹›()[]{}<>–—―…;|", kDigitGroups = u",\u00A0\u202F";
    if (!IsOneOf(kDigitGroups, text[index]))
        return IsOneOf(kDividers, text[index]) || IsClauseSign(text[index]);
    const bool isInNumber = index > 0 && index + 1 < text.size() && IsAsciiDigit(text[index - 1]) &&
                            IsAsciiDigit(text[index + 1]);
    return !isInNumber;
}

// The letter beside a place, or else the nearest one; the text's length for none.
size_t LetterNear(std::u16string_view text, size_t place) {
    // The place lies between two units, so both are tried at each distance, the right one first.
    // In "(ab)" at 3, ")" is a sign, so "b" at 2 is taken.
    for (size_t distance = 0; distance <= text.size(); ++distance) {
        if (place + distance < text.size() && !IsSign(text[place + distance])) return place + distance;
        if (place > distance && !IsSign(text[place - distance - 1])) return place - distance - 1;
    }
    return text.size();
}

// A sign before or behind a number that says of what it is.
bool BelongsToNumber(std::u16string_view signs, char16_t sign, char16_t digit) {
    return IsAsciiDigit(digit) && (IsOneOf(signs, sign) || IsOneOf(kCurrencies, sign));
}

void TrimSigns(std::u16string_view text, TextSpan& word) {
    // The word holds a letter that is no sign, so both loops stop there at the latest, and the
    // neighbours they read are inside the word. "$20" and "20%" keep their signs, "#tag" loses its
    // own.
    while (IsSign(text[word.from]) && !BelongsToNumber(u"+-−", text[word.from], text[word.from + 1]))
        ++word.from;
    while (IsSign(text[word.to - 1]) && !BelongsToNumber(u"%‰°", text[word.to - 1], text[word.to - 2]))
        --word.to;
}

// ---- Scripts without spaces

enum class Letters : uint8_t { spaced, han, hiragana, katakana, thai, khmerOrMyanmar };

Letters LettersOf(char16_t unit) {
    // Both halves of any surrogate pair count as han, so no run is divided inside a pair.
    if (IsIdeograph(unit) || unit == u'々' || (unit >= 0xD800 && unit <= 0xDFFF)) return Letters::han;
    if (unit >= 0x3041 && unit <= 0x309F) return Letters::hiragana;
    if ((unit >= 0x30A0 && unit <= 0x30FF) || (unit >= 0xFF66 && unit <= 0xFF9F)) return Letters::katakana;
    if (IsThaiOrLao(unit)) return Letters::thai;
    const bool isOther = (unit >= 0x1000 && unit <= 0x109F) || (unit >= 0x1780 && unit <= 0x17FF);
    return isOther ? Letters::khmerOrMyanmar : Letters::spaced;
}

// Chinese has no other letters between its words. Most are of two, but for these.
TextSpan WordInSentence(std::u16string_view text, TextSpan sentence, size_t letter) {
    // The end of the sentence counts as single too, so a last letter without a partner becomes a
    // word of one.
    const auto isSingle = [&](size_t at) {
        return at >= sentence.to || IsOneOf(u"的了是在很和也都去就", text[at]);
    };
    const auto endOf = [&](size_t from) {
        const size_t end = from + (isSingle(from) || isSingle(from + 1) ? 1 : 2);
        return end < sentence.to && IsLowSurrogate(text[end]) ? end + 1 : end;
    };
    // Goes word by word from the start, because where a word begins depends on those before it.
    // "我们的工作很好" is divided into 我们, 的, 工作, 很 and 好, so letter 4 gives 3 to 5.
    size_t from = sentence.from;
    while (endOf(from) <= letter) from = endOf(from);
    return {from, endOf(from)};
}

// Without a dictionary: letters of one kind, and in Thai a syllable.
TextSpan RunOfLetters(std::u16string_view text, size_t letter) {
    // Reads index - 1, so index must be at least 1; the loops below keep to that. "東京タワー" is
    // divided at 2.
    const auto isDivided = [&](size_t index) {
        return LettersOf(text[index]) != LettersOf(text[index - 1]) ||
               (LettersOf(text[index]) == Letters::thai && StartsThaiSyllable(text, index));
    };
    TextSpan run{letter, letter + 1};
    while (run.from > 0 && !isDivided(run.from)) --run.from;
    while (run.to < text.size() && !isDivided(run.to)) ++run.to;
    constexpr size_t kLongestCompound = 4;  // of Japanese
    // Up to four han letters stay whole as a compound; a longer run is divided as a sentence.
    const bool isSentence = LettersOf(text[letter]) == Letters::han && run.to - run.from > kLongestCompound;
    return isSentence ? WordInSentence(text, run, letter) : run;
}

}  // namespace

bool IsOfUnspacedScript(char16_t unit) { return LettersOf(unit) != Letters::spaced; }

bool EndsWord(char16_t unit) { return IsWordSeparator(unit) || IsSign(unit); }

TextSpan FindWordAt(std::u16string_view text, size_t place) {
    const size_t letter = LetterNear(text, std::min(place, text.size()));
    if (letter == text.size()) return {0, text.size()};
    TextSpan word{letter, letter + 1};
    while (word.from > 0 && !IsDivider(text, word.from - 1)) --word.from;
    while (word.to < text.size() && !IsDivider(text, word.to)) ++word.to;
    TrimSigns(text, word);

    const std::u16string_view part = text.substr(word.from, word.to - word.from);
    if (std::ranges::all_of(part, [](char16_t unit) { return LettersOf(unit) == Letters::spaced; }))
        return word;
    TextSpan inner = FindWordWithIcu(part, letter - word.from);
    if (inner.from == inner.to) inner = RunOfLetters(part, letter - word.from);
    return {word.from + inner.from, word.from + inner.to};
}

}  // namespace kx
