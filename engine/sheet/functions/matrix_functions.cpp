// Matrix functions, and sums over corresponding elements of arrays.
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/number_arrays.h"
#include "engine/sheet/functions/sample.h"

namespace kx::sheet {
namespace {

// Computes matrix products, inverses, determinants and transposes, and sums over corresponding
// elements. The algebra converts arguments to NumberMatrix, checks sizes and cost, and converts
// the result back with ArrayOf. The sums read elements directly or as NumberPairs. Sizes must be
// checked before the work starts, because the long calculations cannot be interrupted.
xlsEvaluator Transpose(FunctionCall& call) {
    const MatrixPtr array = call.toMatrix(0);
    xlsOperandMatrix result(array->getColumns(), array->getRows());
    for (int32_t row = 0; row < array->getRows(); ++row)
        for (int32_t column = 0; column < array->getColumns(); ++column)
            result.element(column, row) = array->element(row, column);
    return result;
}

// Shared by MDETERM and MINVERSE. The cost check allows up to 1024 rows, whose cube is exactly the
// limit of 2 to the 30th. A failed call gets an empty Inversion, with determinant 0 and no
// inverse, and skips the elimination.
Inversion inversionOf(FunctionCall& call) {
    NumberMatrix matrix = NumberMatrixOf(call, 0);
    call.require(matrix.rows() == matrix.columns(), CellError::Value);
    call.require(IsWithinReason(matrix.rows(), matrix.rows(), matrix.columns()));
    return call.failed() ? Inversion() : gaussJordan(std::move(matrix));
}

xlsEvaluator MDeterm(FunctionCall& call) { return inversionOf(call).determinant; }

xlsEvaluator MInverse(FunctionCall& call) {
    const Inversion inversion = inversionOf(call);
    // No inverse means a singular matrix or a call that has already failed.
    if (!inversion.inverse) return CellError::Num;
    return ArrayOf(*inversion.inverse);
}

xlsEvaluator MMult(FunctionCall& call) {
    const NumberMatrix a = NumberMatrixOf(call, 0);
    const NumberMatrix b = NumberMatrixOf(call, 1);
    // The inner sizes must agree before the product is formed: 2 by 3 times 3 by 4 gives 2 by 4.
    if (call.failed() || a.columns() != b.rows()) return CellError::Value;
    // Checks both the size of the result and the steps needed, as a small result can still have a
    // long inner dimension.
    if (!FitsInArray(a.rows(), b.columns()) || !IsWithinReason(a.rows(), a.columns(), b.columns()))
        return CellError::Num;
    return ArrayOf(a * b);
}

xlsEvaluator SumProduct(FunctionCall& call) {
    const int32_t rows = call.argument(0).arrayRows();
    const int32_t columns = call.argument(0).arrayColumns();
    // A matrix can store fewer rows than the array has; the rest are taken to equal its last
    // stored row. The largest stored count among the arguments is enough to work on.
    int32_t distinctRows = 1;
    for (size_t index = 0; index < call.count(); ++index) {
        const xlsEvaluator& factors = call.argument(index);
        if (factors.arrayRows() != rows || factors.arrayColumns() != columns) return CellError::Value;
        if (factors.matrix()) distinctRows = std::max(distinctRows, factors.matrix()->getRows());
    }

    NumberMatrix products(distinctRows, columns);
    // The factors are multiplied in one argument at a time, so each product starts at 1.
    std::ranges::fill(products.values(), 1);
    for (size_t index = 0; index < call.count(); ++index)
        for (int32_t row = 0; row < distinctRows; ++row)
            for (int32_t column = 0; column < columns; ++column) {
                const xlsOperand& factor = ElementOf(call.argument(index), row, column);
                if (factor.isError()) return factor;
                // Anything that is neither a number nor an error counts as 0 and cancels its
                // product.
                products(row, column) *= factor.isNumber() ? factor.getValue() : 0;
            }
    // The last row stands for itself and all rows after it: with 10 rows and 3 distinct ones it
    // counts 10 - 3 + 1 = 8 times. If all rows are stored the factor is 1.
    for (int32_t column = 0; column < columns; ++column)
        products(distinctRows - 1, column) *= rows - distinctRows + 1;
    return AggregateOf(Aggregate::Sum, products.values());
}

// Term is a template argument, so each function in the table gets its own loop over the pairs.
template <double (*Term)(double, double)>
xlsEvaluator SumOverPairs(FunctionCall& call) {
    const NumberPairs pairs(call, 0);
    Summation sum;
    for (size_t i = 0; i < pairs.first.size(); ++i) sum.add(Term(pairs.first[i], pairs.second[i]));
    return sum.total();
}

double sumOfSquares(double x, double y) { return x * x + y * y; }
double differenceOfSquares(double x, double y) { return x * x - y * y; }
double squareOfDifference(double x, double y) { return (x - y) * (x - y); }

// The similar names need care: for the pair 3 and 2, SUMX2MY2 adds 9 - 4 = 5, while SUMXMY2 adds
// the square of 1.
constexpr xlsFunctionDef kFunctions[] = {
    {"MDETERM", 163, 1, 1, "A", MDeterm},
    {"MINVERSE", 164, 1, 1, "A", MInverse, xlsFunctionDef::kReturnsArray},
    {"MMULT", 165, 2, 2, "A", MMult, xlsFunctionDef::kReturnsArray},
    {"SUMPRODUCT", 228, 1, kMostArguments, "A", SumProduct},
    {"SUMX2MY2", 304, 2, 2, "A", SumOverPairs<differenceOfSquares>},
    {"SUMX2PY2", 305, 2, 2, "A", SumOverPairs<sumOfSquares>},
    {"SUMXMY2", 303, 2, 2, "A", SumOverPairs<squareOfDifference>},
    {"TRANSPOSE", 83, 1, 1, "A", Transpose, xlsFunctionDef::kReturnsArray},
};

}  // namespace

FunctionTable MatrixFunctions() { return kFunctions; }

}  // namespace kx::sheet
