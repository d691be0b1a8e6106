// What is typed or pasted right below a table or behind it is a new row or column of the table. Other lists
// are only cells.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

class NewLines {
public:
    // Before the cells are changed.
    NewLines(const xlsSheet& sheet, const xlsCellRange& cells);
    // Afterwards, in the same step of the history.
    void join(xlsSheet& sheet, xlsSSUndoableEdit& edit) const;

private:
    xlsCellRange m_cells;
    // Nothing without tables, or if there were too many.
    std::optional<std::vector<CellPosition>> m_filledBefore;
};

}  // namespace kx::sheet
