#include "engine/common/text/guess_code_page.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <string>

#include "engine/common/platform.h"
#include "engine/common/text/code_page.h"

namespace kx {

namespace {

enum class Writing : uint8_t {
    ideographic,  // without spaces; ASCII letters may be anywhere
    accented,     // a letter beyond ASCII is among ASCII ones
    foreign,      // words are wholly of other letters
};

struct UsualLetters {
    int codePage;
    Writing writing;
    double share;  // of all letters beyond ASCII in an ordinary text
    std::u16string_view letters;
};

constexpr std::u16string_view kKana = u"ーのますしでをンはにトルがいるせイんたスてックれなフシさきリりプ";

constexpr std::u16string_view kRussian = u"еоаинтрслвкпдмуя";
constexpr std::u16string_view kArabic = u"اليمتروةنفدعسب";
constexpr std::u16string_view kCentralEuropean = u"áíéółżąęśćřčýöžőěüšúńůÁűźŻŚŹ";

constexpr UsualLetters kLanguages[] = {
    {949, Writing::ideographic, 0.46, u"다니이을지에수습는하를로없시자가일의정스용합파서사할음기리은인트"},
    {932, Writing::ideographic, 0.54, kKana},
    {51932, Writing::ideographic, 0.54, kKana},
    {936, Writing::ideographic, 0.4,
     u"的一是不了在人有我他这中大来上国个到说们为子和你地出道也时年得就"
     u"那要下以生会自着去之过家学对可里后小么心多天而能好都然没日于起还"
     u"发成事只作当想看文无开手十用主行方又如前所本见经头面公同三已老从"
     u"动两长知民样现"},
    {950, Writing::ideographic, 0.4,
     u"的一是不了在人有我他這中大來上國個到說們為子和你地出道也時年得就"
     u"那要下以生會自著去之過家學對可里後小麼心多天而能好都然沒日於起還"
     u"發成事只作當想看文無開手十用主行方又如前所本見經頭面公同三已老從"
     u"動兩長知民樣現"},
    {1251, Writing::foreign, 0.82, u"аоенитрвслкдпмзу"},
    {21866, Writing::foreign, 0.83, u"оанитевірксдупмя"},
    {21866, Writing::foreign, 0.82, kRussian},
    {20866, Writing::foreign, 0.82, kRussian},
    {866, Writing::foreign, 0.82, kRussian},
    {28595, Writing::foreign, 0.82, kRussian},
    {1253, Writing::foreign, 0.79, u"αοετνιρσμηπκυςίλ"},
    {1255, Writing::foreign, 0.77, u"יותהלמרנשאבק"},
    {1256, Writing::foreign, 0.79, kArabic},
    {28596, Writing::foreign, 0.79, kArabic},
    {874, Writing::foreign, 0.74, u"า่อรมก้นเงดัลีตไแบยส"},
    {1252, Writing::accented, 0.98, u"äöåüßõéÄÖÜ"},          // German, Swedish, Finnish, Estonian
    {1252, Writing::accented, 0.98, u"éèàêùçôòîâûïëœÉÀÈŒ"},  // French, Italian, Dutch
    {1252, Writing::accented, 0.98, u"éàèóíòçúüï"},          // Catalan
    {1252, Writing::accented, 0.98, u"óíáéñúü¿¡ºÓÁÉ"},       // Spanish
    {1252, Writing::accented, 0.98, u"ãçáéíõóêúàâôºÇÉ"},     // Portuguese
    {1252, Writing::accented, 0.98, u"øåæéØÆÅ"},             // Danish, Norwegian
    {1252, Writing::accented, 0.98, u"ðáíæúöþóýéÞ"},         // Icelandic
    {1254, Writing::accented, 0.99, u"ışçüğöİÇŞÖÜ"},
    {1250, Writing::accented, 0.97, kCentralEuropean},
    {1250, Writing::accented, 0.97, u"ăîâşţĂÎŞŢ"},       // Romanian
    {1250, Writing::accented, 0.98, u"áéíóöőüúűÁÉÓÖŐ"},  // Hungarian
    {1257, Writing::accented, 0.98, u"šėųįžąūčęŠĮŽ"},    // Lithuanian
    {1257, Writing::accented, 0.98, u"āēīšļūņķžģŠĒĪč"},  // Latvian
    {28592, Writing::accented, 0.97, kCentralEuropean},
};

// Whether the user's language is one that the engine knows. Another, such as English, has a stand-in for its
// code page, and few letters of a text are no reason to expect that.
bool IsLanguageKnown() { return BGetLocale() > 0; }

bool IsDamage(char16_t unit) {
    return unit == 0xFFFD || (unit >= 0x80 && unit < 0xA0) || (unit >= 0xE000 && unit < 0xF900);
}

bool IsPunctuation(char16_t unit) {
    return std::u16string_view(u"\xA0«»·–—‘’“”„…•°§™€£、。，").find(unit) != std::u16string_view::npos;
}

bool IsSmallLetter(char16_t unit) { return unit >= 'a' && unit <= 'z'; }
bool IsLatinLetter(char16_t unit) { return IsSmallLetter(unit | 0x20); }

bool IsAccented(char16_t unit) {
    constexpr char16_t kFirstAccented = 0xC0;
    return unit >= kFirstAccented && !IsPunctuation(unit);
}

// Signs like "³" and "¿" are never inside of a word.
bool IsSignInWord(std::u16string_view text, size_t at) {
    return !IsAccented(text[at]) && at > 0 && at + 1 < text.size() && IsLatinLetter(text[at - 1]) &&
           IsLatinLetter(text[at + 1]);
}

// Whether two accented letters stand together as in "Größe" and "żółty". Longer runs are in no language.
bool IsPairIn(std::u16string_view text, size_t first, const UsualLetters& language) {
    constexpr ptrdiff_t kLongestRun = 3;
    const auto isUsual = [&](size_t at) { return language.letters.find(text[at]) != text.npos; };
    const auto place = text.begin() + static_cast<ptrdiff_t>(first);
    const auto end = std::find_if_not(place, text.end(), IsAccented);
    const auto before = std::find_if_not(std::make_reverse_iterator(place), text.rend(), IsAccented);
    return isUsual(first) && isUsual(first + 1) && end - before.base() <= kLongestRun;
}

// Whether the character before `second` or that one makes the other, a letter beyond ASCII, implausible in
// the language.
bool AreOddTogether(std::u16string_view text, size_t second, char16_t neighbour,
                    const UsualLetters& language) {
    switch (language.writing) {
        case Writing::ideographic:
            return false;
        case Writing::foreign:
            return IsLatinLetter(neighbour);
        case Writing::accented:
            return IsAccented(neighbour) && !IsPairIn(text, second - 1, language);
    }
    return false;
}

// No word is a single letter in scripts other than ours, but for some that few texts have without longer
// ones.
bool StandsAlone(std::u16string_view text, size_t at, const UsualLetters& language) {
    const auto isLetter = [&](size_t place) {
        return place < text.size() && text[place] >= 0x80 && !IsPunctuation(text[place]);
    };
    return language.writing == Writing::foreign && !isLetter(at - 1) && !isLetter(at + 1);
}

// 1 for an ordinary text of the language, less for every implausible character.
double Likeness(std::u16string_view text, const UsualLetters& language) {
    constexpr double kPenalty = 2, kMerePunctuation = 0.5;
    if (text.empty()) return 0;  // there is no such converter
    double letters = 0, usual = 0, odd = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] < 0x80 || IsPunctuation(text[i])) continue;
        ++letters;
        if (IsDamage(text[i]) || IsSignInWord(text, i)) {
            ++odd;
            continue;
        }
        usual += language.letters.find(text[i]) != text.npos && !StandsAlone(text, i, language);
        if (i > 0 && AreOddTogether(text, i, text[i - 1], language)) odd += 0.5;
        if (i + 1 < text.size() && AreOddTogether(text, i + 1, text[i + 1], language)) odd += 0.5;
    }
    if (letters == 0) return kMerePunctuation;
    return std::min(usual / letters / language.share, 1.0) - kPenalty * odd / letters;
}

// In a European word one or two letters beyond ASCII stand beside small ASCII ones. In the code pages of East
// Asia their bytes are rare characters; only in Big5, the first capitals and a letter are usual ones, too.
bool HasEuropeanWords(std::string_view text) {
    constexpr char kFirstSmallLetter = 0xDF;
    const char firstLetter = LocaleCodePage() == kCodePageTraditionalChinese ? 0xC9 : 0xC0;
    const auto isBeyondAscii = [](char byte) { return byte >= 0x80; };
    for (auto end = text.begin();;) {
        const auto start = std::find_if(end, text.end(), isBeyondAscii);
        if (start == text.end()) return true;
        end = std::find_if_not(start, text.end(), isBeyondAscii);
        const bool isInWord =
            (start != text.begin() && IsSmallLetter(start[-1])) || (end != text.end() && IsSmallLetter(*end));
        const char least = end - start == 1 ? firstLetter : kFirstSmallLetter;
        if (!isInWord || end - start > 2 || *std::min_element(start, end) < least) return false;
    }
}

// Whether all that is beyond ASCII are signs of Western text by themselves, as in "§ 5", "25 °C", "3 m²", "Nº 5"
// and "¡Hola!". Other code pages have letters there.
bool HasOnlyWesternSigns(std::string_view text) {
    constexpr std::u16string_view kBehindLetters = u"©®", kBeforeLetters = u"°©£¥µ¡";
    const std::u16string decoded = MultiByteToWide(kCodePageWestern, text);
    const auto at = [&](size_t place) { return place < decoded.size() ? decoded[place] : u' '; };
    // Units of area and volume end in these: m², ft², in³.
    const auto isPower = [&](size_t i) {
        return (decoded[i] == u'²' || decoded[i] == u'³') &&
               std::u16string_view(u"mtn").find(at(i - 1)) != std::u16string_view::npos;
    };
    const auto isNumber = [&](size_t i) {
        return decoded[i] == u'º' && (at(i - 1) | 0x20) == 'n' && !IsLatinLetter(at(i - 2));
    };
    for (size_t i = 0; i < decoded.size(); ++i) {
        const char16_t sign = decoded[i], before = at(i - 1), behind = at(i + 1);
        if (sign < 0x80 || IsPunctuation(sign)) continue;
        const bool isSign = (sign >= 0xA0 && sign < 0xC0) || sign == u'×' || sign == u'÷';
        const bool isBehindWord = IsLatinLetter(before) && !isPower(i) && !isNumber(i) &&
                                  kBehindLetters.find(sign) == kBehindLetters.npos;
        // No word has a capital behind the small letter that other code pages have in place of "¿".
        const bool isBeforeWord = IsLatinLetter(behind) && kBeforeLetters.find(sign) == kBeforeLetters.npos &&
                                  !(sign == u'¿' && !IsSmallLetter(behind));
        if (!isSign || isBehindWord || isBeforeWord || (behind >= 0x80 && !IsPunctuation(behind)))
            return false;
    }
    return true;
}

// Where the code pages of East Asia have their everyday characters, by the first byte. A short note has few
// of the most frequent letters, but hardly any rare one, while the bytes of another language mostly make
// some.
constexpr struct EverydayCharacters {
    int codePage;
    char firstSign, lastSign;  // punctuation
    char first, last;
    char leastSecond;
} kEveryday[] = {{kCodePageSimplifiedChinese, 0xA1, 0xA3, 0xB0, 0xD7, 0xA1},
                 {kCodePageTraditionalChinese, 0xA1, 0xA3, 0xA4, 0xC6, 0x40},
                 {kCodePageKorean, 0xA1, 0xA3, 0xB0, 0xC8, 0xA1},
                 {kCodePageJapanese, 0x81, 0x81, 0x82, 0x97, 0x40}};

// The number of letters in a text of everyday ones in the user's own code page, with a few rare or damaged
// ones at most. 0 for any other text.
size_t CountEverydayLetters(std::string_view text) {
    constexpr char kLeastSecond = 0x40;
    const auto* page = std::ranges::find(kEveryday, LocaleCodePage(), &EverydayCharacters::codePage);
    if (page == std::end(kEveryday)) return 0;
    size_t letters = 0, everyday = 0;
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        const char first = text[i], second = text[i + 1];
        if (first < 0x80) continue;
        const bool isSign =
            first >= page->firstSign && first <= page->lastSign && second >= page->leastSecond;
        letters += !isSign;
        everyday += first >= page->first && first <= page->last && second >= page->leastSecond;
        i += second >= kLeastSecond;
    }
    return everyday * 5 >= letters * 4 ? letters : 0;
}

}  // namespace

int FindMailCodePage(std::string_view text) {
    constexpr int kJapanese = 50220, kKorean = 50225;
    const size_t escape = text.find("\x1B$");
    if (escape == text.npos || std::ranges::any_of(text, [](char byte) { return byte >= 0x80; })) return 0;
    const std::string_view designation = text.substr(escape + 2);
    if (designation.starts_with(")C")) return kKorean;
    return designation.starts_with('B') || designation.starts_with('@') ? kJapanese : 0;
}

int GuessCodePage(std::string_view text) {
    constexpr size_t kEnough = 16384;
    constexpr double kLeast = 0.25, kAdvantage = 0.03;
    // A few letters prove nothing against the user's own language.
    constexpr double kDoubt = 8, kDoubtOfEveryday = 3;
    const auto beyondAscii = std::ranges::find_if(text, [](char byte) { return byte >= 0x80; });
    text = text.substr(std::max<ptrdiff_t>(beyondAscii - text.begin() - 1, 0));
    text = text.substr(0, kEnough);

    const bool isEuropean = HasEuropeanWords(text);
    const size_t everyday = isEuropean ? 0 : CountEverydayLetters(text);
    if (everyday == 0 && HasOnlyWesternSigns(text)) return kCodePageWestern;
    int best = 0;
    double likeness = kLeast;
    for (const UsualLetters& language : kLanguages) {
        const bool isUsers = language.codePage == LocaleCodePage();
        double own = Likeness(MultiByteToWide(language.codePage, text), language);
        if (isUsers && everyday > 0)
            own += kDoubtOfEveryday / std::sqrt(static_cast<double>(everyday));
        else if (isUsers && IsLanguageKnown() && own >= 0 &&
                 !(isEuropean && language.writing == Writing::ideographic))
            own += kDoubt / static_cast<double>(text.size() + 1);
        if ((isUsers && IsLanguageKnown()) || language.codePage == kCodePageWestern) own += kAdvantage;
        if (own <= likeness) continue;
        likeness = own;
        best = language.codePage;
    }
    if (best != 0) return best;
    const bool fitsUser =
        IsLanguageKnown() && std::ranges::none_of(MultiByteToWide(LocaleCodePage(), text), IsDamage);
    return fitsUser ? 0 : kCodePageWestern;
}

int FindCodePage(std::string_view text) {
    if (const int mail = FindMailCodePage(text); mail != 0) return mail;
    const std::u16string decoded = Utf8ToUtf16(text);
    const auto damage = std::ranges::count(decoded, u'\uFFFD');
    const auto sound = std::ranges::count_if(decoded, [](char16_t unit) { return unit >= 0x80; }) - damage;
    // Text in another code page has hardly any valid multi-byte sequence of UTF-8. Only a few Chinese words
    // do.
    const bool isOther =
        damage > 0 && text.find("\uFFFD") == text.npos && (sound <= damage || CountEverydayLetters(text) > 0);
    return isOther ? GuessCodePage(text) : kCodePageUtf8;
}

}  // namespace kx
