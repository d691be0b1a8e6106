// The heights of a table's rows. Programs leave it to each other to make rows as high as their texts.
#pragma once

#include <cstddef>
#include <vector>

namespace kx::ppt {

// The rows that a cell covers, and the height that it needs.
struct CellNeed {
    size_t firstRow = 0;
    size_t lastRow = 0;
    double height = 0;
};

// Returns the edges of the rows, from 0. Rows are only enlarged. For a cell that spans rows, the last one is
// enlarged, after the heights for all other cells have been set.
std::vector<double> FitRows(const std::vector<double>& heights, std::vector<CellNeed> cells);

}  // namespace kx::ppt
