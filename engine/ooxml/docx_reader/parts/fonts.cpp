#include "engine/ooxml/docx_reader/parts/fonts.h"

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"

namespace kx::docx {

namespace {

constexpr uint8_t kHangulCharset = 0x81;
// The two halves of FontRecord::pitchAndFamily.
constexpr Named<uint8_t> kFamilies[] = {{"roman", 0x10}, {"swiss", 0x20}, {"modern", 0x30}, {"script", 0x40}};
constexpr Named<uint8_t> kPitches[] = {{"fixed", 1}, {"variable", 2}};
constexpr uint8_t kFamilyBits = 0xF0;

// The family, from the style of the serifs (ECMA-376 17.8.3.13). 0 for a font that is not for Latin text, and
// for one whose style is not told.
uint8_t FamilyOfPanose(std::string_view digits) {
    constexpr std::string_view kLatinText = "02", kFirstStyle = "02", kFirstSans = "0B", kLastSans = "0F";
    const std::string_view style = digits.substr(std::min<size_t>(digits.size(), 2), 2);
    if (!digits.starts_with(kLatinText) || style < kFirstStyle || style > kLastSans) return 0;
    return style < kFirstSans ? 0x10 : 0x20;
}

}  // namespace

void DocxFontList::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (name == "font") fonts.push_back({Utf8ToRefString(attributes.text("w:name")), kHangulCharset});
    if (fonts.empty()) return;
    FontRecord& font = fonts.back();
    if (name == "charset") SetIfGiven(font.charSet, attributes.hex("w:val"));
    if (name == "panose1") font.pitchAndFamily |= FamilyOfPanose(attributes.text("w:val"));
    if (name == "family" && !(font.pitchAndFamily & kFamilyBits))
        font.pitchAndFamily |= attributes.choice("w:val", kFamilies).value_or(0);
    if (name == "pitch") font.pitchAndFamily |= attributes.choice("w:val", kPitches).value_or(0);
}

}  // namespace kx::docx
