#include "engine/sheet/edit/new_lines.h"

#include <algorithm>

#include "engine/sheet/edit/column_formulas.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/table_growth.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

constexpr size_t kMostCells = 1 << 16;  // more are no lines of a list, but all of it

// Row by row; nothing if there are too many.
std::optional<std::vector<CellPosition>> FilledCells(const xlsSheet& sheet, const xlsCellRange& range) {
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
    if (!sheet.tables.empty()) {
        growTables(sheet, *filled, edit);
        widenTables(sheet, added, edit);
    }
    for (size_t first = 0, next = 0; first < added.size(); first = next) {
        next = first + 1;
        while (next < added.size() && added[next].row <= added[next - 1].row + 1) ++next;
        continueFormulas(sheet, std::span(added).subspan(first, next - first), edit);
    }
}

}  // namespace kx::sheet
