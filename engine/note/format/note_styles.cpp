/*
 * Reads the font and styles parts into the document's font table, attribute pools and style list,
 * and writes them back. Text in the file refers to these by position, so reading also builds
 * tables from file numbers to document indexes, which the lookups use afterwards. The fonts have
 * to be read before the styles, whose font numbers are translated through the font table. When
 * writing, the order of the used attributes gives the numbers that the text refers to.
 */
#include "engine/note/format/note_styles.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

#include "engine/common/numbers.h"
#include "engine/note/format/exact_values.h"
#include "engine/note/format/note_paragraphs.h"
#include "engine/note/format/note_runs.h"
#include "engine/office/common/word_codes.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"

namespace kx::note {

namespace {

// The attributes of new text. Unlike with tv:docDefaults, no style inherits from it.
constexpr std::string_view kNewText = "tv:newText";
// A style that users select by its name. A tv:style is only a set of attributes of some text.
constexpr std::string_view kNamedStyle = "tv:namedStyle";

// The family takes the high four bits and the pitch the low ones, so that ReadFont can join them
// with |: "roman" and "variable" give 0x12.
constexpr Named<uint8_t> kFamilies[] = {{"roman", 0x10}, {"swiss", 0x20}, {"modern", 0x30}, {"script", 0x40}};
constexpr Named<uint8_t> kPitches[] = {{"fixed", 1}, {"variable", 2}};

// Decimal, as this engine writes it, or else hexadecimal.
uint8_t ReadCharSet(Element element) {
    constexpr uint8_t kHangul = 129, kUnknown = 0xFF;
    const std::string_view text = element.text();
    if (!element) return kHangul;
    // Digits alone are always taken as decimal: "129" is 129, while "CC" is hexadecimal and gives
    // 204. Text that is neither becomes 0xFF.
    const bool isDecimal = !text.empty() && text.find_first_not_of("0123456789") == text.npos;
    return static_cast<uint8_t>(isDecimal ? ParseDecimal(text) : ParseHexNumber(text).value_or(kUnknown));
}

FontRecord ReadFont(Element element) {
    FontRecord font{element.wideText("tv:name"), ReadCharSet(element["tv:charset"])};
    font.pitchAndFamily =
        element["tv:family"].choice(kFamilies).value_or(0) | element["tv:pitch"].choice(kPitches).value_or(0);
    ReadExact(element, font);
    return font;
}

// Numbers come from the file, so negative ones and those past the end give `otherwise`.
template <typename T>
T Translate(const std::vector<T>& table, int32_t number, T otherwise) {
    return number >= 0 && number < std::ssize(table) ? table[number] : otherwise;
}

// A part is empty if neither the style nor its base has it. Such a style takes no number in that
// list.
struct TvkStyleEntry {
    std::optional<CParaAttr> paragraph;
    std::optional<RunProperties> run;
};

// The entries read so far, which later ones may be based on.
class StyleEntries {
public:
    // The defaults stand in for a base that is missing or lacks the part in question. They may be
    // inside a wrapper element or directly under tv:docDefaults.
    StyleEntries(Element defaults, bool isRightToLeft)
        : m_paragraph(ReadParagraphProperties(Either(defaults, "tv:pPrDefault", "tv:pPr"),
                                              DefaultParagraphProperties(isRightToLeft))),
          m_run(ReadRunProperties(Either(defaults, "tv:rPrDefault", "tv:rPr"))) {}

    TvkStyleEntry read(Element style) {
        // Only styles that were read earlier are found. A reference to a later or unknown one
        // counts as having no base.
        const TvkStyleEntry& base = find(style["tv:basedOn"]);
        TvkStyleEntry entry{base.paragraph};
        if (const Element properties = style["tv:pPr"])
            entry.paragraph = ReadParagraphProperties(properties, base.paragraph.value_or(m_paragraph));
        if (const Element properties = style["tv:rPr"]; properties || base.run) {
            // Starts from fresh attributes instead of a copy of the base, so that what mergeFrom
            // leaves out, such as bold and size, isn't inherited.
            CCharAttr inherited;
            mergeFrom(inherited, base.run.value_or(m_run));
            // Merged second, so its fonts and colours go over those of the base, and the style's
            // own properties go over both.
            if (const auto& named = find(properties["tv:rStyle"]).run) mergeFrom(inherited, *named);
            entry.run = ReadRunProperties(properties, inherited);
        }
        // The run of the default paragraph style becomes the base for later styles that have none.
        // Styles before it are not changed.
        const bool isDefault =
            style.text("tv:type") == "paragraph" && ParseBoolean(style.text("tv:default")) == true;
        if (isDefault && entry.run) m_run = *entry.run;
        // A repeated id replaces the earlier entry for the styles that follow.
        return m_byId[style.text("tv:styleId")] = entry;
    }

private:
    static Element Either(Element defaults, std::string_view wrapper, std::string_view name) {
        return defaults[wrapper] ? defaults[wrapper][name] : defaults[name];
    }
    const TvkStyleEntry& find(Element reference) const {
        const auto found = reference ? m_byId.find(reference.text()) : m_byId.end();
        return found == m_byId.end() ? m_none : found->second;
    }

    CParaAttr m_paragraph;
    RunProperties m_run;
    TvkStyleEntry m_none;
    // The keys are views of text in the styles part, which has to outlive this map.
    std::unordered_map<std::string_view, TvkStyleEntry> m_byId;
};

}  // namespace

// ---- Reading

void StyleTables::buildFontTable(Element part) {
    std::vector<FontRecord> fonts;
    for (Element font : part.children("tv:font")) fonts.push_back(ReadFont(font));
    m_fonts.resize(fonts.size());
    std::iota(m_fonts.begin(), m_fonts.end(), 0);

    // The first font is the default font, which must not be a symbol font.
    const auto plain = std::ranges::find_if(
        fonts, [](const FontRecord& font) { return !IsSymbolFont(font.faceName.view()); });
    // The numbers are swapped together with the fonts, so that references stay right. If font 0 is
    // a symbol font and font 1 is plain, the plain one moves to index 0 and m_fonts becomes {1,
    // 0}. If all are symbol fonts, the order stays.
    if (plain != fonts.end()) {
        std::swap(m_fonts.front(), m_fonts[plain - fonts.begin()]);
        std::swap(fonts.front(), *plain);
    }
    CFontTable& table = *m_document.m_FontTable;
    for (int32_t i = 0; i < std::ssize(fonts); ++i) {
        // Replaces the fonts that the table already has, and appends where `set` fails.
        if (!table.set(i, fonts[i])) table.append(fonts[i]);
    }
}

void StyleTables::buildAttributePools(Element part) {
    StyleEntries entries(part["tv:docDefaults"], m_document.m_bRightToLeft);
    for (Element style : part.children("tv:style")) {
        const TvkStyleEntry entry = entries.read(style);
        // A style without a name can still be a base, but takes no number. Paragraph and character
        // attributes are counted separately: after a paragraph, a character and another paragraph
        // style, the last has paragraph number 1.
        if (style["tv:name"].text().empty()) continue;
        if (entry.paragraph) m_paraAttrs.push_back(m_document.m_ParaAttrPool.findOrAdd(*entry.paragraph));
        // Fonts are translated only here, on the way into the pool. Entries keep the file's
        // numbers, since a style based on them is translated itself, and doing it twice could swap
        // a font back. The translation returns plain attributes, so the kind goes into the cell
        // separately.
        if (entry.run)
            m_charAttrs.push_back(
                CTextChar::make(0, m_document.m_CharAttrPool.findOrAdd(withDocumentFonts(*entry.run)),
                                entry.run->kind, entry.run->subKind));
    }
    if (const Element newText = part[kNewText]) {
        m_document.m_ParaAttrPool.m_Default =
            ReadParagraphProperties(newText["tv:pPr"], DefaultParagraphProperties(false));
        m_document.m_CharAttrPool.m_Default = withDocumentFonts(ReadRunProperties(newText["tv:rPr"]));
    }
    for (Element style : part.children(kNamedStyle)) readNamedStyle(style);
}

void StyleTables::readNamedStyle(Element element) {
    CStyle style{.name = element.wideText("tv:name")};
    style.paraFormat.attr = ReadParagraphProperties(element["tv:pPr"], DefaultParagraphProperties(false));
    style.charFormat.attr = withDocumentFonts(ReadRunProperties(element["tv:rPr"]));
    ReadFields(element, style);
    m_document.m_StyleList->append(style);
}

CTextChar StyleTables::charAttr(int32_t number) const {
    // The default is looked up on every call, even for a known number, so this const method can
    // add an entry to the document's pool.
    CCharAttrPool& looks = m_document.m_CharAttrPool;
    return Translate(m_charAttrs, number, CTextChar(looks.findOrAdd(looks.m_Default), 0));
}

int32_t StyleTables::paraAttr(int32_t number) const { return Translate(m_paraAttrs, number, -1); }

// Takes the file's font numbers. An unknown one becomes 0, the default font.
CCharAttr StyleTables::withDocumentFonts(CCharAttr attr) const {
    attr.fontIdFar = Translate(m_fonts, attr.fontIdFar, 0);
    attr.fontIdLatin = Translate(m_fonts, attr.fontIdLatin, 0);
    return attr;
}

// ---- Writing

void writeFontPart(XmlElementNode& root, const CFontTable& fonts) {
    constexpr Named<const char*> kSignature[] = {{"tv:usb0", "A00002EF"}, {"tv:usb1", "4000207B"},
                                                 {"tv:usb2", "00000000"}, {"tv:usb3", "00000000"},
                                                 {"tv:csb0", "0000009F"}, {"tv:csb1", "00000000"}};
    // Fonts are written in table order, because runs refer to them by their index in the table.
    for (int32_t i = 0; i < fonts.getCount(); ++i) {
        const FontRecord& font = *fonts.getFont(i);
        XmlElementNode& element = root.addChildElement("tv:font").addAttribute("tv:name", font.faceName);
        AddValue(element, "tv:panose1", "020F0502020204030204");
        AddValue(element, "tv:charset", font.charSet);
        AddValue(element, "tv:family", "mordern");
        AddValue(element, "tv:pitch", "variable");
        XmlElementNode& signature = element.addChildElement("tv:sig");
        for (const auto& [name, bits] : kSignature) signature.addAttribute(name, bits);
        // The family and pitch above are the same for all fonts, so the real ones are passed on
        // here along with what ReadFont makes of the element.
        AddExact(element, font, ReadFont(element));
    }
}

void writeStylesPart(XmlElementNode& root, const CWpDocument& document, const UsedStyles& used) {
    // The position among the used attributes becomes the number, not the index in the pool. If
    // indexes 7 and 3 are used in that order, they become ParaAttribute0 and ParaAttribute1. The
    // name is needed, as the reader gives no number to a style without one.
    for (int32_t number = 0; int32_t index : used.paraAttrs.items()) {
        const std::string suffix = std::to_string(number++);
        XmlElementNode& style = root.addChildElement("tv:style").addAttribute("tv:type", "paragraph");
        AddValue(style.addAttribute("tv:styleId", "Para" + suffix), "tv:name", "ParaAttribute" + suffix);
        WriteParagraphProperties(style, document.m_ParaAttrPool.get(index));
    }
    for (int32_t number = 0; const CTextChar& cell : used.charAttrs.items()) {
        const std::string suffix = std::to_string(number++);
        XmlElementNode& style = root.addChildElement("tv:style").addAttribute("tv:type", "character");
        style.addIntAttribute("tv:customStyle", 1).addAttribute("tv:styleId", "Character" + suffix);
        AddValue(style, "tv:name", "CharAttribute" + suffix);
        WriteRunProperties(style, {document.getCharAttr(cell), cell.getKind(), cell.getSubKind()});
    }
    XmlElementNode& newText = root.addChildElement(kNewText);
    WriteParagraphProperties(newText, document.m_ParaAttrPool.m_Default);
    WriteRunProperties(newText, {document.m_CharAttrPool.m_Default});

    // A new list has just the built-in styles. Those of the document with the same ids are not
    // written.
    const CStyleList builtIn;
    for (const auto& style : *document.m_StyleList) {
        if (builtIn.findById(style->id)) continue;
        XmlElementNode& element = root.addChildElement(kNamedStyle).addAttribute("tv:name", style->name);
        WriteFields(element, *style);
        WriteParagraphProperties(element, style->paraFormat.attr);
        WriteRunProperties(element, {style->charFormat.attr});
    }
}

}  // namespace kx::note
