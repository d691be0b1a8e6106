// A workbook to write formulas into, with cells named as in a formula.
#pragma once

#include <gtest/gtest.h>

#include "engine/common/text/utf8.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

// The short name keeps the many calls in the tests readable, where formulas are plain literals but
// the engine wants UTF-16.
inline std::u16string Wide(std::string_view text) { return Utf8ToUtf16(text); }

// GoogleTest finds this by the type of the argument and prints operands with it when a check
// fails. The quotes tell the text "1" from the number 1.
inline void PrintTo(const xlsOperand& value, std::ostream* out) {
    const char* quote = value.isText() ? "\"" : "";
    *out << quote << Utf16ToUtf8(toText(value).view()) << quote;
}

struct TestBook {
    // Books given the same engine calculate together and can link to each other.
    explicit TestBook(std::initializer_list<const char*> sheetNames = {"One"},
                      std::shared_ptr<xlsFormulaEngine> shared = nullptr)
        : workbook(xlsWorkbook::Origin::xls, std::move(shared)) {
        for (const char* name : sheetNames) workbook.addSheet().setName(name);
        workbook.setupDefaults();
    }

    // "B2" on the first sheet, or "Other!B2".
    FormulaSite site(std::string_view address) const {
        const size_t mark = address.find('!');
        xlsSheet* sheet =
            mark == address.npos ? workbook.getSheet(0) : workbook.findSheet(Wide(address.substr(0, mark)));
        // Without a mark npos + 1 wraps round to 0, so the whole address is taken as the cell.
        const xlsCellRange cell = parseRangeReference(Wide(address.substr(mark + 1))).value();
        return {*sheet, cell.firstRow, cell.firstCol};
    }

    void set(std::string_view address, xlsOperand value) {
        const FormulaSite at = site(address);
        at.sheet->setCellValue(at.row, at.column, std::move(value));
    }
    void enter(std::string_view address, std::string_view formula, const ParseOptions& options = {}) {
        const FormulaSite at = site(address);
        // A refused formula ends only this function; the test itself goes on with the failure
        // recorded.
        ASSERT_TRUE(at.sheet->setFormula(at.row, at.column, Wide(formula), options)) << formula;
    }

    xlsOperand value(std::string_view address) {
        // Each read recalculates first, so a test sees its latest writes without asking for it.
        workbook.recalculate();
        const FormulaSite at = site(address);
        return at.sheet->valueAt(at.row, at.column);
    }
    std::string formula(std::string_view address) const {
        const FormulaSite at = site(address);
        const xlsCell* cell = at.sheet->getCell(at.row, at.column);
        // Printed as seen from the cell itself, so relative references name the cells it uses.
        return cell && cell->hasFormula() ? Utf16ToUtf8(formulaToText(*cell->formula(), at).view())
                                          : "no formula";
    }

    xlsSheet& sheet(int32_t index = 0) const { return *workbook.getSheet(index); }
    xlsFormulaEngine& engine() { return workbook.getFormulaEngine(); }

    xlsWorkbook workbook;
};

}  // namespace kx::sheet
