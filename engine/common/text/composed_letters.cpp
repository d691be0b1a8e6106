/*
 * Joins letters with the parts that follow them, using tables for accents and arithmetic for kana
 * and Hangul. The public functions for whole texts share one loop, which offers each unit and its
 * successor to ComposeLetter and tries the result again with the next unit. They differ in what
 * they carry along: nothing, a mark for each unit, or the former places.
 */
#include "engine/common/text/composed_letters.h"

#include <algorithm>
#include <string_view>

#include "engine/common/text/characters.h"

namespace kx {

namespace {

// ---- Letters with an accent

struct Accented {
    // The letter at an index of `letters` becomes the one at the same index of `composed`, so both
    // need the same length and order.
    char16_t accent;
    std::u16string_view letters, composed;
};
// An accent may have only one row, since the search stops at the first. Letters that already have
// an accent are listed too, for a second one: "ạ" with U+0302 gives "ậ".
constexpr Accented kAccented[] = {
    {0x0300, u"ÜüNnЕИеиĒēŌōWw", u"ǛǜǸǹЀЍѐѝḔḕṐṑẀẁ"},
    {0x0301, u"CcLlNnRrSsZzÜüGgΑΕΗΙΟΥΩϊαεηιϋουωГКгкÇçĒēÏïKkMmÕõŌōPpŨũWw",
     u"ĆćĹĺŃńŔŕŚśŹźǗǘǴǵΆΈΉΊΌΎΏΐάέήίΰόύώЃЌѓќḈḉḖḗḮḯḰḱḾḿṌṍṒṓṔṕṸṹẂẃ"},
    {0x0302, u"AEIOUaeiouCcGgHhJjSsWwYyZzẠạẸẹỌọ", u"ÂÊÎÔÛâêîôûĈĉĜĝĤĥĴĵŜŝŴŵŶŷẐẑẬậỆệỘộ"},
    {0x0303, u"NnVv", u"ÑñṼṽ"},
    {0x0304, u"AaEeIiOoUuÜüÖöÕõȮȯYyGgḶḷṚṛ", u"ĀāĒēĪīŌōŪūǕǖȪȫȬȭȰȱȲȳḠḡḸḹṜṝ"},
    {0x0306, u"AaEeGgIiOoUuУИиуȨȩẠạ", u"ĂăĔĕĞğĬĭŎŏŬŭЎЙйўḜḝẶặ"},
    {0x0307, u"CcEeGgIZzAaOoBbDdFfHhMmNnPpRrSsŚśŠšṢṣTtWwXxYyſ",
     u"ĊċĖėĠġİŻżȦȧȮȯḂḃḊḋḞḟḢḣṀṁṄṅṖṗṘṙṠṡṤṥṦṧṨṩṪṫẆẇẊẋẎẏẛ"},
    {0x0308, u"AEIOUaeiouyYΙΥιυЕІеіHhÕõŪūWwXxt", u"ÄËÏÖÜäëïöüÿŸΪΫϊϋЁЇёїḦḧṎṏṺṻẄẅẌẍẗ"},
    {0x030A, u"AaUuwy", u"ÅåŮůẘẙ"},
    {0x030B, u"OoUu", u"ŐőŰű"},
    {0x030C, u"CcDdEeLlNnRrSsTtZzAaIiOoUuÜüGgKk", u"ČčĎďĚěĽľŇňŘřŠšŤťŽžǍǎǏǐǑǒǓǔǙǚǦǧǨǩ"},
    {0x031B, u"OoUu", u"ƠơƯư"},
    {0x0323, u"BbDdHhKkLlMmNnRrSsTtVvWwZz", u"ḄḅḌḍḤḥḲḳḶḷṂṃṆṇṚṛṢṣṬṭṾṿẈẉẒẓ"},
    {0x0324, u"Uu", u"Ṳṳ"},
    {0x0325, u"Aa", u"Ḁḁ"},
    {0x0326, u"SsTt", u"ȘșȚț"},
    {0x0327, u"CcGgKkLlNnRrSsTtEeDdHh", u"ÇçĢģĶķĻļŅņŖŗŞşŢţȨȩḐḑḨḩ"},
    {0x0328, u"AaEeIiUu", u"ĄąĘęĮįŲų"},
    {0x032D, u"DdEeLlNnTtUu", u"ḒḓḘḙḼḽṊṋṰṱṶṷ"},
    {0x032E, u"Hh", u"Ḫḫ"},
    {0x0330, u"EeIiUu", u"ḚḛḬḭṴṵ"},
    {0x0331, u"BbDdKkLlNnRrTtZzh", u"ḆḇḎḏḴḵḺḻṈṉṞṟṮṯẔẕẖ"},
};

char16_t AccentedLetter(char16_t letter, char16_t accent) {
    const auto found = std::ranges::find(kAccented, accent, &Accented::accent);
    const size_t at = found == std::end(kAccented) ? std::u16string_view::npos : found->letters.find(letter);
    return at == std::u16string_view::npos ? 0 : found->composed[at];
}

// ---- Kana

constexpr char16_t kVoicing = 0x3099, kHalfVoicing = 0x309A;

// Katakana are looked up as hiragana, 0x60 lower, but the result is counted from the original
// kana. は, ば and ぱ are neighbours, so the marks add 1 or 2.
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
// The 28 finals include having none, which is why kNoFinal lies just before the first real one.
constexpr int kConsonants = 19, kVowels = 21, kFinals = 28;

constexpr bool IsVowel(char32_t c) { return c >= kFirstVowel && c < kFirstVowel + kVowels; }
constexpr bool IsFinal(char32_t c) { return c > kNoFinal && c < kNoFinal + kFinals; }

// U+1112 and U+1161 give 0xAC00 + (18 * 21 + 0) * 28 = U+D558; the final U+11AB then adds 4, for
// U+D55C.
char16_t HangulSyllable(char16_t first, char16_t part) {
    const int consonant = first - kFirstConsonant, syllable = first - kFirstSyllable;
    if (IsVowel(part) && consonant >= 0 && consonant < kConsonants)
        return kFirstSyllable + (consonant * kVowels + part - kFirstVowel) * kFinals;
    // Only a multiple of 28 has no final yet. Adding to another syllable would turn it into a
    // different one.
    const bool isOpen =
        syllable >= 0 && syllable < kConsonants * kVowels * kFinals && syllable % kFinals == 0;
    return IsFinal(part) && isOpen ? first + part - kNoFinal : 0;
}

template <typename Char>
char16_t ComposeUnits(Char first, Char part) {
    // Without this check the cast would cut U+10300 down to U+0300, an accent.
    const bool isLetter = first <= UINT16_MAX && part <= UINT16_MAX;
    return isLetter ? ComposeLetter(static_cast<char16_t>(first), static_cast<char16_t>(part)) : u'\0';
}

// Composes in place. `keep(from, to)` is called in order for each unit that moves from one index to another.
template <typename Text, typename Keep>
void Compose(Text& text, Keep keep) {
    // `length` never passes `i`, so no unit is overwritten before it is read.
    size_t length = 0;
    for (size_t i = 0; i < text.size(); ++i, ++length) {
        keep(i, length);
        text[length] = text[i];
        // A part that does not fit stays as a unit of its own, and the next part is tried with it
        // instead.
        while (const char16_t composed = i + 1 < text.size() ? ComposeUnits(text[length], text[i + 1]) : 0) {
            text[length] = composed;
            ++i;
        }
    }
    text.resize(length);
}

template <typename Text>
std::vector<size_t> ComposeWithPlaces(Text& text) {
    std::vector<size_t> places;
    places.reserve(text.size() + 1);
    // Taken before composing, which shortens the text. For "a", U+0323, U+0302 and "x" the places
    // are 0, 3 and 4.
    const size_t length = text.size();
    Compose(text, [&](size_t from, size_t) { places.push_back(from); });
    places.push_back(length);
    return places;
}

}  // namespace

// Must accept every part that ComposeLetter can join, because ComposeLetters leaves a text without
// any as it is.
bool IsLetterPart(char32_t c) {
    return IsCombiningMark(c) || c == kVoicing || c == kHalfVoicing || IsVowel(c) || IsFinal(c);
}

char16_t ComposeLetter(char16_t first, char16_t part) {
    if (part == kVoicing || part == kHalfVoicing) return VoicedKana(first, part);
    if (IsVowel(part) || IsFinal(part)) return HangulSyllable(first, part);
    // The Vietnamese table comes first and has pairs that kAccented leaves out, such as "A" with
    // U+0300.
    const char16_t withTone = ComposeVietnameseChar(first, part);
    return withTone ? withTone : AccentedLetter(first, part);
}

char16_t ComposeVietnameseChar(char16_t base, char16_t mark) {
    constexpr std::u16string_view kBases = u"AÂĂEÊIOÔƠUƯYaâăeêioôơuưy";
    // The order of the marks is that of the five letters for each base in kComposed: "ê" is base
    // 16 and U+0301 mark 1, so index 81 is "ế".
    constexpr std::u16string_view kMarks = u"\u0300\u0301\u0303\u0309\u0323";
    constexpr std::u16string_view kComposed =
        u"ÀÁÃẢẠẦẤẪẨẬẰẮẴẲẶÈÉẼẺẸỀẾỄỂỆÌÍĨỈỊÒÓÕỎỌỒỐỖỔỘỜỚỠỞỢÙÚŨỦỤỪỨỮỬỰỲÝỸỶỴ"
        u"àáãảạầấẫẩậằắẵẳặèéẽẻẹềếễểệìíĩỉịòóõỏọồốỗổộờớỡởợùúũủụừứữửựỳýỹỷỵ";
    static_assert(kComposed.size() == kBases.size() * kMarks.size());
    const size_t letter = kBases.find(base), tone = kMarks.find(mark);
    return letter == kBases.npos || tone == kMarks.npos ? 0 : kComposed[letter * kMarks.size() + tone];
}

void ComposeLetters(std::u16string& text, std::vector<uint8_t>& marks) {
    if (std::none_of(text.begin(), text.end(), IsLetterPart)) return;
    // Gives each unit a mark, so that the copying below stays in range. A composed letter keeps
    // the mark of its first unit.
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

// There is no shortcut for texts without parts, as the caller needs the places anyway. A match
// from b to e covers places[b] to places[e] of the former text.
std::vector<size_t> ComposeForSearch(std::u16string& text) { return ComposeWithPlaces(text); }
std::vector<size_t> ComposeForSearch(std::u32string& text) { return ComposeWithPlaces(text); }

}  // namespace kx
