/*
 * Calculates the formulas of a workbook once and compares each result with the value that the cell
 * already has. Where a complete evaluation gives something else, the formula is replaced by its
 * text alone. One interpreter serves all cells, and isComplete() tells only of its last run, so it
 * is read before the next evaluate().
 */
#include "engine/sheet/formula/kept_results.h"

#include <algorithm>
#include <cmath>

#include "engine/common/memory/heap_account.h"
#include "engine/sheet/formula/interpreter.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// Programs round the last digits in different ways. An empty cell is shown as 0.
bool IsSameResult(const xlsOperand& a, const xlsOperand& b) {
    if (!b.isNumber() || !(a.isNumber() || a.isEmpty())) return a == b;
    constexpr double kRounding = 1e-9;
    const double first = a.isEmpty() ? 0 : a.getValue(), second = b.getValue();
    // The tolerance grows with the larger number: 1000 and 1000.0000005 differ by 5e-7, within
    // 1e-6, and count as the same. Beside 0 only 0 passes.
    return std::fabs(first - second) <= kRounding * std::max(std::fabs(first), std::fabs(second));
}

}  // namespace

void KeepFileResults(xlsWorkbook& workbook) {
    const BoundsLifted lifted;  // the memory may be full, and this takes little
    xlsFormulaInterpreter interpreter;
    for (const auto& sheet : workbook.sheets()) {
        sheet->cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t column, xlsCell& cell) {
            if (!cell.hasFormula() || !cell.hasValue() || cell.isArrayFormula()) return;
            const xlsEvaluator result =
                interpreter.evaluate(*cell.formula(), FormulaSite(*sheet, row, column));
            if (interpreter.isComplete() && !IsSameResult(ElementOf(result, 0, 0), cell.value()))
                cell.setStoredFormula({getFormulaText(*sheet, row, column), {}});
        });
    }
}

}  // namespace kx::sheet
