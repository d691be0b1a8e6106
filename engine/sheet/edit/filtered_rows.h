// While a filter hides rows, a command for the selected cells is meant for those that are seen. This keeps
// the others as they are: made before the command, it puts them back after it.
#pragma once

#include <vector>

#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/model/cells/cell_store.h"
#include "engine/sheet/model/range_services.h"

namespace kx::sheet {

class xlsSheet;
class xlsSSUndoableEdit;

class FilteredRows {
public:
    FilteredRows(const xlsSheet& sheet, const xlsCellRange& range);
    void putBack(xlsSheet& sheet);

private:
    struct Row {
        int32_t index;
        XFIndex runFormat;
        xlsRow cells;
    };

    void putBackMerged(xlsSheet& sheet) const;

    xlsCellRange m_range;
    std::vector<xlsCellRange> m_parts;
    std::vector<xlsCellRange> m_merged;
    std::vector<Row> m_rows;
};

// Clears the cells that are seen. Links go with the contents, and comments with everything.
void clearSeenCells(xlsSheet& sheet, const xlsCellRange& range, ClearMode mode, xlsSSUndoableEdit& edit);

}  // namespace kx::sheet
