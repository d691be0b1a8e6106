// The styles part (ECMA-376 17.7): the styles of the original file, or the built-in ones; then the named
// styles used by the text, and one for each attribute of text without a named style.
#include "engine/office/word/styles.h"
#include "engine/common/text/utf8.h"
#include "engine/office/common/line_heights.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/ooxml/writer/xml_source.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/style_list.h"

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

XmlElementNode& Hide(XmlElementNode& style, Origin origin) {
    AddNumber(style, "w:uiPriority", 99);
    style.addChildElement("w:semiHidden");
    if (origin != Origin::custom) style.addChildElement("w:unhideWhenUsed");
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

void writeTableStyleProps(XmlElementNode& properties) {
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

void AddSize(XmlElementNode& properties, int32_t halfPoints) {
    for (const char* name : {"w:sz", "w:szCs"}) AddNumber(properties, name, halfPoints);
}

void WriteNormalStyle(XmlElementNode& styles, bool isNewDocument) {
    XmlElementNode& style =
        AddStyle(styles, "paragraph", kNormalStyle.id, kNormalStyle.name, Origin::standard);
    XmlElementNode& paragraph = style.addChildElement("w:pPr");
    for (const char* name : {"w:widowControl", "w:wordWrap", "w:autoSpaceDE", "w:autoSpaceDN"})
        AddValue(paragraph, name, "off");
    AddValue(paragraph, "w:jc", "both");
    XmlElementNode& run = style.addChildElement("w:rPr");
    run.addChildElement("w:rFonts").addAttribute("w:ascii", "바탕").addAttribute("w:eastAsia", "바탕");
    AddNumber(run, "w:kern", 2);
    if (isNewDocument) AddNumber(run, "w:sz", 24);
    AddValue(run, "w:lang", "en-US").addAttribute("w:eastAsia", "ko-KR").addAttribute("w:bidi", "ar-SA");
}

void WriteStandardStyles(XmlElementNode& styles, bool isNewDocument) {
    WriteNormalStyle(styles, isNewDocument);
    AddStyle(styles, "character", "a0", "Default Paragraph Font", Origin::standard);
    writeTableStyleProps(AddStyle(styles, "table", kTableStyle.id, kTableStyle.name, Origin::standard)
                             .addChildElement("w:tblPr"));
    Hide(AddStyle(styles, "numbering", "a2", "No List", Origin::standard), Origin::standard);
}

void WriteListStyle(XmlElementNode& styles) {
    XmlElementNode& style = AddStyle(styles, "paragraph", kListStyle.id, kListStyle.name, Origin::builtIn);
    AddValue(style, "w:basedOn", "a");
    AddNumber(style, "w:uiPriority", 34);
    style.addChildElement("w:qFormat");
    style.addChildElement("w:pPr").addChildElement("w:ind").addIntAttribute("w:left", 400);
}

// ---- The styles of comments. Each paragraph style has a character style that is linked to it.

constexpr int32_t kCommentSize = 18;  // half points

struct CommentStyle {
    const char* id;
    const char* name;
    const char* basedOn;
    const char* link;
    const char* next = nullptr;
};

XmlElementNode& AddCommentStyle(XmlElementNode& styles, std::string_view type, const CommentStyle& given,
                                Origin origin) {
    XmlElementNode& style = AddStyle(styles, type, given.id, given.name, origin);
    for (auto [name, id] :
         {std::pair("w:basedOn", given.basedOn), {"w:next", given.next}, {"w:link", given.link}})
        if (id) AddValue(style, name, id);
    return Hide(style, origin);
}

void AddBold(XmlElementNode& style) {
    XmlElementNode& run = style.addChildElement("w:rPr");
    for (const char* name : {"w:b", "w:bCs"}) run.addChildElement(name);
}

void AddBalloonFont(XmlElementNode& style) {
    XmlElementNode& run = style.addChildElement("w:rPr");
    run.addChildElement("w:rFonts")
        .addAttribute("w:asciiTheme", "majorHAnsi")
        .addAttribute("w:eastAsiaTheme", "majorEastAsia")
        .addAttribute("w:hAnsiTheme", "majorHAnsi")
        .addAttribute("w:cstheme", "majorBidi");
    AddSize(run, kCommentSize);
}

void WriteCommentStyles(XmlElementNode& styles) {
    auto addParagraphStyle = [&](const CommentStyle& style) -> XmlElementNode& {
        return AddCommentStyle(styles, "paragraph", style, Origin::builtIn);
    };
    auto addLinkedStyle = [&](const CommentStyle& style) -> XmlElementNode& {
        return AddCommentStyle(styles, "character", style, Origin::custom);
    };
    XmlElementNode& reference = AddCommentStyle(
        styles, "character", {kCommentReferenceStyle.id, kCommentReferenceStyle.name, "a0", nullptr},
        Origin::builtIn);
    AddSize(reference.addChildElement("w:rPr"), kCommentSize);

    AddValue(addParagraphStyle({kCommentTextStyle.id, kCommentTextStyle.name, "a", "Char"})
                 .addChildElement("w:pPr"),
             "w:jc", "left");
    addLinkedStyle({"Char", "메모 텍스트 Char", "a0", "a5"});

    XmlElementNode& subject =
        addParagraphStyle({kCommentSubjectStyle.id, kCommentSubjectStyle.name, "a5", "Char0", "a5"});
    AddValue(subject.addChildElement("w:pPr"), "w:jc", "left");
    AddBold(subject);
    AddBold(addLinkedStyle({"Char0", "메모 텍스트 Char", "Char", "a6"}));

    XmlElementNode& balloon = addParagraphStyle({kBalloonStyle.id, kBalloonStyle.name, "a", "Char1"});
    balloon.addChildElement("w:pPr")
        .addChildElement("w:spacing")
        .addIntAttribute("w:after", 0)
        .addIntAttribute("w:line", kSingleLineSpacing)
        .addAttribute("w:lineRule", "auto");
    AddBalloonFont(balloon);
    AddBalloonFont(addLinkedStyle({"Char1", "풍선 도움말 텍스트 Char", "a0", "a7"}));
}

// Nothing for a style that is not a built-in heading.
std::optional<int32_t> OutlineLevelOf(std::u16string_view name) {
    constexpr std::u16string_view kHeading = u"heading ";
    const bool isHeading = name.size() == kHeading.size() + 1 && name.starts_with(kHeading);
    const int32_t level = isHeading ? name.back() - u'1' : -1;
    return level >= 0 && level < 9 ? std::optional(level) : std::nullopt;
}

void WriteUsedStyles(XmlElementNode& styles, DocxWriter& save) {
    const CWpDocument& document = save.document;
    for (const auto& [styleId, named] : save.namedStyles.used()) {
        if (named.isOfSource) continue;
        const std::u16string_view name = named.look->name.view();
        if (const auto ofText = word::FindCharacterStyle(document, styleId); ofText.style) {
            XmlElementNode& style =
                AddStyle(styles, "character", named.id, Utf16ToUtf8(name), Origin::builtIn);
            WriteChangedRunProperties(style.addChildElement("w:rPr"), document, ofText.style->charFormat.attr,
                                      ofText.plain->charFormat.attr);
            continue;
        }
        XmlElementNode& style = AddStyle(styles, "paragraph", named.id, Utf16ToUtf8(name),
                                         named.id == kNormalStyle.id ? Origin::standard : Origin::builtIn);
        XmlElementNode& paragraph = style.addChildElement("w:pPr");
        WriteParagraphFormat(paragraph, named.look->paraFormat.attr);
        if (const std::optional<int32_t> level = OutlineLevelOf(name))
            AddNumber(paragraph, "w:outlineLvl", *level);
        writeRunProperties(style.addChildElement("w:rPr"), document, named.look->charFormat.attr);
    }
    for (int32_t index : save.paragraphAttrs)
        WriteParagraphFormat(AddStyle(styles, "paragraph", save.paragraphStyle(index),
                                      "ParaAttribute" + std::to_string(index), Origin::custom)
                                 .addChildElement("w:pPr"),
                             document.m_ParaAttrPool.get(index));
    for (int32_t index : save.characterAttrs)
        writeRunProperties(AddStyle(styles, "character", save.characterStyle(index),
                                    "CharAttribute" + std::to_string(index), Origin::custom)
                               .addChildElement("w:rPr"),
                           document, document.m_CharAttrPool.get(index));
}

// Without those that the document has itself.
void WriteBuiltInStyles(XmlElementNode& styles, const DocxWriter& save) {
    const std::string all = ElementText([&](XmlElementNode& root) {
        XmlElementNode& builtIn = root.addChildElement("w:styles");
        WriteStandardStyles(builtIn, !save.document.m_pDocFilter);
        if (!save.numberingInstances.isEmpty()) WriteListStyle(builtIn);
        if (!save.comments.empty()) WriteCommentStyles(builtIn);
    });
    const auto isReplaced = [&](XmlSource style) {
        return std::ranges::any_of(save.namedStyles.used(), [&](const auto& used) {
            return used.second.id == style.attribute("w:styleId");
        });
    };
    for (const XmlSource style : XmlSource{all}.children())
        if (!isReplaced(style)) AddSource(styles, style.text);
}

void WriteStylesTo(CStream& part, DocxWriter& save) {
    XmlWriter xml(part, "w:styles");
    XmlElementNode& styles = xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w");
    WriteDefaults(styles);
    WriteBuiltInStyles(styles, save);
    WriteUsedStyles(styles, save);
    xml.write();
}

}  // namespace

void writeStyles(DocxWriter& save) {
    if (const XmlSource source{save.namedStyles.source()}) {
        const std::string added = ElementText([&](XmlElementNode& root) { WriteUsedStyles(root, save); });
        const std::string part = "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\r\n" +
                                 source.withContent(std::string(source.content()) + added);
        save.openPart("styles").write(part.data(), part.size());
        return;
    }
    WriteStylesTo(save.openPart("styles"), save);
    if (save.comments.empty()) return;
    const std::string copy = "word/stylesWithEffects.xml";
    save.pkg.relate(kMainPart, "http://schemas.microsoft.com/office/2007/relationships/stylesWithEffects",
                    copy);
    WriteStylesTo(save.pkg.openPart(copy, "application/vnd.ms-word.stylesWithEffects+xml"), save);
}

}  // namespace kx::docx_writer
