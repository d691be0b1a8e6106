/*
 * Reads and sets the border lines on edges that cells share when a command adds or removes rows or
 * columns. InnerLineOf reads a line before the edit moves the cells, ShareLines writes such a line
 * between cells that now stand in sequence, and JoinLines makes the pairs on both sides of a
 * removed band agree. The functions work along either axis through pointers to members, so the
 * same code serves rows and columns. A cell that just fills up a narrower row counts as a gap and
 * gets no line.
 */
#include "engine/xwp/cells/cell_lines.h"

#include <algorithm>

#include "engine/xwp/model/line.h"
#include "engine/xwp/object/line_codes.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/border_segments.h"

namespace kx {

namespace {

// The two borders of a cell that cross an axis: top and bottom for the vertical one, left and
// right for the other.
struct Sides {
    CBorderLine CCellBorders::*start;
    CBorderLine CCellBorders::*end;
};

Sides SidesOf(Axis axis) {
    return axis.isVertical() ? Sides{&CCellBorders::top, &CCellBorders::bottom}
                             : Sides{&CCellBorders::left, &CCellBorders::right};
}

// The other axis. Cells that touch along one axis are neighbours if their ranges on this one
// overlap.
Axis Across(Axis axis) { return axis.isVertical() ? kAcross : kDown; }

// Files can also complete a narrower row by empty cells that leave the table's outline open. `except` is an
// edge that tells nothing, because its lines are only just being joined.
bool LooksLikeGap(const TableEdit& edit, const GridCell& cell, int32_t VxRect::*except = nullptr) {
    if (isGap(*cell.cell)) return true;
    const CLine* text = getCellFirstLine(*cell.cell);
    // More than the paragraph mark, or a second line, is content, so the cell is no filler.
    if (text && (text->getCharCount() > 1 || text->getNextLine())) return false;
    // An edge is open if the cell has no line there, no cell lies further out, and another cell
    // that ends at the same edge does have a line. Without the last condition, the empty cells of
    // a table without an outline would be taken for gaps.
    const auto isOpenAt = [&](int32_t VxRect::*edge, CBorderLine CCellBorders::*side) {
        const auto isBeyond = [&](const GridCell& other) {
            return edge == &VxRect::left || edge == &VxRect::top ? other.rect.*edge < cell.rect.*edge
                                                                 : other.rect.*edge > cell.rect.*edge;
        };
        const auto hasLine = [&](const GridCell& other) {
            return other.rect.*edge == cell.rect.*edge && IsDrawn(other.cell->m_Borders.*side);
        };
        return edge != except && !IsDrawn(cell.cell->m_Borders.*side) &&
               std::ranges::none_of(edit.cells, isBeyond) && std::ranges::any_of(edit.cells, hasLine);
    };
    return isOpenAt(&VxRect::left, &CCellBorders::left) || isOpenAt(&VxRect::top, &CCellBorders::top) ||
           isOpenAt(&VxRect::right, &CCellBorders::right) || isOpenAt(&VxRect::bottom, &CCellBorders::bottom);
}

}  // namespace

CBorderLine InnerLineOf(const TableEdit& edit, const GridCell& cell, Axis axis) {
    if (LooksLikeGap(edit, cell)) return BorderFromLineCode(kLineNone);
    const Sides sides = SidesOf(axis);
    const Axis across = Across(axis);
    const VxRect& rect = cell.rect;
    // The line below a heading is often its own.
    const bool isBehindFirst = std::ranges::any_of(edit.cells, [&](const GridCell& other) {
        return other.rect.*axis.start == 0 && other.rect.*axis.end == rect.*axis.start;
    });
    const bool isLast = std::ranges::none_of(
        edit.cells, [&](const GridCell& other) { return other.rect.*axis.start >= rect.*axis.end; });
    // With rows at 0-500, 500-1000 and 1000-1500, the first and second cell take the line at their
    // end and the third the one at its start. With two rows, the second is the last and takes its
    // start, since its end is the table's outline.
    const bool takesEnd = rect.*axis.start == 0 || (isBehindFirst && !isLast);
    const CBorderLine& own = cell.cell->m_Borders.*(takesEnd ? sides.end : sides.start);
    if (IsDrawn(own)) return own;
    for (const auto& [other, place] : edit.cells) {
        const CBorderLine& line = other->m_Borders.*(takesEnd ? sides.start : sides.end);
        // The neighbour counts if it touches the chosen edge and overlaps the cell across the
        // axis; cells that meet at a corner do not.
        const bool touches =
            takesEnd ? place.*axis.start == rect.*axis.end : place.*axis.end == rect.*axis.start;
        if (touches && IsDrawn(line) && place.*across.start < rect.*across.end &&
            place.*across.end > rect.*across.start)
            return line;
    }
    return own;
}

void ShareLines(std::span<CTableCell* const> cells, Axis axis, const CBorderLine& inner) {
    const Sides sides = SidesOf(axis);
    // Starting at 1 leaves the first cell's start and the last cell's end alone. With fewer than
    // two cells nothing happens.
    for (size_t i = 1; i < cells.size(); ++i)
        cells[i - 1]->m_Borders.*sides.end = cells[i]->m_Borders.*sides.start = inner;
}

void JoinLines(const TableEdit& edit, Axis axis, int32_t place, const RemovedBand& removed) {
    const Sides sides = SidesOf(axis);
    const Axis across = Across(axis);
    // What completes a narrower row has none, nor the line that was between it and the row's last cell.
    const auto takeOuterLine = [&](const GridCell& at, int32_t VxRect::*edge,
                                   CBorderLine CCellBorders::*side) {
        const bool isGapInRow = LooksLikeGap(edit, at, edge);
        for (const GridCell& gone : removed.cells) {
            // Only a removed cell at the table's former edge has an outer line to give, and of
            // those the one whose range contains the start of this cell: one from 0 to 1000 serves
            // a cell that starts at 0, but not one that starts at 1000.
            if (gone.rect.*edge != removed.table.*edge || gone.rect.*across.start > at.rect.*across.start ||
                gone.rect.*across.end <= at.rect.*across.start)
                continue;
            CBorderLine& line = at.cell->m_Borders.*side;
            const CBorderLine& outer = gone.cell->m_Borders.*side;
            if (isGapInRow)
                line = BorderFromLineCode(kLineNone);
            else if (IsDrawn(outer))
                line = outer;
        }
    };
    for (const GridCell& at : edit.cells) {
        if (isGap(*at.cell)) continue;
        if (at.rect.*axis.start == place) takeOuterLine(at, axis.start, sides.start);
        if (at.rect.*axis.end != place) continue;
        // Two cells are paired only if they have the same extent across the axis. A cell without
        // such a partner goes to takeOuterLine, which changes nothing unless the band lay at the
        // table's edge.
        const auto next = std::ranges::find_if(edit.cells, [&](const GridCell& other) {
            return other.rect.*axis.start == place && other.rect.*across.start == at.rect.*across.start &&
                   other.rect.*across.end == at.rect.*across.end;
        });
        if (next == edit.cells.end()) {
            takeOuterLine(at, axis.end, sides.end);
            continue;
        }
        CBorderLine &own = at.cell->m_Borders.*sides.end, &behind = next->cell->m_Borders.*sides.start;
        // The line of the cell behind wins if it is drawn, else the one of the cell in front. Both
        // then hold the same.
        own = behind = IsDrawn(behind) ? behind : own;
    }
}

}  // namespace kx
