#include "engine/ooxml/writer/vml/values.h"

#include <algorithm>
#include <cstdlib>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"

namespace kx::vml {
namespace {

// 0xRRGGBB (ECMA-376 Part 4, 20.1.2.3).
// clang-format off
constexpr Named<uint32_t> kColorNames[] = {
    {"black", 0x000000}, {"silver", 0xC0C0C0}, {"gray", 0x808080}, {"white", 0xFFFFFF},
    {"maroon", 0x800000}, {"red", 0xFF0000}, {"purple", 0x800080}, {"fuchsia", 0xFF00FF},
    {"green", 0x008000}, {"lime", 0x00FF00}, {"olive", 0x808000}, {"yellow", 0xFFFF00},
    {"navy", 0x000080}, {"blue", 0x0000FF}, {"teal", 0x008080}, {"aqua", 0x00FFFF}};
// clang-format on

}  // namespace

std::string DecimalText(double value) {
    const int64_t hundredths = ToInt(RoundHalfAwayD(value * 100));
    const int64_t size = std::abs(hundredths);
    std::string text = (hundredths < 0 ? "-" : "") + std::to_string(size / 100);
    if (size % 100 != 0) text += '.' + std::to_string(size / 10 % 10);
    if (size % 10 != 0) text += std::to_string(size % 10);
    return text;
}

std::string PointsText(double twips) { return DecimalText(twips / 20) + "pt"; }

std::string FractionText(double fraction) {
    return std::to_string(ToInt(RoundHalfAwayD(fraction * 65536))) + 'f';
}

std::string ColorText(uint32_t color) {
    const uint32_t rgb = SwapRedBlue(color & 0xFFFFFF);
    for (const auto& [name, value] : kColorNames)
        if (value == rgb) return std::string(name);
    const std::string digits = IntToString(static_cast<int32_t>(rgb), 16);
    return '#' + std::string(6 - digits.size(), '0') + digits;
}

}  // namespace kx::vml
