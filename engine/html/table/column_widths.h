// Calculates the widths of a table's columns from the widths and the content of its cells. Lengths are twips.
//
// Percentages are applied first, then fixed widths, and automatic columns share the rest in proportion to
// their content. No column is narrower than its longest word: the table is widened instead.
#pragma once

#include <span>
#include <vector>

#include "engine/html/parse/attributes.h"
#include "engine/xwp/table/table.h"

namespace kx::html {

struct ContentWidths {
    int32_t minimum = 0;  // with all possible line breaks
    int32_t maximum = 0;  // without line breaks
};

class HtmlColumnWidthSolver {
public:
    struct Cell {
        int32_t firstColumn = 0;
        int32_t endColumn = 1;
        Extent width;
        ContentWidths content;
    };

    HtmlColumnWidthSolver(int32_t columnCount, std::span<const Cell> cells, Extent tableWidth);

    // The widths of the whole table, for a cell that contains it.
    ContentWidths contentWidths() const;
    // How the table follows the room for it, in which its columns have these edges.
    ColumnShare shareOfRoom(std::span<const int32_t> edges) const;
    // The edges of the columns, from 0.
    std::vector<int32_t> solveColumnWidths(int32_t available) const;

private:
    struct Column {
        Extent::Kind kind = Extent::Kind::automatic;
        double percent = 0;
        double minimum = 0;
        double wanted = 0;  // its fixed width, or the maximum of its content
    };

    void addSpanning(const Cell& cell);
    double tableWidthWithin(int32_t available) const;

    std::vector<Column> m_columns;
    Extent m_tableWidth;
};

}  // namespace kx::html
