// The cells of an undivided table, in coordinates relative to its top left corner. It is invalid after the
// next layout.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CTable;
class CTableCell;

struct GridCell {
    CTableCell* cell = nullptr;  // whole, or its first piece
    VxRect rect;                 // of all its pieces
};

class TableGrid {
public:
    // From any of its parts.
    explicit TableGrid(CTable& table);

    const std::vector<GridCell>& getCells() const { return m_cells; }  // in the order of reading
    const VxRect& getBounds() const { return m_bounds; }
    // By the lasting id of its frame, and the one that holds a point. Null for none.
    const GridCell* find(int32_t frameId) const;
    const GridCell* findAt(VxPoint point) const;
    // What cells have within a rectangle, in the order of its rows.
    std::vector<GridCell> getPartsIn(const VxRect& lines) const;

private:
    std::vector<GridCell> m_cells;
    VxRect m_bounds{0, 0, 0, 0};
};

// The cells of a row in the order of reading, and those that reach into it from above.
struct GridRow {
    int32_t top = 0;
    std::vector<GridCell> cells;
};
std::vector<GridRow> GetGridRows(const std::vector<GridCell>& cells, bool isRightToLeft);

// The lasting id of a cell in the grid, also for a later piece of it.
int32_t GetCellId(CTableCell& cell);

// Some of the cells of a grid, in its order.
struct CellBlock {
    std::vector<GridCell> cells;
    VxRect bounds{0, 0, 0, 0};  // around all of them
    // The rows and columns that are meant. A merged cell may reach beyond them, and an empty place may be
    // left where one that does is not of the block.
    VxRect lines{0, 0, 0, 0};

    // The cells that intersect the rectangle and do not start above it.
    CellBlock(const TableGrid& grid, const VxRect& rect);
    CellBlock() = default;

    // Leaves out the cells that reach beyond the lines.
    void keepWithinLines();
    // Around what the lines have of the cells.
    VxRect getOutline() const;

    bool contains(const CTableCell* cell) const;
    // Whether the cells cover their bounds.
    bool isRectangular() const;
    // The cells of the row that has most.
    int32_t countColumns() const;
    // The distinct left edges and top edges, ascending.
    std::vector<int32_t> getColumnEdges() const;
    std::vector<int32_t> getRowEdges() const;
};

}  // namespace kx
