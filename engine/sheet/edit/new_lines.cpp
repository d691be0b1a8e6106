#include "engine/sheet/edit/new_lines.h"

#include <algorithm>

#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/table_growth.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

constexpr size_t kMostCells = 1 << 16;  // more are no lines of a table, but all of it

// Row by row; nothing if there are too many, or no tables.
std::optional<std::vector<CellPosition>> FilledCells(const xlsSheet& sheet, const xlsCellRange& range) {
    if (sheet.tables.empty()) return {};
    std::vector<CellPosition> filled;
    for (xlsCellIterator at(sheet.cells, range); at.next();) {
        if (!hasContent(&at.cell())) continue;
        if (filled.size() == kMostCells) return {};
        filled.push_back({at.row(), at.column()});
    }
    return filled;
}

}  // namespace

NewLines::NewLines(const xlsSheet& sheet, const xlsCellRange& cells)
    : m_cells(cells), m_filledBefore(FilledCells(sheet, cells)) {}

void NewLines::join(xlsSheet& sheet, xlsSSUndoableEdit& edit) const {
    const std::optional<std::vector<CellPosition>> filled = FilledCells(sheet, m_cells);
    if (!filled || !m_filledBefore) return;
    std::vector<CellPosition> added;
    std::ranges::set_difference(*filled, *m_filledBefore, std::back_inserter(added));
    growTables(sheet, *filled, edit);
    widenTables(sheet, added, edit);
}

}  // namespace kx::sheet
