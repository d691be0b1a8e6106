// The styles part (ECMA-376 17.7): a few that every document has, then one for each attribute that the text
// uses.
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {
namespace {

enum class Origin : uint8_t { standard, builtIn, custom };

XmlElementNode& AddStyle(XmlElementNode& styles, std::string_view type, const std::string& id,
                         const std::string& name, Origin origin) {
    XmlElementNode& style = styles.addChildElement("w:style").addAttribute("w:type", type);
    if (origin == Origin::custom) style.addAttribute("w:customStyle", "1");
    style.addAttribute("w:styleId", id);
    if (origin == Origin::standard) style.addAttribute("w:default", "1");
    AddValue(style, "w:name", name);
    return style;
}

XmlElementNode& Hide(XmlElementNode& style) {
    AddNumber(style, "w:uiPriority", 99);
    style.addChildElement("w:semiHidden");
    style.addChildElement("w:unhideWhenUsed");
    return style;
}

void WriteDefaults(XmlElementNode& styles) {
    XmlElementNode& defaults = styles.addChildElement("w:docDefaults");
    defaults.addChildElement("w:rPrDefault")
        .addChildElement("w:rPr")
        .addChildElement("w:rFonts")
        .addAttribute("w:ascii", "Times New Roman")
        .addAttribute("w:eastAsia", "바탕")
        .addAttribute("w:hAnsi", "Times New Roman")
        .addAttribute("w:cs", "Times New Roman");
    defaults.addChildElement("w:pPrDefault").addChildElement("w:pPr");
}

void WriteTableStyleProps(XmlElementNode& properties) {
    constexpr CBorderLine kHalfPoint{.width = 10};
    constexpr int32_t kSideMargin = 108;
    XmlElementNode& borders = properties.addChildElement("w:tblBorders");
    for (const char* side : {"w:top", "w:left", "w:bottom", "w:right", "w:insideH", "w:insideV"})
        DocxWriteBorder(borders, side, kHalfPoint);
    XmlElementNode& margins = properties.addChildElement("w:tblCellMar");
    for (auto [side, twips] :
         {std::pair("w:top", 0), {"w:left", kSideMargin}, {"w:bottom", 0}, {"w:right", kSideMargin}})
        AddWidth(margins, side, twips);
}

void WriteStandardStyles(XmlElementNode& styles) {
    AddStyle(styles, "paragraph", "a", "Normal", Origin::standard).addChildElement("w:qFormat");
    AddStyle(styles, "character", "a0", "Default Paragraph Font", Origin::standard);
    WriteTableStyleProps(
        AddStyle(styles, "table", "a1", "Default Table", Origin::standard).addChildElement("w:tblPr"));
    Hide(AddStyle(styles, "numbering", "a2", "No List", Origin::standard));
}

void WriteCommentStyles(XmlElementNode& styles) {
    XmlElementNode& reference = AddStyle(styles, "character", "a4", "annotation reference", Origin::builtIn);
    AddValue(reference, "w:basedOn", "a0");
    XmlElementNode& small = Hide(reference).addChildElement("w:rPr");
    for (const char* name : {"w:sz", "w:szCs"}) AddNumber(small, name, 18);

    XmlElementNode& text = AddStyle(styles, "paragraph", "a5", "annotation text", Origin::builtIn);
    AddValue(text, "w:basedOn", "a");
    AddValue(Hide(text).addChildElement("w:pPr"), "w:jc", "left");
}

}  // namespace

void WriteStyles(SaveState& save) {
    const CWpDocument& document = save.document;
    XmlWriter xml(save.openPart("styles"), "w:styles");
    XmlElementNode& styles = xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w");
    WriteDefaults(styles);
    WriteStandardStyles(styles);
    if (!save.comments.empty()) WriteCommentStyles(styles);
    for (int32_t index : save.paragraphAttrs)
        WriteParagraphFormat(AddStyle(styles, "paragraph", save.paragraphStyle(index),
                                      "ParaAttribute" + std::to_string(index), Origin::custom)
                                 .addChildElement("w:pPr"),
                             document.m_ParaAttrPool.get(index));
    for (int32_t index : save.characterAttrs)
        WriteCharacterFormat(AddStyle(styles, "character", save.characterStyle(index),
                                      "CharAttribute" + std::to_string(index), Origin::custom)
                                 .addChildElement("w:rPr"),
                             document, document.m_CharAttrPool.get(index));
    xml.write();
}

}  // namespace kx::docx_writer
