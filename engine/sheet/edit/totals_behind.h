// Totals that follow right behind the numbers they are for.
#pragma once

#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

// Empty cells between the numbers of a column and their total, or between those of a row and theirs: rows that
// were inserted above the total, for more items. Once they are filled, the total has them too.
class TotalsBehind {
public:
    // To be made before the cells are written.
    TotalsBehind(xlsSheet& sheet, const xlsCellRange& cells);
    // To be called afterwards. What reckons with the same numbers is no item, but a subtotal.
    void takeIn(xlsSSUndoableEdit& edit) const;

private:
    struct Total {
        CellPosition cell;
        xlsCellRange items;  // the empty cells before it
    };

    // In cells behind, of which `itemsOf` tells the items that they would be the total of.
    template <typename ItemsOf>
    void find(const xlsCellRange& behind, ItemsOf itemsOf);

    xlsSheet& m_sheet;
    std::vector<Total> m_totals;
};

}  // namespace kx::sheet
