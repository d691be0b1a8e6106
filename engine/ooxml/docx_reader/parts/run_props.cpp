/*
 * Turns the children of a w:rPr into optional fields, where an empty one means that this level of
 * formatting says nothing about the property. startElement sets the matching field for a child and
 * puts markup that the fields cannot express into `details`; endElement adds the markup that is
 * complete at the end of an element. applyOver then lays one level over another, and
 * asComplexScript makes the variant used for complex scripts.
 */
#include "engine/ooxml/docx_reader/parts/run_props.h"

#include <algorithm>

#include "engine/common/text/language.h"
#include "engine/ooxml/docx_reader/parts/empty_element.h"
#include "engine/ooxml/docx_reader/parts/tracked_change.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/vml/color.h"

namespace kx::docx {

namespace {

using Props = DocxRunProps;

// clang-format off
constexpr Named<std::optional<bool> Props::*> kToggles[] = {
    {"b", &Props::bold}, {"i", &Props::italic}, {"strike", &Props::strike}, {"dstrike", &Props::doubleStrike},
    {"smallCaps", &Props::smallCaps}, {"caps", &Props::caps}, {"shadow", &Props::shadow},
    {"outline", &Props::outline}, {"emboss", &Props::emboss}, {"imprint", &Props::imprint}, {"rtl", &Props::rtl},
    {"cs", &Props::complexScript},
    {"bCs", &Props::complexBold}, {"iCs", &Props::complexItalic}, {"vanish", &Props::vanish}};
constexpr Named<Props::Script> kScripts[] = {
    {"baseline", Props::Script::baseline}, {"superscript", Props::Script::superscript},
    {"subscript", Props::Script::subscript}};
// clang-format on

constexpr int32_t kLargestSize = 32760;  // 1638 points
constexpr int32_t kWidestScale = 600;

// The one list of the fields that applyOver overlays besides the toggles. Both sides are tied by
// this function, so their order agrees, and `auto&` lets it serve a const source too. A new
// inherited property must be added here or to kToggles; styleId, details, change and former are
// left out because they are not inherited.
auto ValuesOf(auto& props) {
    return std::tie(props.latinFont, props.eastAsianFont, props.size, props.scale, props.spacing,
                    props.position, props.script, props.color, props.highlight, props.shading,
                    props.underline, props.complexFont, props.complexSize, props.latinLanguage,
                    props.eastAsianLanguage, props.complexLanguage);
}

// If both are given, the theme's font is used (ECMA-376 17.3.2.26).
void ReadFont(const AttributeReader& attributes, std::string_view plain, std::string_view themed,
              std::optional<DocxFontChoice>& font) {
    // With neither attribute the font stays unset, so that the one of the level below survives
    // applyOver.
    if (std::string_view slot = attributes.text(themed); !slot.empty())
        font = {std::string(slot), true};
    else if (std::string_view name = attributes.text(plain); !name.empty())
        font = {std::string(name), false};
}

// An empty tag leaves the language unset, so a w:lang with w:bidi alone does not touch the other
// two.
void ReadLanguage(std::string_view tag, std::optional<uint16_t>& language) {
    if (!tag.empty()) language = LanguageOfTag(tag);
}

// The model supports only single underlines in the colour of the text.
bool HasDetails(std::string_view name, const AttributeReader& attributes) {
    // Tells which elements must also be kept as markup.
    const std::string_view value = attributes.text("w:val"), color = attributes.text("w:color");
    // "double" is kept, and so is "single" with the colour "FF0000"; "single" with "auto" or no
    // colour is fully told by `underline`, and "none" or a missing w:val has nothing to keep.
    if (name == "u")
        return !value.empty() && value != "none" &&
               (value != "single" || !(color.empty() || color == "auto"));
    constexpr std::string_view kAlways[] = {"bdr", "em", "fitText", "eastAsianLayout"};
    // A double strike that is switched off has no details; the four names above are kept whatever
    // their attributes are.
    return name == "dstrike" ? ReadOnOff(attributes) : std::ranges::count(kAlways, name) > 0;
}

// kAutomatic has its top byte set, so it differs from black, which is 0, and from an empty
// optional. A given "auto" can thus override an inherited colour.
uint32_t ColorOr(std::string_view text, std::string_view automatic) {
    return text.empty() || text == automatic ? Props::kAutomatic : vml::ParseDocxColor(text);
}

// ECMA-376 17.18.40. Only this one has another colour than elsewhere of its name, which is that of
// "darkGreen".
uint32_t HighlightColor(std::string_view name) {
    // Reads the same as 0x00BBGGRR and as RRGGBB, since only the middle byte is set.
    constexpr uint32_t kBrightGreen = 0x00FF00;
    return name == "green" ? kBrightGreen : ColorOr(name, "none");
}

}  // namespace

// A toggle that is false counts as given: bold=true below and bold=false in `source` give false,
// while an empty one in `source` leaves true.
void DocxRunProps::applyOver(const DocxRunProps& source) {
    Overlay(ValuesOf(*this), ValuesOf(source));
    for (const auto& [name, toggle] : kToggles) SetIfGiven(this->*toggle, source.*toggle);
}

// Works on a copy, so the Latin values remain available. Where a complex value is missing the
// Latin one stays: bold=true with an empty complexBold is still bold. The complex font also
// replaces the East Asian one.
DocxRunProps DocxRunProps::asComplexScript() const {
    DocxRunProps props = *this;
    if (complexFont) props.latinFont = props.eastAsianFont = complexFont;
    SetIfGiven(props.size, complexSize);
    SetIfGiven(props.bold, complexBold);
    SetIfGiven(props.italic, complexItalic);
    return props;
}

void DocxRunProps::startElement(ElementEvent& event) {
    // The values are in the attributes, so there is no need to visit the children of a property.
    event.skip = true;
    // Those of newer namespaces have another meaning, such as w14:shadow.
    if (event.name.starts_with("w14:")) return KeepChange(event);
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    // Does not end the reading: a "double" underline is stored in `details` and also sets
    // `underline` below.
    if (HasDetails(name, attributes)) details += EmptyElement(event);
    if (name == "rFonts") {
        ReadFont(attributes, "w:ascii", "w:asciiTheme", latinFont);
        ReadFont(attributes, "w:eastAsia", "w:eastAsiaTheme", eastAsianFont);
        ReadFont(attributes, "w:cs", "w:cstheme", complexFont);
    } else if (name == "sz" || name == "szCs") {
        // A bare number counts half points: w:val="24" is 12 points, stored as 240 twips.
        SetIfGiven(name == "sz" ? size : complexSize,
                   attributes.length("w:val", LengthUnit::halfPoint, LengthUnit::twip, 0, kLargestSize));
    } else if (name == "color") {
        // A missing w:val also gives kAutomatic, and so overrides an inherited colour rather than
        // leaving it.
        color = ColorOr(attributes.text("w:val"), "auto");
    } else if (const auto toggle = ValueOfName(kToggles, name)) {
        this->*(*toggle) = ReadOnOff(attributes);
    } else if (name == "rStyle") {
        styleId = attributes.text("w:val");
    } else if (name == "u") {  // some programs write its colour for any text
        // Without the check, a w:u that has just a colour would read as "", which is not "none",
        // and would underline the text.
        if (attributes.find("w:val")) underline = attributes.text("w:val") != "none";
    } else if (name == "spacing") {
        SetIfGiven(spacing, ReadTwips(attributes, "w:val"));
    } else if (name == "position") {
        // Negative values are allowed here, unlike for sizes, as they lower the text below the
        // baseline.
        SetIfGiven(position, attributes.length("w:val", LengthUnit::halfPoint, LengthUnit::twip,
                                               -kLargestSize, kLargestSize));
    } else if (name == "vertAlign") {
        attributes.update("w:val", kScripts, script);
    } else if (name == "highlight") {
        highlight = HighlightColor(attributes.text("w:val"));
    } else if (name == "shd") {
        shading.emplace(attributes);
    } else if (name == "w") {
        SetIfGiven(scale, attributes.number("w:val", 0, kWidestScale));
    } else if (name == "lang") {
        ReadLanguage(attributes.text("w:val"), latinLanguage);
        ReadLanguage(attributes.text("w:eastAsia"), eastAsianLanguage);
        ReadLanguage(attributes.text("w:bidi"), complexLanguage);
    } else if (name == "del" || name == "moveFrom" || name == "ins" || name == "moveTo") {
        // Shared, so that the copies of these properties made for complex scripts refer to the
        // same record.
        change = std::make_shared<word::TrackedChange>(ReadTrackedChange(event));
    } else if (name == "rPrChange") {
        KeepChange(event);
        // Must exist before the end of this element, when endElement appends the markup to it.
        former = std::make_shared<FormerProps>(ReadTrackedChange(event));
    }
}

// The markup of w:rPrChange goes to `former`, which startElement created for it; that of other
// elements, such as w14:shadow, joins `details`.
void DocxRunProps::endElement(ElementEvent& event) {
    (XmlLocalName(event.name) == "rPrChange" ? former->markup : details) += TakeMarkup(event.reader);
}

}  // namespace kx::docx
