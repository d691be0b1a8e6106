// Computes the sorted order of the rows, or the columns, of a range.
#pragma once

#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

struct SortKey {
    int32_t offset = 0;  // from the first column of the range, or from its first row
    bool descending = false;
};

struct SortRequest {
    xlsCellRange range;
    bool linesAreRows = true;
    std::vector<SortKey> sortKeys;
};

// Below, at or above 0. Empty cells come last in either direction.
int compareSortLines(const xlsSheet& sheet, const SortRequest& request, int32_t a, int32_t b);
// The indexes of the lines in their new order. The sort is stable, and does not change the sheet.
std::vector<int32_t> sortLines(const xlsSheet& sheet, const SortRequest& request);

}  // namespace kx::sheet
