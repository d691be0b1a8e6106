/*
 * Translates the finer looks of characters, such as kinds of underline, borders and emphasis
 * marks, between the codes of the binary format and WordprocessingML markup. LookMarkup writes the
 * markup from a Chp, and EncodeLookMarkup turns such markup back into property modifiers. Both go
 * through the same tables, so a code in a table survives the way there and back.
 */
#include "engine/office/doc/look_markup.h"

#include <charconv>
#include <cstdio>

#include "engine/common/xml/xml_source.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/model/char_attr.h"

namespace kx::doc {

namespace {

struct Named {
    uint8_t code;
    std::string_view name;
};
// Kul, BrcType and Kcd ([MS-DOC] 2.6.1, 2.9.17), with the names of ECMA-376 17.18.
constexpr Named kUnderlines[] = {{1, "single"},           {2, "words"},         {3, "double"},
                                 {4, "dotted"},           {6, "thick"},         {7, "dash"},
                                 {9, "dotDash"},          {10, "dotDotDash"},   {11, "wave"},
                                 {20, "dottedHeavy"},     {23, "dashedHeavy"},  {25, "dashDotHeavy"},
                                 {26, "dashDotDotHeavy"}, {27, "wavyHeavy"},    {39, "dashLong"},
                                 {43, "wavyDouble"},      {55, "dashLongHeavy"}};
// The first row of each table is also the fallback for codes and names that are not in it, so the
// order matters: border type 5, for example, becomes "single".
constexpr Named kBorders[] = {{1, "single"}, {2, "thick"},      {3, "double"},     {6, "dotted"},
                              {7, "dashed"}, {8, "dotDash"},    {9, "dotDotDash"}, {10, "triple"},
                              {20, "wave"},  {21, "doubleWave"}};
constexpr Named kEmphasisMarks[] = {{1, "dot"}, {2, "comma"}, {3, "circle"}, {4, "underDot"}};
constexpr uint8_t kSingle = 1;

template <size_t count>
std::string_view NameOf(const Named (&table)[count], uint8_t code) {
    for (const Named& row : table)
        if (row.code == code) return row.name;
    return table[0].name;
}

template <size_t count>
uint8_t CodeOf(const Named (&table)[count], std::string_view name) {
    for (const Named& row : table)
        if (row.name == name) return row.code;
    return table[0].code;
}

std::string ColorName(uint32_t color) {
    // ColorOf turns "auto" back into cvAuto, as it does with whatever is not six hexadecimal
    // digits.
    if (color == cvAuto) return "auto";
    char digits[7];
    std::snprintf(digits, sizeof digits, "%02X%02X%02X", RedOf(color), GreenOf(color), BlueOf(color));
    return digits;
}

uint32_t ColorOf(std::string_view name) {
    uint32_t rgb = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), rgb, 16);
    if (name.size() != 6 || error != std::errc() || end != name.data() + name.size()) return cvAuto;
    // The text has red first, the number has it in the lowest byte, so the outer bytes change
    // places: "FF8000" is read as 0xFF8000 and returned as 0x0080FF.
    return (rgb & 0xFF) << 16 | (rgb & 0xFF00) | rgb >> 16;
}

// Does not escape the value. The callers pass only names from the tables, colours and numbers,
// which need no escaping.
std::string Attribute(std::string_view name, std::string_view value) {
    return " w:" + std::string(name) + "=\"" + std::string(value) + '"';
}

}  // namespace

std::string LookMarkup(const Chp& chp) {
    std::string markup;
    // A single underline in the automatic colour gives no markup; one with a colour of its own
    // does, as do the codes above 1.
    if (chp.kul > kSingle || (chp.kul == kSingle && chp.underlineColour != cvAuto))
        markup += "<w:u" + Attribute("val", NameOf(kUnderlines, chp.kul)) +
                  Attribute("color", ColorName(chp.underlineColour)) + "/>";
    if (chp.fDStrike) markup += "<w:dstrike/>";
    if (const BorderRecord& border = chp.border; border.type != 0 && border.type != BorderRecord::kNil)
        markup += "<w:bdr" + Attribute("val", NameOf(kBorders, border.type)) +
                  Attribute("sz", std::to_string(border.width)) +
                  Attribute("space", std::to_string(border.spacing)) +
                  Attribute("color", ColorName(border.colour)) + "/>";
    if (chp.kcd != 0) markup += "<w:em" + Attribute("val", NameOf(kEmphasisMarks, chp.kcd)) + "/>";
    return markup;
}

PropertyBuffer EncodeLookMarkup(std::string_view markup, uint16_t effects) {
    PropertyBuffer modifiers;
    // The markup can hold several elements side by side, so it gets one root around it to be
    // parsed.
    const std::string text = "<w:rPr>" + std::string(markup) + "</w:rPr>";
    for (const XmlSource& element : XmlSource{text}.children()) {
        const std::string_view name = element.name(), value = element.attribute("w:val").value_or("");
        const uint32_t color = ColorOf(element.attribute("w:color").value_or(""));
        // Underline and double strike count only if `effects` has their bit too; borders and
        // emphasis marks do not depend on it.
        if (name == "u" && (effects & kUnderline)) {
            modifiers.add(sprmCKul, CodeOf(kUnderlines, value));
            if (color != cvAuto) modifiers.add(sprmCCvUl, color);
        } else if (name == "dstrike" && (effects & kStrikeThrough)) {
            // Turns the single line off along with turning the double one on, so that the text
            // does not have both.
            modifiers.add(sprmCFStrike, 0).add(sprmCFDStrike, 1);
        } else if (name == "bdr" && value != "none" && value != "nil") {
            const BorderRecord border{static_cast<uint8_t>(element.number("w:sz")), CodeOf(kBorders, value),
                                      color, static_cast<uint8_t>(element.number("w:space"))};
            ByteWriter operand;
            // Adds the border in both forms, the older first. Modifiers take effect in order, so a
            // reader that knows sprmCBrc ends up with that one, and others keep sprmCBrc80.
            modifiers.add(sprmCBrc80, encodeBrc80(border)).add(sprmCBrc, encodeBrc(operand, border));
        } else if (name == "em" && value != "none") {
            modifiers.add(sprmCKcd, CodeOf(kEmphasisMarks, value));
        }
    }
    return modifiers;
}

}  // namespace kx::doc
