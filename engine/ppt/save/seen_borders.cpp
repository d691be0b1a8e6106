/*
 * Indexes the drawn top and left borders by their edge, so that a cell can look up what its
 * neighbours draw on its bottom and right.
 */
#include "engine/ppt/save/seen_borders.h"

#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/border_segments.h"

namespace kx::ppt {

SeenBorders::SeenBorders(const CTable& table) {
    for (const CTableCell* cell : table.getCells()) {
        const auto [left, top, right, bottom] = cell->getRect();
        if (IsDrawn(cell->m_Borders.top)) m_tops[{top, left, right}] = cell->m_Borders.top;
        if (IsDrawn(cell->m_Borders.left)) m_lefts[{left, top, bottom}] = cell->m_Borders.left;
    }
}

CCellBorders SeenBorders::of(const CTableCell& cell) const {
    const auto [left, top, right, bottom] = cell.getRect();
    CCellBorders borders = cell.m_Borders;
    // Both ends must match. Above two narrower cells nothing is found, and the cell keeps its own
    // bottom border.
    if (const auto below = m_tops.find({bottom, left, right}); below != m_tops.end())
        borders.bottom = below->second;
    if (const auto beside = m_lefts.find({right, top, bottom}); beside != m_lefts.end())
        borders.right = beside->second;
    return borders;
}

}  // namespace kx::ppt
