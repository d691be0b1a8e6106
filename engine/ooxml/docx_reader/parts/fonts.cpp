#include "engine/ooxml/docx_reader/parts/fonts.h"

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"

namespace kx::docx {

namespace {

constexpr uint8_t kHangulCharset = 0x81;
// The two halves of FontRecord::pitchAndFamily.
constexpr Named<uint8_t> kFamilies[] = {{"roman", 0x10}, {"swiss", 0x20}, {"modern", 0x30}, {"script", 0x40}};
constexpr Named<uint8_t> kPitches[] = {{"fixed", 1}, {"variable", 2}};

}  // namespace

void DocxFontList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "font") fonts.push_back({Utf8ToRefString(attributes.text("w:name")), kHangulCharset});
    if (fonts.empty()) return;
    FontRecord& font = fonts.back();
    if (name == "charset") SetIfGiven(font.charSet, attributes.hex("w:val"));
    if (name == "family") font.pitchAndFamily |= attributes.choice("w:val", kFamilies).value_or(0);
    if (name == "pitch") font.pitchAndFamily |= attributes.choice("w:val", kPitches).value_or(0);
}

}  // namespace kx::docx
