#include "engine/sheet/edit/table_growth.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/sheet/edit/chart_growth.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/partial_source.h"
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

// The table that takes this cell in, in a new last row; null for none.
const xlsTable* TableAbove(const xlsSheet& sheet, CellPosition entered) {
    const CellPosition above{entered.row - 1, entered.col};
    const xlsTable* table = above.isValid() ? findTableAround(sheet, xlsCellRange(above)) : nullptr;
    if (!table || table->hasTotals || above.row != table->range.lastRow) return nullptr;

    bool hasNumbers = false;
    for (int32_t col = table->range.firstCol; col <= table->range.lastCol; ++col) {
        const xlsCell *below = sheet.getCell(entered.row, col), *last = sheet.getCell(above.row, col);
        const bool goesOn = below && below->hasFormula() && last && last->hasFormula() &&
                            below->formula()->equals(*last->formula());
        if (below && !goesOn && (below->hasFormula() || below->storedFormula())) return nullptr;
        hasNumbers |= sheet.valueAt(above.row, col).isNumber();
    }
    const xlsOperand &value = sheet.valueAt(entered.row, entered.col),
                     &last = sheet.valueAt(above.row, above.col);
    if (value.getType() != last.getType() || !(value.isNumber() || (value.isText() && !hasNumbers)))
        return nullptr;
    const xlsCellRange added(entered.row, table->range.firstCol, entered.row, table->range.lastCol);
    const auto isThere = [&](const xlsTable& other) { return other.range.intersects(added); };
    const bool isFree =
        std::ranges::none_of(sheet.tables, isThere) && sheet.merged.intersecting(added).empty();
    return isFree ? table : nullptr;
}

// Whether a formula reads the list, but nothing right in its own row: a total, which says something of all
// rows and stays where it is while they are sorted.
bool TellsOfOtherRows(const xlsSheet& sheet, const xlsCellRange& list, CellPosition at) {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    if (!cell || !cell->hasFormula()) return false;
    bool readsList = false;
    for (const xlsFormulaToken& token : cell->formula()->tokens()) {
        const TokenReference* reference = token.reference();
        if (!reference || referencedSheet(*reference, &sheet) != &sheet) continue;
        const xlsCellRange read = reference->rangeFrom(at.row, at.col);
        if (!read.intersects(list)) continue;
        if (read.firstRow == at.row && read.lastRow == at.row) return false;
        readsList = true;
    }
    return readsList;
}

// Whether the cell begins a new column behind these cells, in one of their rows. Its heading may stand there
// already, but no other cells, and no formula in place of a heading. `tried` has the columns that were asked
// about before.
bool BeginsColumn(const xlsSheet& sheet, const xlsCellRange& list, CellPosition cell, bool hasHeadings,
                  std::span<const CellPosition> added, std::vector<xlsCellRange>& tried) {
    const xlsCellRange column(list.firstRow, cell.col, std::min(list.lastRow, sheet.cells.getLastUsedRow()),
                              cell.col);
    const auto isHeading = [&](int32_t row) { return hasHeadings && row == list.firstRow; };
    if (cell.col != list.lastCol + 1 || isHeading(cell.row) || !column.contains(cell.row, cell.col) ||
        std::ranges::count(tried, column) > 0)
        return false;
    tried.push_back(column);
    for (int32_t row = column.firstRow; row <= column.lastRow; ++row) {
        const CellPosition at{row, cell.col};
        const xlsCell* own = sheet.getCell(row, cell.col);
        if (isHeading(row) ? own && own->hasFormula()
                           : TellsOfOtherRows(sheet, list, at) ||
                                 (sheet.hasValue(row, cell.col) && !std::ranges::binary_search(added, at)))
            return false;
    }
    const auto isThere = [&](const xlsTable& other) { return other.range.intersects(column); };
    return std::ranges::none_of(sheet.tables, isThere) && sheet.merged.intersecting(column).empty();
}

const xlsTable* TableBefore(const xlsSheet& sheet, CellPosition cell, std::span<const CellPosition> added,
                            std::vector<xlsCellRange>& tried) {
    const CellPosition before{cell.row, cell.col - 1};
    const xlsTable* table = before.isValid() ? findTableAround(sheet, xlsCellRange(before)) : nullptr;
    const bool isBesideTotals = table && table->hasTotals && cell.row == table->range.lastRow;
    return table && !isBesideTotals &&
                   BeginsColumn(sheet, table->range, cell, table->hasHeadings, added, tried)
               ? table
               : nullptr;
}

}  // namespace

void growTables(xlsSheet& sheet, std::span<const CellPosition> entered, xlsSSUndoableEdit& edit) {
    const std::vector<xlsTable> before = sheet.tables;
    std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    bool isRemembered = false;
    for (const CellPosition cell : entered) {
        const xlsTable* table = TableAbove(sheet, cell);
        if (!table) continue;
        if (!std::exchange(isRemembered, true)) {
            edit.rememberValue(sheet, sheet.tables);
            edit.rememberValue(sheet, filter);
        }
        const xlsCellRange range = table->range;
        std::ranges::find(sheet.tables, range, &xlsTable::range)->range.lastRow = cell.row;
        if (filter && filter->filterRange == range) filter->filterRange.lastRow = cell.row;
    }
    for (const xlsTable& old : before) {
        const auto now = std::ranges::find(sheet.tables, old.id, &xlsTable::id);
        if (now == sheet.tables.end() || now->range == old.range) continue;
        FollowRows(sheet, old.dataRows(), now->dataRows(), edit);
        // Conditional formats and validation go on, too.
        xlsCellRange lastRow = old.range, added = now->range;
        lastRow.firstRow = lastRow.lastRow;
        added.firstRow = old.range.lastRow + 1;
        if (auto* file = dynamic_cast<PartialWorkbookSource*>(sheet.workbook().source()))
            file->cells.noteCopy(ReferenceChange::copy(sheet, {{lastRow, added.topLeft()}}, sheet, added,
                                                        {1, added.getColCount()}),
                                  edit);
    }
}

void widenLists(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit) {
    std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    std::vector<xlsCellRange> tried;
    for (const CellPosition cell : added) {
        const xlsTable* table = TableBefore(sheet, cell, added, tried);
        if (filter && (table ? filter->filterRange == table->withoutTotals()
                             : BeginsColumn(sheet, filter->filterRange, cell, true, added, tried))) {
            edit.rememberValue(sheet, filter);
            filter->filterRange.lastCol = cell.col;
        }
        if (!table) continue;
        const xlsCellRange before = table->range;
        edit.rememberValue(sheet, sheet.tables);
        xlsTable& wider = *std::ranges::find(sheet.tables, before, &xlsTable::range);
        wider.range.lastCol = cell.col;
        wider.columns.emplace_back();
        // It has no new rows, but what refers to it by its name means the new column, too.
        const xlsCellRange rows = wider.dataRows();
        FollowRows(sheet, rows, rows, edit);
    }
}

void includeNewRows(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit) {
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
