// The section that starts at a line: the page format from there on. The line owns it, and the layout applies
// it to the pages that the section reaches: once, until CLine::m_bSectionApplied is cleared. Lengths are
// twips.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/xwp/model/page_setup.h"
#include "engine/xwp/text/number_format.h"

namespace kx {

enum class TextAnchor : uint8_t;

enum class BreakKind : uint8_t { page = 0, column = 1, continuous = 2, evenPage = 3, oddPage = 4 };

// Frames of the type header, or footer, that are on no page: each page of the section gets a copy of one.
// The layout gives that its place and height. Null where the pages have none. Those of kinds of pages that the
// section does not set apart at present are kept, too.
struct HeaderFooterSet {
    std::shared_ptr<CFrame> normal;
    std::shared_ptr<CFrame> first;
    std::shared_ptr<CFrame> even;
};

struct SectionFurniture {
    HeaderFooterSet headers;
    HeaderFooterSet footers;
    bool titlePage = false;   // the section's first page takes `first`
    bool evenAndOdd = false;  // pages with an even number take `even`
};

struct CSectionBreak {
    CPageSize pageSize;
    int32_t marginLeft = 0;  // a negative margin counts by its size
    int32_t marginTop = 0;
    int32_t marginRight = 0;
    int32_t marginBottom = 0;
    int32_t headerDistance = 0;  // from the page's edge
    int32_t footerDistance = 0;
    int32_t gutter = 0;
    bool mirrorsMargins = false;  // of pages with even numbers, as in a bound book

    BreakKind kind = BreakKind::page;
    int32_t columnCount = 1;
    int32_t columnGap = 0;
    bool equalWidth = true;
    std::vector<int32_t> columnWidths;  // one for each column, when they differ
    std::vector<int32_t> columnGaps;
    bool hasColumnLines = false;  // between them

    int32_t gridType = 0;  // 0 for no document grid
    int32_t linePitch = 0;
    int32_t masterPage = 0;       // its number, 0 for none
    int32_t firstMasterPage = 0;  // that of the section's first page, 0 for the same

    // Without it, a page keeps its header and footer, and a new page copies those of the page before it.
    std::optional<SectionFurniture> furniture;
    std::optional<int32_t> firstPageNumber;  // nothing when the numbers go on
    NumberFormat pageNumberFormat = NumberFormat::decimal;
    TextAnchor textAnchor{};  // where text stands that does not fill its page
    // Lines run down the page and follow each other from the right. The columns then lie one below the other,
    // and their widths are heights.
    bool isVertical = false;
    std::optional<bool> isRightToLeft;  // its first column is on the right; nothing when as in the document
};

}  // namespace kx
