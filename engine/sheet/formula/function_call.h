// The call of a worksheet function: its implementation reads the arguments from this in the types that it
// needs.
//
// An argument that cannot be converted is read as 0 or as empty and marks the call as failed. The result is
// then the error of the leftmost such argument, whatever the function returns, so an implementation need not
// check its arguments for errors. A number that is not finite becomes #NUM!.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/formula/cell_reader.h"
#include "engine/sheet/formula/interpreter.h"

namespace kx::sheet {

// Access to the values of an area or an array by row and column. An area is not copied.
class ValueGrid {
public:
    ValueGrid(const SheetArea& area, CellReader& cells) : m_area(area), m_cells(&cells) {}
    explicit ValueGrid(MatrixPtr matrix) : m_matrix(std::move(matrix)) {}

    int32_t rows() const { return m_matrix ? m_matrix->getRows() : m_area.range.getRowCount(); }
    int32_t columns() const { return m_matrix ? m_matrix->getColumns() : m_area.range.getColCount(); }
    // The rows from this one on are empty.
    int32_t usedRows() const;
    const xlsOperand& at(int32_t row, int32_t column) const;
    // The first row with a value that equals this one, by the index of the column. Nothing when that does not
    // exist; -1 when no row has the value.
    std::optional<int32_t> findByIndex(int32_t column, const xlsOperand& value) const;

private:
    SheetArea m_area{};
    CellReader* m_cells = nullptr;
    MatrixPtr m_matrix;
};

class FunctionCall {
public:
    static constexpr size_t kAll = SIZE_MAX;
    // Whether a value is an argument itself, or is in a cell or an array.
    enum class Source { Argument, Referenced };

    FunctionCall(xlsFormulaInterpreter& interpreter, std::span<const xlsEvaluator> arguments, bool wantsArray)
        : m_interpreter(interpreter), m_arguments(arguments), m_wantsArray(wantsArray) {}

    size_t count() const { return m_arguments.size(); }
    // False for an argument that is missing or empty.
    bool has(size_t index) const { return index < count() && !m_arguments[index].isMissing(); }
    const xlsEvaluator& argument(size_t index) const { return m_arguments[index]; }

    // ---- One value. The fallback is used when `has` is false.

    // An error is a value here and does not fail the call.
    xlsOperand value(size_t index);
    // The same, but the first cell of an area.
    xlsOperand firstValue(size_t index);
    double number(size_t index, double fallback = 0);
    // Truncated toward zero.
    int32_t integer(size_t index, int32_t fallback = 0);
    bool boolean(size_t index, bool fallback = false);
    RefString text(size_t index);

    // ---- Many values

    // Fails with `otherwise` unless the argument is one cell or area.
    std::optional<SheetArea> area(size_t index, CellError otherwise);
    // A single value is an array of one. Never null.
    MatrixPtr toMatrix(size_t index);
    ValueGrid grid(size_t index);

    // Each value of the arguments from `first` up to `end`, as visit(value, source): of an area the cells
    // that are not empty, row by row. Errors are values.
    template <typename Visit>
    void walkArguments(size_t first, size_t end, Visit visit);
    // Visits all numbers. An argument is converted to a number, but in cells and arrays only numbers count.
    // Any error fails the call.
    template <typename Visit>
    void walkNumbers(size_t first, size_t end, Visit visit);
    std::vector<double> collectNumbers(size_t first = 0, size_t end = kAll);
    // With this `walkNumbers` ignores texts and booleans in cells even on a sheet with transition rules.
    void takeNumbersOnly() { m_takesNumbersOnly = true; }

    // ---- Failure

    void fail(size_t index, CellError error);
    // For arguments outside the function's domain; an argument's own error still comes first.
    void require(bool condition, CellError error = CellError::Num) {
        if (!condition) fail(count(), error);
    }
    const std::optional<CellError>& error() const { return m_error; }
    bool failed() const { return m_error.has_value(); }

    // ---- Around the call

    xlsFormulaInterpreter& interpreter() const { return m_interpreter; }
    CellReader& cells() const { return m_interpreter.cells(); }
    const FormulaSite& site() const { return m_interpreter.site(); }
    xlsWorkbook& workbook() const { return *site().workbook; }
    bool usesTransitionRules() const { return m_interpreter.usesTransitionRules(); }
    // Whether all values of an array result will be used.
    bool wantsArray() const { return m_wantsArray; }

private:
    xlsOperand unlessError(size_t index, xlsOperand value);
    std::optional<double> numberAmongMany(size_t index, const xlsOperand& value, Source source);

    xlsFormulaInterpreter& m_interpreter;
    std::span<const xlsEvaluator> m_arguments;
    bool m_wantsArray;
    bool m_takesNumbersOnly = false;
    std::optional<CellError> m_error;
    size_t m_errorIndex = 0;
};

template <typename Visit>
void FunctionCall::walkArguments(size_t first, size_t end, Visit visit) {
    for (size_t index = first; index < std::min(end, count()); ++index) {
        const xlsEvaluator& entry = argument(index);
        if (entry.isReference()) {
            for (const SheetArea& area : entry.areas())
                cells().forEachCell(area, [&](int32_t, int32_t, const xlsCell& cell) {
                    if (!cell.value().isEmpty()) visit(cell.value(), Source::Referenced);
                });
        } else if (const xlsOperandMatrix* array = entry.matrix()) {
            const auto visitEach = [&](std::span<const xlsOperand> elements) {
                for (const xlsOperand& element : elements)
                    if (!element.isEmpty()) visit(element, Source::Referenced);
            };
            visitEach(array->values());
            for (int32_t row = array->getRows(); row < entry.arrayRows(); ++row)
                visitEach(array->values().last(array->getColumns()));
        } else if (!entry.isOfCell()) {
            visit(value(index), Source::Argument);
        } else if (!entry.value()->isEmpty()) {
            visit(*entry.value(), Source::Referenced);
        }
    }
}

template <typename Visit>
void FunctionCall::walkNumbers(size_t first, size_t end, Visit visit) {
    for (size_t index = first; index < std::min(end, count()); ++index) {
        walkArguments(index, index + 1, [&](const xlsOperand& value, Source source) {
            if (value.isNumber())
                visit(value.getValue());
            else if (const auto number = numberAmongMany(index, value, source))
                visit(*number);
        });
    }
}

}  // namespace kx::sheet
