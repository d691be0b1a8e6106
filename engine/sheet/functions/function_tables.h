// The tables of the catalogue, one for each file of this folder, and their common helpers. To add a function,
// implement it and add a row to the table of its file. For reading arguments see function_call.h.
#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <span>
#include <tuple>
#include <utility>

#include "engine/sheet/formula/function_call.h"
#include "engine/sheet/formula/function_def.h"

namespace kx::sheet {

using FunctionTable = std::span<const xlsFunctionDef>;

// For functions that take any number of arguments.
constexpr uint8_t kMostArguments = 255;

FunctionTable MathFunctions();
FunctionTable TextFunctions();
FunctionTable DateFunctions();
FunctionTable InfoFunctions();
FunctionTable CellInfoFunctions();
FunctionTable LookupFunctions();
FunctionTable AggregateFunctions();
FunctionTable ConditionalFunctions();
FunctionTable xlsDatabaseFunctions();
FunctionTable StatisticsFunctions();
FunctionTable xlsDistributionFunctions();
FunctionTable MatrixFunctions();
FunctionTable RegressionFunctions();
FunctionTable CashFlowFunctions();
FunctionTable DepreciationFunctions();
FunctionTable BondFunctions();
FunctionTable SecurityFunctions();
FunctionTable BesselFunctions();
FunctionTable ComplexFunctions();
FunctionTable NumberBaseFunctions();
FunctionTable UnitFunctions();

// Returned by functions on plain numbers for arguments outside their domain. The result is then #NUM!.
constexpr double kOutOfDomain = std::numeric_limits<double>::quiet_NaN();

// Wraps a function on doubles as a worksheet function. A missing argument is 0.
template <auto Function>
xlsEvaluator OfNumbers(FunctionCall& call) {
    return [&]<typename Result, typename... Numbers>(Result (*)(Numbers...)) -> xlsEvaluator {
        std::array<double, sizeof...(Numbers)> numbers;
        for (size_t index = 0; double& number : numbers) number = call.number(index++);
        if (call.failed()) return {};
        return std::apply(Function, numbers);
    }(Function);
}

// The same for the overloaded functions of <cmath>.
template <double (*Function)(double)>
xlsEvaluator OfNumber(FunctionCall& call) {
    return Function(call.number(0));
}

inline xlsOperand QuotientOrError(double dividend, double divisor) {
    return divisor == 0 ? xlsOperand(CellError::DivZero) : xlsOperand(dividend / divisor);
}

// For results that are not available. A cell with a result from its file keeps that one.
inline xlsEvaluator Unavailable(FunctionCall& call, CellError error = CellError::NA) {
    call.interpreter().markIncomplete();
    return error;
}

// Compares a text argument with a keyword, ignoring case.
bool IsKeyword(std::u16string_view text, std::string_view keyword);

}  // namespace kx::sheet
