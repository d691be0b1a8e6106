/*
 * Moves the edges of rows and columns and keeps the cells on both sides joined. For rows, a
 * context around one cell works on that cell's bottom edge within its part: it tells how far the
 * edge may go, and moving it shifts everything below. For columns, the distance from the table's
 * left identifies the edge, which moves in all parts alike. The context's own moves change only
 * rectangles and minimum heights, so a layout has to follow; setCellHeight and setColumnWidth do
 * that themselves.
 */
#include "engine/xwp/tableflow/table_resize.h"

#include <algorithm>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"

namespace kx {

// ---- Rows

CTableEdgeContext::CTableEdgeContext(CWpDocument& document, CTableCell& cell)
    : m_document(document), m_cell(cell), m_cells(cell.getTable()->getCells()) {}

// Read from the cell each time, so it changes as soon as the cell is moved; methods that move
// cells save it first.
int32_t CTableEdgeContext::getBoundary() const { return m_cell.getBottom(); }

// The row is the last one above the edge: for a cell from 0 to 900 beside others that begin at 0
// and 400, this is 400.
int32_t CTableEdgeContext::getRowTop() const {
    int32_t top = m_cell.getTop();
    for (const CTableCell* cell : m_cells) {
        if (cell->getTop() < getBoundary()) top = std::max(top, cell->getTop());
    }
    return top;
}

int32_t CTableEdgeContext::getShrinkableHeight(bool respectMinimum) const {
    constexpr int32_t kLowestRow = 360;
    int32_t free = getBoundary() - getRowTop() - kLowestRow;
    for (CTableCell* cell : m_cells) {
        // Only cells that begin above the edge and end at it or below lose height. A row of 1000
        // gives up at most 640, and 300 if a cell's text needs 700; with a respected minimum of
        // 800 it is 200.
        if (cell->getTop() >= getBoundary() || cell->getBottom() < getBoundary()) continue;
        const int32_t needed = measureCellContentHeight(m_document, *cell);
        free = std::min(free,
                        cell->getHeight() - (respectMinimum ? std::max(needed, cell->m_nMinHeight) : needed));
    }
    return std::max(free, 0);
}

int32_t CTableEdgeContext::getNeededGrowth() const {
    const int32_t needed = measureCellContentHeight(m_document, m_cell) - m_cell.getHeight();
    const CFrame& table = *m_cell.getTableFrame();
    // A table that is not inline must end on its page, so its growth is limited to the room below
    // it. An inline one can be divided.
    const bool isBound = !table.isInline() && table.m_pPage;
    return std::max(
        isBound ? std::min(needed, table.m_pPage->m_Size.height - table.m_rcFrame.bottom) : needed, 0);
}

bool CTableEdgeContext::canGrowBy(int32_t dy) const {
    const CFrame& table = *m_cell.getTableFrame();
    const CPage* page = table.m_pPage;
    if (dy <= 0 || !page) return true;
    // An inline table may continue on other pages, so just the cell's own height is compared with
    // the page's text height.
    if (table.isInline())
        return int64_t{m_cell.getHeight()} + dy <= page->m_Setup.getTextHeight(page->m_Size);
    return int64_t{table.m_rcFrame.bottom} + dy <= page->m_Size.height;
}

void CTableEdgeContext::moveBoundary(int32_t dy) {
    const int32_t y = getBoundary();
    // Leaves the row a height of at least 1: with its top at 400 and the edge at 900, dy is at
    // least -499.
    dy = std::max(Bounded(dy), getRowTop() - y + 1);
    for (CTableCell* cell : m_cells) {
        // Cells below move as a whole, while those that end at the edge or span it only get a new
        // bottom.
        if (cell->getTop() >= y) cell->setTop(cell->getTop() + dy);
        if (cell->getBottom() >= y) cell->setBottom(cell->getBottom() + dy);
    }
    m_cell.getTableFrame()->m_rcFrame.bottom += dy;
    askForHeights();
}

void CTableEdgeContext::moveCollected(int32_t dy) {
    const int32_t y = getBoundary();
    const auto below = std::ranges::find(m_cells, y, &CTableCell::getTop);
    // Without a row below, nothing can make up for the change, so the table grows or shrinks.
    if (below == m_cells.end()) return moveBoundary(dy);
    CTableCell& lowest = *std::ranges::min_element(*(*below)->getRow(), {}, &CTableCell::getHeight);
    // Both rows keep at least 1, measured by the lowest cell of the row below.
    dy = std::clamp(dy, getRowTop() - y + 1, lowest.getHeight() - 1);
    moveBoundary(dy);
    // Takes the shift back below the second row. For rows 400 to 900 and 900 to 1200 and a dy of
    // 100, the first move gives 1000 and 1300, and this one returns 1300 to 1200.
    CTableEdgeContext(m_document, lowest).moveBoundary(-dy);
}

// A cell that spans more rows only must not hold the boundary down.
void CTableEdgeContext::askForHeights() const {
    const int32_t top = getRowTop();
    for (CTableCell* cell : m_cells) {
        if (cell->getTop() > top || cell->getBottom() < getBoundary()) continue;
        const bool isOfRow = cell->getTop() == top && cell->getBottom() == getBoundary();
        // The minimum makes the layout keep a height that is more than the text needs.
        cell->m_nMinHeight = isOfRow ? cell->getHeight() : std::min(cell->m_nMinHeight, cell->getHeight());
    }
}

bool setCellHeight(CWpDocument& document, CTableCell& cell, int32_t height) {
    CTableEdgeContext boundary(document, cell);
    int32_t dy = Bounded(height) - cell.getHeight();
    // The old minimum is ignored, since moveBoundary replaces it; only the text and the lowest row
    // height limit the shrinking.
    if (dy < 0) dy = std::max(dy, -boundary.getShrinkableHeight(false));
    if (dy == 0 || !boundary.canGrowBy(dy)) return false;
    // Nothing has been moved up to here, so false means an unchanged table. Growth that does not
    // fit is refused, not shortened.
    boundary.moveBoundary(dy);
    relayoutTable(document, *cell.getTable());
    return true;
}

// ---- Columns

// Visits all cells with the place in their part of an edge, which is measured from the table's left.
template <typename Visit>
static void ForEachCellAtEdge(CTable& table, int32_t edge, Visit visit) {
    for (CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part)) {
        for (CTableCell* cell : part->getCells()) visit(*cell, part->getRect().left + edge);
    }
}

int32_t setColumnWidth(CWpDocument& document, CTableCell& cell, int32_t width, ColumnFit fit) {
    constexpr int32_t kNarrowestCell = 60;
    CTable& table = *cell.getTable();
    const int32_t edge = cell.getRight() - table.getRect().left, before = cell.getWidth();
    // Fitting to the content starts from a width of 0 and is only raised by what the cells need.
    int32_t dx = fit == ColumnFit::toContent ? -before : Bounded(width) - before;
    ForEachCellAtEdge(table, edge, [&](const CTableCell& at, int32_t x) {
        if (at.getLeft() >= x || at.getRight() < x) return;
        const bool isMeasured = fit != ColumnFit::exactly && at.getRight() == x;
        const int32_t needed =
            isMeasured ? measureCellContentWidth(document, at, fit == ColumnFit::atLeast ? width : 0) : 0;
        // Cells that span the edge are not measured but keep at least 60 up to it. Narrowing
        // exactly from 1000 to 500 gives -500, but a cell that begins 300 before the edge allows
        // just -240, so the result is 760.
        dx = std::max(dx, at.getLeft() + std::max(needed, kNarrowestCell) - x);
    });
    if (dx == 0) return 0;

    // The edge is still found by the old rectangles of the parts, whose left sides stay in place.
    ForEachCellAtEdge(table, edge, [dx](CTableCell& at, int32_t x) {
        if (at.getLeft() >= x) at.setLeft(at.getLeft() + dx);
        if (at.getRight() >= x) at.setRight(at.getRight() + dx);
    });
    for (CTable* part = &GetFirstTablePart(table); part; part = GetNextTablePart(*part))
        part->getFrame().m_rcFrame.right += dx;
    relayoutTable(document, table);
    // Computed from saved numbers, because the layout may have joined the cell into another.
    return before + dx;
}

bool widenCellForRect(CWpDocument& document, CTableCell& cell, int32_t width) {
    const FrameInsets& margins = cell.getFrame()->m_rcTextInset;
    const int32_t needed = Bounded(int64_t{width} + margins.left + margins.right);
    // True only if the column really changed; a cell that is wide enough is never narrowed.
    return needed > cell.getWidth() && setColumnWidth(document, cell, needed) != 0;
}

}  // namespace kx
