// Any text as a formula. What parses can be calculated and follow a change of the sheet, and prints to a text
// that parses again.
#include "engine/common/text/utf8.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/workbook.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace kx::sheet;
    xlsWorkbook workbook;
    workbook.setupDefaults();
    workbook.addSheet();
    xlsSheet& sheet = *workbook.getSheet(0);
    for (int32_t row = 0; row < 4; ++row) {
        sheet.setCellValue(row, 0, row);
        sheet.setCellText(row, 1, "text");
    }
    workbook.defineName("List", u"Sheet1!$A$1:$B$4");

    const FormulaSite site(sheet, 2, 2);
    const kx::RefString text = kx::Utf8ToRefString({reinterpret_cast<const char*>(data), size});
    const FormulaPtr formula = parseFormulaText(text.view(), site);
    if (!formula) return 0;
    if (!parseFormulaText(formulaToText(*formula, site).view(), site)) __builtin_trap();

    sheet.setCellFormula(site.row, site.column, formula);
    workbook.recalculate();
    workbook.getFormulaEngine().adjustReferences(
        ReferenceChange::deletion(sheet, {0, 0, 1, 1}, ShiftAxis::Vertical));
    return 0;
}
