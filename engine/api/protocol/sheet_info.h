// Information about sheets, cells and the selected chart for the app's spreadsheet screens. A refused query
// returns the defaults. Texts are UTF-8, and colors are 0xBBGGRR with all bits set for none.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/api/protocol/events_sheet.h"
#include "engine/common/geometry.h"

namespace kx {

// A cell range, and its rectangle on the screen.
struct SheetRange {
    CellRange cells;
    VxRect place{0, 0, 0, 0};
};

struct VxSheetInfo {
    std::string name;
    bool isProtected = false;
    bool hasFrozenPanes = false;
    bool showsPageBreaks = false;
    bool isRightToLeft = false;
};

// The positions for the app's cell editor and handles. All values of a range that does not apply are -1.
struct VxCellInfo {
    SheetRange rowHeader;
    SheetRange columnHeader;
    uint16_t rowHeight = 0;  // both in points; 0 where the selected ones differ, 65535 without a selection
    uint16_t columnWidth = 0;
    SheetRange active;
    SheetRange selected;
    SheetRange text;  // the range covered by the text of the active cell, including overflow
};

// The common format of the selected cells.
struct VxCellFormatInfo {
    SheetFormatEvent number;
    SheetAlignmentEvent alignment;
    std::string font;
    int32_t fontSize = 0;  // points
    uint32_t fontColor = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;
    uint32_t fontMask = 0;                   // which of the font's values are the same in all of them
    uint32_t borderStyles = 0;               // four bits for each edge
    std::array<uint32_t, 6> borderColors{};  // left, top, right, bottom, inner vertical, inner horizontal
    uint32_t fillColor = 0;
    uint32_t cellType = 0;
    bool wrap = false;
};

// Title, legend, the third text, the titles of the second and the first axis, and the data labels.
struct VxChartFonts {
    static constexpr size_t kCount = 6;

    std::array<std::optional<std::string>, kCount> names;  // none when the query is refused
    std::array<int32_t, kCount> sizes{};                   // twips
};

}  // namespace kx
