// Calculates which columns and rows the cells of a table cover.
//
// Every slot is covered by exactly one cell. Missing cells are replaced by fillers, and a cell that spans
// rows ends above a later one that overlaps it. Columns that are not separated by any cell edge are merged.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace kx::html {

struct CellSpan {
    static constexpr int32_t kWidest = 1000;

    int32_t columns = 1;  // limited to 1 to kWidest
    int32_t rows = 1;
};

struct HtmlTableGrid {
    struct HtmlTableCellLayout {
        static constexpr int32_t kFiller = -1;

        int32_t source = kFiller;  // its index in the given row
        int32_t firstColumn = 0;
        int32_t endColumn = 0;
        int32_t firstRow = 0;
        int32_t endRow = 0;
    };

    // No row may be empty.
    static HtmlTableGrid build(std::span<const std::vector<CellSpan>> rows);

    std::vector<HtmlTableCellLayout> cells;  // in reading order
    // The number in the page at which each column begins, and the end of the last one.
    std::vector<int32_t> statedColumns;

    int32_t columnCount() const { return static_cast<int32_t>(statedColumns.size()) - 1; }
};

}  // namespace kx::html
