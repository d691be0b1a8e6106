// The target of a jump to the edge of the data.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

enum class Direction : uint8_t { left, right, up, down };

// The last of adjacent values; from an empty cell or the end of such a run, the next value or the edge of the
// sheet.
CellPosition findDataEdge(const xlsSheet& sheet, Direction direction, CellPosition from);

}  // namespace kx::sheet
