#include "engine/html/parse/attributes.h"

#include <cmath>

#include "engine/common/numbers.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/rgb.h"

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
    return pixels == 0 && twips > 0 ? 1 : pixels;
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

uint32_t TranslucentColor::on(uint32_t behind) const {
    const auto shown = [&](uint8_t above, uint8_t below) {
        return static_cast<uint8_t>(std::lround(below + (above - below) * std::clamp(opacity, 0.0, 1.0)));
    };
    return MakeColor(shown(RedOf(color), RedOf(behind)), shown(GreenOf(color), GreenOf(behind)),
                     shown(BlueOf(color), BlueOf(behind)));
}

static std::optional<TranslucentColor> UnlessTransparent(uint32_t color, double opacity) {
    return opacity > 0 ? std::optional(TranslucentColor{color, opacity}) : std::nullopt;
}

// "0.5" or "50%".
static double FractionOf(std::string_view text) {
    return StrToDouble(text) / (text.ends_with('%') ? 100 : 1);
}

// "rgb(255, 0, 0)", "rgba(100%, 0%, 0%, 0.5)" or "hsl(120, 100%, 50%)".
static std::optional<TranslucentColor> ParseColorFunction(std::string_view function) {
    const bool isHsl = TakeUpTo(function, "(").starts_with("hsl");
    const std::vector<std::string_view> parts = Split(function, " ,/)");
    if (parts.size() < 3) return std::nullopt;
    const double opacity = parts.size() > 3 ? FractionOf(parts[3]) : 1;
    if (isHsl) {
        const double turns = StrToDouble(parts[0]) / 360;
        return UnlessTransparent(ColorOf(HslToRgb({turns - std::floor(turns), StrToDouble(parts[1]) / 100,
                                                   StrToDouble(parts[2]) / 100})),
                                 opacity);
    }
    const auto channel = [&](size_t part) {
        const double value = FractionOf(parts[part]) * (parts[part].ends_with('%') ? 255 : 1);
        return static_cast<uint8_t>(std::clamp(ToInt(std::round(value)), 0, 255));
    };
    return UnlessTransparent(MakeColor(channel(0), channel(1), channel(2)), opacity);
}

std::optional<TranslucentColor> ParseTranslucentColor(std::string_view text) {
    std::string name = Lowered(Trimmed(text));
    if (name.starts_with("rgb") || name.starts_with("hsl")) return ParseColorFunction(name);
    if (name == "windowtext") return TranslucentColor();
    if (const auto color = ColorOfName(name)) return TranslucentColor{*color};
    if (name.starts_with('#')) {
        name.erase(0, 1);
        if (name.size() == 3 || name.size() == 4)
            for (size_t digit = name.size(); digit-- > 0;) name.insert(digit, 1, name[digit]);
    }
    if ((name.size() != 6 && name.size() != 8) || !std::ranges::all_of(name, IsHexDigit)) return std::nullopt;
    const double opacity = name.size() == 8 ? ParseHex(name.substr(6)) / 255.0 : 1;
    return UnlessTransparent(SwapRedBlue(static_cast<uint32_t>(ParseHex(name.substr(0, 6)))), opacity);
}

std::optional<uint32_t> parseHtmlColor(std::string_view text) {
    const std::optional<TranslucentColor> color = ParseTranslucentColor(text);
    return color ? std::optional(color->on(kWhite)) : std::nullopt;
}

}  // namespace kx::html
