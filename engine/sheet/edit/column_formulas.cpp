/*
 * Fills new rows of a table with the formula that prevails in a column. A table is handled if the
 * added cells cover its full width. Its columns are then taken one by one: a cell next to the new
 * rows serves as the model, and its formula goes into those new cells that are still empty.
 */
#include "engine/sheet/edit/column_formulas.h"

#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// The cell next to the new ones, if it has the formula of the column; null without.
const xlsCell* ModelOf(const xlsSheet& sheet, const xlsCellRange& column, const xlsCellRange& added) {
    // The row above the new ones, or the one below if they start the column: in rows 2 to 11,
    // added rows 6 to 7 give 5, and added rows 2 to 3 give 4.
    const int32_t next = added.firstRow > column.firstRow ? added.firstRow - 1 : added.lastRow + 1;
    const xlsCell* model = next <= column.lastRow ? sheet.getCell(next, column.firstCol) : nullptr;
    if (!model || !model->hasFormula() || model->isArrayFormula()) return nullptr;
    int32_t same = 0;
    sheet.cells.forEachCell(column, [&](int32_t, int32_t, const xlsCell& cell) {
        same += cell.hasFormula() && cell.formula()->equals(*model->formula());
    });
    // The formula must be in more than half as many cells as there are older rows: 10 rows with 2
    // added leave 8, so 5 equal formulas suffice and 4 do not.
    return 2 * same > column.getRowCount() - added.getRowCount() ? model : nullptr;
}

void Continue(xlsSheet& sheet, const xlsCell& model, const xlsCellRange& added, xlsSSUndoableEdit& edit) {
    // Both are taken before createCellAt adds cells, since the model lies in the same sheet.
    const FormulaPtr formula = model.formula();
    const XFIndex format = model.getXFIndex();
    edit.rememberCells(sheet, added);
    for (int32_t row = added.firstRow; row <= added.lastRow; ++row) {
        if (hasContent(sheet.getCell(row, added.firstCol))) continue;
        xlsCell& cell = sheet.createCellAt(row, added.firstCol);
        if (cell.getXFIndex() == kDefaultXF) cell.setXFIndex(format);
        sheet.setCellFormula(row, added.firstCol, formula);
        sheet.workbook().getFormulaEngine().calculateCell(sheet, row, added.firstCol);
    }
}

}  // namespace

void continueFormulas(xlsSheet& sheet, const xlsCellRange& added, xlsSSUndoableEdit& edit) {
    for (const xlsTable& table : sheet.tables) {
        const xlsCellRange data = table.dataRows();
        const std::optional<xlsCellRange> rows = data.intersect(added);
        if (!rows || rows->getColCount() < data.getColCount() || !findTable(sheet, table.id)) continue;
        for (int32_t col = data.firstCol; col <= data.lastCol; ++col) {
            const xlsCellRange cells(rows->firstRow, col, rows->lastRow, col);
            const xlsCell* model = ModelOf(sheet, {data.firstRow, col, data.lastRow, col}, cells);
            if (model && checkRange(sheet, cells) == RangeVerdict::allowed)
                Continue(sheet, *model, cells, edit);
        }
    }
}

}  // namespace kx::sheet
