/*
 * Walks cell by cell from a start, clamped into the sheet, to where a jump in one direction lands:
 * with values in A1:A3 and A7, going down from A1 gives A3, from A3 A7, and from A7 the last row.
 */
#include "engine/sheet/model/cells/data_edge.h"

#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

CellPosition findDataEdge(const xlsSheet& sheet, Direction direction, CellPosition from) {
    auto stepped = [direction](CellPosition cell) {
        cell.row += (direction == Direction::down) - (direction == Direction::up);
        cell.col += (direction == Direction::right) - (direction == Direction::left);
        return cell;
    };
    auto isFilled = [&](CellPosition cell) { return sheet.hasValue(cell.row, cell.col); };

    CellPosition at{std::clamp(from.row, 0, kLastRow), std::clamp(from.col, 0, kLastColumn)};
    if (isFilled(at) && isFilled(stepped(at))) {
        while (isFilled(stepped(at))) at = stepped(at);
        return at;
    }
    // Steps before it tests, so that a filled start is not its own result.
    while (stepped(at).isValid()) {
        at = stepped(at);
        if (isFilled(at)) break;
    }
    return at;
}

}  // namespace kx::sheet
