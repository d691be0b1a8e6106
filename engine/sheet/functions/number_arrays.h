// Conversions between the arrays of formulas and matrices of plain numbers.
#pragma once

#include "engine/sheet/formula/function_call.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/functions/linear_algebra.h"

namespace kx::sheet {

// Products, inverses and fits take a step for each triple of indexes and cannot be interrupted. This limit is
// about one second.
constexpr bool IsWithinReason(int64_t rows, int64_t inner, int64_t columns) {
    return rows * inner * columns <= int64_t{1} << 30;
}

// The call fails with the error of an element, and with #VALUE! if one is no number.
inline NumberMatrix NumberMatrixOf(FunctionCall& call, size_t index) {
    const MatrixPtr array = call.toMatrix(index);
    NumberMatrix numbers(array->getRows(), array->getColumns());
    std::ranges::transform(array->values(), numbers.values().begin(), [&](const xlsOperand& element) {
        if (!element.isNumber())
            call.fail(index, element.isError() ? element.getErrorCode() : CellError::Value);
        return element.getValue();
    });
    return numbers;
}

inline xlsOperandMatrix ArrayOf(const NumberMatrix& numbers) {
    xlsOperandMatrix array(numbers.rows(), numbers.columns());
    std::ranges::transform(numbers.values(), array.values().begin(), FiniteOrError);
    return array;
}

}  // namespace kx::sheet
