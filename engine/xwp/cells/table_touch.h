// What touches do to the table that has the caret or the selected cells: they select cells, rows and columns,
// and drag the lines between them. Points are pixels of the view.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;

struct TableDrag {
    enum class Target : uint8_t { cells, rows, columns, rowEdge, columnEdge, blockEdge };

    Target target = Target::cells;
    int32_t cellId = 0;  // where a new block starts, or one of whose edges is dragged
    VxPoint down;
    int32_t delta = 0;  // of that edge, in twips
    bool hasMoved = false;
};

// Starts one on a line or outer edge of the table, on a handle of the block, or in the caret's cell.
bool beginTableDrag(CWpDocument& document, VxPoint point);
void moveTableDrag(CWpDocument& document, VxPoint point);
// False for a tap that is meant for the text.
bool endTableDrag(CWpDocument& document);

// Where the app shows the handles of the block.
struct BlockHandles {
    VxPoint start;  // its first corner, and the one by which it is extended
    VxPoint end;
    std::optional<VxPoint> column;  // that drag its outer and bottom edges, if it is a rectangle
    std::optional<VxPoint> row;
    bool isRightToLeft = false;
};
std::optional<BlockHandles> getBlockHandles(const CWpDocument& document);

}  // namespace kx
