#include "engine/sheet/model/auto_filter.h"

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
        name->setSheet(sheet.index() + 1);
        name->options.hidden = true;
    }
    xlsFormulaBuilder builder;
    builder.addRef3D(workbook.getFormulaEngine().findOrAddExternSheet(sheet), range);
    name->setFormula(builder.endFormula(FormulaKind::Reference));
}

}  // namespace kx::sheet
