// The two fills in which the rows of a table alternate, if its style is one of a presentation. These depend on
// the place of a row, so they change when there are other rows above it.
#pragma once

#include <map>
#include <vector>

#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/table/table_style.h"

namespace kx {

class RowBands {
public:
    RowBands() = default;
    RowBands(const CTable& table, const std::vector<GridCell>& cells);

    // Cells with a fill of their own keep it.
    void restore(const std::vector<GridCell>& cells) const;

private:
    // The number of the band, 0 or 1, by the top of the row.
    std::map<int32_t, size_t> findBands(const std::vector<GridCell>& cells) const;

    StyledRows m_styled;
    std::vector<CFillAttr> m_fills;
};

}  // namespace kx
