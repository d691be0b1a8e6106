/*
 * Recognizes links by the spelling of a single word, without looking anything up. AddressOfWord
 * tries the three kinds in turn and puts the scheme of the first that fits in front.
 * WithoutPunctuation is a separate step, for callers to take before, as the tests judge the word
 * exactly as they get it.
 */
#include "engine/xwp/text/link_recognition.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/wide_text.h"

namespace kx {

namespace {

bool HasLength(std::u16string_view word, size_t shortest) {
    return word.size() >= shortest && word.size() <= kMaxLinkLength;
}

// Removes the first of these prefixes that the word has. False when it has none.
bool RemovePrefix(std::u16string_view& word, std::initializer_list<std::u16string_view> prefixes) {
    for (std::u16string_view prefix : prefixes) {
        if (!word.starts_with(prefix)) continue;
        word.remove_prefix(prefix.size());
        return true;
    }
    return false;
}

}  // namespace

std::u16string_view WithoutPunctuation(std::u16string_view word) {
    constexpr std::u16string_view kAtEnd = u".,:!?)\"'”’»";
    // Counts anew for each unit, as the word gets shorter. "a(b))." loses the full stop and one
    // bracket; in "a(b)" the last bracket closes one of the word's own and stays.
    const auto isPart = [&](char16_t last) {
        const bool closesOwn =
            last == u')' && std::ranges::count(word, u'(') >= std::ranges::count(word, u')');
        return closesOwn || kAtEnd.find(last) == kAtEnd.npos;
    };
    while (!word.empty() && !isPart(word.back())) word.remove_suffix(1);
    return word;
}

bool IsUrlText(std::u16string_view word) {
    // The length is that of the whole word, so it is tested before the prefixes are cut off.
    if (!HasLength(word, 10)) return false;
    // Only these spellings count, not any mixture of capital and small letters.
    bool hasScheme = RemovePrefix(word, {u"https", u"Https", u"http", u"Http", u"rtsp", u"Rtsp"});
    bool isAddress =
        hasScheme ? RemovePrefix(word, {u"://"}) : RemovePrefix(word, {u"www.", u"WWW.", u"Www."});
    return isAddress && word.find(u'@') == word.npos;
}

bool IsEmailText(std::u16string_view word) {
    if (!HasLength(word, 6)) return false;
    size_t at = word.find(u'@');
    if (at == 0 || at == word.npos) return false;
    auto isNameUnit = [](char16_t c) { return IsAsciiAlnum(c) || c == u'-' || c == u'.'; };
    auto isBoxUnit = [&](char16_t c) { return isNameUnit(c) || c == u'%' || c == u'_'; };
    std::u16string_view box = word.substr(0, at), host = word.substr(at + 1);
    // A second "@" fails here, since neither part allows it. An empty host fails for want of a
    // dot.
    return std::ranges::all_of(box, isBoxUnit) && std::ranges::all_of(host, isNameUnit) &&
           host.find(u'.') != host.npos && !host.ends_with(u'.');
}

bool IsPhoneNumberText(std::u16string_view word) {
    if (!HasLength(word, 5) || !IsAsciiDigit(word.back())) return false;
    auto isAllowed = [](char16_t c) { return IsAsciiDigit(c) || c == u'-' || c == u')' || c == u'~'; };
    // An opening bracket or a plus sign may stand only in front; a closing bracket may follow
    // anywhere before the last digit.
    std::u16string_view rest = word.substr(word[0] == u'(' || word[0] == u'+' ? 1 : 0);
    if (!std::ranges::all_of(rest, isAllowed)) return false;
    auto hasDashesAt = [&](size_t first, size_t second) {
        return word[first] == u'-' && word[second] == u'-';
    };
    // Both 2012-10-31 and 31-10-2012 are dates. The size is tested first, so that the places of
    // the dashes exist.
    bool isDate = word.size() == 10 && std::ranges::count_if(word, IsAsciiDigit) == 8 &&
                  (hasDashesAt(4, 7) || hasDashesAt(2, 5));
    return !isDate;
}

std::u16string AddressOfWord(std::u16string_view word) {
    std::u16string address(word);
    if (IsUrlText(word)) return word.find(u"://") == word.npos ? u"http://" + address : address;
    if (IsEmailText(word)) return u"mailto:" + address;
    if (!IsPhoneNumberText(word)) return {};
    // The plus sign of an international number must be kept.
    std::erase_if(address, [](char16_t unit) { return !IsAsciiDigit(unit); });
    return (word.starts_with(u'+') ? u"tel:+" : u"tel:") + address;
}

}  // namespace kx
