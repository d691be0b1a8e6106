/*
 * Converts character attributes to and from run property elements. The reader starts from
 * inherited attributes and lays fonts, effects, measures and colours over them in that order,
 * since the later steps look at switches and effects that the earlier ones set. The writer leaves
 * out values equal to the usual ones, then reads its own elements back so that what they can't
 * express can be stored as well. The tables of names serve both directions, and the switches also
 * serve style inheritance.
 */
#include "engine/note/format/note_runs.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_values.h"

namespace kx::note {

namespace {

constexpr int32_t kTwipsPerHalfPoint = 10;
constexpr uint16_t kUsualSize = CCharAttr().size;

// clang-format off
constexpr Named<CharEffect> kEffects[] = {
    {"tv:strike", kStrikeThrough}, {"tv:u", kUnderline}, {"tv:i", kItalic}, {"tv:b", kBold},
    {"tv:imprint", kImprint}, {"tv:emboss", kEmboss}, {"tv:outline", kOutline}, {"tv:shadow", kShadow}};
// Reading, writing and mergeFrom all loop over this table, so a new row takes effect in all three.
constexpr Named<bool CCharAttr::*> kSwitches[] = {
    {"tv:smallCaps", &CCharAttr::smallCaps}, {"tv:caps", &CCharAttr::allCaps}, {"tv:rtl", &CCharAttr::rightToLeft}};
// The writer picks the name by position: superscript has to stay at 0 and subscript at 1. If both
// bits are set, superscript is written.
constexpr Named<CharEffect> kScripts[] = {{"superscript", kSuperscript}, {"subscript", kSubscript}};
// clang-format on

void ReadEffects(Element properties, CCharAttr& attr) {
    for (Element element : properties.children()) {
        // Both strike elements act on the same bit, so if a run has both, the later one decides.
        const auto effect =
            element.name() == "tv:dstrike" ? kStrikeThrough : ValueOfName(kEffects, element.name());
        if (!effect) continue;
        // An element that is present but switched off clears an inherited effect and leaves the
        // other bits alone. An underline is switched off by the value "none".
        const bool isOn = *element.isOn() && element.text() != "none";
        attr.effects = static_cast<uint16_t>(isOn ? attr.effects | *effect : attr.effects & ~*effect);
    }
    if (const auto script = properties["tv:vertAlign"].choice(kScripts)) attr.effects |= *script;
    for (const auto& [name, field] : kSwitches) SetIfGiven(attr.*field, properties[name].isOn());
}

void ReadMeasures(Element properties, CCharAttr& attr) {
    // The size isn't inherited: without an element, or with 0, it is the usual size. The upper
    // limit keeps the product in 16 bits, as 3276 half points are 32760 twips.
    const int32_t halfPoints = properties["tv:sz"].number(Element::kValue, 0, 3276).value_or(0);
    attr.size = halfPoints == 0 ? kUsualSize : static_cast<uint16_t>(halfPoints * kTwipsPerHalfPoint);
    // Needs smallCaps, which ReadEffects has set by now. With tv:sz 24, size is 240 and size2 is
    // 120 for small caps, otherwise 240.
    attr.size2 = attr.smallCaps ? attr.size / 2 : attr.size;
    SetIfGiven(attr.widthScale, properties["tv:w"].number(Element::kValue, 0, 1000));
    attr.widthScale2 = attr.widthScale;
    SetIfGiven(attr.letterSpacing, properties["tv:spacing"].number(Element::kValue, INT16_MIN, INT16_MAX));
    attr.spacingInTwips = attr.letterSpacing != 0;
}

void ReadColours(Element properties, CCharAttr& attr) {
    if (const auto colour = properties["tv:color"].find()) attr.textColor = ParseColourValue(*colour);
    const std::string_view highlight = properties["tv:highlight"].text();
    // Shading takes precedence over a highlight, which counts only if there is no tv:shd.
    if (const Element shading = properties["tv:shd"]) {
        attr.backColor = runShadingColour(shading);
        attr.shaded = true;
    } else if (!highlight.empty() && highlight != "none") {
        attr.backColor = ParseColourValue(highlight);
        attr.shaded = true;
    }
    // White relief text on white would be invisible here, so it becomes black.
    const bool isRelief = attr.effects & (kEmboss | kImprint);
    if (isRelief && attr.textColor == kWhite && attr.backColor == kWhite) attr.textColor = 0;
}

}  // namespace

RunProperties ReadRunProperties(Element properties, const CCharAttr& inherited) {
    RunProperties attr{inherited};
    SetIfGiven(attr.fontIdLatin, properties["tv:rFonts"].number("tv:ascii"));
    SetIfGiven(attr.fontIdFar, properties["tv:rFonts"].number("tv:eastAsia"));
    ReadEffects(properties, attr);
    ReadMeasures(properties, attr);
    ReadColours(properties, attr);
    // Comes last, over the values that the ordinary elements gave.
    ReadExact(properties, attr);
    return attr;
}

void WriteRunProperties(XmlElementNode& parent, const RunProperties& attr) {
    XmlElementNode& properties = parent.addChildElement("tv:rPr");
    properties.addChildElement("tv:rFonts")
        .addIntAttribute("tv:ascii", attr.fontIdLatin)
        .addIntAttribute("tv:eastAsia", attr.fontIdFar);
    if (attr.effects & kScript)
        AddValue(properties, "tv:vertAlign", kScripts[attr.effects & kSuperscript ? 0 : 1].name);
    for (const auto& [name, effect] : kEffects) {
        if (!(attr.effects & effect)) continue;
        XmlElementNode& element = properties.addChildElement(name);
        if (effect == kUnderline) element.addAttribute(Element::kValue, "single");
    }
    for (const auto& [name, field] : kSwitches) {
        if (attr.*field) properties.addChildElement(name);
    }
    if (attr.widthScale != 0 && attr.widthScale != 100) AddValue(properties, "tv:w", attr.widthScale);
    if (attr.letterSpacing != 0) {
        // Spacing that isn't in twips is a percentage of the size: 5 at size 200 is written as 10
        // twips.
        AddValue(properties, "tv:spacing",
                 attr.spacingInTwips ? attr.letterSpacing : int64_t{attr.size} * attr.letterSpacing / 100);
    }
    if (attr.textColor != 0)
        AddColour(properties.addChildElement("tv:color"), Element::kValue, attr.textColor);
    if (attr.shaded)
        AddColour(AddValue(properties, "tv:shd", "clear").addAttribute("tv:color", "auto"), "tv:fill",
                  attr.backColor);
    // The division drops what is below half a point: 215 twips are written as 21 and read as 210.
    if (attr.size != kUsualSize) AddValue(properties, "tv:sz", attr.size / kTwipsPerHalfPoint);
    // Has to stay the last step, because it compares the attributes with what a reader gets from
    // the elements added so far.
    AddExact(properties, attr, ReadRunProperties(properties));
}

void mergeFrom(CCharAttr& attr, const CCharAttr& base) {
    // Effects are only added, so a base can't switch one off. Superscript and subscript are left
    // out, as bold is.
    attr.effects |= base.effects & ~(kBold | kScript);
    for (const auto& [name, field] : kSwitches) attr.*field |= base.*field;
    if (base.fontIdLatin != 0) attr.fontIdLatin = base.fontIdLatin;
    if (base.fontIdFar != 0) attr.fontIdFar = base.fontIdFar;
    // Colours are replaced even if the base has the default ones. Of two bases merged in turn, the
    // second decides.
    attr.textColor = base.textColor;
    attr.backColor = base.backColor;
    attr.shaded = base.shaded;
}

}  // namespace kx::note
