#include "engine/ooxml/docx_reader/parts/shading.h"

#include "engine/common/numbers.h"
#include "engine/common/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/vml/color.h"

namespace kx::docx {

namespace {

struct Pattern {
    uint8_t number;
    int32_t ink;  // thousandths of the area
};

// clang-format off
constexpr Named<Pattern> kPatterns[] = {
    {"pct5", {1, 50}}, {"pct10", {2, 100}}, {"pct12", {2, 125}}, {"pct15", {2, 150}}, {"pct20", {3, 200}},
    {"pct25", {4, 250}}, {"pct30", {5, 300}}, {"pct35", {6, 350}}, {"pct37", {6, 375}}, {"pct40", {6, 400}},
    {"pct45", {6, 450}}, {"pct50", {7, 500}}, {"pct55", {7, 550}}, {"pct60", {26, 600}}, {"pct62", {26, 625}},
    {"pct65", {26, 650}}, {"pct70", {8, 700}}, {"pct75", {27, 750}}, {"pct80", {28, 800}}, {"pct85", {29, 850}},
    {"pct87", {29, 875}}, {"pct90", {29, 900}}, {"pct95", {29, 950}},
    {"horzStripe", {10, 500}}, {"vertStripe", {11, 500}}, {"reverseDiagStripe", {39, 500}},
    {"diagStripe", {40, 500}}, {"horzCross", {14, 500}}, {"diagCross", {15, 500}},
    {"thinHorzStripe", {16, 250}}, {"thinVertStripe", {17, 250}}, {"thinReverseDiagStripe", {18, 250}},
    {"thinDiagStripe", {19, 250}}, {"thinHorzCross", {20, 250}}, {"thinDiagCross", {21, 250}}};
// clang-format on

std::optional<uint32_t> ReadExplicitColor(const AttributeReader& attributes, std::string_view name) {
    const std::string_view text = attributes.text(name);
    if (text.empty() || text == "auto") return std::nullopt;
    return vml::ParseDocxColor(text);
}

uint32_t Mix(uint32_t ink, uint32_t paper, int32_t thousandths) {
    auto mix = [&](uint8_t (*channel)(uint32_t)) {
        return static_cast<uint8_t>(
            (channel(ink) * thousandths + channel(paper) * (1000 - thousandths) + 500) / 1000);
    };
    return MakeColor(mix(RedOf), mix(GreenOf), mix(BlueOf));
}

}  // namespace

DocxShading::DocxShading(const AttributeReader& attributes) {
    const std::string_view name = attributes.text("w:val");
    const std::optional<uint32_t> ink = ReadExplicitColor(attributes, "w:color");
    const std::optional<uint32_t> fill = ReadExplicitColor(attributes, "w:fill");
    SetIfGiven(backColor, fill);
    if (std::optional<Pattern> known = ValueOfName(kPatterns, name)) {
        plainColor = Mix(ink.value_or(0), backColor, known->ink);
        const bool isGrey = !ink && name.starts_with("pct");
        color = isGrey ? plainColor : ink.value_or(0);
        if (!isGrey) pattern = known->number;
    } else {
        color = plainColor = name == "solid" ? ink.value_or(0) : backColor;
        isClear = name == "nil" || (name != "solid" && !fill);
    }
}

bool DocxShading::needsLightText() const { return !isClear && DocxIsDarkColor(plainColor); }

bool DocxIsDarkColor(uint32_t color) {
    const int red = RedOf(color), green = GreenOf(color), blue = BlueOf(color);
    if (red < 61 && green < 61 && blue < 61) return true;
    if (green > 103) return false;
    if (red + blue <= 1) return true;
    return green == 0 && red < 204 ? blue == 0 || red < 36 : green < 36 && red < 36;
}

}  // namespace kx::docx
