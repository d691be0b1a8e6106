// Where a jump to the edge of the data ends.
#pragma once

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

enum class Direction : uint8_t { left, right, up, down };

// Inside a run of values, its last; else the next value, or the edge of the sheet.
CellPosition findDataEdge(const xlsSheet& sheet, Direction direction, CellPosition from);

}  // namespace kx::sheet
