#include "engine/common/text/language.h"

#include <algorithm>
#include <map>
#include <vector>

#include "engine/common/text/characters.h"

namespace kx {

namespace {

// Text that is in no language and is not to be checked.
constexpr uint16_t kNoLanguage = 0x0400;
constexpr std::string_view kNoLanguageTag = "x-none";

// A number has the language in its low bits and the region in the others. The languages stand here in their
// order from 1 on, each with its regions in theirs; "-" is none, and what begins with a small letter is a
// whole tag.
constexpr int kLanguageBits = 10;
constexpr std::string_view kLanguages[] = {
    "ar SA IQ EG LY DZ MA TN OM YE SY JO LB KW AE BH QA",
    "bg BG",
    "ca ES ES-valencia",
    "zh TW CN HK SG MO",
    "cs CZ",
    "da DK",
    "de DE CH AT LU LI",
    "el GR",
    "en US GB AU CA NZ IE ZA JM 029 BZ TT ZW PH ID HK IN MY SG",
    "es ES_tradnl MX ES GT CR PA DO VE CO PE AR EC CL UY PY BO SV HN NI PR US 419 CU",
    "fi FI",
    "fr FR BE CA CH LU MC 029 RE CD SN CM CI ML MA HT",
    "he IL",
    "hu HU",
    "is IS",
    "it IT CH",
    "ja JP",
    "ko KR KP",
    "nl NL BE",
    "no nb-NO nn-NO",
    "pl PL",
    "pt BR PT",
    "rm CH",
    "ro RO MD",
    "ru RU MD",
    "hr HR sr-Latn-CS sr-Cyrl-CS BA bs-Latn-BA sr-Latn-BA sr-Cyrl-BA bs-Cyrl-BA sr-Latn-RS sr-Cyrl-RS "
    "sr-Latn-ME sr-Cyrl-ME",
    "sk SK",
    "sq AL",
    "sv SE FI",
    "th TH",
    "tr TR",
    "ur PK IN",
    "id ID",
    "uk UA",
    "be BY",
    "sl SI",
    "et EE",
    "lv LV",
    "lt LT",
    "tg Cyrl-TJ",
    "fa IR",
    "vi VN",
    "hy AM",
    "az Latn-AZ Cyrl-AZ",
    "eu ES",
    "hsb DE dsb-DE",
    "mk MK",
    "st ZA",
    "ts ZA",
    "tn ZA BW",
    "ve ZA",
    "xh ZA",
    "zu ZA",
    "af ZA",
    "ka GE",
    "fo FO",
    "hi IN",
    "mt MT",
    "se NO SE FI smj-NO smj-SE sma-NO sma-SE sms-FI smn-FI",
    "ga - IE",
    "yi 001",
    "ms MY BN",
    "kk KZ",
    "ky KG",
    "sw KE",
    "tk TM",
    "uz Latn-UZ Cyrl-UZ",
    "tt RU",
    "bn IN BD",
    "pa IN Arab-PK",
    "gu IN",
    "or IN",
    "ta IN LK",
    "te IN",
    "kn IN",
    "ml IN",
    "as IN",
    "mr IN",
    "sa IN",
    "mn MN Mong-CN Mong-MN",
    "bo CN BT dz-BT",
    "cy GB",
    "km KH",
    "lo LA",
    "my MM",
    "gl ES",
    "kok IN",
    "mni IN",
    "sd Deva-IN Arab-PK",
    "syr SY",
    "si LK",
    "chr Cher-US",
    "iu Cans-CA Latn-CA",
    "am ET",
    "tzm Arab-MA Latn-DZ - Tfng-MA",
    "ks Arab-IN Deva-IN",
    "ne NP IN",
    "fy NL",
    "ps AF",
    "fil PH",
    "dv MV",
    "bin NG",
    "ff NG Latn-SN",
    "ha Latn-NG",
    "ibb NG",
    "yo NG",
    "qu BO EC PE",
    "nso ZA",
    "ba RU",
    "lb LU",
    "kl GL",
    "ig NG",
    "kr NG",
    "om ET",
    "ti ET ER",
    "gn PY",
    "haw US",
    "la 001",
    "so SO",
    "ii CN",
    "pap 029",
    "arn CL",
    "",
    "moh CA",
    "",
    "br FR",
    "",
    "ug CN",
    "mi NZ",
    "oc FR",
    "co FR",
    "gsw FR",
    "sah RU",
    "qut GT",
    "rw RW",
    "wo SN",
    "",
    "",
    "",
    "",
    "",
    "",
    "",
    "",
    "gd GB",
    "ckb Arab-IQ",
    "quc CO"};

// The first is that without a region. Empty for a number that has none.
std::vector<std::string> TagsOf(size_t language) {
    std::vector<std::string> tags;
    std::string_view rest = kLanguages[language - 1];
    const std::string name(rest.substr(0, rest.find(' ')));
    while (!rest.empty()) {
        const std::string_view word = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        const bool isWhole = word[0] >= 'a' && word[0] <= 'z';
        tags.push_back(word == "-" ? "" : isWhole ? std::string(word) : (name + "-").append(word));
    }
    return tags;
}

// By tags in small letters. A language without its region has the first number.
std::map<std::string, uint16_t> IndexByTag() {
    std::map<std::string, uint16_t> index;
    for (size_t language = 1; language <= std::size(kLanguages); ++language) {
        const std::vector<std::string> tags = TagsOf(language);
        for (size_t region = 0; region < tags.size(); ++region) {
            std::string tag = tags[region];
            if (tag.empty()) continue;
            StrToLowerInPlace(tag);
            const auto number = static_cast<uint16_t>(region << kLanguageBits | language);
            index.emplace(tag.substr(0, tag.find('-')), number);
            index.emplace(tag, number);
        }
    }
    return index;
}

}  // namespace

uint16_t LanguageOfTag(std::string_view tag) {
    static const auto& index = *new std::map<std::string, uint16_t>(IndexByTag());
    if (tag == kNoLanguageTag) return kNoLanguage;
    std::string wanted(tag);
    StrToLowerInPlace(wanted);
    // Chinese has its script from its region: "zh-TW", not "zh-Hant-TW".
    constexpr size_t kScript = 2, kRegion = 7;
    if (wanted.starts_with("zh-han") && wanted.size() > kRegion) wanted.erase(kScript, kRegion - kScript);
    auto found = index.find(wanted);
    if (found == index.end()) found = index.find(wanted.substr(0, wanted.find('-')));
    return found != index.end() ? found->second : kUnknownLanguage;
}

std::string TagOfLanguage(uint16_t language) {
    if (language == kNoLanguage) return std::string(kNoLanguageTag);
    const size_t primary = language & ((1 << kLanguageBits) - 1), region = language >> kLanguageBits;
    if (primary == 0 || primary > std::size(kLanguages)) return {};
    const std::vector<std::string> tags = TagsOf(primary);
    if (tags.empty()) return {};
    return region < tags.size() && !tags[region].empty() ? tags[region] : tags.front();
}

char16_t DecimalSignOf(uint16_t language) {
    constexpr uint16_t kPrimaryLanguage = 0x3FF;
    // From Bulgarian, Catalan, Czech, Danish and German to Galician.
    constexpr uint16_t kWithComma[] = {0x02, 0x03, 0x05, 0x06, 0x07, 0x08, 0x0A, 0x0B, 0x0C, 0x0E, 0x0F,
                                       0x10, 0x13, 0x14, 0x15, 0x16, 0x18, 0x19, 0x1A, 0x1B, 0x1D, 0x1F,
                                       0x21, 0x22, 0x23, 0x24, 0x25, 0x26, 0x27, 0x2A, 0x2B, 0x2C, 0x2D,
                                       0x2F, 0x36, 0x37, 0x38, 0x3F, 0x40, 0x44, 0x56};
    // Spanish in Mexico; German in Switzerland and Liechtenstein, and Italian there.
    constexpr uint16_t kWithPoint[] = {0x080A, 0x0807, 0x1407, 0x0810};
    const bool hasComma = std::ranges::count(kWithComma, language & kPrimaryLanguage) > 0 &&
                          std::ranges::count(kWithPoint, language) == 0;
    return hasComma ? u',' : u'.';
}

}  // namespace kx
