/*
 * Finds the row edges in one pass from the top, settling the cells that end in a row before its
 * bottom is stored; heights {10, 10} and a cell 30 high over both rows give {0, 10, 30}.
 */
#include "engine/ppt/display/table_rows.h"

#include <algorithm>

namespace kx::ppt {

std::vector<double> FitRows(const std::vector<double>& heights, std::vector<CellNeed> cells) {
    std::ranges::stable_sort(cells, {}, &CellNeed::lastRow);
    std::vector<double> edges{0};
    auto cell = cells.begin();
    for (size_t row = 0; row < heights.size(); ++row) {
        double bottom = edges.back() + heights[row];
        for (; cell != cells.end() && cell->lastRow == row; ++cell)
            bottom = std::max(bottom, edges[cell->firstRow] + cell->height);
        edges.push_back(bottom);
    }
    return edges;
}

}  // namespace kx::ppt
