/*
 * Enlarges tables after cells have got values, downwards or by a column to the right. Downwards,
 * the new last rows are settled for all entered cells first; then each table is compared with its
 * earlier state, so formulas, names and charts follow once per table, however many rows came in.
 * To the right, each cell is handled completely before the next, since a new column moves the edge
 * that the next cell is tested against. The searches for a table change nothing in the sheet, and
 * old values are remembered before they are overwritten.
 */
#include "engine/sheet/edit/table_growth.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/sheet/edit/column_formulas.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/drawing_list.h"

namespace kx::sheet {

namespace {

// What means all rows of a table goes along: formulas, names and charts.
void FollowRows(xlsSheet& sheet, const xlsCellRange& before, const xlsCellRange& now,
                xlsSSUndoableEdit& edit) {
    const ReferenceChange growth = ReferenceChange::growth(sheet, before, now);
    // Formulas and charts on any sheet may refer to these rows. They can only be adjusted once
    // their sheet is loaded, so this comes before the engine and the loop over the objects.
    sheet.workbook().loadAllSheets();
    sheet.workbook().getFormulaEngine().followGrowth(growth, edit);
    for (const auto& each : sheet.workbook().sheets())
        for (const auto& object : xlsDrawingList::objectsOf(*each)) object->adjustReferences(growth, &edit);
}

// The table that takes in the rows down to this cell; null for none. They are filled, and have no totals.
const xlsTable* TableAbove(const xlsSheet& sheet, CellPosition entered) {
    const xlsTable* table = nullptr;
    for (const xlsTable& each : sheet.tables) {
        const xlsCellRange& list = each.range;
        const bool isAbove =
            list.firstCol <= entered.col && entered.col <= list.lastCol && list.lastRow < entered.row;
        // Of several tables above the cell, the one that ends lowest wins: with tables down to
        // rows 5 and 20 and an entry in row 23, it is the second.
        if (isAbove && (!table || list.lastRow > table->range.lastRow)) table = &each;
    }
    if (!table || table->hasTotals || !findTable(sheet, table->id)) return nullptr;
    const xlsCellRange& list = table->range;
    const auto cellsOf = [&](int32_t row) {
        return sheet.cells.getRow(row)->cells(list.firstCol, list.lastCol);
    };
    const auto isNumber = [](const xlsCell& cell) { return cell.value().isNumber(); };
    // A word alone may be the name of a total.
    if (sheet.valueAt(entered.row, entered.col).isText() &&
        std::ranges::any_of(cellsOf(list.lastRow), isNumber))
        return nullptr;

    // All rows from the table down to the entry, not just that of the entry. If the table ends in
    // row 5 and the entry is in row 8, rows 6 to 8 must be free of other tables and merged cells,
    // and a single empty row among them refuses the growth.
    const xlsCellRange added(list.lastRow + 1, list.firstCol, entered.row, list.lastCol);
    const auto isThere = [&](const xlsTable& other) { return other.range.intersects(added); };
    if (std::ranges::any_of(sheet.tables, isThere) || !sheet.merged.intersecting(added).empty())
        return nullptr;
    for (int32_t row = added.firstRow; row <= added.lastRow; ++row) {
        const auto isFilled = [](const xlsCell& cell) { return hasContent(&cell); };
        const auto isTotal = [&](const xlsCell& cell) {
            const CellPosition at{row, cell.column()};
            return isTotalBeside(sheet, list, at) && !goesOnFromNeighbour(sheet, at, ShiftAxis::Vertical);
        };
        if (std::ranges::none_of(cellsOf(row), isFilled) || std::ranges::any_of(cellsOf(row), isTotal))
            return nullptr;
    }
    return table;
}

// The table that takes the cell in, in a new column; null for none. Its heading may stand there already, but
// no other cells, and no formula in place of a heading. `tried` has the columns that were asked about before.
const xlsTable* TableBefore(const xlsSheet& sheet, CellPosition cell, std::span<const CellPosition> added,
                            std::vector<xlsCellRange>& tried) {
    // In the first column this gives column -1, which is not valid, so no table is looked for.
    const CellPosition before{cell.row, cell.col - 1};
    const xlsTable* table = before.isValid() ? findTableAround(sheet, xlsCellRange(before)) : nullptr;
    if (!table || cell.col != table->range.lastCol + 1 || !table->dataRows().contains(before)) return nullptr;
    const xlsCellRange& list = table->range;
    // Ends at the last used row, so that a table whose range goes far below its contents does not
    // make the loop run over empty rows.
    const xlsCellRange column(list.firstRow, cell.col, std::min(list.lastRow, sheet.cells.getLastUsedRow()),
                              cell.col);
    // Many cells of one column ask about the same range, and a refused column need not be walked
    // again for each of them. After a success the table's last column has moved, so further cells
    // of that column already fail the test above.
    if (std::ranges::count(tried, column) > 0) return nullptr;
    tried.push_back(column);
    for (int32_t row = column.firstRow; row <= column.lastRow; ++row) {
        const CellPosition at{row, cell.col};
        const xlsCell* own = sheet.getCell(row, cell.col);
        const bool isHeading = table->hasHeadings && row == list.firstRow;
        // A heading may hold anything but a formula. Below it a cell must not be a total, and if
        // it has a value it must be one of those just added. The binary search needs `added` to be
        // sorted, which is why the cells have to come row by row.
        if (isHeading ? own && own->hasFormula()
                      : isTotalBeside(sheet, list, at) ||
                            (sheet.hasValue(row, cell.col) && !std::ranges::binary_search(added, at)))
            return nullptr;
    }
    const auto isThere = [&](const xlsTable& other) { return other.range.intersects(column); };
    const bool isFree =
        std::ranges::none_of(sheet.tables, isThere) && sheet.merged.intersecting(column).empty();
    return isFree ? table : nullptr;
}

}  // namespace

void growTables(xlsSheet& sheet, std::span<const CellPosition> entered, xlsSSUndoableEdit& edit) {
    // A copy, since the loop changes the tables in place. Old and new are matched by id later,
    // because the ranges differ by then.
    const std::vector<xlsTable> before = sheet.tables;
    std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    bool isRemembered = false;
    for (const CellPosition cell : entered) {
        const xlsTable* table = TableAbove(sheet, cell);
        if (!table) continue;
        // The state is remembered once, before the first change; undo then goes back past all
        // later steps of the loop.
        if (!std::exchange(isRemembered, true)) {
            edit.rememberValue(sheet, sheet.tables);
            edit.rememberValue(sheet, filter);
        }
        // Also a copy: the next line changes the table, and the filter must still be compared with
        // the range from before.
        const xlsCellRange range = table->range;
        std::ranges::find(sheet.tables, range, &xlsTable::range)->range.lastRow = cell.row;
        if (filter && filter->filterRange == range) filter->filterRange.lastRow = cell.row;
    }
    for (const xlsTable& old : before) {
        const auto now = std::ranges::find(sheet.tables, old.id, &xlsTable::id);
        if (now == sheet.tables.end() || now->range == old.range) continue;
        FollowRows(sheet, old.dataRows(), now->dataRows(), edit);
        // For a table that went from rows 1 to 5 to rows 1 to 8, `lastRow` becomes row 5 alone and
        // `added` rows 6 to 8. The former is the source of the copy noted below, the latter its
        // target.
        xlsCellRange lastRow = old.range, added = now->range;
        lastRow.firstRow = lastRow.lastRow;
        added.firstRow = old.range.lastRow + 1;
        continueFormulas(sheet, added, edit);
        // Conditional formats and validation go on, too.
        if (auto* file = dynamic_cast<PartialWorkbookSource*>(sheet.workbook().source()))
            file->cells.noteCopy(ReferenceChange::copy(sheet, {{lastRow, added.topLeft()}}, sheet, added,
                                                       {1, added.getColCount()}),
                                 edit);
    }
}

void widenTables(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit) {
    std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    std::vector<xlsCellRange> tried;
    for (const CellPosition cell : added) {
        const xlsTable* table = TableBefore(sheet, cell, added, tried);
        if (!table) continue;
        // Tested while the table still has its old width; once it is wider, the two ranges would
        // no longer be equal.
        if (filter && filter->filterRange == table->withoutTotals()) {
            edit.rememberValue(sheet, filter);
            filter->filterRange.lastCol = cell.col;
        }
        const xlsCellRange before = table->range;
        edit.rememberValue(sheet, sheet.tables);
        xlsTable& wider = *std::ranges::find(sheet.tables, before, &xlsTable::range);
        wider.range.lastCol = cell.col;
        // The list of columns grows by one entry together with the range, so that both stay in
        // step.
        wider.columns.emplace_back();
        // It has no new rows, but what refers to it by its name means the new column, too.
        FollowRows(sheet, wider.dataRows(), wider.dataRows(), edit);
    }
}

}  // namespace kx::sheet
