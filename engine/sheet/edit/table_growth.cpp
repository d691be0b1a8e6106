#include "engine/sheet/edit/table_growth.h"

#include <algorithm>

#include "engine/sheet/edit/chart_growth.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// Formulas, names and charts that mean all rows of a table.
void FollowRows(xlsSheet& sheet, const xlsCellRange& before, const xlsCellRange& now,
                xlsSSUndoableEdit& edit) {
    sheet.workbook().loadAllSheets();
    sheet.workbook().getFormulaEngine().followGrowth(
        ReferenceChange::growth(sheet, before, now, ShiftAxis::Vertical), edit);
    growCharts(sheet, before, now, ShiftAxis::Vertical, edit);
}

}  // namespace

void growTable(xlsSheet& sheet, CellPosition entered, xlsSSUndoableEdit& edit) {
    const CellPosition above{entered.row - 1, entered.col};
    const xlsTable* table = above.isValid() ? findTableAround(sheet, xlsCellRange(above)) : nullptr;
    if (!table || table->hasTotals || above.row != table->range.lastRow) return;

    bool hasNumbers = false;
    for (int32_t col = table->range.firstCol; col <= table->range.lastCol; ++col) {
        const xlsCell *below = sheet.getCell(entered.row, col), *last = sheet.getCell(above.row, col);
        const bool goesOn = below && below->hasFormula() && last && last->hasFormula() &&
                            below->formula()->equals(*last->formula());
        if (below && !goesOn && (below->hasFormula() || below->storedFormula())) return;
        hasNumbers |= sheet.valueAt(above.row, col).isNumber();
    }
    const xlsOperand &value = sheet.valueAt(entered.row, entered.col),
                     &last = sheet.valueAt(above.row, above.col);
    if (value.getType() != last.getType() || !(value.isNumber() || (value.isText() && !hasNumbers))) return;

    const xlsCellRange before = table->range, rowsBefore = table->dataRows();
    const xlsCellRange added(entered.row, before.firstCol, entered.row, before.lastCol);
    const auto isThere = [&](const xlsTable& other) { return other.range.intersects(added); };
    if (std::ranges::any_of(sheet.tables, isThere) || !sheet.merged.intersecting(added).empty()) return;
    edit.rememberValue(sheet, sheet.tables);
    std::ranges::find(sheet.tables, before, &xlsTable::range)->range.lastRow = entered.row;
    std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    if (filter && filter->filterRange == before) {
        edit.rememberValue(sheet, filter);
        filter->filterRange.lastRow = entered.row;
    }
    FollowRows(sheet, rowsBefore, rowsBefore.united(added), edit);
}

void nameNewRows(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit) {
    for (const xlsTable& table : sheet.tables) {
        const xlsCellRange rows = table.dataRows();
        const auto isNew = [&](int32_t row) {
            bool hasNew = false;
            for (int32_t col = rows.firstCol; col <= rows.lastCol; ++col) {
                const bool isAdded = std::ranges::binary_search(added, CellPosition{row, col});
                if (!isAdded && sheet.hasValue(row, col)) return false;
                hasNew |= isAdded;
            }
            return hasNew;
        };
        xlsCellRange before = rows;
        while (before.firstRow <= before.lastRow && isNew(before.lastRow)) --before.lastRow;
        while (before.firstRow <= before.lastRow && isNew(before.firstRow)) ++before.firstRow;
        if (before == rows || before.firstRow > before.lastRow) continue;
        FollowRows(sheet, before, rows, edit);
    }
}

}  // namespace kx::sheet
