// Sections with their headers and footers (ECMA-376 17.6, 17.10), and what lies behind the text of their
// pages.
#include <algorithm>

#include "engine/common/errors.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/ooxml/writer/vml/paint_writer.h"
#include "engine/ooxml/writer/xml_source.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/frame_compare.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {
namespace {

enum PageKind : size_t { kDefaultPages, kFirstPage, kEvenPages };

int64_t Magnitude(int32_t length) { return std::abs(int64_t{length}); }

CFrame* BackgroundOf(const DocxWriter& save) {
    return FindBackgroundFrame(save.document, save.text.sections.front().format);
}

void WriteNoteProperties(XmlElementNode& parent, std::string_view name, const CNoteSettings& settings) {
    XmlElementNode& properties = parent.addChildElement(name);
    AddValue(properties, "w:numFmt", NumberFormatName(NumberFormat{settings.numberFormat}));
    if (settings.startNumber != 1) AddNumber(properties, "w:numStart", settings.startNumber);
    if (settings.restart) AddValue(properties, "w:numRestart", "eachPage");
}

void WritePage(XmlElementNode& properties, const CSectionBreak& section) {
    // Those of printers, by the model's.
    constexpr int32_t kPaperCodes[] = {0, 1, 13, 12, 9, 8, 5, 9, 11};
    const CPageSize& size = section.pageSize;
    XmlElementNode& paper = properties.addChildElement("w:pgSz")
                                .addIntAttribute("w:w", Magnitude(size.width))
                                .addIntAttribute("w:h", Magnitude(size.height));
    paper.addAttribute("w:orient", size.width > size.height ? "landscape" : "portrait");
    if (size.paperCode > 0 && size.paperCode < std::size(kPaperCodes))
        paper.addIntAttribute("w:code", kPaperCodes[size.paperCode]);

    // The model's margins have the gutter in them.
    XmlElementNode& margins = properties.addChildElement("w:pgMar");
    for (auto [name, twips] : {std::pair("w:top", section.marginTop),
                               {"w:right", section.marginRight},
                               {"w:bottom", section.marginBottom},
                               {"w:left", section.marginLeft},
                               {"w:header", section.headerDistance},
                               {"w:footer", section.footerDistance},
                               {"w:gutter", 0}})
        margins.addIntAttribute(name, Magnitude(twips));
}

// The model has them as lines on the section's master page.
void WritePageBorders(XmlElementNode& properties, CWpDocument& document, const CSectionBreak& section) {
    constexpr const char* kSides[] = {"w:top", "w:left", "w:bottom", "w:right"};
    const CPageSize& size = section.pageSize;
    std::map<size_t, std::pair<CBorderLine, int32_t>> sides;
    for (const CFrame* frame : MasterFramesOf(document, section)) {
        const VxRect& box = frame->m_rcFrame;
        if (frame->m_nType != FrameType::line || (box.left != box.right && box.top != box.bottom)) continue;
        const bool isUpright = box.left == box.right;
        const int32_t before = isUpright ? box.left : box.top,
                      behind = WrapSub(isUpright ? size.width : size.height, before);
        const CStrokeAttr& stroke = frame->getDrawObject()->m_Stroke;
        sides[isUpright + (behind < before ? 2 : 0)] = {
            {stroke.color, stroke.style, stroke.kind, stroke.width}, std::min(before, behind)};
    }
    if (sides.empty()) return;
    XmlElementNode& borders = properties.addChildElement("w:pgBorders").addAttribute("w:offsetFrom", "page");
    for (const auto& [side, border] : sides)
        DocxWriteBorder(borders, kSides[side], border.first, border.second);
}

void WritePageNumbers(XmlElementNode& properties, const CSectionBreak& section) {
    if (!section.firstPageNumber && section.pageNumberFormat == NumberFormat::decimal) return;
    XmlElementNode& numbers = properties.addChildElement("w:pgNumType")
                                  .addAttribute("w:fmt", NumberFormatName(section.pageNumberFormat));
    if (section.firstPageNumber) numbers.addIntAttribute("w:start", *section.firstPageNumber);
}

void writeColumns(XmlElementNode& properties, const CSectionBreak& section) {
    if (section.columnCount < 2) return;
    const auto count = static_cast<size_t>(section.columnCount);
    XmlElementNode& columns =
        properties.addChildElement("w:cols").addIntAttribute("w:num", section.columnCount);
    columns.addIntAttribute("w:space", Magnitude(section.columnGap));
    if (section.hasColumnLines) columns.addAttribute("w:sep", "1");
    if (section.equalWidth || section.columnWidths.size() < count) return;
    columns.addAttribute("w:equalWidth", "0");
    for (size_t i = 0; i < count; ++i) {
        XmlElementNode& column =
            columns.addChildElement("w:col").addIntAttribute("w:w", Magnitude(section.columnWidths[i]));
        if (i + 1 < count)
            column.addIntAttribute("w:space", Magnitude(i < section.columnGaps.size() ? section.columnGaps[i]
                                                                                      : section.columnGap));
    }
}

void WriteGrid(XmlElementNode& properties, const CSectionBreak& section, XmlSource inSource) {
    constexpr const char* kTypes[] = {"default", "lines", "linesAndChars", "snapToChars"};
    constexpr int32_t kUsualPitch = 360;
    XmlElementNode& grid = properties.addChildElement("w:docGrid");
    if (section.gridType > 0 && section.gridType < std::ssize(kTypes))
        grid.addAttribute("w:type", kTypes[section.gridType]);
    grid.addIntAttribute("w:linePitch", section.linePitch > 0 ? section.linePitch : kUsualPitch)
        .addIntAttribute("w:charSpace", inSource ? inSource.child("docGrid").number("w:charSpace") : 200);
}

// All sections of a file that had one are made of that.
std::vector<std::string> ReadSections(const DocxWriter& save) {
    std::vector<std::string> sections;
    if (!save.source) return sections;
    try {
        const std::string part = ReadXmlPart(*save.source, save.source->mainPart());
        for (const XmlSource& section : XmlSource::RootOf(part).child("body").descendants("sectPr"))
            sections.emplace_back(section.text);
    } catch (const DamagedData&) {
        NoteCaughtError("DOCX sections");
        return {};
    }
    const size_t count = save.text.sections.size();
    if (sections.size() == 1) return std::vector(count, sections.front());
    return sections.size() == count ? sections : std::vector<std::string>();
}

}  // namespace

bool HasBackground(const DocxWriter& save) {
    return save.document.m_nBackgroundColor != -1 || save.document.m_pBackgroundImage ||
           BackgroundOf(save) != nullptr;
}

bool HasEvenPageFurniture(const DocxWriter& save) {
    return std::ranges::any_of(save.text.sections, [](const ExportSection& section) {
        return section.format.furniture->evenAndOdd;
    });
}

void WriteBackground(PartWriter& part) {
    if (!HasBackground(part.save)) return;
    const CWpDocument& document = part.save.document;
    CFrame* frame = BackgroundOf(part.save);
    CFillAttr fill = frame ? GetVisibleLook(*frame).m_Fill : CFillAttr{.kind = FillKind::picture};
    const uint32_t color =
        document.m_nBackgroundColor != -1 ? static_cast<uint32_t>(document.m_nBackgroundColor) : fill.color;
    XmlElementNode& background = AddColor(part.root().addChildElement("w:background"), "w:color", color);

    CPictureFrame* filled = AsPictureFrame(frame);
    std::optional<ExportedPicture> picture;
    if (filled)
        picture = LoadPictureObject(*filled, PictureStore::package);
    else if (fill.kind == FillKind::pattern)
        picture = PatternFillPicture(fill);
    else if (!frame && document.m_pBackgroundImage)
        picture = ConvertPictureForExport(document.m_pBackgroundImage->m_pPicture->getEncodedData(),
                                          PictureStore::package);
    if (!frame && !picture) return;
    vml::WriteFill(background.addChildElement("v:background").addAttribute("id", "_x0000_s0"), fill,
                   {picture ? part.relatePicture(*picture) : "", !filled || filled->m_Tiles},
                   vml::Dialect::wordprocessing);
}

SectionWriter::SectionWriter(DocxWriter& save) : m_save(save), m_inSource(ReadSections(save)) {}

std::unique_ptr<XmlElementNode> SectionWriter::write(const ExportSection& source) {
    const CSectionBreak& section = source.format;
    const XmlSource inSource{m_count < m_inSource.size() ? m_inSource[m_count] : std::string_view()};
    ++m_count;
    // By BreakKind.
    constexpr const char* kTypes[] = {"nextPage", "nextColumn", "continuous", "evenPage", "oddPage"};
    auto properties = std::make_unique<XmlElementNode>("w:sectPr");
    const SectionFurniture& furniture = *section.furniture;
    for (auto [written, set] :
         {std::pair(&m_headers, &furniture.headers), {&m_footers, &furniture.footers}}) {
        writeHeaderFooter(*properties, *written, kDefaultPages, set->normal.get());
        if (furniture.titlePage) writeHeaderFooter(*properties, *written, kFirstPage, set->first.get());
        if (HasEvenPageFurniture(m_save))
            writeHeaderFooter(*properties, *written, kEvenPages,
                              (furniture.evenAndOdd ? set->even : set->normal).get());
    }
    m_save.hasHeader = m_headers.partCount > 0;
    m_save.hasFooter = m_footers.partCount > 0;

    CWpDocument& document = m_save.document;
    if (!m_save.text.footnotes.empty())
        WriteNoteProperties(*properties, "w:footnotePr", document.m_FootnoteSettings);
    if (!m_save.text.endnotes.empty())
        WriteNoteProperties(*properties, "w:endnotePr", document.m_EndnoteSettings);
    AddValue(*properties, "w:type", kTypes[static_cast<size_t>(section.kind)]);
    WritePage(*properties, section);
    CopyChildren(*properties, inSource, {"paperSrc"});
    WritePageBorders(*properties, document, section);
    CopyChildren(*properties, inSource, {"lnNumType"});
    WritePageNumbers(*properties, section);
    writeColumns(*properties, section);
    CopyChildren(*properties, inSource, {"formProt", "vAlign", "noEndnote"});
    if (furniture.titlePage) properties->addChildElement("w:titlePg");
    if (section.isVertical) AddValue(*properties, "w:textDirection", "tbRl");
    if (document.m_bRightToLeft) properties->addChildElement("w:bidi");
    WriteGrid(*properties, section, inSource);
    return properties;
}

// Where there is none after one, an empty one ends it.
void SectionWriter::writeHeaderFooter(XmlElementNode& properties, Furniture& furniture, size_t page,
                                      CFrame* frame) {
    constexpr const char* kPageKinds[] = {"default", "first", "even"};
    CFrame* inherited = std::exchange(furniture.inherited[page], frame);
    if (inherited == frame || FramesHaveSameText(m_save.document, inherited, frame)) return;
    const std::string kind = furniture.kind,
                      name = "word/" + kind + std::to_string(++furniture.partCount) + ".xml";
    PartWriter part(m_save, name, kind, furniture.root);
    StoryWriter(part, part.root()).writeText(CollectParagraphs(frame ? frame->getFirstLine() : nullptr));
    part.finish();
    properties.addChildElement("w:" + kind + "Reference")
        .addAttribute("w:type", kPageKinds[page])
        .addAttribute("r:id", m_save.pkg.relate(kMainPart, OfficeRelationshipType(kind), name));
}

}  // namespace kx::docx_writer
