// The pages of a section (w:sectPr, ECMA-376 17.6). The defaults are those of an A4 page.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/common/xml/xml_values.h"
#include "engine/office/word/section_pages.h"
#include "engine/ooxml/docx_reader/parts/borders.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/section_break.h"

namespace kx::docx {

// The relationship ids of a section's headers, or of its footers; empty for missing ones.
struct DocxHeaderFooterRefs {
    std::string normal;
    std::string first;
    std::string even;

    // Missing ones are those of the section before.
    void mergeHeaderFooterRefs(const DocxHeaderFooterRefs& before);
};

// The handler of w:footnotePr and w:endnotePr.
class DocxNoteProps : public ElementHandler {
public:
    std::optional<NumberFormat> numFmt;
    std::optional<int32_t> numStart;
    bool restartsEachPage = false;

    void startElement(ElementEvent& event) override;
};

class DocxSectionProps : public ElementHandler {
public:
    enum class Grid : uint8_t { none, lines, linesAndChars, snapToChars };

    BreakKind sectionType = BreakKind::page;
    int32_t pageWidth = 11906;
    int32_t pageHeight = 16838;
    int32_t paperCode = 0;  // the paper code for printers
    word::Orientation orientation = word::Orientation::portrait;
    int32_t marginLeft = 1440;
    int32_t marginTop = 1701;
    int32_t marginRight = 1440;
    int32_t marginBottom = 1440;
    int32_t headerDistance = 851;
    int32_t footerDistance = 992;
    int32_t gutter = 0;
    int32_t columnCount = 1;
    int32_t columnSpace = 425;
    bool hasColumnLines = false;
    bool equalWidth = true;
    std::vector<word::Column> columns;
    Grid docGridType = Grid::none;
    int32_t linePitch = 0;
    std::optional<int32_t> pageNumberStart;
    NumberFormat pageNumberFormat = NumberFormat::decimal;
    DocxHeaderFooterRefs headerRefs;
    DocxHeaderFooterRefs footerRefs;
    bool titlePage = false;
    bool bidi = false;
    bool isVertical = false;
    TextAnchor vAlign = TextAnchor::top;
    DocxNoteProps footnoteProps;
    DocxNoteProps endnoteProps;
    DocxBorders pageBorders;
    bool hasBordersAtEdges = false;
    word::BorderedPages borderedPages = word::BorderedPages::all;

    void startElement(ElementEvent& event) override;

private:
    void readPage(std::string_view name, const AttributeReader& attributes);
};

// Reads the text of a single w:sectPr element.
DocxSectionProps ReadSectionProps(std::string_view element);

}  // namespace kx::docx
