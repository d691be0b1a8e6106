// Sections with their headers and footers (ECMA-376 17.6, 17.10), and the background of their pages.
#include <algorithm>
#include <array>
#include <tuple>

#include "engine/common/errors.h"
#include "engine/common/scoped_value.h"
#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/docx_reader/parts/settings.h"
#include "engine/ooxml/docx_reader/sections.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"
#include "engine/ooxml/writer/docx/kept_markup.h"
#include "engine/ooxml/writer/docx/parts.h"
#include "engine/ooxml/writer/docx/save_state.h"
#include "engine/ooxml/writer/docx/story.h"
#include "engine/ooxml/writer/docx/values.h"
#include "engine/ooxml/writer/vml/paint_writer.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/frame_compare.h"
#include "engine/xwp/model/document.h"

namespace kx::docx_writer {
namespace {

// Unscoped, so that a value can index kPageKinds and the inherited frames of a Furniture directly.
// The order has to stay that of kPageKinds.
enum PageKind : size_t { kDefaultPages, kFirstPage, kEvenPages };

// Widened before std::abs, which has no 32-bit result for the lowest int32_t: -2147483648 gives
// 2147483648 here.
int64_t Magnitude(int32_t length) { return std::abs(int64_t{length}); }

// Only the first section is asked, as the file format has one background for the whole document.
// There must be at least one section.
CFrame* BackgroundOf(const DocxWriter& save) {
    return FindBackgroundFrame(save.document, save.text.sections.front().format);
}

// A start of 1 and numbering that runs on are what readers assume, so only other values are
// written.
void WriteNoteProperties(XmlElementNode& parent, std::string_view name, const CNoteSettings& settings) {
    XmlElementNode& properties = parent.addChildElement(name);
    AddValue(properties, "w:numFmt", NumberFormatName(NumberFormat{settings.numberFormat}));
    if (settings.startNumber != 1) AddNumber(properties, "w:numStart", settings.startNumber);
    if (settings.restart) AddValue(properties, "w:numRestart", "eachPage");
}

void WritePage(XmlElementNode& properties, const CSectionBreak& section) {
    // The paper codes of printers, indexed by the model's.
    constexpr int32_t kPaperCodes[] = {0, 1, 13, 12, 9, 8, 5, 9, 11};
    // The lengths are written without their signs. A square page counts as portrait.
    const CPageSize& size = section.pageSize;
    XmlElementNode& paper = properties.addChildElement("w:pgSz")
                                .addIntAttribute("w:w", Magnitude(size.width))
                                .addIntAttribute("w:h", Magnitude(size.height));
    paper.addAttribute("w:orient", size.width > size.height ? "landscape" : "portrait");
    // A code of 0 or one beyond the table gives no w:code, and readers go by the width and height
    // alone. A model code of 2 becomes 13.
    if (size.paperCode > 0 && size.paperCode < std::size(kPaperCodes))
        paper.addIntAttribute("w:code", kPaperCodes[size.paperCode]);

    // The model's margins include the gutter.
    XmlElementNode& margins = properties.addChildElement("w:pgMar");
    // A gutter of 0 keeps readers from adding it a second time to margins that already hold it.
    for (auto [name, twips] : {std::pair("w:top", section.marginTop),
                               {"w:right", section.marginRight},
                               {"w:bottom", section.marginBottom},
                               {"w:left", section.marginLeft},
                               {"w:header", section.headerDistance},
                               {"w:footer", section.footerDistance},
                               {"w:gutter", 0}})
        margins.addIntAttribute(name, Magnitude(twips));
}

// Their distances from the text are rounded in the model.
bool ShowSameLines(const word::Borders& a, const word::Borders& b) {
    // A missing border and an invisible one are both reduced to a default Border, so they compare
    // as equal whatever colour or width the invisible one still has. The space to the text is left
    // out of the comparison on purpose.
    const auto lookOf = [](const std::optional<word::Border>& border) {
        const word::Border line = border && border->isVisible ? *border : word::Border();
        return std::tuple(line.isVisible, line.dashStyle, line.compoundKind, line.color, line.width);
    };
    return std::ranges::all_of(
        std::array{&word::Borders::top, &word::Borders::left, &word::Borders::bottom, &word::Borders::right},
        [&](auto side) { return lookOf(a.*side) == lookOf(b.*side); });
}

void WritePageBorders(XmlElementNode& properties, CWpDocument& document, const CSectionBreak& section) {
    const word::PageBorders found = word::FindPageBorders(document, section);
    // The pairs refer to the members of found, which therefore has to stay a named variable and
    // not a temporary. The order is the one the schema wants inside w:pgBorders.
    const std::pair<const char*, const std::optional<word::Border>&> sides[] = {
        {"w:top", found.top}, {"w:left", found.left}, {"w:bottom", found.bottom}, {"w:right", found.right}};
    // Without any side there is no w:pgBorders at all, so that an empty element does not count as
    // a difference when write() compares two formats.
    if (std::ranges::none_of(sides, [](const auto& side) { return side.second.has_value(); })) return;
    XmlElementNode& borders = properties.addChildElement("w:pgBorders");
    // Without w:display the borders are on all pages, so that case needs no attribute.
    if (found.pages != word::BorderedPages::all)
        borders.addAttribute("w:display",
                             found.pages == word::BorderedPages::first ? "firstPage" : "notFirstPage");
    borders.addAttribute("w:offsetFrom", found.areAroundText ? "text" : "page");
    for (const auto& [name, border] : sides)
        if (border) DocxWriteBorder(borders, name, word::ConvertBorder(*border), border->space);
}

// Decimal numbers that continue from the section before are the default and need no element. A
// start number alone is enough to have one, and then the format is written too.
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
    // Without w:equalWidth readers divide the page evenly by w:num and w:space. This is also the
    // way out when the model has fewer widths than columns, since each w:col needs its own.
    if (section.equalWidth || section.columnWidths.size() < count) return;
    columns.addAttribute("w:equalWidth", "0");
    for (size_t i = 0; i < count; ++i) {
        XmlElementNode& column =
            columns.addChildElement("w:col").addIntAttribute("w:w", Magnitude(section.columnWidths[i]));
        // The last column has no gap behind it. Gaps missing from the list take the common one:
        // with three columns and one entry in columnGaps, the first column gets that entry, the
        // second columnGap and the third none.
        if (i + 1 < count)
            column.addIntAttribute("w:space", Magnitude(i < section.columnGaps.size() ? section.columnGaps[i]
                                                                                      : section.columnGap));
    }
}

// Unlike the other parts of a section, the grid is always written. A type of 0 or out of range
// leaves w:type away, and a pitch that is not positive becomes the usual 360.
void WriteGrid(XmlElementNode& properties, const CSectionBreak& section) {
    constexpr const char* kTypes[] = {"default", "lines", "linesAndChars", "snapToChars"};
    constexpr int32_t kUsualPitch = 360;
    XmlElementNode& grid = properties.addChildElement("w:docGrid");
    if (section.gridType > 0 && section.gridType < std::ssize(kTypes))
        grid.addAttribute("w:type", kTypes[section.gridType]);
    grid.addIntAttribute("w:linePitch", section.linePitch > 0 ? section.linePitch : kUsualPitch)
        .addIntAttribute("w:charSpace", 200);
}

// Empty if there is no source package, if the load status is negative or if the part is damaged.
// The constructor of SectionWriter takes that as a file without sections, so damage here is noted
// but does not stop the save.
std::string ReadMainPart(const DocxWriter& save) {
    if (!save.source || save.document.m_nLoadStatus < 0) return {};
    try {
        return ReadXmlPart(*save.source, save.source->mainPart());
    } catch (const DamagedData&) {
        NoteCaughtError("DOCX sections");
        return {};
    }
}

constexpr const char* kPageKinds[] = {"default", "first", "even"};  // by PageKind

}  // namespace

// A background can come from three places: the colour, where -1 stands for none, the image of the
// document, or a frame. WriteBackground tells them apart again, and writeSettings uses this answer
// to have the background displayed.
bool HasBackground(const DocxWriter& save) {
    return save.document.m_nBackgroundColor != -1 || save.document.m_pBackgroundImage ||
           BackgroundOf(save) != nullptr;
}

// One such section is enough, because w:evenAndOddHeaders holds for the whole document. The
// sections without it then have to name something for their even pages, which
// writeHeadersAndFooters sees to.
bool HasEvenPageFurniture(const DocxWriter& save) {
    return std::ranges::any_of(save.text.sections, [](const ExportSection& section) {
        return section.format.furniture->evenAndOdd;
    });
}

void WriteBackground(PartWriter& part) {
    // The model has no background, so an element in the file is carried over as markup, with its
    // links adapted to the new package. If that does not succeed, the empty text takes its place.
    if (!HasBackground(part.save)) {
        // The file may have one that is only shown in the web layout.
        const XmlSource own = part.source() ? part.source()->root().child("background") : XmlSource();
        if (!own) return;
        const auto linked = WithOwnLinks(part, std::string(own.text), part.source()->name());
        for (std::unique_ptr<XmlElementNode>& kept : AdoptMarkup(part, linked.value_or("")))
            part.root().appendChild(std::move(kept));
        return;
    }
    const CWpDocument& document = part.save.document;
    CFrame* frame = BackgroundOf(part.save);
    // Without a frame the background is a plain colour or the image of the document. The picture
    // kind serves the image, and with a colour alone the function returns before the fill is used.
    CFillAttr fill = frame ? GetVisibleLook(*frame).m_Fill : CFillAttr{.kind = FillKind::picture};
    const uint32_t color =
        document.m_nBackgroundColor != -1 ? static_cast<uint32_t>(document.m_nBackgroundColor) : fill.color;
    XmlElementNode& background = AddColor(part.root().addChildElement("w:background"), "w:color", color);

    // A picture frame brings its own picture, a pattern is turned into one, and the image of the
    // document is used only when there is no frame. Other fills, such as those of a frame without
    // picture or pattern, go to WriteFill without a picture.
    CPictureFrame* filled = AsPictureFrame(frame);
    std::optional<ExportedPicture> picture;
    if (filled)
        picture = LoadPictureObject(*filled);
    else if (fill.kind == FillKind::pattern)
        picture = PatternFillPicture(fill);
    else if (!frame && document.m_pBackgroundImage)
        picture = ConvertPictureForExport(document.m_pBackgroundImage->m_pPicture->getEncodedData(),
                                          PictureStore::package);
    // For a colour alone, w:background with its w:color says everything.
    if (!frame && !picture) return;
    // An empty relationship id stands for no picture. Patterns and the image of the document are
    // repeated over the page; a picture frame decides by m_Tiles.
    vml::WriteFill(background.addChildElement("v:background").addAttribute("id", "_x0000_s0"), fill,
                   {picture ? part.relatePicture(*picture) : "", !filled || filled->m_Tiles},
                   vml::Dialect::wordprocessing);
}

// The main part is read here only when save.file has none to continue. The entries of m_inFile
// refer to the text they were found in, so m_mainPart must stay unchanged as long as they are
// used.
SectionWriter::SectionWriter(DocxWriter& save)
    : m_save(save), m_mainPart(save.file ? std::string() : ReadMainPart(save)) {
    // With m_inFile left empty, write() finds no element for any section and makes all of them
    // from the model.
    if (!save.file && m_mainPart.empty()) return;
    const XmlSource root = save.file ? save.file.main().root() : XmlSource::RootOf(m_mainPart);
    m_inFile = root.child("body").descendants("sectPr");
    // What has other prefixes than ours cannot be copied: the model's word counts.
    std::erase_if(m_inFile, [](XmlSource section) { return !section.qualifiedName().starts_with("w:"); });
    // write() needs this setting to convert the file's sections just as the reader did. Otherwise
    // unchanged margins could look changed.
    docx::DocxSettings settings;
    save.source->parseMainChild({&settings}, "settings");
    m_hasGutterAtTop = settings.gutterAtTop;
}

// The properties of a section are behind its text. Without a place, those with its number; all sections of a
// file that had one are made of that.
XmlSource SectionWriter::findInFile(std::optional<size_t> place) {
    // The count goes up on every call, also when a place is given, so write() has to be called
    // once for each section and in their order.
    const size_t index = m_inFile.size() == 1 ? 0 : m_count;
    ++m_count;
    if (!place) {
        // Numbers only match if no section was added or removed: with two elements in the file and
        // three sections now, nobody can tell which is new, and all are written from the model.
        const bool areSame = m_inFile.size() == 1 || m_inFile.size() == m_save.text.sections.size();
        return areSame ? m_inFile[index] : XmlSource();
    }
    const auto next = std::ranges::find_if(
        m_inFile, [&](XmlSource section) { return m_save.file.main().placeOf(section) >= *place; });
    return next == m_inFile.end() ? XmlSource() : *next;
}

// Builds the element in two ways. For a section that is not in the file, the model's format is
// taken whole. Otherwise each child is chosen by itself: the file's where the model still says the
// same, the model's where it changed. A new paper size thus leaves the columns as they were in the
// file, with details the model does not have.
std::unique_ptr<XmlElementNode> SectionWriter::write(const ExportSection& source,
                                                     std::optional<size_t> place) {
    const XmlSource inFile = findInFile(place);
    const CSectionBreak& section = source.format;
    const SectionFurniture& pages = *section.furniture;
    auto properties = std::make_unique<XmlElementNode>("w:sectPr");
    writeHeadersAndFooters(*properties, pages, inFile);
    const std::string now = formatOf(section, pages.titlePage);
    if (!inFile) {
        AddSource(*properties, XmlSource{now}.content());
        return properties;
    }
    // What the model reads from the file's own element is what it says of the section until that is changed.
    const docx::DocxSectionProps props = docx::ReadSectionProps(inFile.text);
    // The same conversion as on loading, followed by the same formatOf as for the current section,
    // so that what the model cannot hold is lost on both sides and does not count as a change.
    const CSectionBreak given = docx::ConvertSection(props, m_hasGutterAtTop);
    const std::string before = formatOf(given, props.titlePage);
    // A child that neither text has also counts as the same, which keeps what formatOf never
    // writes, such as w:paperSrc, w:lnNumType or w:sectPrChange.
    const auto isSame = [&](const char* name) {
        return XmlSource{now}.child(name).text == XmlSource{before}.child(name).text;
    };
    // Where readers add the gutter depends on the page's orientation.
    const bool isLandscape = section.pageSize.width > section.pageSize.height;
    const bool movesGutter = given.gutter != 0 && !isSame("pgSz") &&
                             isLandscape != (props.orientation == word::Orientation::landscape);
    // Compared by their look instead of their text, because a rounded distance would pass for a
    // change and replace the file's exact one.
    const word::PageBorders borders = word::FindPageBorders(m_save.document, section);
    const bool hasSameBorders =
        ShowSameLines(borders, props.pageBorders) && borders.pages == props.borderedPages;
    // This is the order the schema demands in w:sectPr, behind the references to headers and
    // footers. A new name has to go to its place in it.
    for (const char* name : {"footnotePr", "endnotePr", "type", "pgSz", "pgMar", "paperSrc", "pgBorders",
                             "lnNumType", "pgNumType", "cols", "formProt", "vAlign", "noEndnote", "titlePg",
                             "textDirection", "bidi", "rtlGutter", "docGrid", "sectPrChange"}) {
        const bool isBorders = name == std::string_view("pgBorders");
        // On a turned page the file's w:gutter would widen another side than before. The model's
        // margins, which include it, are written instead, even if they are unchanged.
        const bool isMoved = movesGutter && name == std::string_view("pgMar");
        if (isBorders ? hasSameBorders : !isMoved && isSame(name))
            CopyChildren(*properties, inFile, {name});
        else
            AddSource(*properties, XmlSource{now}.child(name).text);
    }
    return properties;
}

// As a "w:sectPr".
std::string SectionWriter::formatOf(const CSectionBreak& section, bool hasTitlePage) const {
    // By BreakKind.
    constexpr const char* kTypes[] = {"nextPage", "nextColumn", "continuous", "evenPage", "oddPage"};
    // The children come in the order of the schema, since write() adds them as they stand for a
    // section that is not in the file. Both sides of its comparison are made here, so what this
    // leaves out is never seen as changed.
    return ElementText([&](XmlElementNode& root) {
        XmlElementNode& properties = root.addChildElement("w:sectPr");
        CWpDocument& document = m_save.document;
        if (!m_save.text.footnotes.empty())
            WriteNoteProperties(properties, "w:footnotePr", document.m_FootnoteSettings);
        if (!m_save.text.endnotes.empty())
            WriteNoteProperties(properties, "w:endnotePr", document.m_EndnoteSettings);
        AddValue(properties, "w:type", kTypes[static_cast<size_t>(section.kind)]);
        WritePage(properties, section);
        WritePageBorders(properties, document, section);
        WritePageNumbers(properties, section);
        writeColumns(properties, section);
        // Top is the default and is not written. Anything but top and middle ends up as bottom.
        if (section.textAnchor != TextAnchor::top)
            AddValue(properties, "w:vAlign", section.textAnchor == TextAnchor::middle ? "center" : "bottom");
        if (hasTitlePage) properties.addChildElement("w:titlePg");
        if (section.isVertical) AddValue(properties, "w:textDirection", "tbRl");
        // A section without a direction of its own takes that of the document.
        if (section.isRightToLeft.value_or(document.m_bRightToLeft)) properties.addChildElement("w:bidi");
        WriteGrid(properties, section);
    });
}

// Compares each kind of page with what the section before left in m_headers and m_footers, so
// sections have to come in document order. A reference without w:type in the file counts as one
// for the default pages.
void SectionWriter::writeHeadersAndFooters(XmlElementNode& properties, const SectionFurniture& pages,
                                           XmlSource inFile) {
    const bool hasEvenPages = HasEvenPageFurniture(m_save);
    for (auto [written, set] : {std::pair(&m_headers, &pages.headers), {&m_footers, &pages.footers}}) {
        const auto write = [&, written = written](size_t page, CFrame* frame) {
            const std::vector<XmlSource> named = inFile.children(std::string(written->kind) + "Reference");
            const bool isNamed = std::ranges::any_of(named, [&](XmlSource each) {
                return each.attribute("w:type").value_or(kPageKinds[kDefaultPages]) == kPageKinds[page];
            });
            writeHeaderFooter(properties, *written, page, frame, isNamed && m_save.file);
        };
        write(kDefaultPages, set->normal.get());
        // A header for the first page is written even if the section does not show it now, so that
        // it is not lost. The same holds for even pages below.
        if (pages.titlePage || set->first) write(kFirstPage, set->first.get());
        // Once any section has separate even pages, readers look for an even header in all of
        // them. A section without the distinction names its normal frame again; if that frame
        // already has a part, the lookup in writeHeaderFooter returns the same id.
        const bool takesNormal = hasEvenPages && !pages.evenAndOdd;
        if (hasEvenPages || set->even) write(kEvenPages, (takesNormal ? set->normal : set->even).get());
    }
    // writeSettings reads this, so the sections have to be written before the settings. The count
    // runs over all sections, so a later one without headers does not reset it.
    m_save.hasHeader = m_headers.partCount > 0;
}

// Two missing frames are the same pointer, and so the same text.
bool SectionWriter::haveSameText(CFrame* a, CFrame* b) {
    return a == b || FramesHaveSameText(m_save.document, a, b);
}

// Where there is none after one, an empty one ends it. What the file names for this section stays one of its
// own.
void SectionWriter::writeHeaderFooter(XmlElementNode& properties, Furniture& furniture, size_t page,
                                      CFrame* frame, bool isNamed) {
    // The inherited frame is replaced even when nothing is written, as the next section compares
    // itself with this one. Without a reference, readers take the header of the section before, so
    // equal text needs none.
    CFrame* inherited = std::exchange(furniture.inherited[page], frame);
    if (haveSameText(inherited, frame) && !(isNamed && frame)) return;
    const std::string kind = furniture.kind;
    const SourceFilePart* source = m_save.file.findPartOf(frame);
    // Two frames share a part if they came from the same part of the file and still have the same
    // text. Once one of them is edited, it gets a part of its own.
    const auto written = std::ranges::find_if(furniture.written, [&](const auto& other) {
        const SourceFilePart* part = m_save.file.findPartOf(other.first);
        return other.first == frame ||
               (source && part && source->name() == part->name() && haveSameText(other.first, frame));
    });
    std::string id = written == furniture.written.end() ? "" : written->second;
    if (id.empty()) {
        // The name from the file is tried first. If it is taken, numbers are tried until one is
        // free: with word/header1.xml and word/header2.xml in the package, a new header becomes
        // word/header3.xml.
        std::string name = source ? source->name() : "";
        while (name.empty() || m_save.pkg.hasPart(name))
            name = "word/" + kind + std::to_string(++furniture.partCount) + ".xml";
        if (source) m_save.pkg.announcePart(name, m_save.file.package(), source->name());
        PartWriter part(m_save, name, kind, furniture.root, source);
        // Lists in a part of the file are counted from fresh counters while it is written, apart
        // from those of the body.
        std::optional<ScopedValue<word::ListCounters>> ownLists;
        if (source) ownLists.emplace(m_save.file.lists().counters(), word::ListCounters());
        // Without a frame there is no first line to collect from. This makes the empty part that
        // ends an inherited header or footer.
        StoryWriter(part, part.root(), source ? source->root() : XmlSource())
            .writeText(CollectParagraphs(frame ? frame->getFirstLine() : nullptr));
        part.finish();
        id = m_save.pkg.relate(kMainPart, OfficeRelationshipType(kind), name);
        // Remembered for the later sections and page kinds that use the same frame.
        furniture.written.emplace_back(frame, id);
    }
    properties.addChildElement("w:" + kind + "Reference")
        .addAttribute("w:type", kPageKinds[page])
        .addAttribute("r:id", id);
}

}  // namespace kx::docx_writer
