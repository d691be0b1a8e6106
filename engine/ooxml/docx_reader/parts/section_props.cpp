/*
 * Collects the page layout of a section from the children of w:sectPr, on top of the defaults in
 * the class. startElement hands the contents of note and border elements to handlers of their own
 * and passes the others to readPage, which takes the attributes of one element at a time.
 * ReadSectionProps runs the same handler over a piece of markup held in memory. References to
 * headers and footers that a section lacks are filled in separately, by mergeHeaderFooterRefs.
 */
#include "engine/ooxml/docx_reader/parts/section_props.h"

#include <algorithm>

#include "engine/common/stream/text_bytes.h"
#include "engine/common/xml/xml_reader.h"
#include "engine/ooxml/docx_reader/parts/values.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

using Props = DocxSectionProps;

// In twips, a tenth of an inch. Smaller pages are ignored in readPage.
constexpr int32_t kSmallestPage = 144;
// The limit for the first number of both pages and notes.
constexpr int32_t kHighestStart = 32767;

// clang-format off
constexpr Named<BreakKind> kSectionTypes[] = {
    {"nextPage", BreakKind::page}, {"nextColumn", BreakKind::column}, {"continuous", BreakKind::continuous},
    {"evenPage", BreakKind::evenPage}, {"oddPage", BreakKind::oddPage}};
constexpr Named<Props::Grid> kGrids[] = {
    {"lines", Props::Grid::lines}, {"linesAndChars", Props::Grid::linesAndChars},
    {"snapToChars", Props::Grid::snapToChars}};
// Attributes of w:pgMar, with their prefix because they are looked up by full name. The distances
// of header and footer and the gutter are stored in the same element as the margins.
constexpr Named<int32_t Props::*> kMargins[] = {
    {"w:left", &Props::marginLeft}, {"w:top", &Props::marginTop}, {"w:right", &Props::marginRight},
    {"w:bottom", &Props::marginBottom}, {"w:header", &Props::headerDistance},
    {"w:footer", &Props::footerDistance}, {"w:gutter", &Props::gutter}};
constexpr Named<std::string DocxHeaderFooterRefs::*> kReferenceTypes[] = {
    {"default", &DocxHeaderFooterRefs::normal}, {"first", &DocxHeaderFooterRefs::first},
    {"even", &DocxHeaderFooterRefs::even}};
constexpr Named<TextAnchor> kVerticalAlignments[] = {
    {"top", TextAnchor::top}, {"center", TextAnchor::middle}, {"bottom", TextAnchor::bottom}};
constexpr Named<word::Orientation> kOrientations[] = {
    {"portrait", word::Orientation::portrait}, {"landscape", word::Orientation::landscape}};
constexpr Named<word::BorderedPages> kBorderedPages[] = {
    {"allPages", word::BorderedPages::all}, {"firstPage", word::BorderedPages::first},
    {"notFirstPage", word::BorderedPages::allButFirst}};
// Lists just the vertical directions; readPage takes a value that is not found here as horizontal.
constexpr Named<bool> kVerticalFlows[] = {{"tbRl", true}, {"tbRlV", true}, {"rl", true}, {"rlV", true}};
// clang-format on

void ReadReference(const AttributeReader& attributes, DocxHeaderFooterRefs& refs) {
    // The calls bind tighter than `.*`, so the member is chosen first and then assigned. A missing
    // or unknown type counts as "default".
    refs.*attributes.choice("w:type", kReferenceTypes).value_or(&DocxHeaderFooterRefs::normal) =
        attributes.text("r:id");
}

}  // namespace

// Looks back one section only, so `before` must have been merged itself: if section 1 has a header
// and sections 2 and 3 have none, section 3 gets it only after section 2 did.
void DocxHeaderFooterRefs::mergeHeaderFooterRefs(const DocxHeaderFooterRefs& before) {
    for (const auto& [type, id] : kReferenceTypes)
        if ((this->*id).empty()) this->*id = before.*id;
}

// Reads the children of w:footnotePr or w:endnotePr, one per call.
void DocxNoteProps::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    event.skip = true;
    if (name == "numFmt") numFmt = DocxNumberFormatCode(attributes.text("w:val"));
    // Other ways of restarting, such as "eachSect", are not told apart from continuous numbering.
    if (name == "numRestart") restartsEachPage = attributes.text("w:val") == "eachPage";
    if (name == "numStart") numStart = attributes.number("w:val", 0, kHighestStart);
}

// The three elements handled first have children of their own, which go to another handler; what
// remains is described by attributes.
void DocxSectionProps::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "footnotePr") {
        HandChildrenTo(footnoteProps, event);
    } else if (name == "endnotePr") {
        HandChildrenTo(endnoteProps, event);
    } else if (name == "pgBorders") {
        const AttributeReader attributes(event);
        // A missing w:offsetFrom gives false, so the borders are then measured from the text.
        hasBordersAtEdges = attributes.text("w:offsetFrom") == "page";
        attributes.update("w:display", kBorderedPages, borderedPages);
        HandChildrenTo(pageBorders, event);
    } else {
        readPage(name, AttributeReader(event));
        // The w:col children of w:cols must come back to this method, so that element alone is
        // entered.
        event.skip = name != "cols";
    }
}

DocxSectionProps ReadSectionProps(std::string_view element) {
    // The parser reports w:sectPr itself first. Given directly to DocxSectionProps, it would be an
    // unknown name and be skipped with its contents, so this handler takes it and passes on the
    // children.
    class Root : public ElementHandler {
    public:
        void startElement(ElementEvent& event) override { HandChildrenTo(props, event); }
        DocxSectionProps props;
    };
    CMemStream input(AsBytes(element));
    Root root;
    SaxParseStream(input, {&root});
    // A member of a local object is not moved implicitly; without std::move the result would be
    // copied.
    return std::move(root.props);
}

// Called for a child of w:sectPr and for each w:col inside w:cols. Names without a branch change
// nothing.
void DocxSectionProps::readPage(std::string_view name, const AttributeReader& attributes) {
    if (name == "pgSz") {
        const std::optional<int32_t> width = ReadTwips(attributes, "w:w"),
                                     height = ReadTwips(attributes, "w:h");
        // An empty optional compares as less than a number, so a missing size fails the test as
        // well and the dereference is valid. A width of 100 twips leaves the 11906 of A4.
        if (width >= kSmallestPage) pageWidth = *width;
        if (height >= kSmallestPage) pageHeight = *height;
        SetIfGiven(paperCode, attributes.number("w:code"));
        attributes.update("w:orient", kOrientations, orientation);
    } else if (name == "pgMar") {
        for (const auto& [side, margin] : kMargins) SetIfGiven(this->*margin, ReadTwips(attributes, side));
    } else if (name == "type") {
        attributes.update("w:val", kSectionTypes, sectionType);
    } else if (name == "cols") {
        // These attributes arrive before the w:col children, whose branch relies on equalWidth
        // being known.
        SetIfGiven(columnCount, attributes.number("w:num", 1, CPageSetup::kMaxColumns));
        SetIfGiven(columnSpace, ReadTwips(attributes, "w:space", 0));
        SetIfGiven(equalWidth, attributes.flag("w:equalWidth"));
        SetIfGiven(hasColumnLines, attributes.flag("w:sep"));
    } else if (name == "col") {
        columns.push_back({ReadTwips(attributes, "w:w", 1).value_or(columnSpace),
                           ReadTwips(attributes, "w:space", 0).value_or(0)});
        // Columns of different widths need not be counted in w:num.
        const int32_t listed = std::min(static_cast<int32_t>(columns.size()), CPageSetup::kMaxColumns);
        // Grows with the list: with equalWidth off and no w:num, three w:col elements raise the
        // count from 1 to 2 and then 3. With w:num="4" it stays 4. The limit applies to the count,
        // not to the vector.
        if (!equalWidth) columnCount = std::max(columnCount, listed);
    } else if (name == "docGrid") {
        SetIfGiven(linePitch, ReadTwips(attributes, "w:linePitch", 0));
        // A grid needs a distance between its lines: "lines" without a positive w:linePitch leaves
        // the type at none.
        if (linePitch > 0) attributes.update("w:type", kGrids, docGridType);
    } else if (name == "pgNumType") {
        // Assigned even if empty, which means that the section gives no first number of its own.
        pageNumberStart = attributes.number("w:start", 0, kHighestStart);
        pageNumberFormat = DocxNumberFormatCode(attributes.text("w:fmt"));
    } else if (name == "headerReference" || name == "footerReference") {
        // An element names one type, so a section with different first and even pages has several
        // of them, each filling one slot.
        ReadReference(attributes, name == "headerReference" ? headerRefs : footerRefs);
    } else if (name == "titlePg") {
        titlePage = ReadOnOff(attributes);
    } else if (name == "textDirection") {
        // An absent or horizontal value, such as "lrTb", gives false.
        isVertical = attributes.choice("w:val", kVerticalFlows).value_or(false);
    } else if (name == "vAlign") {
        attributes.update("w:val", kVerticalAlignments, vAlign);
    } else if (name == "bidi") {
        bidi = ReadOnOff(attributes);
    }
}

}  // namespace kx::docx
