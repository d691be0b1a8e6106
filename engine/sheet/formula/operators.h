// The operators of formulas: spelling, precedence and evaluation.
#pragma once

#include <span>
#include <string_view>

#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class xlsEvaluator;
class xlsWorkbook;

struct xlsFormulaOperator {
    enum Position : uint8_t { kInfix, kPrefix, kPostfix };
    static constexpr int kLoosestLevel = 9;

    Ptg ptg;
    std::u16string_view text;
    int level;  // the lower binds tighter
    Position position = kInfix;
};

// Sorted so that a longer operator comes before its prefixes.
std::span<const xlsFormulaOperator> FormulaOperators();
// From Ptg::Add to Ptg::Percent.
const xlsFormulaOperator& OperatorOf(Ptg ptg);
constexpr bool IsReferenceOperator(Ptg ptg) { return ptg >= Ptg::Intersect && ptg <= Ptg::Range; }

// The conversions between types on a sheet. With transition rules a text counts as 0, and other values are
// not converted to text.
struct Conversions {
    const xlsWorkbook& workbook;
    bool usesTransitionRules;

    // Return a value of that type, or an error.
    xlsOperand coerceNumber(const xlsOperand& value) const;
    xlsOperand coerceText(const xlsOperand& value) const;
    xlsOperand coerceBoolean(const xlsOperand& value) const;
    int compareValues(const xlsOperand& a, const xlsOperand& b) const;
};

// If both operands are errors, the result is the left one.
xlsOperand ApplyBinary(Ptg ptg, const xlsOperand& left, const xlsOperand& right,
                       const Conversions& conversions);
// For a sum or difference that is the result of the whole formula: what only the rounding of its operands has
// left, as of 0.5-0.4-0.1, is 0.
xlsOperand WithoutRoundingError(const xlsOperand& result, const xlsOperand& operand);
xlsOperand ApplyUnary(Ptg ptg, const xlsOperand& operand, const Conversions& conversions);
xlsEvaluator ApplyToReferences(Ptg ptg, const xlsEvaluator& left, const xlsEvaluator& right);

// From Ptg::Less to Ptg::Unequal, for operands in that order (below, at or above 0).
bool ComparisonHolds(Ptg comparison, int order);
// An odd root of a negative number is real.
xlsOperand Power(double base, double exponent);
// #NUM! for infinity and NaN; never a negative zero.
xlsOperand FiniteOrError(double number);
// Truncated to the maximum length of a cell.
RefString TextResult(std::u16string_view text);

}  // namespace kx::sheet
