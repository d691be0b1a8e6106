/*
 * Reduces a list of numbers to a count, sum, extreme, product or spread, and matches up the
 * elements of two arrays. An accumulator collects cell values one by one and hands them to
 * AggregateOf when its result is asked for. AggregateOf leaves deviations and variances to
 * spreadOf, which takes them from a Sample. Sample makes two passes, as the mean must be final
 * before the squares are summed. NumberPairs reports bad input through the call, so its lists are
 * only meaningful if the call has not failed.
 */
#include "engine/sheet/functions/sample.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace kx::sheet {
namespace {

double sumOf(std::span<const double> numbers) {
    Summation sum;
    for (double x : numbers) sum.add(x);
    return sum.total();
}

xlsOperand spreadOf(Aggregate kind, std::span<const double> numbers) {
    const Sample sample(numbers);
    // The comparison subtracts 1 for the estimates from a sample. A single number therefore gives
    // #DIV/0! for StDev and Var but 0 for StDevP and VarP.
    const double degrees = sample.count - (kind == Aggregate::StDev || kind == Aggregate::Var);
    if (degrees < 1) return CellError::DivZero;
    const double variance = sample.squares / degrees;
    return kind == Aggregate::Var || kind == Aggregate::VarP ? variance : std::sqrt(variance);
}

}  // namespace

xlsOperand AggregateOf(Aggregate kind, std::span<const double> numbers) {
    const auto count = static_cast<double>(numbers.size());
    switch (kind) {
        case Aggregate::Count:
        case Aggregate::CountA:
            return count;
        case Aggregate::Sum:
            return sumOf(numbers);
        case Aggregate::Average:
            return numbers.empty() ? xlsOperand(CellError::DivZero) : xlsOperand(sumOf(numbers) / count);
        case Aggregate::Max:
            return numbers.empty() ? 0 : std::ranges::max(numbers);
        case Aggregate::Min:
            return numbers.empty() ? 0 : std::ranges::min(numbers);
        case Aggregate::Product:
            return numbers.empty() ? 0
                                   : std::accumulate(numbers.begin(), numbers.end(), 1.0, std::multiplies());
        default:
            return spreadOf(kind, numbers);
    }
}

void AggregateAccumulator::add(const xlsOperand& value) {
    const bool counts = m_kind == Aggregate::Count || m_kind == Aggregate::CountA;
    if (value.isError() && !counts && !m_error.isError()) m_error = value;
    // When every value is taken, text, booleans and errors go in through getValue. For CountA only
    // their number matters.
    if (value.isNumber() || (m_takesEveryValue && !value.isEmpty())) m_numbers.push_back(value.getValue());
}

Sample::Sample(std::span<const double> numbers) : count(static_cast<double>(numbers.size())) {
    if (numbers.empty()) return;
    // The mean of equal numbers must be exactly that number.
    const auto [least, greatest] = std::ranges::minmax(numbers);
    // Rounding in the sum or the division could put the mean just outside the range of the
    // numbers. The squares of equal numbers would then not be exactly 0, and callers test for that
    // 0 to report #DIV/0!.
    mean = std::clamp(sumOf(numbers) / count, least, greatest);
    for (double x : numbers) squares += (x - mean) * (x - mean);
}

NumberPairs::NumberPairs(FunctionCall& call, size_t firstArgument) {
    const MatrixPtr left = call.toMatrix(firstArgument);
    const MatrixPtr right = call.toMatrix(firstArgument + 1);
    // Only the number of elements is compared, so a row can be paired with a column.
    call.require(left->values().size() == right->values().size(), CellError::NA);
    for (size_t i = 0; i < left->values().size() && !call.failed(); ++i) {
        const xlsOperand& a = left->values()[i];
        const xlsOperand& b = right->values()[i];
        if (a.isError() || b.isError()) call.fail(firstArgument, (a.isError() ? a : b).getErrorCode());
        // The pair is dropped as a whole, which keeps equal indexes in both lists together.
        if (!a.isNumber() || !b.isNumber()) continue;
        first.push_back(a.getValue());
        second.push_back(b.getValue());
    }
    call.require(!first.empty(), CellError::DivZero);
}

}  // namespace kx::sheet
