// The font table (ECMA-376 17.8.3) and the settings (17.15).
#include <algorithm>

#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx::docx_writer {
namespace {

// Programs that lack the font choose another by these.
void WriteFont(XmlElementNode& fonts, const FontRecord& font) {
    constexpr const char* kFamilies[] = {"auto", "roman", "swiss", "modern", "script", "decorative"};
    constexpr const char* kPitches[] = {"default", "fixed", "variable", "default"};
    XmlElementNode& element = fonts.addChildElement("w:font").addAttribute("w:name", font.faceName);
    AddValue(element, "w:charset", IntToString(0x100 + font.charSet, 16).substr(1));
    const size_t family = font.pitchAndFamily >> 4;
    AddValue(element, "w:family", kFamilies[family < std::size(kFamilies) ? family : 0]);
    AddValue(element, "w:pitch", kPitches[font.pitchAndFamily & 3]);
}

void WriteSeparators(XmlElementNode& settings, const std::string& kind) {
    XmlElementNode& properties = settings.addChildElement("w:" + kind + "Pr");
    for (int32_t id : {-1, 0}) properties.addChildElement("w:" + kind).addIntAttribute("w:id", id);
}

// From this mode on, the indent of a table is that of its edge, as in the model.
void WriteCompatibility(XmlElementNode& settings) {
    XmlElementNode& compatibility = settings.addChildElement("w:compat");
    compatibility.addChildElement("w:useFELayout");
    compatibility.addChildElement("w:compatSetting")
        .addAttribute("w:name", "compatibilityMode")
        .addAttribute("w:uri", "http://schemas.microsoft.com/office/word")
        .addAttribute("w:val", "15");
}

void WriteColorMap(XmlElementNode& settings) {
    XmlElementNode& map = settings.addChildElement("w:clrSchemeMapping");
    map.addAttribute("w:bg1", "light1")
        .addAttribute("w:t1", "dark1")
        .addAttribute("w:bg2", "light2")
        .addAttribute("w:t2", "dark2");
    for (const std::string name :
         {"accent1", "accent2", "accent3", "accent4", "accent5", "accent6", "hyperlink", "followedHyperlink"})
        map.addAttribute("w:" + name, name);
}

}  // namespace

void WriteFontTable(SaveState& save) {
    const CFontTable& fonts = *save.document.m_FontTable;
    XmlWriter xml(save.openPart("fontTable"), "w:fonts");
    xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w");
    for (int32_t index = 0; index < fonts.getCount(); ++index) WriteFont(xml.root(), *fonts.getFont(index));
    xml.write();
}

void WriteSettings(SaveState& save) {
    XmlWriter xml(save.openPart("settings"), "w:settings");
    XmlElementNode& settings = xml.root().addNamespace("xmlns:w");
    settings.addChildElement("w:zoom").addAttribute("w:percent", "100");
    if (HasBackground(save)) settings.addChildElement("w:displayBackgroundShape");
    if (!save.hasHeader) settings.addChildElement("w:bordersDoNotSurroundHeader");
    if (!save.hasFooter) settings.addChildElement("w:bordersDoNotSurroundFooter");
    AddNumber(settings, "w:defaultTabStop", std::max(save.document.m_ParaAttrPool.m_Default.defaultTab, 0));
    if (HasEvenPageFurniture(save)) settings.addChildElement("w:evenAndOddHeaders");
    settings.addChildElement("w:noPunctuationKerning");
    AddValue(settings, "w:characterSpacingControl", "doNotCompress");
    if (!save.footnotes.empty()) WriteSeparators(settings, "footnote");
    if (!save.endnotes.empty()) WriteSeparators(settings, "endnote");
    WriteCompatibility(settings);
    AddValue(settings, "w:themeFontLang", "en-US").addAttribute("w:eastAsia", "ko-KR");
    WriteColorMap(settings);
    settings.addChildElement("w:doNotIncludeSubdocsInStats");
    AddValue(settings, "w:decimalSymbol", ".");
    AddValue(settings, "w:listSeparator", ",");
    xml.write();
}

void WriteWebSettings(SaveState& save) {
    XmlWriter xml(save.openPart("webSettings"), "w:webSettings");
    xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w").addChildElement("w:optimizeForBrowser");
    xml.write();
}

}  // namespace kx::docx_writer
