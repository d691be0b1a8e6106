#include "engine/sheet/model/cells/cell_text.h"

#include <cmath>

#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_digits.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

const xlsCell* CalculatedCell(xlsSheet& sheet, int32_t row, int32_t col) {
    const xlsCell* cell = sheet.getCell(row, col);
    if (!cell || !cell->hasFormula()) return cell;
    sheet.workbook().recalculateIfAutomatic();
    return sheet.getCell(row, col);
}

// Empty for a number that is no date.
xlsStringBuffer DateEditText(double serial, const xlsNumberFormat& format, DateSystem dates) {
    xlsStringBuffer text;
    if (!xlsDateTime::isValidSerial(serial, dates)) return text;
    auto append = [&](InputKind kind) {
        xlsFormattedText part;
        xlsNumberFormat::builtIn(BuiltInFormatOfInputKind(kind)).formatValue(serial, part, dates);
        text.append(!text.empty(), ' ').append(part.text);
    };
    if (serial >= 1 || (format.hasDate() && serial == 0 && !format.hasTime())) append(InputKind::date);
    // Also when the format does not show the time, which would be lost when the text is entered again.
    if (serial != std::floor(serial) || text.empty()) append(InputKind::hourMinuteSecondAmPm);
    return text;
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
    CellPosition base = cell->formula()->arrayBlock().value_or(xlsCellRange(row, col)).topLeft();
    return formulaToText(*cell->formula(), FormulaSite(sheet, base.row, base.col));
}

RefString getEditText(xlsSheet& sheet, int32_t row, int32_t col, bool braces) {
    const xlsCell* cell = sheet.getCell(row, col);
    const xlsWorkbook& workbook = sheet.workbook();
    if (!cell) return {};
    const xlsXF& xf = workbook.getXF(cell->getXFIndex());
    if (xf.hidden && sheet.protectedFlag) return {};
    if (cell->hasFormula() || cell->storedFormula()) {
        RefString text = RefString("=") + getFormulaText(sheet, row, col);
        return braces && cell->isArrayFormula() ? RefString("{") + text + "}" : text;
    }

    const xlsOperand& value = cell->value();
    const xlsNumberFormat& format = workbook.getNumFormatOfXF(xf);
    xlsStringBuffer text;
    if (value.isNumber() && format.hasDateOrTime()) {
        text = DateEditText(value.getValue(), format, workbook.dateSystem);
    } else if (value.isNumber() && format.getCategory() == FormatCategory::percent) {
        formatGeneral(value.getValue() * 100, text);
        text += '%';
    } else if (value.isText() && (xf.quotePrefix || value.getText().view().starts_with('\''))) {
        // The first apostrophe is taken for a mark when the text is entered again.
        text.append(1, '\'').append(value.getText().view());
    }
    return text.empty() ? toText(value) : RefString(text);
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
    return std::ranges::none_of(sheet.merged.intersecting(range), [&](const xlsCellRange& block) {
        return sheet.hasValue(block.firstRow, block.firstCol);
    });
}

}  // namespace kx::sheet
