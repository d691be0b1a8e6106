// The lines and shading of cells. Commands as in table_commands.h.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/xwp/table/borders.h"

namespace kx {

class CWpDocument;

// The lines of a block of cells, used as bits of a mask and as array indexes.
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
    uint32_t mask = 0;  // the lines that are set
    std::array<CBorderLine, kCellLineCount> lines;
    // The properties that a command changes.
    bool setsKind = false;
    bool setsWidth = false;
    bool setsColor = false;
    std::optional<uint32_t> shading;  // kNoColor for none
};

// The adjacent sides of the cells around the block are changed, too, unless they are longer than the block's
// side.
bool applyCellFormat(CWpDocument& document, const CellFormatRecord& format);
// Applies to the table with the selected cells or the caret, or the selected table.
bool setTableStyle(CWpDocument& document, int32_t styleId);

struct CellFormatSummary : CellFormatRecord {
    uint32_t existing = 0;  // the lines that are possible in the block
};
// The mask has the lines that are visible and equal in all cells. Nothing outside of tables.
std::optional<CellFormatSummary> summarizeForQuery(CWpDocument& document);

}  // namespace kx
