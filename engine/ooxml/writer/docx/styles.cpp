// The styles part (ECMA-376 17.7): the styles of the original file, or the built-in ones; then the named
// styles used by the text, and one for each attribute of text without a named style.
#include "engine/office/word/styles.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_source.h"
#include "engine/office/common/line_heights.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table_style.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/text/style_names.h"

namespace kx::docx_writer {
namespace {

// Decides the attributes that AddStyle writes: `standard` gives w:default, `custom` gives
// w:customStyle, and `builtIn` gives neither.
enum class Origin : uint8_t { standard, builtIn, custom };

// These are style ids, not names. A null one is left out of the markup.
struct StyleRelations {
    const char* basedOn = nullptr;
    const char* next = nullptr;
    const char* link = nullptr;
};

// Written in every document, unless it has a style of its own in its place.
struct BuiltIn {
    const char* type;
    BuiltInStyle style;
    Origin origin;
    StyleRelations relations;
    // Gives the style priority 99 and w:semiHidden.
    bool isHidden;
    // Runs after the name, the relations and the visibility are written, because the schema has
    // the formats behind these.
    void (*addFormat)(XmlElementNode& style, const DocxWriter& save);
};

// The name has to be the first child of w:style. Callers append the rest to the returned element
// in the order of the schema.
XmlElementNode& AddStyle(XmlElementNode& styles, std::string_view type, const std::string& id,
                         const std::string& name, Origin origin) {
    XmlElementNode& style = styles.addChildElement("w:style").addAttribute("w:type", type);
    if (origin == Origin::custom) style.addAttribute("w:customStyle", "1");
    style.addAttribute("w:styleId", id);
    if (origin == Origin::standard) style.addAttribute("w:default", "1");
    AddValue(style, "w:name", name);
    return style;
}

// Only fonts get a default for the whole document. Sizes, alignment and the like have to come from
// the styles.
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

// For styles without a format of their own, so that addFormat can be called without a check for
// null.
void AddNoFormat(XmlElementNode&, const DocxWriter&) {}

// New text looks the same after the file is opened again.
void AddNormalFormat(XmlElementNode& style, const DocxWriter& save) {
    XmlElementNode& paragraph = style.addChildElement("w:pPr");
    for (const char* name : {"w:widowControl", "w:wordWrap", "w:autoSpaceDE", "w:autoSpaceDN"})
        AddValue(paragraph, name, "off");
    AddValue(paragraph, "w:jc", "both");
    XmlElementNode& run = style.addChildElement("w:rPr");
    const CCharAttr& look = save.document.m_CharAttrPool.m_Default;
    XmlElementNode& fonts = run.addChildElement("w:rFonts");
    // A font id that the font table does not have is skipped; the script then falls back to the
    // font in w:docDefaults. Complex scripts have no entry here and go by that default too.
    for (const auto& [script, id] : {std::pair("w:ascii", look.fontIdLatin),
                                     {"w:hAnsi", look.fontIdLatin},
                                     {"w:eastAsia", look.fontIdFar}})
        if (const FontRecord* font = save.document.m_FontTable->getFont(id))
            fonts.addAttribute(script, font->faceName);
    AddNumber(run, "w:kern", 2);
    AddSize(run, look.size);
    AddValue(run, "w:lang", "en-US").addAttribute("w:eastAsia", "ko-KR").addAttribute("w:bidi", "ar-SA");
}

void AddTableFormat(XmlElementNode& style, const DocxWriter&) {
    constexpr CBorderLine kHalfPoint{.width = 10};
    // 108 twips are 0.075 inch. Top and bottom get an explicit 0.
    constexpr int32_t kSideMargin = 108;
    XmlElementNode& properties = style.addChildElement("w:tblPr");
    XmlElementNode& borders = properties.addChildElement("w:tblBorders");
    for (const char* side : {"w:top", "w:left", "w:bottom", "w:right", "w:insideH", "w:insideV"})
        DocxWriteBorder(borders, side, kHalfPoint);
    XmlElementNode& margins = properties.addChildElement("w:tblCellMar");
    for (auto [side, twips] :
         {std::pair("w:top", 0), {"w:left", kSideMargin}, {"w:bottom", 0}, {"w:right", kSideMargin}})
        AddWidth(margins, side, twips);
}

// The priority is written here because isHidden is false for this style. A hidden one gets its
// priority from WriteBuiltInStyles and would have the element twice.
void AddListFormat(XmlElementNode& style, const DocxWriter&) {
    AddNumber(style, "w:uiPriority", 34);
    style.addChildElement("w:qFormat");
    style.addChildElement("w:pPr").addChildElement("w:ind").addIntAttribute("w:left", 400);
}

// 180 twips are 9 points.
constexpr int32_t kCommentSize = 180;  // twips

void AddCommentSize(XmlElementNode& style, const DocxWriter&) {
    AddSize(style.addChildElement("w:rPr"), kCommentSize);
}

// Without this, comments would inherit the alignment of the style they are based on, which
// AddNormalFormat sets to justified.
void AddLeftAlignment(XmlElementNode& style, const DocxWriter&) {
    AddValue(style.addChildElement("w:pPr"), "w:jc", "left");
}

// w:b does not reach complex scripts, which have w:bCs for the same purpose.
void AddBold(XmlElementNode& style, const DocxWriter&) {
    XmlElementNode& run = style.addChildElement("w:rPr");
    for (const char* name : {"w:b", "w:bCs"}) run.addChildElement(name);
}

// The alignment goes first because w:pPr stands before w:rPr in a style.
void AddSubjectFormat(XmlElementNode& style, const DocxWriter& save) {
    AddLeftAlignment(style, save);
    AddBold(style, save);
}

void AddBalloonFont(XmlElementNode& style, const DocxWriter&) {
    XmlElementNode& run = style.addChildElement("w:rPr");
    run.addChildElement("w:rFonts")
        .addAttribute("w:asciiTheme", "majorHAnsi")
        .addAttribute("w:eastAsiaTheme", "majorEastAsia")
        .addAttribute("w:hAnsiTheme", "majorHAnsi")
        .addAttribute("w:cstheme", "majorBidi");
    AddSize(run, kCommentSize);
}

// The run part is shared with the linked character style, so that both sides of the link look
// alike.
void AddBalloonFormat(XmlElementNode& style, const DocxWriter& save) {
    style.addChildElement("w:pPr")
        .addChildElement("w:spacing")
        .addIntAttribute("w:after", 0)
        .addIntAttribute("w:line", kSingleLineSpacing)
        .addAttribute("w:lineRule", "auto");
    AddBalloonFont(style, save);
}

// One default for each of the four types of style. A second default of the same type would leave
// open which one applies.
constexpr BuiltIn kStandardStyles[] = {
    {"paragraph", kNormalStyle, Origin::standard, {}, false, AddNormalFormat},
    {"character", {"a0", "Default Paragraph Font"}, Origin::standard, {}, false, AddNoFormat},
    {"table", kTableStyle, Origin::standard, {}, false, AddTableFormat},
    {"numbering", {"a2", "No List"}, Origin::standard, {}, true, AddNoFormat},
};
// Written only if the document has numbering.
constexpr BuiltIn kListStyles[] = {
    {"paragraph", kListStyle, Origin::builtIn, {.basedOn = "a"}, false, AddListFormat},
};
// Each paragraph style has a character style that is linked to it.
constexpr BuiltIn kCommentStyles[] = {
    {"character", kCommentReferenceStyle, Origin::builtIn, {.basedOn = "a0"}, true, AddCommentSize},
    {"paragraph",
     kCommentTextStyle,
     Origin::builtIn,
     {.basedOn = "a", .link = "Char"},
     true,
     AddLeftAlignment},
    {"character",
     {"Char", "메모 텍스트 Char"},
     Origin::custom,
     {.basedOn = "a0", .link = "a5"},
     true,
     AddNoFormat},
    {"paragraph",
     kCommentSubjectStyle,
     Origin::builtIn,
     {.basedOn = "a5", .next = "a5", .link = "Char0"},
     true,
     AddSubjectFormat},
    {"character",
     {"Char0", "메모 주제 Char"},
     Origin::custom,
     {.basedOn = "Char", .link = "a6"},
     true,
     AddBold},
    {"paragraph", kBalloonStyle, Origin::builtIn, {.basedOn = "a", .link = "Char1"}, true, AddBalloonFormat},
    {"character",
     {"Char1", "풍선 도움말 텍스트 Char"},
     Origin::custom,
     {.basedOn = "a0", .link = "a7"},
     true,
     AddBalloonFont},
};

void WriteBuiltInStyles(XmlElementNode& styles, const DocxWriter& save, std::span<const BuiltIn> builtIn) {
    for (const BuiltIn& each : builtIn) {
        // A named style in use has taken this id, and WriteUsedStyles will write that one. Writing
        // both would put two styles with the same id into the part.
        const bool isReplaced = std::ranges::any_of(
            save.namedStyles.used(), [&](const auto& used) { return used.second.id == each.style.id; });
        if (isReplaced) continue;
        XmlElementNode& style = AddStyle(styles, each.type, each.style.id, each.style.name, each.origin);
        const auto& [basedOn, next, link] = each.relations;
        // In the order of the schema: w:basedOn, w:next, w:link.
        for (const auto& [name, id] : {std::pair("w:basedOn", basedOn), {"w:next", next}, {"w:link", link}})
            if (id) AddValue(style, name, id);
        if (each.isHidden) {
            AddNumber(style, "w:uiPriority", 99);
            style.addChildElement("w:semiHidden");
            // The custom ones here are the character halves of linked pairs; they stay hidden even
            // when they are used.
            if (each.origin != Origin::custom) style.addChildElement("w:unhideWhenUsed");
        }
        each.addFormat(style, save);
    }
}

// Nothing for a style that is not a built-in heading.
std::optional<int32_t> OutlineLevelOf(std::u16string_view name) {
    // One character has to follow the prefix: "heading 3" gives level 2, "heading 10" is too long,
    // and "heading 0" gives -1, which is out of range and so no level.
    constexpr std::u16string_view kHeading = u"heading ";
    const bool isHeading = name.size() == kHeading.size() + 1 && name.starts_with(kHeading);
    const int32_t level = isHeading ? name.back() - u'1' : -1;
    return level >= 0 && level < 9 ? std::optional(level) : std::nullopt;
}

// What a table's style says of its cells. Other programs would show that where a cell has no fill of its own.
std::string WithoutCells(XmlSource format) {
    // Goes down into w:tblPr, where the borders are, and into w:tblStylePr, which can have a
    // w:tblPr and a w:tcPr of its own. Everything else is copied as it stands.
    return format.withChildren([](XmlSource child) {
        if (child.name() == "tcPr" || child.name() == "tblBorders") return std::string();
        const bool isGroup = child.name() == "tblPr" || child.name() == "tblStylePr";
        return isGroup ? WithoutCells(child) : std::string(child.text);
    });
}

// The style that a table had, for its text alone. Not all programs take the formats of rows from the style
// that another one is based on.
std::string CopyOfStyle(XmlSource styles, std::string_view former, const std::string& id,
                        const std::string& name) {
    for (const XmlSource& style : styles.children("style")) {
        if (style.attribute("w:styleId") != former) continue;
        // Every step works on the text that the one before has returned. The copy must not be a
        // second default table style, so w:default goes, and its new id makes it a custom one.
        std::string copy = style.withAttribute("w:styleId", id);
        copy = XmlSource{copy}.withAttribute("w:default", std::nullopt);
        copy = XmlSource{copy}.withAttribute("w:customStyle", "1");
        copy = WithoutCells({copy});
        // The copy gets its own name and loses the aliases, which would otherwise belong to two
        // styles.
        return XmlSource{copy}.withChildren([&](XmlSource child) {
            if (child.name() == "name")
                return ElementText([&](XmlElementNode& root) { AddValue(root, "w:name", name); });
            return child.name() == "aliases" ? std::string() : std::string(child.text);
        });
    }
    // The file has no style with the id `former`; the caller then adds an empty text.
    return {};
}

// A style that is followed by no other gets no w:next. If the next one has no named style in the
// file, the normal style stands in for it, and without an id for that the element is left out.
void WriteNextStyle(XmlElementNode& style, DocxWriter& save, int32_t styleId) {
    const CStyle* next = save.document.m_StyleList->findNext(styleId);
    if (!next) return;
    const NamedStyle* named = save.namedStyles.use(next->id);
    if (const std::string id = named ? named->id : save.idOf(kNormalStyle); !id.empty())
        AddValue(style, "w:next", id);
}

// Adds the named styles in use, then the table styles, then those for attributes of text without a
// named style. It serves a new part as well as the text that is added to the part of the original
// file.
void WriteUsedStyles(XmlElementNode& styles, DocxWriter& save) {
    const CWpDocument& document = save.document;
    for (const auto& [styleId, named] : save.namedStyles.used()) {
        // Already in the part of the original file, which writeStyles keeps.
        if (named.isOfSource) continue;
        const std::u16string_view name = UsualStyleName(named.look->name.view());
        if (const auto ofText = word::FindCharacterStyle(document, styleId); ofText.style) {
            XmlElementNode& style =
                AddStyle(styles, "character", named.id, Utf16ToUtf8(name), Origin::builtIn);
            // A character style says only how it differs from the plain look, so that the text
            // around it keeps its other formats.
            WriteChangedRunProperties(style.addChildElement("w:rPr"), document, ofText.style->charFormat.attr,
                                      ofText.plain->charFormat.attr);
            continue;
        }
        // The style with the id of the normal one takes the place of the built-in default, which
        // WriteBuiltInStyles has skipped, and so must be marked as the default itself.
        XmlElementNode& style = AddStyle(styles, "paragraph", named.id, Utf16ToUtf8(name),
                                         named.id == kNormalStyle.id ? Origin::standard : Origin::builtIn);
        WriteNextStyle(style, save, styleId);
        XmlElementNode& paragraph = style.addChildElement("w:pPr");
        const CParaAttr& format = named.look->paraFormat.attr;
        // The line spacing in the file depends on the text as well, so the character format of the
        // style is needed here.
        WriteParagraphFormat(
            paragraph, format,
            GetFileLineSpacing(document, format, named.look->charFormat.attr, FontScript::latin));
        // w:outlineLvl belongs near the end of w:pPr, so it comes after the paragraph format.
        if (const std::optional<int32_t> level = OutlineLevelOf(name))
            AddNumber(paragraph, "w:outlineLvl", *level);
        writeRunProperties(style.addChildElement("w:rPr"), document, named.look->charFormat.attr);
    }
    for (const auto& [id, own] : save.tableStyles) {
        // No rows are set apart: the style only carries on the text formats of the one that the
        // table had in the file.
        if (!own.rows.hasAny()) {
            AddSource(styles, CopyOfStyle({save.namedStyles.source()}, own.basedOn, id, own.name));
            continue;
        }
        XmlElementNode& style = AddStyle(styles, "table", id, own.name, Origin::custom);
        if (!own.basedOn.empty()) AddValue(style, "w:basedOn", own.basedOn);
        // The parts are empty and just name the rows that are set apart. A style with a header and
        // bands gets firstRow, band1Horz and band2Horz.
        for (const auto& [isSetApart, part] : {std::pair(own.rows.hasHeader, "firstRow"),
                                               {own.rows.hasTotal, "lastRow"},
                                               {own.rows.isBanded, "band1Horz"},
                                               {own.rows.isBanded, "band2Horz"}})
            if (isSetApart) style.addChildElement("w:tblStylePr").addAttribute("w:type", part);
    }
    // These have their formats as finished markup, so only the element and its name are made here.
    for (const auto& [type, formats] :
         {std::pair("paragraph", &save.paragraphStyles), {"character", &save.characterStyles}})
        for (const FormatStyles::Style& style : formats->added())
            AddSource(AddStyle(styles, type, style.id, style.name, Origin::custom), style.format);
}

// Used when there is no part to keep. With comments in the document it runs twice, once for each
// of the two parts, which get the same styles that way.
void WriteStylesTo(CStream& part, DocxWriter& save) {
    XmlWriter xml(part, "w:styles");
    XmlElementNode& styles = xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w");
    WriteDefaults(styles);
    WriteBuiltInStyles(styles, save, kStandardStyles);
    if (!save.numberingInstances.isEmpty()) WriteBuiltInStyles(styles, save, kListStyles);
    if (!save.comments.empty()) WriteBuiltInStyles(styles, save, kCommentStyles);
    WriteUsedStyles(styles, save);
    xml.write();
}

}  // namespace

void writeStyles(DocxWriter& save) {
    // Has to come before any loop over used(), since WriteNextStyle calls use() for a following
    // style while such a loop is running.
    save.namedStyles.useNext();
    // The styles of the original file stay in front and new ones are put behind them. withContent
    // returns only the root element, so the XML declaration is written again. No built-in styles
    // are added in this case.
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
