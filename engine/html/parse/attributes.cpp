/*
 * Looks up the attributes of a tag and turns their text into counts, lengths and alignments.
 * Pixels become twips, and ClampTwips and ParseCount keep the results within kLongestLength. Text
 * without a usable value gives an empty or automatic result, not an error.
 */
#include "engine/html/parse/attributes.h"

#include <cmath>

#include "engine/common/numbers.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

const std::string* Attributes::find(std::string_view name) const {
    for (const auto& [own, value] : m_pairs)
        if (own == name) return &value;
    return nullptr;
}

std::string_view Attributes::operator[](std::string_view name) const {
    const std::string* value = find(name);
    return value ? std::string_view(*value) : "";
}

int32_t ClampTwips(double twips) {
    return std::clamp(ToInt(std::round(twips)), -kLongestLength, kLongestLength);
}

int32_t twipsToPx(int32_t twips) {
    const int32_t pixels = MulDivRound(twips, 1, kTwipsPerPixel);
    // A thin line must not vanish: 5 twips round to 0 pixels and become 1.
    return pixels == 0 && twips > 0 ? 1 : pixels;
}

int32_t Extent::of(int32_t whole) const {
    return kind == Kind::fixed ? value : kind == Kind::percent ? ClampTwips(whole / 100.0 * value) : whole;
}

std::optional<int32_t> ParseCount(std::string_view text) {
    text = Trimmed(text);
    if (text.empty() || !IsAsciiDigit(text.front())) return std::nullopt;
    // Only the leading digits count: "12px" gives 12 and "1.5" gives 1, while "-5" was already
    // rejected above.
    return std::min(ToInt(StrToDouble(text.substr(0, text.find_first_not_of("0123456789")))), kLongestLength);
}

Extent parseHtmlLength(std::string_view text) {
    constexpr double kPixelsPerMillimetre = 3.78;
    text = Trimmed(text);
    const int32_t number = ParseCount(text).value_or(0);
    if (number == 0) return {};
    if (text.ends_with('%')) return {Extent::Kind::percent, number};
    // "10mm" is 37.8 pixels, rounded to 38, and thus 570 twips; "10" is 150 twips.
    return {Extent::Kind::fixed,
            pixelsToTwips(text.ends_with("mm") ? std::round(number * kPixelsPerMillimetre) : number)};
}

std::optional<ParaAlign> parseAlignKeyword(std::string_view text) {
    using enum ParaAlign;
    constexpr Keyword<ParaAlign> kAligns[] = {
        {"left", left},         {"right", right},     {"center", center},
        {"middle", center},     {"justify", justify}, {"adjust", justify},
        {"absmiddle", justify}, {"end", right},       {"-webkit-center", center}};
    return FindKeyword(kAligns, Trimmed(text));
}

}  // namespace kx::html
