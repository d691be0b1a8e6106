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
    // At a line or edge of the table a finger that moves at once scrolls. It must have rested there before.
    bool needsRest = false;
};

// Starts dragging at a handle of the block or within it, or, once the finger has rested, at a line or outer
// edge of the table with the caret.
bool beginTableDrag(CWpDocument& document, VxPoint point);
// The finger has rested. False when there is nothing to drag.
bool holdTableDrag(CWpDocument& document);
void moveTableDrag(CWpDocument& document, VxPoint point);
// A selection that begins in the text of a cell takes whole cells as soon as the finger is in another one.
// False while it is text.
bool selectFromCell(CWpDocument& document, VxPoint point);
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
