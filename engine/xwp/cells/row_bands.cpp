/*
 * Learns the usual fill of each of the two alternating kinds of row, and after rows have come or
 * gone gives cells the fill of their new place. The constructor needs the cells as they are before
 * the change, restore() those after it, and both number the rows through findBands(). m_fills
 * holds two fills or none.
 */
#include "engine/xwp/cells/row_bands.h"

#include <algorithm>
#include <iterator>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"

namespace kx {

namespace {

CFillAttr FillOf(const CTableCell& cell) {
    const CPresetShape* shape = cell.getFrame()->m_pShapeAttr.get();
    return shape && shape->m_Fill.isVisible() ? shape->m_Fill : CFillAttr();
}

bool AreSame(const CFillAttr& a, const CFillAttr& b) {
    return a.kind == b.kind && a.color == b.color && a.opacity == b.opacity;
}

// The first column often has a look of its own.
CFillAttr MostFrequent(const std::vector<CFillAttr>& fills) {
    // The result is dereferenced, so the list must not be empty. Of equally frequent fills the
    // first wins.
    return *std::ranges::max_element(fills, {}, [&](const CFillAttr& fill) {
        return std::ranges::count_if(fills, [&](const CFillAttr& other) { return AreSame(fill, other); });
    });
}

}  // namespace

RowBands::RowBands(const CTable& table, const std::vector<GridCell>& cells)
    : m_styled(StyledRows::fromStyleId(table.m_nStyleId)) {
    if (!m_styled.isBanded) return;
    const std::map<int32_t, size_t> bands = findBands(cells);
    std::vector<CFillAttr> fills[2];
    for (const auto& [cell, rect] : cells) {
        const auto band = bands.find(rect.top);
        if (band != bands.end() && (rect.left > 0 || cell->getRow()->getCellCount() == 1))
            fills[band->second].push_back(FillOf(*cell));
    }
    if (!fills[0].empty() && !fills[1].empty()) m_fills = {MostFrequent(fills[0]), MostFrequent(fills[1])};
}

std::map<int32_t, size_t> RowBands::findBands(const std::vector<GridCell>& cells) const {
    std::map<int32_t, size_t> bands;
    for (const GridCell& at : cells) bands[at.rect.top] = 0;
    if (m_styled.hasHeader && !bands.empty()) bands.erase(bands.begin());
    // The header may have been the only row, hence the second check for empty. With tops 0 to 3, a
    // header and a total, 1 gets band 0 and 2 gets band 1.
    if (m_styled.hasTotal && !bands.empty()) bands.erase(std::prev(bands.end()));
    size_t row = 0;
    for (auto& [top, band] : bands) band = row++ % 2;
    return bands;
}

void RowBands::restore(const std::vector<GridCell>& cells) const {
    if (m_fills.empty()) return;
    const std::map<int32_t, size_t> bands = findBands(cells);
    for (const auto& [cell, rect] : cells) {
        const auto band = bands.find(rect.top);
        // Only the usual fill of the other band is exchanged. With a row added above, the third
        // body row goes from band 0 to 1, so m_fills[0] gives way to m_fills[1].
        if (band == bands.end() || !AreSame(FillOf(*cell), m_fills[1 - band->second])) continue;
        const CFillAttr& fill = m_fills[band->second];
        setCellShading(*cell->getFrame(), fill.isVisible() ? fill.color : kNoColor);
        if (fill.isVisible()) cell->getFrame()->m_pShapeAttr->m_Fill = fill;
    }
}

}  // namespace kx
