/*
 * Translates borders, shading, colours and alignment between the names used in the file and the
 * codes of the model. Most conversions look up one table in both directions: several names may
 * stand for one code, and the first of them is written. Names and codes that aren't in a table get
 * a plain substitute, so reading and writing go on. Lengths change between twips and the file's
 * points or eighths of a point.
 */
#include "engine/note/format/note_values.h"

#include <algorithm>

#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/ooxml/vml/color.h"

namespace kx::note {

namespace {

// A width of 4 is half a point, or 10 twips.
constexpr int32_t kBorderUnitsPerPoint = 8;

struct BorderStyle {
    uint8_t dash;
    uint8_t compound;
    friend bool operator==(BorderStyle, BorderStyle) = default;
};

// The first name of a style is the one that is written.
// clang-format off
constexpr Named<BorderStyle> kBorderStyles[] = {
    {"nil", {0, 0}}, {"none", {0, 0}}, {"single", {1, 1}}, {"dotted", {2, 1}}, {"dashed", {4, 1}},
    {"dashSmallGap", {4, 1}}, {"dotDash", {5, 1}}, {"dashDotStroked", {5, 1}}, {"dotDotDash", {9, 1}},
    {"double", {1, 2}}, {"doubleWave", {1, 2}}, {"triple", {1, 2}},
    {"thickThinSmallGap", {1, 3}}, {"thickThinMediumGap", {1, 3}}, {"thickThinLargeGap", {1, 3}},
    {"thinThickSmallGap", {1, 4}}, {"thinThickMediumGap", {1, 4}}, {"thinThickLargeGap", {1, 4}},
    {"thinThickThinSmallGap", {1, 5}}, {"thinThickThinMediumGap", {1, 5}}, {"thinThickThinLargeGap", {1, 5}}};
// The order matters where patterns share a code. Code 6 is written as "pct40", so that has to stay
// before "pct35", and likewise "pct90" before "pct85".
constexpr Named<uint8_t> kPatterns[] = {
    {"pct5", 1}, {"pct10", 2}, {"pct12", 2}, {"pct15", 2}, {"pct20", 3}, {"pct25", 4}, {"pct30", 5},
    {"pct40", 6}, {"pct35", 6}, {"pct37", 6}, {"pct45", 6}, {"pct50", 7}, {"pct55", 7}, {"pct60", 26},
    {"pct62", 26}, {"pct65", 26}, {"pct70", 8}, {"pct75", 27}, {"pct80", 28}, {"pct90", 29}, {"pct85", 29},
    {"pct87", 29}, {"pct95", 29}, {"horzStripe", 10}, {"vertStripe", 11}, {"horzCross", 14}, {"diagCross", 15},
    {"thinHorzStripe", 16}, {"thinVertStripe", 17}, {"thinReverseDiagStripe", 18}, {"thinDiagStripe", 19},
    {"thinHorzCross", 20}, {"thinDiagCross", 21}, {"reverseDiagStripe", 39}, {"diagStripe", 40}};
// The first row with a name decides what is read. "both" always gives justify, although justifyAll
// and value 5 are written with that name too.
constexpr Named<ParaAlign> kAlignments[] = {
    {"left", ParaAlign::left}, {"right", ParaAlign::right}, {"center", ParaAlign::center},
    {"both", ParaAlign::justify}, {"both", ParaAlign::justifyAll}, {"both", ParaAlign{5}},
    {"distribute", ParaAlign::distribute}, {"distribute", ParaAlign{7}}};
// clang-format on

constexpr uint8_t kNoPattern = ParaShading().shadePattern;

// Nothing for "auto".
std::optional<uint32_t> GivenColour(Element element, std::string_view attribute) {
    const std::string_view text = element.find(attribute).value_or("auto");
    return text == "auto" ? std::nullopt : std::optional(ParseColourValue(text));
}

// The grey of a percentage pattern.
std::optional<uint32_t> GreyOf(std::string_view pattern) {
    // The level falls as the percentage rises. For 37 the remainder by 25 is 12, so it means 37.5:
    // 375 thousandths leave 625 of 255, which is 159.
    if (!pattern.starts_with("pct") || !ValueOfName(kPatterns, pattern)) return {};
    const int32_t percent = ParseDecimal(pattern);
    const int32_t thousandths = 10 * percent + (percent % 25 == 12 ? 5 : 0);  // 12 means 12.5, an eighth
    const auto level = static_cast<uint8_t>(MulDivRound(255, 1000 - thousandths, 1000));
    return MakeColor(level, level, level);
}

ParaAlign Mirrored(ParaAlign align, bool isRightToLeft) {
    // Relies on left and right being the lowest values of the enum. Other alignments look the same
    // from both sides and pass unchanged. Mirroring twice gives the first value again, so reading
    // and writing share this.
    if (!isRightToLeft || align > ParaAlign::right) return align;
    return align == ParaAlign::left ? ParaAlign::right : ParaAlign::left;
}

}  // namespace

uint32_t ParseColourValue(std::string_view text) {
    return text == "fill darken(153)" ? 0 : vml::ParseDocxColor(text);
}

XmlElementNode& AddColour(XmlElementNode& element, std::string_view attribute, uint32_t colour) {
    return element.addColorAttribute(attribute, SwapRedBlue(RgbOf(colour)));
}

CBorderLine ReadBorder(Element border) {
    // A missing or unknown style is a single solid line, but without tv:sz its width is 0.
    const BorderStyle style = border.choice(kBorderStyles).value_or(BorderStyle{1, 1});
    return {.color = GivenColour(border, "tv:color").value_or(0),
            .dashStyle = style.dash,
            .compoundKind = style.compound,
            .width = MulDivRound(border.number("tv:sz", 0, 1000).value_or(0), kTwipsPerPoint,
                                 kBorderUnitsPerPoint)};
}

int32_t ReadBorderSpace(Element border) {
    return border.number("tv:space", 0, 1000).value_or(0) * kTwipsPerPoint;
}

void WriteBorderElement(XmlElementNode& parent, std::string_view name, const CBorderLine& line,
                        int32_t space) {
    if (line.dashStyle == 0 && line.compoundKind == 0) return void(AddValue(parent, name, "nil"));
    // The table has multiple lines only with dash 1, so the dash of such a line is dropped: dash 4
    // with compound 3 is written as "thickThinSmallGap". A pair that has no name, such as dash 3,
    // becomes "single".
    const BorderStyle style =
        line.compoundKind > 1 ? BorderStyle{1, line.compoundKind} : BorderStyle{line.dashStyle, 1};
    const std::string_view styleName = NameOfValue(kBorderStyles, style);
    XmlElementNode& border = AddValue(parent, name, styleName.empty() ? "single" : styleName);
    // Both divisions round down. A space of 30 twips is written as 1 point and read back as 20.
    border.addIntAttribute("tv:sz", int64_t{line.width} * kBorderUnitsPerPoint / kTwipsPerPoint)
        .addIntAttribute("tv:space", space / kTwipsPerPoint);
    AddColour(border, "tv:color", line.color);
}

ParaShading paraShading(Element shading) {
    const std::string_view pattern = shading.text();
    const std::optional<uint32_t> colour = GivenColour(shading, "tv:color"),
                                  fill = GivenColour(shading, "tv:fill");
    // Without a pattern there is no shading, even if a fill is given.
    if (pattern.empty() || pattern == "nil") return {};
    if (pattern == "solid") return {.shadeColor = colour.value_or(0)};
    if (pattern == "clear") return {.shadeColor = fill.value_or(ParaShading::kNone)};
    // A percentage pattern without its own colour becomes a flat grey. With a colour it stays a
    // pattern: "pct25" is then code 4 in that colour over the fill.
    if (const auto grey = colour ? std::nullopt : GreyOf(pattern))
        return {kNoPattern, *grey, fill.value_or(kWhite)};
    return {ValueOfName(kPatterns, pattern).value_or(kNoPattern), colour.value_or(0), fill.value_or(kWhite)};
}

uint32_t runShadingColour(Element shading) {
    // A run has just one background colour, so the pattern is reduced to one. WriteRunProperties
    // writes "auto" here, so that its fill is used.
    if (const auto colour = GivenColour(shading, "tv:color")) return *colour;
    return (shading.text() == "clear" ? GivenColour(shading, "tv:fill") : GreyOf(shading.text()))
        .value_or(kWhite);
}

void WriteShading(XmlElementNode& parent, const ParaShading& shading) {
    if (shading.shadeColor == ParaShading::kNone) return;
    // Flat shading is written as "solid" with its colour in tv:color, which is where paraShading
    // looks for it. A fill read from "clear" is therefore written as "solid" too.
    const bool isSolid = shading.shadePattern == kNoPattern || shading.shadePattern == 0;
    const std::string_view pattern = isSolid ? "solid" : NameOfValue(kPatterns, shading.shadePattern);
    XmlElementNode& element = AddValue(parent, "tv:shd", pattern.empty() ? "pct12" : pattern);
    AddColour(AddColour(element, "tv:color", shading.shadeColor), "tv:fill", shading.shadeBackColor);
}

std::optional<ParaAlign> ReadJustification(Element justification, bool isRightToLeft) {
    const std::optional<ParaAlign> align = justification.choice(kAlignments);
    // An unknown name gives nothing, which leaves the choice to the caller.
    return align ? std::optional(Mirrored(*align, isRightToLeft)) : std::nullopt;
}

void WriteJustification(XmlElementNode& parent, ParaAlign align, bool isRightToLeft) {
    // In a right-to-left note, left is written as "right", and ReadJustification turns it back.
    const std::string_view name = NameOfValue(kAlignments, Mirrored(align, isRightToLeft));
    AddValue(parent, "tv:jc", name.empty() ? "left" : name);
}

}  // namespace kx::note
