// The lines and shading of cells. Commands as in table_commands.h.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/xwp/table/borders.h"

namespace kx {

class CWpDocument;

// The lines of a block of cells, as bits of a mask and as places in an array.
enum CellLine : uint8_t {
    kLeftLine,
    kTopLine,
    kRightLine,
    kBottomLine,
    kInnerVertical,
    kInnerHorizontal,
    kDownDiagonal,
    kUpDiagonal,
    kCellLineCount
};
constexpr uint32_t kStraightLines = 0x3F;

struct CellFormatRecord {
    uint32_t mask = 0;  // which of the lines count
    std::array<CBorderLine, kCellLineCount> lines;
    // What of those lines a command sets.
    bool setsKind = false;
    bool setsWidth = false;
    bool setsColor = false;
    std::optional<uint32_t> shading;  // kNoColor for none
};

// The cells around the block get its outer lines too, unless they reach beyond it.
bool applyCellFormat(CWpDocument& document, const CellFormatRecord& format);
// Of the table with the selected cells or the caret, or the selected one.
bool setTableStyle(CWpDocument& document, int32_t styleId);

struct CellFormatSummary : CellFormatRecord {
    uint32_t existing = 0;  // the lines that the block has a place for
};
// The mask has the lines that are drawn, and the same everywhere. Nothing outside of tables.
std::optional<CellFormatSummary> summarizeForQuery(CWpDocument& document);

// ---- The codes of the app's border dialog; 0 is no line.

int32_t LineCodeFromBorder(const CBorderLine& line);
CBorderLine BorderFromLineCode(int32_t code);

}  // namespace kx
