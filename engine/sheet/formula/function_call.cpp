/*
 * Reads the arguments of a worksheet function and converts them to the types that its
 * implementation asks for. The typed readers of one value fetch it with dereference, convert it by
 * the interpreter's rules and pass it through unlessError, which records an error and hands back
 * an empty operand. Since fail keeps the error with the lowest index, the order in which arguments
 * are read does not decide which argument's error is reported. ValueGrid gives areas and arrays
 * the same access by row and column.
 */
#include "engine/sheet/formula/function_call.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx::sheet {

// With 10 rows in the sheet, an area from row 4 on has at most 6 used rows. An area that starts at
// row 12 would give -2, which the clamp turns into 0.
int32_t ValueGrid::usedRows() const {
    return m_matrix ? rows() : std::clamp(m_area.sheet->cells.rowCount() - m_area.range.firstRow, 0, rows());
}

const xlsOperand& ValueGrid::at(int32_t row, int32_t column) const {
    if (m_matrix) return m_matrix->element(row, column);
    return m_cells->value(*m_area.sheet, m_area.range.firstRow + row, m_area.range.firstCol + column);
}

std::optional<int32_t> ValueGrid::findByIndex(int32_t column, const xlsOperand& value) const {
    if (m_matrix) return std::nullopt;
    const auto [first, col, last, lastCol] = m_area.range;
    const ColumnIndex* index = m_cells->findIndex({m_area.sheet, {first, col + column, last, col + column}});
    if (!index) return std::nullopt;
    const SortedValues::Rows rows = index->values().divideAt(value).equal;
    int32_t found = INT32_MAX;
    if (value.isNumber()) {
        for (const int32_t row : rows)
            if (row >= first && row < found) found = row;
    } else if (const auto row = std::ranges::lower_bound(rows, first); row != rows.end()) {
        found = *row;  // equal texts are in the order of their rows; numbers may differ a little
    }
    // Without a match in the area `found` is still INT32_MAX or a row below the area, and both
    // give -1. For an area of rows 5 to 9 and the equal numbers in rows 2, 7 and 12, the result is
    // 7 - 5 = 2.
    return found <= last ? found - first : -1;
}

xlsOperand FunctionCall::value(size_t index) {
    return has(index) ? m_interpreter.dereference(argument(index)) : xlsOperand();
}

xlsOperand FunctionCall::firstValue(size_t index) {
    const SheetArea* area = has(index) ? argument(index).area() : nullptr;
    return area ? cells().value(*area->sheet, area->range.firstRow, area->range.firstCol) : value(index);
}

xlsOperand FunctionCall::unlessError(size_t index, xlsOperand value) {
    if (!value.isError()) return value;
    fail(index, value.getErrorCode());
    return {};
}

double FunctionCall::number(size_t index, double fallback) {
    if (!has(index)) return fallback;
    if (const xlsOperand* plain = argument(index).value(); plain && plain->isNumber())
        return plain->getValue();
    return unlessError(index, m_interpreter.conversions().coerceNumber(value(index))).getValue();
}

int32_t FunctionCall::integer(size_t index, int32_t fallback) { return ToInt(number(index, fallback)); }

bool FunctionCall::boolean(size_t index, bool fallback) {
    if (!has(index)) return fallback;
    return unlessError(index, m_interpreter.conversions().coerceBoolean(value(index))).isTrue();
}

RefString FunctionCall::text(size_t index) {
    if (!has(index)) return {};
    return unlessError(index, m_interpreter.conversions().coerceText(value(index))).getText();
}

std::optional<SheetArea> FunctionCall::area(size_t index, CellError otherwise) {
    if (const SheetArea* found = argument(index).area()) return *found;
    fail(index, argument(index).errorOr(otherwise));
    return std::nullopt;
}

MatrixPtr FunctionCall::toMatrix(size_t index) {
    const xlsEvaluator& entry = argument(index);
    if (entry.matrix()) return entry.completeMatrix();
    if (entry.area()) return cells().array(*entry.area()).completeMatrix();
    return std::make_shared<const xlsOperandMatrix>(1, 1, unlessError(index, value(index)));
}

ValueGrid FunctionCall::grid(size_t index) {
    const SheetArea* area = argument(index).area();
    return area ? ValueGrid(*area, cells()) : ValueGrid(toMatrix(index));
}

std::vector<double> FunctionCall::collectNumbers(size_t first, size_t end) {
    std::vector<double> found;
    walkNumbers(first, end, [&](double number) { found.push_back(number); });
    return found;
}

std::optional<double> FunctionCall::numberAmongMany(size_t index, const xlsOperand& value, Source source) {
    const bool counts = source == Source::Argument || (usesTransitionRules() && !m_takesNumbersOnly);
    // A text given as an argument is converted, but in a cell it is skipped unless transition
    // rules apply. Errors pass this test from either source, so that unlessError can fail the
    // call.
    if (!counts && !value.isError()) return std::nullopt;
    const xlsOperand number = unlessError(index, m_interpreter.conversions().coerceNumber(value));
    return number.isNumber() ? std::optional(number.getValue()) : std::nullopt;
}

void FunctionCall::fail(size_t index, CellError error) {
    // For equal indexes the first error stays. `require` passes count() as the index, so the error
    // of a real argument replaces it even when found later.
    if (m_error && m_errorIndex <= index) return;
    m_error = error;
    m_errorIndex = index;
}

}  // namespace kx::sheet
