// Between the arrays of formulas and matrices of plain numbers.
#pragma once

#include "engine/sheet/formula/function_call.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/functions/linear_algebra.h"

namespace kx::sheet {

// The call fails with the error of an element, and with #VALUE! for one that is no number.
inline NumberMatrix NumberMatrixOf(FunctionCall& call, size_t index) {
    const MatrixPtr array = call.matrix(index);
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
