// Which columns and rows the cells of a table cover.
//
// Every slot has exactly one cell. Fillers close the holes of a ragged table, and a cell that runs into one
// from above cuts that short. Columns that no cell tells apart are one.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace kx::html {

struct CellSpan {
    static constexpr int32_t kWidest = 1000;

    int32_t columns = 1;  // others count as 1 to kWidest
    int32_t rows = 1;
};

struct HtmlTableGrid {
    struct HtmlTableCellLayout {
        static constexpr int32_t kFiller = -1;

        int32_t source = kFiller;  // its place in the row that was given
        int32_t firstColumn = 0;
        int32_t endColumn = 0;
        int32_t firstRow = 0;
        int32_t endRow = 0;
    };

    // No row may be empty.
    static HtmlTableGrid build(std::span<const std::vector<CellSpan>> rows);

    std::vector<HtmlTableCellLayout> cells;  // in the order of reading
    // Where each column began as the page counts them, and where the last one ends.
    std::vector<int32_t> statedColumns;

    int32_t columnCount() const { return static_cast<int32_t>(statedColumns.size()) - 1; }
};

}  // namespace kx::html
