/*
 * Turns a table that page breaks may have cut into one continuous set of cell rectangles, and
 * answers questions about them. TableGrid stacks the parts below one another, joins the pieces of
 * each cut cell and then evens out the column edges, so that later code can compare edges for
 * equality. CellBlock picks the cells that belong to a rectangle out of such a grid, and
 * GetGridRows sorts a list of cells into rows. The rectangles are copies, so changing them does
 * not move a cell.
 */
#include "engine/xwp/cells/table_grid.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <set>

#include "engine/image/bitmap/pixel_copy.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

int32_t GetCellId(CTableCell& cell) {
    // A later piece answers with the id of the first one, because the grid has an entry only for
    // that. If no first piece is found, the cell stands for itself.
    const CTableCell* first = cell.hasPrevPiece() ? FindFirstPiece(cell) : nullptr;
    return getLastingId(*(first ? first : &cell)->getFrame());
}

// Files often have the edges of one column at slightly different places in different rows. They become one
// edge, unless there is a cell between them.
static void AlignColumns(std::vector<GridCell>& cells) {
    constexpr int32_t kNear = 60;
    std::map<int32_t, int32_t> edges;  // and where they are then
    for (const GridCell& at : cells) edges[at.rect.left] = edges[at.rect.right] = 0;
    int32_t column = edges.empty() ? 0 : edges.begin()->first;
    for (auto& [edge, aligned] : edges) {
        // The distance is measured from the first edge of a column, so a chain of small steps
        // cannot drift. Of the edges 1000, 1040 and 1070, the second becomes 1000, but the third
        // is 70 away and begins a new column. A cell from 1000 to 1040 would keep these two apart,
        // or it would lose its width.
        const bool isSame = edge - column <= kNear && std::ranges::none_of(cells, [&](const GridCell& at) {
                                return at.rect.left >= column && at.rect.right <= edge;
                            });
        aligned = column = isSame ? column : edge;
    }
    for (GridCell& at : cells) {
        at.rect.left = edges[at.rect.left];
        at.rect.right = edges[at.rect.right];
    }
}

TableGrid::TableGrid(CTable& table) {
    for (CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        if (!part->getFirstCell()) continue;
        // A later part has room for the repeated heading rows above its own rows.
        const VxPoint shift(-part->getRect().left, m_bounds.bottom - part->getFirstCell()->getTop());
        // If the parts so far end at 5000 and this one's first cell is at 1800, 3200 is added to
        // every top and bottom. The shift stays fixed while the bounds grow with each cell.
        for (CTableCell* cell : part->getCells()) {
            const VxRect rect = VxRect(cell->getRect()).offsetByPoint(shift);
            m_bounds.bottom = std::max(m_bounds.bottom, rect.bottom);
            if (!cell->hasPrevPiece()) {
                m_cells.push_back({cell, rect});
            } else if (const GridCell* first = find(GetCellId(*cell))) {
                // A later piece lengthens the entry of its first piece instead of adding one of
                // its own.
                m_cells[first - m_cells.data()].rect.bottom = rect.bottom;
            }
        }
    }
    AlignColumns(m_cells);
    for (const GridCell& at : m_cells) m_bounds.unite(at.rect);
}

const GridCell* TableGrid::find(int32_t frameId) const {
    const auto found = std::ranges::find(
        m_cells, frameId, [](const GridCell& at) { return getLastingId(*at.cell->getFrame()); });
    return found == m_cells.end() ? nullptr : &*found;
}

const GridCell* TableGrid::findAt(VxPoint point) const {
    // Right and bottom edges are excluded, so a point on a shared edge belongs to the cell after
    // or below it, and no point is in two adjoining cells.
    const auto found = std::ranges::find_if(m_cells, [&](const GridCell& at) {
        return at.rect.left <= point.x && point.x < at.rect.right && at.rect.top <= point.y &&
               point.y < at.rect.bottom;
    });
    return found == m_cells.end() ? nullptr : &*found;
}

std::vector<GridCell> TableGrid::getPartsIn(const VxRect& lines) const {
    std::vector<GridCell> parts;
    for (const GridCell& at : m_cells)
        if (const VxRect part = Overlap(at.rect, lines); HasInside(part)) parts.push_back({at.cell, part});
    std::ranges::stable_sort(parts, {}, [](const GridCell& at) { return at.rect.top; });
    return parts;
}

std::vector<GridRow> GetGridRows(const std::vector<GridCell>& cells, bool isRightToLeft) {
    std::vector<GridRow> rows;
    for (const GridCell& at : cells) {
        // The cells must come ordered by their top edges, as each change of top begins a row. A
        // cell from 0 to 900 is copied into the row at 300 and from there into the one at 600,
        // with its full rectangle.
        if (rows.empty() || rows.back().top != at.rect.top) {
            GridRow row{at.rect.top, {}};
            if (!rows.empty())
                std::ranges::copy_if(rows.back().cells, std::back_inserter(row.cells),
                                     [&](const GridCell& above) { return above.rect.bottom > row.top; });
            rows.push_back(std::move(row));
        }
        rows.back().cells.push_back(at);
    }
    for (GridRow& row : rows)
        std::ranges::stable_sort(
            row.cells, {}, [&](const GridCell& at) { return isRightToLeft ? -at.rect.right : at.rect.left; });
    return rows;
}

static VxRect BoundsOf(const std::vector<GridCell>& cells) {
    VxRect bounds = cells.empty() ? VxRect(0, 0, 0, 0) : cells.front().rect;
    for (const GridCell& at : cells) bounds.unite(at.rect);
    return bounds;
}

CellBlock::CellBlock(const TableGrid& grid, const VxRect& rect) : lines(rect) {
    for (const GridCell& at : grid.getCells()) {
        // A cell with exactly this rectangle is taken even if it has no width or height, which
        // would otherwise put it beside or below.
        const bool isBeside = at.rect != rect && (at.rect.right <= rect.left || at.rect.left >= rect.right);
        // For lines from 300 to 600, a cell from 0 to 900 is left out, while one from 300 to 900
        // is taken whole and extends the bounds to 900.
        if (isBeside || at.rect.top < rect.top || (at.rect.top >= rect.bottom && at.rect != rect)) continue;
        cells.push_back(at);
    }
    bounds = BoundsOf(cells);
}

void CellBlock::keepWithinLines() {
    std::erase_if(cells, [&](const GridCell& at) { return !lines.contains(at.rect); });
    bounds = BoundsOf(cells);
}

VxRect CellBlock::getOutline() const { return Overlap(bounds, lines); }

bool CellBlock::contains(const CTableCell* cell) const {
    return std::ranges::find(cells, cell, &GridCell::cell) != cells.end();
}

bool CellBlock::isRectangular() const {
    auto areaOf = [](const VxRect& rect) {
        return int64_t{rect.right - rect.left} * (rect.bottom - rect.top);
    };
    // As cells of a grid do not overlap, equal areas mean that there is no hole. The sum needs 64
    // bits: 12000 by 200000 twips is already 2.4 billion.
    int64_t covered = 0;
    for (const GridCell& at : cells) covered += areaOf(at.rect);
    return !cells.empty() && covered == areaOf(bounds);
}

int32_t CellBlock::countColumns() const {
    // A cell counts only in the row where it starts. Tops of 0, 0, 300, 300 and 300 give 3.
    std::map<int32_t, int32_t> inRow;
    for (const GridCell& at : cells) ++inRow[at.rect.top];
    return cells.empty() ? 0 : std::ranges::max(inRow | std::views::values);
}

static std::vector<int32_t> EdgesOf(const std::vector<GridCell>& cells, int32_t VxRect::*side) {
    std::set<int32_t> edges;
    for (const GridCell& at : cells) edges.insert(at.rect.*side);
    return {edges.begin(), edges.end()};
}

// The far edge of the block is not among them: columns from 0 to 1000 and from 1000 to 2500 give 0
// and 1000.
std::vector<int32_t> CellBlock::getColumnEdges() const { return EdgesOf(cells, &VxRect::left); }
std::vector<int32_t> CellBlock::getRowEdges() const { return EdgesOf(cells, &VxRect::top); }

}  // namespace kx
