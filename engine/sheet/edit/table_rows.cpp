/*
 * Prepares the row below a table for a number that is about to be typed there. The checks come
 * first and change nothing, so a refusal leaves the sheet as it was. After them the row is
 * remembered for undo, filled from the row above, and references to the table's rows are made to
 * grow. The number itself is not written here.
 */
#include "engine/sheet/edit/table_rows.h"

#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/partial_source.h"

namespace kx::sheet {

namespace {

bool HasFormulas(const xlsSheet& sheet, const xlsCellRange& cells) {
    bool hasAny = false;
    sheet.cells.forEachCell(cells, [&](int32_t, int32_t, const xlsCell& cell) {
        hasAny |= cell.hasFormula() || cell.storedFormula();
    });
    return hasAny;
}

// That of the last row if the one before it has the same.
FormulaPtr FormulaOfColumn(const xlsSheet& sheet, int32_t lastRow, int32_t col) {
    // Two equal formulas in a row show that the column has a pattern; a single one may be an
    // exception. A table with just one data row under a plain heading thus passes no formula on.
    const xlsCell *last = sheet.getCell(lastRow, col), *before = sheet.getCell(lastRow - 1, col);
    const bool isSame = last && before && last->hasFormula() && before->hasFormula() &&
                        !last->formula()->isArray() && last->formula()->equals(*before->formula());
    return isSame ? last->formula() : nullptr;
}

// Where the new row has no looks or contents of its own.
void FillLikeAbove(xlsSheet& sheet, const xlsCellRange& row) {
    for (int32_t col = row.firstCol; col <= row.lastCol; ++col) {
        const XFIndex above = sheet.getXFIndexAt(row.firstRow - 1, col);
        const bool isPlain = sheet.getXFIndexAt(row.firstRow, col) == kDefaultXF;
        const FormulaPtr formula =
            sheet.hasValue(row.firstRow, col) ? nullptr : FormulaOfColumn(sheet, row.firstRow - 1, col);
        // Nothing to take over, so no cell is created just to stay empty and plain.
        if (!formula && (!isPlain || above == kDefaultXF)) continue;
        xlsCell& cell = sheet.createCellAt(row.firstRow, col);
        if (isPlain) cell.setXFIndex(above);
        if (formula) cell.setFormula(formula);
    }
}

}  // namespace

void takeIntoTable(xlsSheet& sheet, CellPosition at, std::u16string_view text, xlsSSUndoableEdit& edit) {
    xlsWorkbook& workbook = sheet.workbook();
    const auto* file = dynamic_cast<const PartialWorkbookSource*>(workbook.source());
    // Sheets are not loaded for this: unless all of them are there already, the row stays outside
    // the table.
    if (!file || !workbook.allSheetsLoaded() || sheet.hasValue(at.row, at.col)) return;
    const std::optional<TypedValue> typed = parseText(text, workbook);
    if (!typed || !typed->value.isNumber()) return;
    const std::optional<xlsCellRange> rows = file->tableAbove(sheet, at);
    if (!rows) return;
    const xlsCellRange added(at.row, rows->firstCol, at.row, rows->lastCol);
    // One formula anywhere between the table's first and last column keeps the row out, even if it
    // stands far from the typed cell.
    if (HasFormulas(sheet, added) || !sheet.merged.intersecting(added).empty()) return;

    edit.rememberCells(sheet, added);
    FillLikeAbove(sheet, added);
    workbook.getFormulaEngine().adjustReferences(ReferenceChange::growth(sheet, *rows), &edit);
}

}  // namespace kx::sheet
