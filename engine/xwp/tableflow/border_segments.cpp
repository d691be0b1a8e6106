/*
 * Turns the borders of a table cell into line segments whose ends already allow for the borders
 * that cross them. getBorderSegments builds a Corner for each of the four corners. A Corner finds
 * the adjoining cells through CellAt, keeps the borders of theirs that carry on from its own, and
 * then tells where its vertical and its horizontal border end. Left and top are emitted for each
 * cell, while right and bottom are left out if a neighbour's border stands for them. Corners refer
 * to borders inside the cells, so the cells must stay alive and in place meanwhile.
 */
#include "engine/xwp/tableflow/border_segments.h"

#include <algorithm>

#include "engine/xwp/table/table.h"

namespace kx {

bool IsDrawn(const CBorderLine& line) {
    return (line.dashStyle != 0 || line.compoundKind != 0) && line.width > 0;
}

namespace {

using Side = CBorderLine CCellBorders::*;

// A missing border counts as -1, so that it loses to a width of 0 in std::max.
int32_t WidthOf(const CBorderLine* line) { return line ? line->width : -1; }
bool HasStyleOf(const CBorderLine* line, const CBorderLine& other) {
    return line && line->dashStyle == other.dashStyle && line->compoundKind == other.compoundKind;
}
bool IsLike(const CBorderLine* line, const CBorderLine& other) {
    return HasStyleOf(line, other) && line->width == other.width;
}
bool YieldsTo(const CBorderLine* line, const CBorderLine& other) {
    return HasStyleOf(line, other) && line->width <= other.width;
}

// The cell at a position of the table, searched from a cell nearby.
const CTableCell* CellAt(const CTableCell& near, int32_t x, int32_t y) {
    const VxRect& table = near.getTable()->getRect();
    if (x < table.left || x >= table.right || y < table.top || y >= table.bottom) return nullptr;
    const CTableRow* row = near.getRow();
    // Goes on to the last row that begins at or above y. Empty rows have no top to compare and are
    // stepped over.
    for (const CTableRow* next;
         (next = row->getNextInList()) && (next->isEmpty() || next->getFirst()->getTop() <= y);)
        row = next;
    // A spanning cell belongs to the row in which it starts, so the search goes back up. With rows
    // at 0 and 100 and a cell from 0 to 200, y = 150 reaches the second row and then finds the
    // cell in the first.
    for (; row; row = row->getPrevInList()) {
        for (const CTableCell& cell : *row) {
            if (x < cell.getLeft() || x >= cell.getRight() || y < cell.getTop()) continue;
            // The nearest cell above y in this column decides: if it ends before y, the place is a
            // gap.
            return y < cell.getBottom() ? &cell : nullptr;
        }
    }
    return nullptr;
}

// One corner of a cell, and the borders that meet there.
class Corner {
public:
    Corner(const CTableCell& cell, Side vertical, Side horizontal, int32_t thin)
        : m_isLeft(vertical == &CCellBorders::left),
          m_isTop(horizontal == &CCellBorders::top),
          m_vertical(cell.m_Borders.*vertical),
          m_horizontal(cell.m_Borders.*horizontal),
          m_thin(thin) {
        auto edgesOf = [&](const CTableCell& of) {
            return VxPoint(m_isLeft ? of.getLeft() : of.getRight(), m_isTop ? of.getTop() : of.getBottom());
        };
        m_point = edgesOf(cell);
        m_isAtTableEdge =
            m_point.x == (m_isLeft ? cell.getTable()->getRect().left : cell.getTable()->getRect().right);
        // Right and bottom edges are exclusive, so what lies before an edge is looked up one unit
        // back. For a top left corner at (1000, 500), `beside` is searched at (999, 500) and
        // `beyond` at (1000, 499).
        const VxPoint before(WrapSub(m_point.x, 1), WrapSub(m_point.y, 1));
        const CTableCell* beside =
            CellAt(cell, m_isLeft ? before.x : m_point.x, m_isTop ? m_point.y : before.y);
        const CTableCell* beyond =
            CellAt(cell, m_isLeft ? m_point.x : before.x, m_isTop ? before.y : m_point.y);
        // A neighbour's border continues this one only if it ends at the same point. Next to a
        // cell that spans past the corner the pointer stays null.
        if (beside && edgesOf(*beside).y == m_point.y) m_horizontalBeyond = &(beside->m_Borders.*horizontal);
        if (beyond && edgesOf(*beyond).x == m_point.x) m_verticalBeyond = &(beyond->m_Borders.*vertical);
    }

    VxPoint endOfVertical() const {
        const int32_t crossing = std::max(m_horizontal.width, WidthOf(m_horizontalBeyond));
        const int32_t widest = m_isLeft ? std::max(crossing, m_vertical.width) : m_horizontal.width;
        if (widest <= m_thin || keepsEnds(m_vertical) || !verticalGivesWay(crossing)) return m_point;
        // The end moves into the cell by half the crossing border: for a width of 60, a top end
        // goes 30 down and a bottom end 30 up.
        return {m_point.x, WrapAdd(m_point.y, m_isTop ? crossing / 2 : -(crossing / 2))};
    }

    VxPoint endOfHorizontal() const {
        const int32_t crossing =
            m_isTop ? std::max(m_vertical.width, WidthOf(m_verticalBeyond)) : m_vertical.width;
        if (crossing <= m_thin || keepsEnds(m_horizontal)) return m_point;
        // Running through means going outwards, which is left at a left corner and right at a
        // right one. With a crossing width of 60 at a left corner x = 1000, the end is 970 when it
        // runs through and 1030 when it stops.
        const bool goesLeft = horizontalRunsThrough() == m_isLeft;
        return {WrapAdd(m_point.x, goesLeft ? -(crossing / 2) : crossing / 2), m_point.y};
    }

private:
    bool keepsEnds(const CBorderLine& line) const { return line.compoundKind >= 2 && line.width > m_thin; }

    bool verticalGivesWay(int32_t crossing) const {
        if (!m_verticalBeyond) return true;
        // At a top corner the widths decide, and a tie goes to the horizontal border; at a bottom
        // corner a difference in style does, whatever the widths.
        if (m_isTop) return crossing >= m_vertical.width;
        return !HasStyleOf(&m_horizontal, m_vertical) ||
               (m_horizontalBeyond && !HasStyleOf(m_horizontalBeyond, m_vertical));
    }

    bool horizontalRunsThrough() const {
        if (!m_isTop) return m_isAtTableEdge || (!m_verticalBeyond && IsLike(&m_vertical, m_horizontal));
        if (m_isLeft) {
            // The horizontal border passes a top left corner inside the table only if the vertical
            // borders on both sides of it have its style and are not wider; one that is missing
            // above does not object.
            return m_isAtTableEdge || (YieldsTo(&m_vertical, m_horizontal) &&
                                       (!m_verticalBeyond || YieldsTo(m_verticalBeyond, m_horizontal)));
        }
        if (!m_verticalBeyond) return m_isAtTableEdge || IsLike(&m_vertical, m_horizontal);
        return IsLike(m_verticalBeyond, m_horizontal) || m_verticalBeyond->width != m_vertical.width;
    }

    bool m_isLeft;
    bool m_isTop;
    bool m_isAtTableEdge;
    VxPoint m_point;
    const CBorderLine& m_vertical;
    const CBorderLine& m_horizontal;
    // The borders of the neighbouring cells that go on from the corner; null for none.
    const CBorderLine* m_verticalBeyond = nullptr;
    const CBorderLine* m_horizontalBeyond = nullptr;
    int32_t m_thin;
};

// The border of this cell is drawn if the neighbour has none on the shared edge.
bool Covers(const CBorderLine& neighbour, const CBorderLine& own) {
    // Also true if neither is drawn: the neighbour's segment then stands for both, and no second
    // guide appears on the edge.
    return IsDrawn(neighbour) || !IsDrawn(own);
}

}  // namespace

std::vector<BorderSegment> getBorderSegments(const CTableCell& cell, int32_t thin) {
    const Corner topLeft(cell, &CCellBorders::left, &CCellBorders::top, thin);
    const Corner topRight(cell, &CCellBorders::right, &CCellBorders::top, thin);
    const Corner bottomLeft(cell, &CCellBorders::left, &CCellBorders::bottom, thin);
    const Corner bottomRight(cell, &CCellBorders::right, &CCellBorders::bottom, thin);
    const CCellBorders& borders = cell.m_Borders;
    // The segments go clockwise around the cell, so left runs upwards and bottom runs to the left.
    std::vector<BorderSegment> segments{{bottomLeft.endOfVertical(), topLeft.endOfVertical(), borders.left},
                                        {topLeft.endOfHorizontal(), topRight.endOfHorizontal(), borders.top}};

    const CTableCell* right = CellAt(cell, cell.getRight(), cell.getTop());
    // The right neighbour can stand in only when it has exactly the same height; otherwise its
    // left border would be longer or shorter than this edge.
    if (!right || right->getTop() != cell.getTop() || right->getBottom() != cell.getBottom() ||
        !Covers(right->m_Borders.left, borders.right)) {
        segments.push_back({topRight.endOfVertical(), bottomRight.endOfVertical(), borders.right});
    }
    const CTableCell* below = CellAt(cell, cell.getLeft(), cell.getBottom());
    // The cell below must reach at least as far right. If it is wider, its top border also runs
    // under other cells, so it replaces this one only when both are equal.
    const bool isShared = below && below->getRight() >= cell.getRight() &&
                          (below->getWidth() == cell.getWidth() ? Covers(below->m_Borders.top, borders.bottom)
                                                                : below->m_Borders.top == borders.bottom);
    if (!isShared)
        segments.push_back({bottomRight.endOfHorizontal(), bottomLeft.endOfHorizontal(), borders.bottom});
    return segments;
}

}  // namespace kx
