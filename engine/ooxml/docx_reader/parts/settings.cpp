/*
 * Fills DocxSettings from the elements of the settings part. On/off elements share one table,
 * while those with other values have branches of their own; a setting whose element is missing
 * keeps the default in the class. FormulaAlignFrom stands apart because it also serves formulas
 * that state their own place.
 */
#include "engine/ooxml/docx_reader/parts/settings.h"

#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

// This part uses other words for the names and slots of DrawingML.
// clang-format off
constexpr Named<std::string_view> kColorWords[] = {
    {"t1", "tx1"},     {"t2", "tx2"},    {"light1", "lt1"},      {"dark1", "dk1"},
    {"light2", "lt2"}, {"dark2", "dk2"}, {"hyperlink", "hlink"}, {"followedHyperlink", "folHlink"}};
// A new on/off setting needs just its field and an entry here.
constexpr Named<bool DocxSettings::*> kSwitches[] = {
    {"evenAndOddHeaders", &DocxSettings::evenAndOddHeaders},
    {"gutterAtTop", &DocxSettings::gutterAtTop},
    {"displayBackgroundShape", &DocxSettings::showsBackground},
    {"mirrorMargins", &DocxSettings::mirrorMargins},
    {"bordersDoNotSurroundHeader", &DocxSettings::bordersDoNotSurroundHeader},
    {"bordersDoNotSurroundFooter", &DocxSettings::bordersDoNotSurroundFooter},
    {"balanceSingleByteDoubleByteWidth", &DocxSettings::balanceSingleByteDoubleByteWidth},
    {"adjustLineHeightInTable", &DocxSettings::snapsToGridInTables},
    {"doNotUseHTMLParagraphAutoSpacing", &DocxSettings::addsParagraphSpaces},
    {"writeProtection", &DocxSettings::writeProtection}};
// clang-format on

dml::DmlColorMap ReadColorMap(XmlAttributes attributes) {
    // Words that are not in the table pass unchanged, as "accent1" does. Both sides of a pair are
    // translated: t1="dark1" becomes the name "tx1" with the slot for "dk1".
    auto translated = [](std::string_view word) { return ValueOfName(kColorWords, word).value_or(word); };
    dml::DmlColorMap map;
    // Attributes whose value names no colour slot are left out of the map.
    for (XmlAttribute attribute : attributes)
        if (std::optional<dml::ColorSlot> slot = dml::ColorSlotFromName(translated(attribute.value)))
            map.entries.push_back({std::string(translated(XmlLocalName(attribute.name))), *slot});
    return map;
}

}  // namespace

ParaAlign FormulaAlignFrom(const ElementEvent& event) {
    const std::string_view place = AttributeReader(event).text("m:val");
    // Anything but "left" and "right" is centred, including a missing m:val.
    return place == "left" ? ParaAlign::left : place == "right" ? ParaAlign::right : ParaAlign::center;
}

void DocxSettings::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (const auto field = ValueOfName(kSwitches, name)) {
        this->*(*field) = ReadOnOff(attributes);
    } else if (name == "defaultTabStop") {
        SetIfGiven(defaultTabStop, ReadTwips(attributes, "w:val", 0));
    } else if (name == "documentProtection") {
        // The kind of protection alone is not enough: without w:enforcement it is stated but not
        // in force.
        readOnly =
            attributes.text("w:edit") == "readOnly" && attributes.flag("w:enforcement").value_or(false);
        passwordProtected = !attributes.text("w:salt").empty();
    } else if (name == "clrSchemeMapping") {
        colorMap = ReadColorMap(event.attributes);
    } else if (name == "footnotePr") {
        HandChildrenTo(footnoteProps, event);
    } else if (name == "compatSetting" && attributes.text("w:name") == "compatibilityMode") {
        constexpr int32_t kWord2013 = 15;
        // Mode 14 gives true and 15 gives false. A missing number counts as 0, hence as an old
        // file, which agrees with the defaults of both fields.
        tablesAlignByText = pushesDrawings = attributes.number("w:val").value_or(0) < kWord2013;
    } else if (name == "defJc") {
        formulaAlign = FormulaAlignFrom(event);
    } else if (name != "settings" && name != "compat" && name != "mathPr") {
        // The three names excluded above are containers, whose children come back to this method.
        // A w:compatSetting of another name also ends here.
        event.skip = true;
    }
}

}  // namespace kx::docx
