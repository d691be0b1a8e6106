/*
 * Turns colour texts into 0x00BBGGRR values. Digits and the names listed here are written as RGB
 * and have red and blue swapped at the end. Fill modifiers fall back to the same parser unless
 * they start with "fill".
 */
#include "engine/ooxml/vml/color.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/pixel_color.h"

namespace kx::vml {

namespace {

// The colours of WordprocessingML, whose dark and light ones are not those of CSS.
// clang-format off
constexpr Named<uint32_t> kNames[] = {
    {"auto", 0}, {"windowText", 0}, {"lightGray", 0xC0C0C0}, {"darkGray", 0x808080}, {"darkRed", 0x800000},
    {"darkMagenta", 0x800080}, {"darkGreen", 0x008000}, {"darkYellow", 0x808000}, {"darkBlue", 0x000080},
    {"darkCyan", 0x008080}};
// clang-format on

constexpr uint32_t DoubleDigits(uint32_t rgb) {
    // 0xABC is spread to 0x0A0B0C, and the factor 0x11 doubles each digit: 0xAABBCC.
    return ((rgb & 0xF00) << 8 | (rgb & 0xF0) << 4 | (rgb & 0xF)) * 0x11;
}

}  // namespace

uint32_t ParseDocxColor(std::string_view text) {
    const std::string_view word = text.substr(0, text.find(' '));
    if (std::optional<uint32_t> digits = ParseHexNumber(word))
        return SwapRedBlue(word.size() == 4 && word.front() == '#' ? DoubleDigits(*digits) : *digits);
    if (std::optional<uint32_t> rgb = ValueOfName(kNames, word)) return SwapRedBlue(*rgb);
    // Comes after kNames, whose dark and light colours must win.
    return ColorOfDrawingName(word).value_or(0xFFFFFF);
}

uint32_t ParseVmlFillModifier(std::string_view text, uint32_t fillColor) {
    if (!text.starts_with("fill")) return ParseDocxColor(text);
    if (text == "fill") return fillColor;
    const bool lightens = text.starts_with("fill lighten");
    if (!lightens && !text.starts_with("fill darken")) return 0;
    const int32_t share = std::clamp(ParseDecimal(text), 0, 255);
    auto change = [&](uint8_t channel) {
        // A smaller share changes more, and 255 changes nothing. With 128, a channel of 200
        // darkens to 100 and lightens to 228.
        return static_cast<uint8_t>(lightens ? 255 - (255 - channel) * share / 255 : channel * share / 255);
    };
    return MakeColor(change(RedOf(fillColor)), change(GreenOf(fillColor)), change(BlueOf(fillColor)));
}

}  // namespace kx::vml
