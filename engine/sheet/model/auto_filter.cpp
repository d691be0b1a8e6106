/*
 * Keeps the hidden built-in name for a sheet's filter range up to date. The sheet's own name is
 * reused or, if there is none, appended, and its formula is then replaced by one reference to the
 * range.
 */
#include "engine/sheet/model/auto_filter.h"

#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

void defineFilterDatabase(xlsSheet& sheet, const xlsCellRange& range) {
    xlsWorkbook& workbook = sheet.workbook();
    xlsDefinedName* name = nullptr;
    for (int32_t i = 0; i < workbook.getNameCount() && !name; ++i) {
        xlsDefinedName* other = workbook.getName(i);
        if (other->is(BuiltInName::filterDatabase) && other->isLocalTo(sheet.index())) name = other;
    }
    if (!name) {
        name = &workbook.appendName();
        name->setBuiltInCode(static_cast<uint8_t>(BuiltInName::filterDatabase));
        // One more than the index that isLocalTo compares with.
        name->setSheet(sheet.index() + 1);
        name->options.hidden = true;
    }
    const TokenReference* known = name->getFormula() ? name->getFormula()->singleReference() : nullptr;
    // A range that ends in the last row of the model may go on below it. The old formula knows by
    // how many rows, so it is read before setFormula replaces it.
    const bool endsBelow = known && known->rowsBelow > 0 && range.lastRow == kLastRow;
    const xlsExternSheet& home = workbook.getFormulaEngine().findOrAddExternSheet(sheet);
    xlsFormulaBuilder builder;
    if (endsBelow)  // in the larger grid of XLSX
        builder.addArea(RefCorner::at(range.firstRow, range.firstCol, false, false, 0, 0),
                        RefCorner::at(range.lastRow, range.lastCol, false, false, 0, 0), &home,
                        known->rowsBelow);
    else
        builder.addRef3D(home, range);
    name->setFormula(builder.endFormula(FormulaKind::Reference));
}

}  // namespace kx::sheet
