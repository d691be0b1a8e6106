/*
 * Fills the sides of a border container from its child elements. For each child, startElement
 * looks up the side by local name, and ReadBorder builds the border for it from the attributes. A
 * side without an element stays unset, while one with the style "nil" or "none" is set but not
 * visible, so the two cases can be told apart. Names that are not in the table are ignored.
 */
#include "engine/ooxml/docx_reader/parts/borders.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/vml/color.h"

namespace kx::docx {

namespace {

// The model's numbers for dashes and for lines of several strokes.
// clang-format off
constexpr Named<uint8_t> kDashStyles[] = {
    {"dotted", 2}, {"dashed", 4}, {"dashSmallGap", 4}, {"dotDash", 5}, {"dashDotStroked", 5}, {"dotDotDash", 9}};
constexpr Named<uint8_t> kCompoundKinds[] = {
    {"double", 2}, {"doubleWave", 2}, {"triple", 2},
    {"thinThickSmallGap", 3}, {"thinThickMediumGap", 3}, {"thinThickLargeGap", 3},
    {"thickThinSmallGap", 4}, {"thickThinMediumGap", 4}, {"thickThinLargeGap", 4},
    {"thinThickThinSmallGap", 5}, {"thinThickThinMediumGap", 5}, {"thinThickThinLargeGap", 5}};
constexpr std::string_view kDoubleWidth[] = {"thick", "inset", "outset"};

// "start" and "end" go to left and right whatever the direction of the text is. If two elements
// name the same side, the later one replaces the earlier.
constexpr Named<std::optional<word::Border> word::Borders::*> kSides[] = {
    {"top", &DocxBorders::top}, {"left", &DocxBorders::left}, {"bottom", &DocxBorders::bottom},
    {"right", &DocxBorders::right}, {"start", &DocxBorders::left}, {"end", &DocxBorders::right},
    {"insideH", &DocxBorders::insideH}, {"between", &DocxBorders::insideH}, {"insideV", &DocxBorders::insideV},
    {"tl2br", &DocxBorders::tl2br}, {"tr2bl", &DocxBorders::tr2bl}};
// clang-format on

constexpr int32_t kThinnestBorder = 2, kWidestBorder = 96;  // eighths of a point
constexpr int32_t kWidestSpace = 31;                        // points

word::Border ReadBorder(const AttributeReader& attributes) {
    const std::string_view style = attributes.text("w:val");
    word::Border border{.isVisible = style != "nil" && style != "none"};
    SetIfGiven(border.dashStyle, ValueOfName(kDashStyles, style));
    SetIfGiven(border.compoundKind, ValueOfName(kCompoundKinds, style));
    // A missing color is read like "auto".
    border.color = vml::ParseDocxColor(attributes.find("w:color").value_or("auto"));
    const int32_t given = attributes.number("w:sz", 0, kWidestBorder).value_or(0);
    // The minimum applies before doubling: a "thick" border with size 12 gets 24, and one without
    // a size gets 2 * 2 = 4.
    const int32_t width =
        std::max(given, kThinnestBorder) * (std::ranges::count(kDoubleWidth, style) > 0 ? 2 : 1);
    // Depends on compoundKind, so it must come after the lookup of the style.
    border.width = word::BorderWidthOf(width, border.compoundKind);
    // From points to twentieths of a point: 31 becomes 620.
    border.space = attributes.number("w:space", 0, kWidestSpace).value_or(0) * 20;
    border.hasShadow = attributes.flag("w:shadow").value_or(false);
    return border;
}

}  // namespace

void DocxBorders::startElement(ElementEvent& event) {
    event.skip = true;
    if (const auto side = ValueOfName(kSides, XmlLocalName(event.name)))
        this->*(*side) = ReadBorder(AttributeReader(event));
}

}  // namespace kx::docx
