// What is typed or pasted into empty cells of a list is a new line of it: a table grows, and the formulas of
// the other lines go on.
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
    std::optional<std::vector<CellPosition>> m_filledBefore;  // nothing if there were too many
};

}  // namespace kx::sheet
