// The font table (ECMA-376 17.8.3) and the settings (17.15).
#include <algorithm>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/xml/xml_source.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/section_pages.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/font_table.h"

namespace kx::docx_writer {
namespace {

// Programs without the font use this data to choose a substitute.
void WriteFont(XmlElementNode& fonts, const FontRecord& font) {
    // Both tables are indexed by the halves of pitchAndFamily, so their order must not change.
    constexpr const char* kFamilies[] = {"auto", "roman", "swiss", "modern", "script", "decorative"};
    constexpr const char* kPitches[] = {"default", "fixed", "variable", "default"};
    XmlElementNode& element = fonts.addChildElement("w:font").addAttribute("w:name", font.faceName);
    // Adding 0x100 and dropping the first digit pads to two hexadecimal digits: 0 gives "100" and
    // then "00", 129 gives "181" and then "81".
    AddValue(element, "w:charset", IntToString(0x100 + CharSetInFile(font), 16).substr(1));
    // The upper four bits are the family and the lowest two the pitch: 0x22 is swiss and variable.
    // A family can be up to 15, so values past the table become auto, while the mask keeps the
    // pitch within its four entries.
    const size_t family = font.pitchAndFamily >> 4;
    AddValue(element, "w:family", kFamilies[family < std::size(kFamilies) ? family : 0]);
    AddValue(element, "w:pitch", kPitches[font.pitchAndFamily & 3]);
}

// The ids refer to the separator notes in the part with the notes, which must use the same two
// numbers.
void WriteSeparators(XmlElementNode& settings, const std::string& kind) {
    XmlElementNode& properties = settings.addChildElement("w:" + kind + "Pr");
    for (int32_t id : {-1, 0}) properties.addChildElement("w:" + kind).addIntAttribute("w:id", id);
}

// See LayoutRules for the mode. Without the other setting, text in tables would not have the size and
// alignment of its style.
void WriteCompatibility(const DocxWriter& save, XmlElementNode& settings) {
    // The order of the children follows the schema, with the w:compatSetting elements last. Each
    // of those is identified by its name together with the uri, so the uri is needed even though
    // it is the same for both.
    XmlElementNode& compatibility = settings.addChildElement("w:compat");
    if (SnapsToGridInTables(save.document)) compatibility.addChildElement("w:adjustLineHeightInTable");
    if (save.document.m_bAddsSpaces) compatibility.addChildElement("w:doNotUseHTMLParagraphAutoSpacing");
    compatibility.addChildElement("w:useFELayout");
    for (const auto& [name, value] : {std::pair("compatibilityMode", save.rules.pushesDrawings ? "14" : "15"),
                                      {"overrideTableStyleFontSizeAndJustification", "1"}})
        compatibility.addChildElement("w:compatSetting")
            .addAttribute("w:name", name)
            .addAttribute("w:uri", "http://schemas.microsoft.com/office/word")
            .addAttribute("w:val", value);
}

// The member pointer selects the flag for headers or the one for footers. One section with it is
// enough, since the setting can only be made for the whole document.
bool BordersSurround(const DocxWriter& save, bool word::PageBorders::*part) {
    return std::ranges::any_of(save.text.sections, [&](const ExportSection& section) {
        return word::FindPageBorders(save.document, section.format).*part;
    });
}

// Only used when the save has written headers, which is known once SectionWriter is done.
void WriteHeaderShapeDefaults(XmlElementNode& settings) {
    XmlElementNode& defaults = settings.addChildElement("w:hdrShapeDefaults");
    defaults.addChildElement("o:shapedefaults").addAttribute("v:ext", "edit").addAttribute("spidmax", "2050");
    defaults.addChildElement("o:shapelayout")
        .addAttribute("v:ext", "edit")
        .addChildElement("o:idmap")
        .addAttribute("v:ext", "edit")
        .addAttribute("data", "1");
}

// The protection of a form is switched on by w:enforcement; without that attribute readers would
// see the type of protection but not apply it. No password goes with it.
void WriteReviewSettings(XmlElementNode& settings, word::ReviewSettings review) {
    if (review.hidesChanges) settings.addChildElement("w:revisionView").addAttribute("w:markup", "0");
    if (review.tracksChanges) settings.addChildElement("w:trackRevisions");
    if (review.isForm)
        settings.addChildElement("w:documentProtection")
            .addAttribute("w:edit", "forms")
            .addAttribute("w:enforcement", "1");
}

// An entry without a value becomes an element without m:val, which for a switch such as m:dispDef
// means on. The entries are in the order of the schema.
void WriteMathSettings(XmlElementNode& settings) {
    constexpr std::pair<const char*, const char*> kValues[] = {{"m:mathFont", "Cambria Math"},
                                                               {"m:brkBin", "before"},
                                                               {"m:brkBinSub", "--"},
                                                               {"m:smallFrac", "off"},
                                                               {"m:dispDef", nullptr},
                                                               {"m:lMargin", "0"},
                                                               {"m:rMargin", "0"},
                                                               {"m:defJc", "centerGroup"},
                                                               {"m:wrapIndent", "1440"},
                                                               {"m:intLim", "subSup"},
                                                               {"m:naryLim", "undOvr"}};
    XmlElementNode& math = settings.addChildElement("m:mathPr");
    for (const auto& [name, value] : kValues) {
        XmlElementNode& element = math.addChildElement(name);
        if (value) element.addAttribute("m:val", value);
    }
}

// The settings of the original file. Unsupported ones are copied.
class SourceSettings {
public:
    // Without a package, without a settings part or with a damaged one, m_root stays empty. The
    // save then goes on with the settings of the model and the defaults.
    explicit SourceSettings(OpcPackage* source) {
        const std::string name = source ? source->findPart({{"settings"}}) : "";
        if (name.empty() || !source->hasItem(name)) return;
        try {
            m_part = ReadXmlPart(*source, name);
            m_root = XmlSource::RootOf(m_part);
        } catch (const DamagedData&) {
            NoteCaughtError("DOCX settings");
        }
    }

    // The result tells writeSettings whether it has to add a default in place of the file's
    // element.
    bool copy(XmlElementNode& settings, std::initializer_list<std::string_view> names) const {
        return CopyChildren(settings, m_root, names);
    }

private:
    // m_root refers to this text, so the text must not be changed or moved away while the settings
    // are being copied.
    std::string m_part;
    XmlSource m_root;
};

// Maps each colour name to the theme colour of the same role. It is needed only when the file has
// no mapping of its own, as another one would change which colours its text shows.
void WriteColorMap(XmlElementNode& settings) {
    XmlElementNode& map = settings.addChildElement("w:clrSchemeMapping");
    map.addAttribute("w:bg1", "light1")
        .addAttribute("w:t1", "dark1")
        .addAttribute("w:bg2", "light2")
        .addAttribute("w:t2", "dark2");
    // A std::string, because "w:" + name could not join two plain character pointers. These names
    // stand for themselves, so w:accent1 is mapped to accent1.
    for (const std::string name :
         {"accent1", "accent2", "accent3", "accent4", "accent5", "accent6", "hyperlink", "followedHyperlink"})
        map.addAttribute("w:" + name, name);
}

}  // namespace

// Has one entry for each font of the model's table, in the order of their numbers.
void writeFontTable(DocxWriter& save) {
    if (save.file) return;  // the file's own settings are copied
    const CFontTable& fonts = *save.document.m_FontTable;
    XmlWriter xml(save.openPart("fontTable"), "w:fonts");
    xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w");
    for (int32_t index = 0; index < fonts.getCount(); ++index) WriteFont(xml.root(), *fonts.getFont(index));
    xml.write();
}

// There are three ways. A settings part that can be continued is passed on with its text. A reused
// file that has no such part gets none. In all other cases the part is built here from the model,
// with copies from the source where the model has nothing. The sections must be written first, as
// hasHeader comes from them.
void writeSettings(DocxWriter& save) {
    if (const SourceFilePart* file = save.file.findChild("settings"))
        return save.continuePart(*file, "settings", file->root().text);
    // A file without any is laid out by the rules of Word 2007.
    if (save.file && !save.source->hasItem(save.source->findPart({{"settings"}}))) return;
    XmlWriter xml(save.openPart("settings"), "w:settings");
    XmlElementNode& settings = xml.root();
    for (const char* prefix : {"xmlns:o", "xmlns:r", "xmlns:m", "xmlns:v", "xmlns:w10", "xmlns:w"})
        settings.addNamespace(prefix);
    // With the same passwords as before.
    const SourceSettings source(save.source);
    // The schema fixes the order of the children, which is why the copies are spread between the
    // elements made here. Moving a line would put an element in a place where strict readers
    // reject it.
    source.copy(settings, {"writeProtection", "view"});
    // Here and below, the default is only written if the file gave nothing, so that an element
    // does not appear twice.
    if (!source.copy(settings, {"zoom"})) settings.addChildElement("w:zoom").addAttribute("w:percent", "100");
    source.copy(settings, {"removePersonalInformation", "removeDateAndTime"});
    if (HasBackground(save)) settings.addChildElement("w:displayBackgroundShape");
    // The setting covers the whole document, so the first section speaks for all.
    if (save.text.sections.front().format.mirrorsMargins) settings.addChildElement("w:mirrorMargins");
    // The elements are negative: they are written when no section has borders around its header or
    // footer. A single section that has them leaves the element out for all.
    if (!BordersSurround(save, &word::PageBorders::surroundHeader))
        settings.addChildElement("w:bordersDoNotSurroundHeader");
    if (!BordersSurround(save, &word::PageBorders::surroundFooter))
        settings.addChildElement("w:bordersDoNotSurroundFooter");
    if (save.fileMarks) WriteReviewSettings(settings, save.fileMarks->reviewSettings());
    source.copy(settings, {"revisionView", "trackRevisions", "doNotTrackMoves", "doNotTrackFormatting",
                           "documentProtection"});
    // A negative distance cannot be written as a tab stop and becomes 0.
    AddNumber(settings, "w:defaultTabStop", std::max(save.document.m_ParaAttrPool.m_Default.defaultTab, 0));
    source.copy(settings,
                {"autoHyphenation", "consecutiveHyphenLimit", "hyphenationZone", "doNotHyphenateCaps"});
    // Has to ask the same function as SectionWriter. Otherwise the references for even pages would
    // be there without readers using them, or the other way round.
    if (HasEvenPageFurniture(save)) settings.addChildElement("w:evenAndOddHeaders");
    source.copy(settings, {"bookFoldRevPrinting", "bookFoldPrinting", "bookFoldPrintingSheets"});
    settings.addChildElement("w:noPunctuationKerning");
    AddValue(settings, "w:characterSpacingControl", "doNotCompress");
    // The flag is set while the sections are written; before that it says nothing about headers.
    if (save.hasHeader) WriteHeaderShapeDefaults(settings);
    if (!save.footnotes.empty()) WriteSeparators(settings, "footnote");
    if (!save.endnotes.empty()) WriteSeparators(settings, "endnote");
    WriteCompatibility(save, settings);
    source.copy(settings, {"docVars"});
    WriteMathSettings(settings);
    if (!source.copy(settings, {"themeFontLang"}))
        AddValue(settings, "w:themeFontLang", "en-US").addAttribute("w:eastAsia", "ko-KR");
    if (!source.copy(settings, {"clrSchemeMapping"})) WriteColorMap(settings);
    settings.addChildElement("w:doNotIncludeSubdocsInStats");
    if (!source.copy(settings, {"decimalSymbol", "listSeparator"})) {
        AddValue(settings, "w:decimalSymbol", ".");
        AddValue(settings, "w:listSeparator", ",");
    }
    xml.write();
}

void writeWebSettings(DocxWriter& save) {
    if (save.file) return;  // the file's own settings are copied
    XmlWriter xml(save.openPart("webSettings"), "w:webSettings");
    xml.root().addNamespace("xmlns:r").addNamespace("xmlns:w").addChildElement("w:optimizeForBrowser");
    xml.write();
}

}  // namespace kx::docx_writer
