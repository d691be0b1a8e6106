// Common helpers of the statistical functions, for a list of numbers or for pairs from two lists.
//
// Deviations from the mean are summed in a second pass. Sums of squares in one pass lose all precision when
// the values are large and close together.
#pragma once

#include <span>
#include <vector>

#include "engine/sheet/formula/function_call.h"
#include "engine/sheet/formula/summation.h"

namespace kx::sheet {

// The numbers are those of SUBTOTAL.
enum class Aggregate { Average = 1, Count, CountA, Max, Min, Product, StDev, StDevP, Sum, Var, VarP };

// #DIV/0! for too few numbers. Minimum, maximum and product of no numbers are 0.
xlsOperand AggregateOf(Aggregate kind, std::span<const double> numbers);

// The aggregate of cell values that are picked one by one. The first error is the result of all but the
// counts.
class AggregateAccumulator {
public:
    AggregateAccumulator(Aggregate kind, bool usesTransitionRules)
        : m_kind(kind), m_takesEveryValue(usesTransitionRules || kind == Aggregate::CountA) {}

    void add(const xlsOperand& value);
    xlsOperand result() const { return m_error.isError() ? m_error : AggregateOf(m_kind, m_numbers); }

private:
    Aggregate m_kind;
    bool m_takesEveryValue;
    std::vector<double> m_numbers;
    xlsOperand m_error;
};

struct Sample {
    explicit Sample(std::span<const double> numbers);
    // The estimate for the population that the numbers were drawn from.
    double variance() const { return squares / (count - 1); }

    double count;
    double mean = 0;
    double squares = 0;  // of the deviations from the mean
};

// The corresponding elements of two arrays, where both are numbers. The call fails with #N/A when the arrays
// differ in size, with #DIV/0! when there is no such pair, and with any error in the arrays.
struct NumberPairs {
    NumberPairs(FunctionCall& call, size_t firstArgument);

    std::vector<double> first;
    std::vector<double> second;
};

}  // namespace kx::sheet
