/*
 * Moves the edges of cells by dragging or by keys, and makes rows or columns equal in size.
 * Distances are relative to the table, and a wanted move is first limited by the cells on both
 * sides and by the page. The functions then pass the rest to editTable, which gives a callback the
 * grid to change. Columns are changed through rectangles alone, while changes of rows also set the
 * least heights of the cells.
 */
#include "engine/xwp/cells/table_edges.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/xwp/cells/cell_texts.h"
#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/undo_record.h"

namespace kx {

// Looks the edge up in a fresh grid, so the result holds only until the table changes. The callers
// read it before they start to edit.
int32_t ColumnEdge::getX() const {
    const TableGrid grid(*cell.getTable());
    const VxRect& rect = grid.find(GetCellId(cell))->rect;
    return isLeft ? rect.left : rect.right;
}

// Limits the move so that the edge stays on the page and the cells at it keep a width of 120. With
// the edge at 1000, a cell that starts at 400 allows -480, and one that ends at 1500 allows 380.
// Without a page the edge can't go right.
int32_t clampColumnMove(const ColumnEdge& moved, int32_t delta) {
    constexpr int32_t kNarrowest = 120;
    CTable& table = *moved.cell.getTable();
    const int32_t edge = moved.getX(), onPage = table.getRect().left + edge;
    int32_t least = -onPage, most = table.getPage() ? table.getPage()->m_Size.width - onPage : 0;
    const TableGrid grid(table);
    for (const auto& [other, rect] : grid.getCells()) {
        if (rect.right == edge) least = std::max(least, rect.left + kNarrowest - edge);
        if (rect.left == edge) most = std::min(most, rect.right - kNarrowest - edge);
    }
    // A cell that is narrower than 120 already would give limits that force a move. Including 0
    // prevents that: such a cell can't shrink further, but it can grow.
    return std::clamp(delta, std::min(least, 0), std::max(most, 0));
}

// Returns the distance to the first other right edge within reach of the target. With the edge at
// 1000, a move of 190 and a reach of 20, an edge at 1200 gives 200. The result isn't limited yet;
// moveColumnEdge does that.
int32_t snapColumnEdge(const ColumnEdge& moved, int32_t delta, int32_t reach) {
    const int32_t edge = moved.getX();
    const TableGrid grid(*moved.cell.getTable());
    for (const auto& [other, rect] : grid.getCells()) {
        if (rect.right != edge && std::abs(rect.right - edge - delta) <= reach) return rect.right - edge;
    }
    return delta;
}

// Moves the edge in all rows where it has this position, so what one cell loses the cell beside it
// gains. Only an outer edge changes the width of the table.
bool moveColumnEdge(CWpDocument& document, const ColumnEdge& edge, int32_t delta) {
    delta = clampColumnMove(edge, delta);
    return delta != 0 &&
           editTable(document, UndoType::tableGeometry, [delta, moved = edge.getX()](TableEdit& edit) {
               edit.moveEdges(kAcross, [&](int32_t x, bool) { return x == moved ? x + delta : x; });
           });
}

// Moves the edge only in the rows of the block. An outer edge of the table goes to moveColumnEdge
// instead, and so moves in all rows that share it.
bool moveBlockEdge(CWpDocument& document, const ColumnEdge& edge, int32_t delta) {
    const TableGrid grid(*edge.cell.getTable());
    const VxRect block = document.m_TableSelection->getBlock(grid).bounds;
    const int32_t moved = edge.getX();
    if (moved == 0 || moved == grid.getBounds().right) return moveColumnEdge(document, edge, delta);
    for (const auto& [other, rect] : grid.getCells()) {
        // A cell at the edge that is partly in these rows can't follow the move in just some of
        // them, so the move is refused before anything is changed.
        const bool isBeside =
            (rect.left == moved || rect.right == moved) && rect.top < block.bottom && rect.bottom > block.top;
        if (isBeside && (rect.top < block.top || rect.bottom > block.bottom)) return false;
    }
    delta = clampColumnMove(edge, delta);
    return delta != 0 && editTable(document, UndoType::tableGeometry, [&](TableEdit& edit) {
               for (auto& [other, rect] : edit.cells) {
                   if (rect.top < edit.block.bounds.top || rect.bottom > edit.block.bounds.bottom) continue;
                   if (rect.left == moved) rect.left += delta;
                   if (rect.right == moved) rect.right += delta;
               }
           });
}

// Making a row lower is possible at any time. An inline table may be continued on other pages, so
// only the cell has to fit the height of the text; a floating one has to end on its page. The sums
// are in 64 bits, as delta comes unchecked.
static bool canGrowBy(const CTableCell& cell, int32_t delta) {
    const CFrame& table = *cell.getTableFrame();
    const CPage* page = table.m_pPage;
    if (delta <= 0 || !page) return true;
    if (table.isInline())
        return int64_t{cell.getHeight()} + delta <= page->m_Setup.getTextHeight(page->m_Size);
    return int64_t{table.m_rcFrame.bottom} + delta <= page->m_Size.height;
}

bool moveBoundary(CWpDocument& document, CTableCell& cell, int32_t delta) {
    constexpr int32_t kLowest = 60;
    if (!canGrowBy(cell, delta)) return false;
    const int32_t id = GetCellId(cell);
    return delta != 0 && editTable(document, UndoType::tableGeometry, [&](TableEdit& edit) {
               const int32_t moved = edit.rectOf(&CellOf(document, id)).bottom;
               // Each cell that starts above the boundary keeps a height of 60. With the lowest
               // top at 600 and the boundary at 800, the move is at least -140. A row below 60
               // gives 0 here and isn't made higher.
               for (const auto& [other, rect] : edit.cells) {
                   if (rect.top < moved) delta = std::max(delta, std::min(rect.top + kLowest - moved, 0));
               }
               edit.moveEdges(kDown, [&](int32_t edge, bool) { return edge >= moved ? edge + delta : edge; });
               // The move is done, so the boundary is now found at moved + delta. The cells that
               // end there take their new height as the least one.
               for (const auto& [other, rect] : edit.cells) {
                   if (rect.bottom == moved + delta) other->m_nMinHeight = kDown.sizeOf(rect);
               }
           });
}

bool resizeByKey(CWpDocument& document, Key key) {
    constexpr int32_t kStep = MillimetresToTwips(1);
    CTableCell* cell = document.m_TableSelection->getFocusCell();
    if (cell && (key == Key::left || key == Key::right))
        return moveColumnEdge(document, *cell, key == Key::left ? -kStep : kStep);
    return cell && (key == Key::up || key == Key::down) &&
           moveBoundary(document, *cell, key == Key::up ? -kStep : kStep);
}

// ---- Equal sizes

namespace {

// Without selected cells the block is empty, so a caret alone never allows equal sizes.
CellBlock SelectedBlock(CWpDocument& document) {
    CTable* table = document.m_TableSelection->hasCells() ? GetEditedTable(document) : nullptr;
    return table ? document.m_TableSelection->getBlock(TableGrid(*table)) : CellBlock();
}

// Distributes `total` equally over the intervals between the edges. Other edges within them keep their
// relative position, and those behind are shifted.
void distribute(TableEdit& edit, Axis axis, std::vector<int32_t> edges, int32_t total) {
    // The edges are the starts of the intervals, so they are counted before the end is added.
    // Starts come from the total and not from a rounded size, which spreads the remainder: 1000 in
    // three gives 333, 667 and 1000.
    const auto count = static_cast<int32_t>(edges.size());
    edges.push_back(edit.block.bounds.*axis.end);
    edit.moveEdges(axis, [&](int32_t edge, bool) {
        if (edge <= edges.front()) return edge;
        if (edge >= edges.back()) return edge - edges.back() + edges.front() + total;
        // Finds the interval with edges[band] <= edge < edges[band + 1], so the divisor below is
        // positive. With edges at 0, 100, 600 and 900, an edge at 350 is halfway through the
        // second interval and goes to 450, halfway between 300 and 600.
        const auto band = static_cast<int32_t>(std::ranges::upper_bound(edges, edge) - edges.begin()) - 1;
        const int32_t start = MulDivRound(total, band, count), end = MulDivRound(total, band + 1, count);
        return edges.front() + start +
               MulDivRound(edge - edges[band], end - start, edges[band + 1] - edges[band]);
    });
}

void SpreadRows(CWpDocument& document, TableEdit& edit) {
    const std::vector<int32_t> edges = edit.block.getRowEdges();
    const VxRect& bounds = edit.block.bounds;
    const auto count = static_cast<int32_t>(edges.size());
    auto isInOneRow = [&](const VxRect& rect) {
        const auto next = std::ranges::upper_bound(edges, rect.top);
        return rect.top >= bounds.top && rect.bottom <= (next == edges.end() ? bounds.bottom : *next);
    };
    std::vector<CTableCell*> cells;
    // Starts with the average and rises to the highest content. Rows of 200, 300 and 400 become
    // 300 each, or 450 each if one cell needs that. Cells beside the block count too, as their
    // edges move as well, but those over several rows don't.
    int32_t height = kDown.sizeOf(bounds) / count;
    for (const auto& [cell, rect] : edit.cells) {
        if (!isInOneRow(rect)) continue;
        height = std::max(height, measureCellContentHeight(document, *cell));
        cells.push_back(cell);
    }
    // The cells were collected before this, because the old row edges no longer fit the rectangles
    // afterwards.
    distribute(edit, kDown, edges, height * count);
    for (const auto& [cell, rect] : edit.cells) {
        if (std::ranges::count(cells, cell) > 0) cell->m_nMinHeight = kDown.sizeOf(rect);
    }
}

}  // namespace

bool canDistributeRows(CWpDocument& document) { return SelectedBlock(document).getRowEdges().size() > 1; }

// Each cell has to start and end at edges that the first row has too. If that has edges at 0, 500
// and 1000, a cell below from 0 to 1000 is fine, but one that ends at 700 isn't.
bool canDistributeColumns(CWpDocument& document) {
    const CellBlock block = SelectedBlock(document);
    const auto isEdgeOfFirstRow = [&](int32_t VxRect::*side, int32_t x) {
        return std::ranges::any_of(block.cells, [&](const GridCell& at) {
            return at.rect.top == block.bounds.top && at.rect.*side == x;
        });
    };
    return block.countColumns() > 1 && std::ranges::all_of(block.cells, [&](const GridCell& at) {
               return isEdgeOfFirstRow(&VxRect::left, at.rect.left) &&
                      isEdgeOfFirstRow(&VxRect::right, at.rect.right);
           });
}

// A wish that can't be met is dropped, and the other is still carried out. Both are done in one
// edit and so in one undo step. Columns share their present width, while rows may grow.
bool distributeRowsOrColumns(CWpDocument& document, bool rows, bool columns) {
    rows = rows && canDistributeRows(document);
    columns = columns && canDistributeColumns(document);
    return (rows || columns) && editTable(document, UndoType::tableGeometry, [&](TableEdit& edit) {
               if (rows) SpreadRows(document, edit);
               if (columns)
                   distribute(edit, kAcross, edit.block.getColumnEdges(), kAcross.sizeOf(edit.block.bounds));
           });
}

}  // namespace kx
