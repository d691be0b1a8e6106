// Builds the model's table from the rows of a file: frames for its cells, merged as in the file, with their
// borders, margins and shading. Lengths are twips.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/office/word/borders.h"
#include "engine/office/word/placement.h"
#include "engine/office/word/shading.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::word {

enum class VerticalMerge : uint8_t { none, restart, continuation };
// With the values of CFrame::m_nTextDirection.
enum class TextDirection : uint8_t { lrTb, lrTbV, tbRlV, tbRl, btLr };

struct CellSource {
    int32_t left = 0;  // from the edge of the table
    int32_t right = 0;
    VerticalMerge vMerge = VerticalMerge::none;
    Borders borders;
    std::optional<Shading> shading;
    FrameInsets margins;
    TextAnchor vAlign = TextAnchor::top;
    TextDirection direction = TextDirection::lrTb;
    bool hidesMark = false;  // CTableCell::m_bHidesMark

    std::unique_ptr<CLineList> body;  // null for a filler
    int64_t estimatedHeight = 0;
    bool hasContent = false;
};

struct RowSource {
    int32_t height = 0;
    bool hasExactHeight = false;
    bool cantSplit = false;
    Borders borders;  // the table's borders, as they apply to this row
    std::vector<CellSource> cells;
};

struct TablePosition {
    Placement placement;
    FrameInsets distances;  // to the text around it
};

struct TableSource {
    std::vector<RowSource> rows;  // no row may be empty
    int32_t headerRows = 0;
    int32_t styleId = 1;  // CTable::m_nStyleId
    bool rightToLeft = false;
    std::optional<TablePosition> position;  // of a floating table
    ParaAlign align = ParaAlign::left;      // left means the start of the text
    int32_t indent = 0;
    int32_t shareOfColumn = 0;  // DocumentFilter::shareOfColumn
};

struct BuiltTable {
    std::unique_ptr<CFrame> frame;  // null for a table without cells
    int64_t estimatedHeight = 0;
};

// Moves the texts of the cells to the new table. A floating table that would not fit on one page becomes
// inline, so that it can be divided. The text of a cell that is covered by a merged cell is appended to that
// one's text.
BuiltTable buildTable(CWpDocument& document, const Room& room, TableSource& table);

// Creates the separate line for an inline table.
std::unique_ptr<CLine> newAnchorLine(CWpDocument& document, const TableSource& table,
                                     std::unique_ptr<CFrame> frame);

}  // namespace kx::word
