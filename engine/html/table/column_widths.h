// The widths of a table's columns, from what its cells ask for and what they hold. Lengths are twips.
//
// Percentages are served first, then fixed widths, and automatic columns share the rest by their content. No
// column gets less than its longest word needs: the table grows instead.
#pragma once

#include <span>
#include <vector>

#include "engine/html/parse/attributes.h"

namespace kx::html {

struct ContentWidths {
    int32_t minimum = 0;  // with every line broken where it can be
    int32_t maximum = 0;  // with none broken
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

    // Of the whole table, for a cell that holds it.
    ContentWidths contentWidths() const;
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
