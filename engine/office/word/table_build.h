// From the rows of a table that is read to the model's table: frames for its cells, merged as the file says,
// with their borders, margins and shading. Lengths are twips.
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
// In the numbers of CFrame::m_nTextDirection.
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

    std::unique_ptr<CLineList> body;  // null for one that only fills the row
    int64_t estimatedHeight = 0;
    bool hasContent = false;
};

struct RowSource {
    int32_t height = 0;
    bool hasExactHeight = false;
    bool cantSplit = false;
    Borders borders;  // the table's, as they hold in this row
    std::vector<CellSource> cells;
};

struct TablePosition {
    Placement placement;
    FrameInsets distances;  // to the text around it
};

struct TableSource {
    std::vector<RowSource> rows;  // each has cells
    int32_t headerRows = 0;
    bool rightToLeft = false;
    std::optional<TablePosition> position;  // of a floating table
    ParaAlign align = ParaAlign::left;      // left is the start of the text
    int32_t indent = 0;
};

struct BuiltTable {
    std::unique_ptr<CFrame> frame;  // null for a table without cells
    int64_t estimatedHeight = 0;
};

// Takes the texts of its cells. A floating table that would not fit on one page goes into the text instead,
// where it can be divided. Text in a cell that a merge covers goes behind that of the merged cell.
BuiltTable buildTable(CWpDocument& document, const Room& room, TableSource& table);

// The line of its own that an inline table is in.
std::unique_ptr<CLine> newAnchorLine(CWpDocument& document, const TableSource& table,
                                     std::unique_ptr<CFrame> frame);

}  // namespace kx::word
