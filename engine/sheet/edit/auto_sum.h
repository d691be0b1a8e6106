// Sums and similar functions next to numbers: the range to propose for one cell, and the totals of a
// selection.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

// Indexed by the function number that the app sends.
constexpr std::u16string_view kAutoSumFunctions[] = {u"SUM", u"MAX", u"MIN", u"AVERAGE", u"COUNT"};

// The numbers above the cell, or else those left of it.
std::optional<xlsCellRange> proposeSumRange(xlsSheet& sheet, CellPosition cell);

struct AutoSumPlan {
    struct Total {
        CellPosition cell;
        std::vector<xlsCellRange> of;
    };
    std::vector<Total> totals;
    xlsCellRange selection;  // afterwards
};
// For a selection of several cells. The totals go into its last row or column if that is empty, and otherwise
// below it or to its right, into empty cells alone.
AutoSumPlan planAutoSum(xlsSheet& sheet, xlsCellRange selection);

}  // namespace kx::sheet
