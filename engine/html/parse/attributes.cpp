#include "engine/html/parse/attributes.h"

#include <cmath>

#include "engine/common/numbers.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/pixel_color.h"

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
    return std::max<int32_t>(MulDivRound(twips, 1, kTwipsPerPixel), twips > 0);
}

int32_t Extent::of(int32_t whole) const {
    return kind == Kind::fixed ? value : kind == Kind::percent ? ClampTwips(whole / 100.0 * value) : whole;
}

std::optional<int32_t> ParseCount(std::string_view text) {
    text = Trimmed(text);
    if (text.empty() || !IsAsciiDigit(text.front())) return std::nullopt;
    return std::min(ToInt(StrToDouble(text.substr(0, text.find_first_not_of("0123456789")))), kLongestLength);
}

Extent parseHtmlLength(std::string_view text) {
    constexpr double kPixelsPerMillimetre = 3.78;
    text = Trimmed(text);
    const int32_t number = ParseCount(text).value_or(0);
    if (number == 0) return {};
    if (text.ends_with('%')) return {Extent::Kind::percent, number};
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

bool IsForScreen(std::string_view media) {
    const std::vector<std::string_view> names = Split(media, ",");
    return names.empty() || std::ranges::any_of(names, [](std::string_view name) {
               return EqualsNoCase(name, "screen") || EqualsNoCase(name, "all");
           });
}

// "rgb(255, 0, 0)", "rgba(100%, 0%, 0%, 0.5)" or "hsl(120, 100%, 50%)".
static std::optional<uint32_t> ParseColorFunction(std::string_view function) {
    const bool isHsl = TakeUpTo(function, "(").starts_with("hsl");
    const std::vector<std::string_view> parts = Split(function, " ,/)");
    const bool isTransparent = parts.size() > 3 && StrToDouble(parts[3]) == 0;
    if (parts.size() < 3 || isTransparent) return std::nullopt;
    if (isHsl) {
        const double turns = StrToDouble(parts[0]) / 360;
        return ColorOf(
            HslToRgb({turns - std::floor(turns), StrToDouble(parts[1]) / 100, StrToDouble(parts[2]) / 100}));
    }
    const auto channel = [&](size_t part) {
        const double value = StrToDouble(parts[part]) * (parts[part].ends_with('%') ? 2.55 : 1);
        return static_cast<uint8_t>(std::clamp(ToInt(std::round(value)), 0, 255));
    };
    return MakeColor(channel(0), channel(1), channel(2));
}

std::optional<uint32_t> parseHtmlColor(std::string_view text) {
    std::string name = Lowered(Trimmed(text));
    if (name.starts_with("rgb") || name.starts_with("hsl")) return ParseColorFunction(name);
    if (name == "windowtext") return 0;
    if (const auto color = ColorOfName(name)) return color;
    if (name.size() == 4 && name[0] == '#') name = {name[1], name[1], name[2], name[2], name[3], name[3]};
    if (name.starts_with('#')) name.erase(0, 1);
    if (name.size() == 8 && !name.ends_with("00")) name.resize(6);  // with its opacity
    if (name.size() != 6 || !std::ranges::all_of(name, IsHexDigit)) return std::nullopt;
    return SwapRedBlue(static_cast<uint32_t>(ParseHex(name)));
}

}  // namespace kx::html
