/*
 * Merges a letter and the parts stored after it into one character, for Vietnamese vowels, kana
 * and Hangul. Both ComposeLetters functions first look for any such part and leave the text alone
 * if there is none. Otherwise Compose offers each letter and its follower to ComposeLetter, and
 * offers the result again with the next unit until 0 comes back, so that several parts can build
 * up on one letter.
 */
#include "engine/image/font/composed_letters.h"

#include <algorithm>
#include <string_view>

#include "engine/common/text/characters.h"
#include "engine/image/font/thai_vietnamese.h"

namespace kx {

namespace {

// ---- Vietnamese vowels, whose own sign may be a character too. It may follow the dot below.

char16_t VowelWithSign(char16_t vowel, char16_t sign) {
    // The vowels with a dot below are listed as well, so ạ and U+0302 give ậ. Both strings of an
    // entry are read by the same index and must stay aligned.
    constexpr char16_t kCircumflex = 0x0302, kBreve = 0x0306, kHorn = 0x031B;
    struct Letters {
        char16_t sign;
        std::u16string_view vowels, composed;
    };
    constexpr Letters kLetters[] = {{kCircumflex, u"AEOaeoẠẸỌạẹọ", u"ÂÊÔâêôẬỆỘậệộ"},
                                    {kBreve, u"AaẠạ", u"ĂăẶặ"},
                                    {kHorn, u"OUou", u"ƠƯơư"}};
    for (const Letters& letters : kLetters) {
        const size_t at = letters.sign == sign ? letters.vowels.find(vowel) : letters.vowels.npos;
        if (at != letters.vowels.npos) return letters.composed[at];
    }
    return 0;
}

// ---- Kana

constexpr char16_t kVoicing = 0x3099, kHalfVoicing = 0x309A;

// Voiced kana directly follow their plain ones: は is U+306F, ば U+3070 and ぱ U+3071. Katakana are
// looked up as hiragana, 0x60 lower, but the offset is added to the original, so カ becomes ガ.
// Returns 0 if the mark does not fit.
char16_t VoicedKana(char16_t kana, char16_t mark) {
    constexpr std::u16string_view kBothWays = u"はひふへほ", kOneWay = u"かきくけこさしすせそたちつてとゝ";
    constexpr char16_t kFirstKatakana = 0x30A0, kLastKatakana = 0x30FF, kToKatakana = 0x60, kFromUToVu = 0x4E;
    const bool isKatakana = kana >= kFirstKatakana && kana <= kLastKatakana;
    const auto hiragana = static_cast<char16_t>(isKatakana ? kana - kToKatakana : kana);
    if (kBothWays.find(hiragana) != kBothWays.npos) return kana + (mark == kVoicing ? 1 : 2);
    if (mark != kVoicing) return 0;
    if (hiragana == u'う') return kana + kFromUToVu;
    return kOneWay.find(hiragana) != kOneWay.npos ? kana + 1 : 0;
}

// ---- Hangul syllables, which are in the order of their consonant, vowel and final consonant

constexpr char16_t kFirstConsonant = 0x1100, kFirstVowel = 0x1161, kNoFinal = 0x11A7, kFirstSyllable = 0xAC00;
// The finals include the case of having none, so there are 27 real ones.
constexpr int kConsonants = 19, kVowels = 21, kFinals = 28;

constexpr bool IsVowel(char32_t c) { return c >= kFirstVowel && c < kFirstVowel + kVowels; }
constexpr bool IsFinal(char32_t c) { return c > kNoFinal && c < kNoFinal + kFinals; }

char16_t HangulSyllable(char16_t first, char16_t part) {
    const int consonant = first - kFirstConsonant, syllable = first - kFirstSyllable;
    // U+1112 and U+1161 give consonant 18 and vowel 0, thus 0xAC00 + 18 * 21 * 28 = U+D558. The
    // final U+11AB then adds 4, which makes U+D55C.
    if (IsVowel(part) && consonant >= 0 && consonant < kConsonants)
        return kFirstSyllable + (consonant * kVowels + part - kFirstVowel) * kFinals;
    // A remainder other than 0 means that the syllable has its final already and takes no second
    // one.
    const bool isOpen =
        syllable >= 0 && syllable < kConsonants * kVowels * kFinals && syllable % kFinals == 0;
    return IsFinal(part) && isOpen ? first + part - kNoFinal : 0;
}

// Composes in place. `keep(from, to)` is called in order for each unit that moves from one index to another.
template <typename Keep>
void Compose(std::u16string& text, Keep keep) {
    // The write index cannot overtake the read index, so no unit is overwritten before it is read.
    size_t length = 0;
    for (size_t i = 0; i < text.size(); ++i, ++length) {
        keep(i, length);
        text[length] = text[i];
        while (const char16_t composed = i + 1 < text.size() ? ComposeLetter(text[length], text[i + 1]) : 0) {
            text[length] = composed;
            ++i;
        }
    }
    text.resize(length);
}

}  // namespace

bool IsLetterPart(char32_t c) {
    return IsCombiningMark(c) || c == kVoicing || c == kHalfVoicing || IsVowel(c) || IsFinal(c);
}

char16_t ComposeLetter(char16_t first, char16_t part) {
    if (part == kVoicing || part == kHalfVoicing) return VoicedKana(first, part);
    if (IsVowel(part) || IsFinal(part)) return HangulSyllable(first, part);
    const char16_t withTone = ComposeVietnameseChar(first, part);
    return withTone ? withTone : VowelWithSign(first, part);
}

void ComposeLetters(std::u16string& text, std::vector<uint8_t>& marks) {
    if (std::none_of(text.begin(), text.end(), IsLetterPart)) return;
    // Each unit needs an entry, so missing ones are filled with 0. A composed letter keeps the
    // entry of its first unit; those of its parts are dropped.
    marks.resize(text.size());
    Compose(text, [&](size_t from, size_t to) { marks[to] = marks[from]; });
    marks.resize(text.size());
}

void ComposeLetters(RefString& text) {
    const std::u16string_view units = text.view();
    if (std::none_of(units.begin(), units.end(), IsLetterPart)) return;
    std::u16string composed(units);
    Compose(composed, [](size_t, size_t) {});
    text = RefString(composed);
}

}  // namespace kx
