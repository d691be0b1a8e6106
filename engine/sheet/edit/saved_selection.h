// The selected cells of a sheet, kept to be selected again.
#pragma once

#include <vector>

#include "engine/sheet/model/selection.h"

namespace kx::sheet {

class SavedSelection {
public:
    explicit SavedSelection(const xlsSelection& selection)
        : m_ranges(selection.ranges().begin(), selection.ranges().end()),
          m_activeCell(selection.activeCell()),
          m_activeRange(selection.activeRangeIndex()) {}

    // No object is selected afterwards.
    void restore(xlsSelection& selection) const { selection.restore(m_ranges, m_activeCell, m_activeRange); }

private:
    std::vector<xlsCellRange> m_ranges;
    CellPosition m_activeCell;
    int32_t m_activeRange;
};

}  // namespace kx::sheet
