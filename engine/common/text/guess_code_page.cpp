#include "engine/common/text/guess_code_page.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <string>

#include "engine/common/platform.h"
#include "engine/common/text/code_page.h"
#include "engine/common/text/letter_case.h"

namespace kx {

namespace {

enum class Writing : uint8_t {
    ideographic,  // without spaces; ASCII letters may be anywhere
    accented,     // a letter beyond ASCII is among ASCII ones
    foreign,      // words are wholly of other letters
};

// Small letters that often stand together, in pairs, and how many of all pairs in a text these are.
struct UsualPairs {
    std::u16string_view letters;
    double share = 1;
    std::u16string_view alphabet = {};  // the most frequent letter first
};

struct UsualLetters {
    int codePage;
    Writing writing;
    double share;  // of all letters beyond ASCII in an ordinary text
    std::u16string_view letters;
    // Code pages for the same script have the letters at each other's places, often as capitals.
    UsualPairs pairs = {};
};

constexpr std::u16string_view kKana = u"ーのますしでをンはにトルがいるせイんたスてックれなフシさきリりプ";

constexpr std::u16string_view kRussian = u"еоаинтрслвкпдмуя";
constexpr std::u16string_view kArabic = u"اليمتروةنفدعسب";
constexpr std::u16string_view kPolish = u"łóążęśćńź";
constexpr std::u16string_view kCzech = u"áíéěřčýžšůúťňďóöľôäĺŕ";  // and Slovak
constexpr std::u16string_view kCroatian = u"čšžćđ";               // and Slovene

constexpr UsualPairs kRussianPairs = {
    u"еннестниранопооверанрекатьолатропрнаетметовальдатаконылилоисодзаитдеосалтетриеим"
    u"тивовелеелияоресазобннляотомайриемсокискокинарвытсдолаогедмосиыйпачеавгосяпеекма",
    0.60, u"оеаинтсрвлкмдпуяыьгзбчйхжшюцщэфъё"};
constexpr UsualPairs kUkrainianPairs = {
    u"антистнаеннекаовноннваковипоерорнярероатратаризаалідниоммадавідоиспртоніівувимар"
    u"трлоийвопеосайлаькмелільитамінеконоггомімоиказпіляцімитьсяолрівеобсьодозтепаачле",
    0.59, u"оанивтіерсклдмупязьбгчйхцжїюєшщфґ"};
constexpr UsualPairs kGreekPairs = {
    u"τοουναστταικσηποανατειείτηενμααραιιαροκαραισριδεηςμενοτιτείαοςδιμέαπχεερένετσεων"
    u"λοπρομαλπατήυνεπντακαςορίνκοονμοπιδοησλεπεασημρχοικόγιολκεαμγρούοπιοίοσυογεσσμρε",
    0.57, u"αοιετνσηρπκμυλςίάόέγδήωχθύφώβξζψϊϋΐΰ"};
constexpr UsualPairs kHebrewPairs = {
    u"יתניליונשלותוררייםקומוובאיפורויקיניואוייבימילאיההרבלולשידיבותינגקהלהקיטיירילימרפ"
    u"סיגוודטוואוונהלווימקוןנוארדואלאנמהנתתופרומוגמסיאברפינדתמסמהמוסגיסואתמארהיןיטיסוק",
    0.58, u"יוהלארתבמשנםכדעקחפגטןסזצץףך"};
constexpr UsualPairs kArabicPairs = {
    u"اليةلماناتلاليريورفيارماياستلفيرلألونيلتيمديونللملرابيميرةندنامويناممسلبواتيمةرو"
    u"ولجملعتولنسيكاصوباتاويفااسغيدوهوذاساترعليلدالإعرمهلقلكلحلسودتحقاابمنعمسمعنلىيسدة",
    0.55};
constexpr UsualPairs kThaiPairs = {
    u"ารม่องไมกาามร์ีย้อเก่อี่ิดมา่าทีรัานราลาอรือ้มับสาข้แฟฟ้ื่ายกเางขอันตัรีไดเป่สวา"
    u"อกมีด้ระภาเร้าแพเลกจังอมาดพกใชงกเซต้รถอนบรหรหนกิกร้งนีชืนตินั้ากัวอาควอยดขติ่งแล",
    0.37};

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
    {1251, Writing::foreign, 0.82, u"аоенитрвслкдпмзу", kRussianPairs},
    {21866, Writing::foreign, 0.83, u"оанитевірксдупмя", kUkrainianPairs},
    {21866, Writing::foreign, 0.82, kRussian, kRussianPairs},
    {20866, Writing::foreign, 0.82, kRussian, kRussianPairs},
    {866, Writing::foreign, 0.82, kRussian, kRussianPairs},
    {28595, Writing::foreign, 0.82, kRussian, kRussianPairs},
    {1253, Writing::foreign, 0.79, u"αοετνιρσμηπκυςίλ", kGreekPairs},
    {1255, Writing::foreign, 0.77, u"יותהלמרנשאבק", kHebrewPairs},
    {1256, Writing::foreign, 0.79, kArabic, kArabicPairs},
    {28596, Writing::foreign, 0.79, kArabic, kArabicPairs},
    {874, Writing::foreign, 0.74, u"า่อรมก้นเงดัลีตไแบยส", kThaiPairs},
    {1252, Writing::accented, 0.98, u"äöåüßõé"},         // German, Swedish, Finnish, Estonian
    {1252, Writing::accented, 0.98, u"éèàêùçôòîâûïëœ"},  // French, Italian, Dutch
    {1252, Writing::accented, 0.98, u"éàèóíòçúüï"},      // Catalan
    {1252, Writing::accented, 0.98, u"óíáéñúü¿¡º"},      // Spanish
    {1252, Writing::accented, 0.98, u"ãçáéíõóêúàâôº"},   // Portuguese
    {1252, Writing::accented, 0.98, u"øåæé"},            // Danish, Norwegian
    {1252, Writing::accented, 0.98, u"ðáíæúöþóýé"},      // Icelandic
    {1254, Writing::accented, 0.99, u"ışçüğöİ"},
    {1250, Writing::accented, 0.99, kPolish},
    {1250, Writing::accented, 0.99, kCzech},
    {1250, Writing::accented, 0.99, kCroatian},
    {1250, Writing::accented, 0.97, u"ăîâşţ"},        // Romanian
    {1250, Writing::accented, 0.98, u"áéíóöőüúű"},    // Hungarian
    {1257, Writing::accented, 0.98, u"šėųįžąūčę"},    // Lithuanian
    {1257, Writing::accented, 0.98, u"āēīšļūņķžģč"},  // Latvian
    {28592, Writing::accented, 0.99, kPolish},
    {28592, Writing::accented, 0.99, kCzech},
    {28592, Writing::accented, 0.99, kCroatian},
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

bool IsCapital(char16_t unit) { return ToSmallLetter(unit) != unit; }

// No word has a capital behind a small letter.
bool IsMisplacedCapital(std::u16string_view text, size_t at) {
    return at > 0 && IsCapital(text[at]) && ToCapitalLetter(text[at - 1]) != text[at - 1];
}

bool IsUsual(std::u16string_view text, size_t at, const UsualLetters& language) {
    const auto has = [&](char16_t letter) { return language.letters.find(letter) != text.npos; };
    return has(text[at]) || (has(ToSmallLetter(text[at])) && !IsMisplacedCapital(text, at));
}

// Whether two accented letters stand together as in "Größe" and "żółty". Longer runs are in no language.
bool IsPairIn(std::u16string_view text, size_t first, const UsualLetters& language) {
    constexpr ptrdiff_t kLongestRun = 3;
    const auto place = text.begin() + static_cast<ptrdiff_t>(first);
    const auto end = std::find_if_not(place, text.end(), IsAccented);
    const auto before = std::find_if_not(std::make_reverse_iterator(place), text.rend(), IsAccented);
    return IsUsual(text, first, language) && IsUsual(text, first + 1, language) &&
           end - before.base() <= kLongestRun;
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

constexpr size_t kEnoughLetters = 2048;

// The part of the letter pairs that are usual, compared with an ordinary text. No value without any.
std::optional<double> LikenessOfPairs(std::u16string_view text, const UsualPairs& pairs) {
    text = text.substr(0, kEnoughLetters);
    double all = 0, usual = 0;
    for (size_t i = 1; i < text.size(); ++i) {
        const char16_t pair[] = {ToSmallLetter(text[i - 1]), ToSmallLetter(text[i])};
        if (std::ranges::any_of(pair, [](char16_t unit) { return unit < 0x80 || IsPunctuation(unit); }))
            continue;
        ++all;
        for (size_t at = 0; at < pairs.letters.size(); at += 2)
            usual += pairs.letters.substr(at, 2) == std::u16string_view(pair, 2);
    }
    return all > 0 ? std::optional(std::min(usual / all / pairs.share, 1.0)) : std::nullopt;
}

// By the mean place of its letters in the alphabet, which tells even a few words from another language in the
// same bytes.
double LikenessOfLetters(double meanPlace) {
    constexpr double kOrdinary = 8, kUnlike = 18;
    return std::min((kUnlike - meanPlace) / (kUnlike - kOrdinary), 1.0);
}

// 1 for an ordinary text of the language, less for every implausible character.
double Likeness(std::u16string_view text, const UsualLetters& language) {
    constexpr double kPenalty = 2, kMerePunctuation = 0.5;
    constexpr double kRarityOfCapitals = 0.02;  // a text is rarely in capitals
    constexpr double kWeightOfLetters = 0.7;    // beside their pairs, of which we know few
    const std::u16string_view alphabet = language.pairs.alphabet;
    if (text.empty()) return 0;  // there is no such converter
    double letters = 0, usual = 0, odd = 0, capitals = 0, places = 0;
    for (size_t i = 0; i < text.size() && letters < kEnoughLetters; ++i) {
        if (text[i] < 0x80 || IsPunctuation(text[i])) continue;
        ++letters;
        if (IsDamage(text[i]) || IsSignInWord(text, i)) {
            ++odd;
            continue;
        }
        usual += IsUsual(text, i, language) && !StandsAlone(text, i, language);
        const size_t place =
            StandsAlone(text, i, language) ? alphabet.npos : alphabet.find(ToSmallLetter(text[i]));
        places += static_cast<double>(std::min(place, alphabet.size()));
        if (i > 0 && AreOddTogether(text, i, text[i - 1], language)) odd += 0.5;
        if (i + 1 < text.size() && AreOddTogether(text, i + 1, text[i + 1], language)) odd += 0.5;
        if (language.pairs.letters.empty()) continue;
        capitals += IsCapital(text[i]);
        odd += IsMisplacedCapital(text, i);
    }
    if (letters == 0) return kMerePunctuation;
    double likeness = std::min(usual / letters / language.share, 1.0);
    if (!alphabet.empty()) likeness = LikenessOfLetters(places / letters);
    if (!language.pairs.letters.empty())
        likeness +=
            (1 - kWeightOfLetters) * (LikenessOfPairs(text, language.pairs).value_or(likeness) - likeness);
    return likeness - (kPenalty * odd + kRarityOfCapitals * capitals) / letters;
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

// Whether all that is beyond ASCII are signs of Western text by themselves, as in "§ 5", "25 °C", "3 m²", "Nº
// 5" and "¡Hola!". Other code pages have letters there.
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

struct EverydayLetters {
    size_t letters = 0, everyday = 0;

    double share() const { return letters > 0 ? 1.0 * everyday / letters : 0; }
};

// No letters for the code pages of other scripts.
EverydayLetters CountEverydayLetters(std::string_view text, int codePage) {
    constexpr char kLeastSecond = 0x40;
    EverydayLetters count;
    const auto* page = std::ranges::find(kEveryday, codePage, &EverydayCharacters::codePage);
    if (page == std::end(kEveryday)) return count;
    for (size_t i = 0; i + 1 < text.size(); ++i) {
        const char first = text[i], second = text[i + 1];
        if (first < 0x80) continue;
        const bool isSign =
            first >= page->firstSign && first <= page->lastSign && second >= page->leastSecond;
        count.letters += !isSign;
        count.everyday += first >= page->first && first <= page->last && second >= page->leastSecond;
        i += second >= kLeastSecond;
    }
    return count;
}

// The number of letters in a text of everyday ones in the user's own code page, with a few rare or damaged
// ones at most. 0 for any other text.
size_t CountEverydayLettersOfUser(std::string_view text) {
    const EverydayLetters count = CountEverydayLetters(text, LocaleCodePage());
    return IsLanguageKnown() && count.share() >= 0.8 ? count.letters : 0;
}

// Rare Chinese characters, as in names, which only the newer standard has.
bool HasFourByteCharacters(std::string_view text) {
    for (size_t i = 0; i + 1 < text.size(); i += text[i] < 0x80 ? 1 : 2)
        if (text[i] >= 0x80 && text[i + 1] >= '0' && text[i + 1] <= '9') return true;
    return false;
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
    constexpr int kGb18030 = 54936;
    constexpr double kLeast = 0.25, kAdvantage = 0.03;
    constexpr double kLikenessOfEveryday = 0.4;  // when none of a text's letters are among the most frequent
    constexpr int kFrequent[] = {kCodePageWestern, 1251, 1253};  // more than others with the same letters
    // A few letters prove nothing against the user's own language.
    constexpr double kDoubt = 8, kDoubtOfEveryday = 3;
    const std::string_view whole = text;
    const auto beyondAscii = std::ranges::find_if(text, [](char byte) { return byte >= 0x80; });
    text = text.substr(std::max<ptrdiff_t>(beyondAscii - text.begin() - 1, 0));
    text = text.substr(0, kEnough);

    const bool isEuropean = HasEuropeanWords(text);
    const size_t everyday = isEuropean ? 0 : CountEverydayLettersOfUser(text);
    if (everyday == 0 && HasOnlyWesternSigns(text)) return kCodePageWestern;
    int best = 0;
    double likeness = kLeast;
    for (const UsualLetters& language : kLanguages) {
        const bool isUsers = language.codePage == LocaleCodePage();
        double own = Likeness(DecodeIfKnown(language.codePage, text), language);
        const double share = isEuropean ? 0 : CountEverydayLetters(text, language.codePage).share();
        if (share > 0) own = std::max(own, kLikenessOfEveryday * share);
        if (isUsers && everyday > 0)
            own += kDoubtOfEveryday / std::sqrt(static_cast<double>(everyday));
        else if (isUsers && IsLanguageKnown() && own >= 0 &&
                 !(isEuropean && language.writing == Writing::ideographic))
            own += kDoubt / static_cast<double>(text.size() + 1);
        if ((isUsers && IsLanguageKnown()) || std::ranges::count(kFrequent, language.codePage) > 0)
            own += kAdvantage;
        if (own <= likeness) continue;
        likeness = own;
        best = language.codePage;
    }
    if (best == kCodePageSimplifiedChinese && HasFourByteCharacters(whole)) return kGb18030;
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
    const bool isOther = damage > 0 && text.find("\uFFFD") == text.npos &&
                         (sound <= damage || CountEverydayLettersOfUser(text) > 0);
    return isOther ? GuessCodePage(text) : kCodePageUtf8;
}

}  // namespace kx
