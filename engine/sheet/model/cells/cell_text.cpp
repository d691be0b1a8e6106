/*
 * Reads a cell as text for several uses: its formatted display, its plain value, its formula, or
 * what would be typed to enter it. The functions that take a sheet and return a result or its kind
 * go through CalculatedCell, so an outdated formula result is brought up to date first. Formula
 * and edit text come from the formula itself and start no recalculation; nor does isRangeBlank,
 * since a formula alone makes a range not blank.
 */
#include "engine/sheet/model/cells/cell_text.h"

#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/cells/typed_value.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

const xlsCell* CalculatedCell(xlsSheet& sheet, int32_t row, int32_t col) {
    const xlsCell* cell = sheet.getCell(row, col);
    if (!cell || !cell->hasFormula()) return cell;
    sheet.workbook().recalculateIfAutomatic();
    // Fetched again, because a recalculation need not leave the earlier pointer valid.
    return sheet.getCell(row, col);
}

}  // namespace

bool formatCell(const xlsWorkbook& workbook, const xlsCell& cell, xlsFormattedText& out) {
    return workbook.getNumFormatOfXF(workbook.getXF(cell.getXFIndex()))
        .formatValue(cell.value(), out, workbook.dateSystem);
}

RefString getDisplayText(xlsSheet& sheet, int32_t row, int32_t col) {
    xlsFormattedText shown;
    if (const xlsCell* cell = CalculatedCell(sheet, row, col)) formatCell(sheet.workbook(), *cell, shown);
    return RefString(shown.text);
}

RefString getValueText(xlsSheet& sheet, int32_t row, int32_t col) {
    const xlsCell* cell = CalculatedCell(sheet, row, col);
    return cell ? toText(cell->value()) : RefString();
}

RefString getFormulaText(xlsSheet& sheet, int32_t row, int32_t col) {
    const xlsCell* cell = sheet.getCell(row, col);
    if (cell && cell->storedFormula()) return cell->storedFormula()->text;
    if (!cell || !cell->hasFormula()) return {};
    // An array formula is written as seen from the first cell of its block, so its cells give the
    // same text: in B2:B4, a request for B3 uses B2. A plain formula uses its own cell.
    CellPosition base = cell->formula()->arrayBlock().value_or(xlsCellRange(row, col)).topLeft();
    return formulaToText(*cell->formula(), FormulaSite(sheet, base.row, base.col));
}

RefString getEditText(xlsSheet& sheet, int32_t row, int32_t col, bool braces) {
    const xlsCell* cell = sheet.getCell(row, col);
    const xlsWorkbook& workbook = sheet.workbook();
    if (!cell) return {};
    const xlsXF& xf = workbook.getXF(cell->getXFIndex());
    // Applies to plain values as well as formulas, so it comes before either is read.
    if (xf.hidden && sheet.protectedFlag) return {};
    if (cell->hasFormula() || cell->storedFormula()) {
        RefString text = RefString("=") + getFormulaText(sheet, row, col);
        return braces && cell->isArrayFormula() ? RefString("{") + text + "}" : text;
    }
    return toTypedText(workbook, xf, cell->value());
}

ValueKind getValueKind(xlsSheet& sheet, int32_t row, int32_t col) {
    if (const xlsCellRange* block = sheet.findMergedRange(row, col)) {
        row = block->firstRow;
        col = block->firstCol;
    }
    const xlsCell* cell = CalculatedCell(sheet, row, col);
    return cell ? ValueKind{cell->value().getType(), cell->hasFormula() || cell->storedFormula()}
                : ValueKind();
}

bool isRangeBlank(xlsSheet& sheet, const xlsCellRange& range) {
    for (xlsCellIterator cells(sheet.cells, range); cells.next();) {
        if (cells.cell().hasValue() || cells.cell().hasFormula()) return false;
    }
    // A merged block that begins outside the range still counts: with a value in A1 and A1:B2
    // merged, B2 alone is not blank.
    return std::ranges::none_of(sheet.merged.intersecting(range), [&](const xlsCellRange& block) {
        return sheet.hasValue(block.firstRow, block.firstCol);
    });
}

}  // namespace kx::sheet
