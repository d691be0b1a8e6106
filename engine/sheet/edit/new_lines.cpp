#include "engine/sheet/edit/new_lines.h"

#include <algorithm>

#include "engine/sheet/edit/column_formulas.h"
#include "engine/sheet/edit/table_growth.h"
#include "engine/sheet/edit/total_growth.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

constexpr size_t kMostCells = 1 << 16;  // more are no lines of a list, but all of it

// Row by row; nothing if there are too many.
std::optional<std::vector<CellPosition>> FilledCells(const xlsSheet& sheet, const xlsCellRange& range) {
    std::vector<CellPosition> filled;
    for (xlsCellIterator at(sheet.cells, range); at.next();) {
        const xlsCell& cell = at.cell();
        if (!cell.hasValue() && !cell.hasFormula() && !cell.storedFormula()) continue;
        if (filled.size() == kMostCells) return {};
        filled.push_back({at.row(), at.column()});
    }
    return filled;
}

// The cells as runs of neighbours along each row or column.
std::vector<xlsCellRange> RunsOf(std::vector<CellPosition> cells, ShiftAxis axis) {
    const bool isRow = axis == ShiftAxis::Horizontal;
    const auto placed = [&](CellPosition cell) { return isRow ? cell : cell.transposed(); };
    std::ranges::sort(cells, {}, placed);
    std::vector<xlsCellRange> runs;
    for (const CellPosition cell : cells) {
        const CellPosition next{cell.row - !isRow, cell.col - isRow};
        if (!runs.empty() && runs.back().bottomRight() == next)
            runs.back() = runs.back().united(xlsCellRange(cell));
        else
            runs.emplace_back(cell);
    }
    return runs;
}

}  // namespace

NewLines::NewLines(const xlsSheet& sheet, const xlsCellRange& cells)
    : m_cells(cells), m_filledBefore(FilledCells(sheet, cells)) {}

void NewLines::join(xlsSheet& sheet, xlsSSUndoableEdit& edit) const {
    const std::optional<std::vector<CellPosition>> filled = FilledCells(sheet, m_cells);
    if (!filled || !m_filledBefore) return;
    if (!sheet.tables.empty()) growTables(sheet, *filled, edit);
    std::vector<CellPosition> added;
    std::ranges::set_difference(*filled, *m_filledBefore, std::back_inserter(added));
    widenLists(sheet, added, edit);
    includeNewRows(sheet, added, edit);

    std::vector<CellPosition> continued;
    for (size_t first = 0, next = 0; first < added.size(); first = next) {
        next = first + 1;
        while (next < added.size() && added[next].row <= added[next - 1].row + 1) ++next;
        const std::vector<CellPosition> cells =
            continueFormulas(sheet, std::span(added).subspan(first, next - first), edit);
        continued.insert(continued.end(), cells.begin(), cells.end());
    }
    added.insert(added.end(), continued.begin(), continued.end());
    for (const ShiftAxis axis : {ShiftAxis::Vertical, ShiftAxis::Horizontal})
        for (const xlsCellRange& run : RunsOf(added, axis)) growTotals(sheet, run, axis, edit);
}

}  // namespace kx::sheet
