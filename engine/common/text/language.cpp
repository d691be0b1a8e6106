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

}  // namespace kx
