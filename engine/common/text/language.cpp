#include "engine/common/text/language.h"

#include <algorithm>

#include "engine/common/text/icu.h"

namespace kx {

// Text that is in no language and is not to be checked.
constexpr uint16_t kNoLanguage = 0x0400;
constexpr std::string_view kNoLanguageTag = "x-none";

uint16_t LanguageOfTag(std::string_view tag) {
    if (tag == kNoLanguageTag) return kNoLanguage;
    std::string locale(tag);
    std::ranges::replace(locale, '-', '_');
    return static_cast<uint16_t>(LcidOfLocale(locale));
}

std::string TagOfLanguage(uint16_t language) {
    if (language == kUnknownLanguage) return {};
    if (language == kNoLanguage) return std::string(kNoLanguageTag);
    std::string tag = LocaleOfLcid(language);
    std::ranges::replace(tag, '_', '-');
    // Chinese has its script from its region: "zh-TW", not "zh-Hant-TW".
    constexpr std::string_view kScript = "-Hant";
    const bool hasScriptAndRegion = tag.starts_with("zh-Han") && tag.rfind('-') > kScript.size();
    return hasScriptAndRegion ? tag.erase(2, kScript.size()) : tag;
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
