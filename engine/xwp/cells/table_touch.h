// Touch handling for the table with the caret or the selected cells: selecting cells, rows and columns, and
// dragging the lines between them. Points are pixels of the view.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;

struct TableDrag {
    // A drag for cells begins in a text, where a tap places the caret; one for whole cells before it.
    enum class Target : uint8_t { cells, wholeCells, rows, columns, rowEdge, columnEdge, blockEdge };

    Target target = Target::cells;
    int32_t cellId = 0;  // the first cell of a new block, or the one with the dragged edge
    VxPoint down;
    int32_t delta = 0;  // of that edge, in twips
    bool hasMoved = false;
};

// Starts dragging at a line or outer edge of the table, at a handle of the block, or in the caret's cell.
bool beginTableDrag(CWpDocument& document, VxPoint point);
void moveTableDrag(CWpDocument& document, VxPoint point);
// False for a tap that must be handled by the text.
bool endTableDrag(CWpDocument& document);

// The positions at which the app shows the handles of the block.
struct BlockHandles {
    VxPoint start;  // its first corner, and the one by which it is extended
    VxPoint end;
    std::optional<VxPoint> column;  // that drag its outer and bottom edges, if it is a rectangle
    std::optional<VxPoint> row;
    bool isRightToLeft = false;
};
std::optional<BlockHandles> getBlockHandles(const CWpDocument& document);

}  // namespace kx
