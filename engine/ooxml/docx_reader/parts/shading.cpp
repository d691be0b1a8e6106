/*
 * Translates the attributes of w:shd into the pattern and the two optional colours of
 * word::Shading, and judges whether a background is dark enough to need light text.
 */
#include "engine/ooxml/docx_reader/parts/shading.h"

#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/vml/color.h"

namespace kx::docx {

namespace {

// By Ipat.
// clang-format off
constexpr Named<uint16_t> kPatterns[] = {
    {"nil", word::ipatNil}, {"solid", word::ipatSolid}, {"pct5", 2}, {"pct10", 3}, {"pct20", 4}, {"pct25", 5},
    {"pct30", 6}, {"pct40", 7}, {"pct50", 8}, {"pct60", 9}, {"pct70", 10}, {"pct75", 11}, {"pct80", 12},
    {"pct90", 13}, {"horzStripe", 14}, {"vertStripe", 15}, {"reverseDiagStripe", 16}, {"diagStripe", 17},
    {"horzCross", 18}, {"diagCross", 19}, {"thinHorzStripe", 20}, {"thinVertStripe", 21},
    {"thinReverseDiagStripe", 22}, {"thinDiagStripe", 23}, {"thinHorzCross", 24}, {"thinDiagCross", 25},
    {"pct12", 37}, {"pct15", 38}, {"pct35", 43}, {"pct37", 44}, {"pct45", 46}, {"pct55", 49}, {"pct62", 51},
    {"pct65", 52}, {"pct85", 57}, {"pct87", 58}, {"pct95", 60}};
// clang-format on

std::optional<uint32_t> ReadExplicitColor(const AttributeReader& attributes, std::string_view name) {
    const std::string_view text = attributes.text(name);
    // "auto" and a missing colour are both stored as empty, so black, which is 0, remains a colour
    // of its own.
    if (text.empty() || text == "auto") return std::nullopt;
    return vml::ParseDocxColor(text);
}

}  // namespace

// A pattern that is not in the table, such as "clear", becomes ipatAuto.
DocxShading::DocxShading(const AttributeReader& attributes)
    : Shading(ValueOfName(kPatterns, attributes.text("w:val")).value_or(word::ipatAuto),
              ReadExplicitColor(attributes, "w:color"), ReadExplicitColor(attributes, "w:fill")) {}

bool DocxShading::needsLightText() const { return !isClear && DocxIsDarkColor(shadingColour); }

bool DocxIsDarkColor(uint32_t color) {
    constexpr int kLightest = 60;
    // A weighted brightness. The weights add up to 256, so the result lies between 0 and 255: pure
    // blue gives 29 * 255 / 256 = 28 and is dark, pure red gives 75 and is not.
    return (76 * RedOf(color) + 151 * GreenOf(color) + 29 * BlueOf(color)) / 256 <= kLightest;
}

}  // namespace kx::docx
