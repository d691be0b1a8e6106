// The lines between cells that a command has made neighbours. Each of the two has the line as its own: they
// must agree, since the screen shows one, files have both, and other programs may show either.
#pragma once

#include <span>
#include <vector>

#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/table/borders.h"

namespace kx {

struct RemovedBand {
    VxRect table;  // before the command
    std::vector<GridCell> cells;
};

// A line that the cell has inside the table, as it is seen: a file may give it to the neighbour alone. To be
// called before the cells are moved. There is none between gaps.
CBorderLine InnerLineOf(const TableEdit& edit, const GridCell& cell, Axis axis);
// For cells that stand one behind the other where only the first or last of them was, or all in place of it:
// its outer lines are around all of them, and `inner` is between them.
void ShareLines(std::span<CTableCell* const> cells, Axis axis, const CBorderLine& inner);
// For the cells on both sides of a removed band, of which `place` is left. At the table's edge they get the
// lines of those that were there.
void JoinLines(const TableEdit& edit, Axis axis, int32_t place, const RemovedBand& removed);

}  // namespace kx
