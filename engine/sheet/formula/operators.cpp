/*
 * Evaluates the operators of formulas, on plain values and on references. For values, the operands
 * are converted by the rules of Conversions, the first error ends the work, and the result is
 * computed; a number that overflows becomes an error in FiniteOrError. References take a separate
 * way through ApplyToReferences, which gives areas or an error. The dispatch relies on the order
 * of the Ptg codes: the arithmetic ones lie below Ptg::Concat, the comparisons above it.
 */
#include "engine/sheet/formula/operators.h"

#include <algorithm>
#include <cmath>

#include "engine/sheet/formula/evaluator.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/cells/cell.h"

namespace kx::sheet {
namespace {

// The signs before an operand bind tighter than the power, so -2^2 is (-2)^2 = 4. Minus and plus
// have two entries each, which differ in code, level and position.
constexpr xlsFormulaOperator kOperators[] = {
    {Ptg::Range, u":", 0},
    {Ptg::Intersect, u" ", 1},
    {Ptg::Union, u",", 2},
    {Ptg::UnaryMinus, u"-", 3, xlsFormulaOperator::kPrefix},
    {Ptg::UnaryPlus, u"+", 3, xlsFormulaOperator::kPrefix},
    {Ptg::Percent, u"%", 4, xlsFormulaOperator::kPostfix},
    {Ptg::Power, u"^", 5},
    {Ptg::Multiply, u"*", 6},
    {Ptg::Divide, u"/", 6},
    {Ptg::Add, u"+", 7},
    {Ptg::Subtract, u"-", 7},
    {Ptg::Concat, u"&", 8},
    {Ptg::LessEqual, u"<=", 9},
    {Ptg::GreaterEqual, u">=", 9},
    {Ptg::Unequal, u"<>", 9},
    {Ptg::Less, u"<", 9},
    {Ptg::Equal, u"=", 9},
    {Ptg::Greater, u">", 9},
};

xlsOperand arithmetic(Ptg ptg, double a, double b) {
    switch (ptg) {
        case Ptg::Add:
            return FiniteOrError(a + b);
        case Ptg::Subtract:
            return FiniteOrError(a - b);
        case Ptg::Multiply:
            return FiniteOrError(a * b);
        case Ptg::Divide:
            // Tested before dividing, so that 0/0 is #DIV/0! too and not the #NUM! that its NaN
            // would give.
            return b == 0 ? CellError::DivZero : FiniteOrError(a / b);
        default:
            return Power(a, b);
    }
}

// Appends the areas of both sides from left to right. Areas that overlap or repeat stay in the
// list, so their cells count more than once.
xlsEvaluator unionOperator(const xlsEvaluator& left, const xlsEvaluator& right) {
    AreaList list;
    for (const xlsEvaluator* side : {&left, &right}) {
        if (!side->isReference()) return CellError::Value;
        list.areas.insert(list.areas.end(), side->areas().begin(), side->areas().end());
    }
    const auto isElsewhere = [&](const SheetArea& area) { return area.sheet != list.areas.front().sheet; };
    // Names that unite themselves with each other would double the list at every step.
    constexpr size_t kMostAreas = 4096;
    if (list.areas.size() > kMostAreas || std::ranges::any_of(list.areas, isElsewhere))
        return CellError::Value;
    return list;
}

}  // namespace

std::span<const xlsFormulaOperator> FormulaOperators() { return kOperators; }

const xlsFormulaOperator& OperatorOf(Ptg ptg) {
    // The result of the search is used unchecked, so the code must have an entry in the table.
    return *std::ranges::find(kOperators, ptg, &xlsFormulaOperator::ptg);
}

xlsOperand Conversions::coerceNumber(const xlsOperand& value) const {
    return usesTransitionRules && value.isText() ? xlsOperand(0) : toNumber(value, workbook);
}

xlsOperand Conversions::coerceText(const xlsOperand& value) const {
    if (value.isText() || value.isError()) return value;
    // With transition rules, 1&"a" is #VALUE!, because the number isn't converted.
    return usesTransitionRules ? xlsOperand(CellError::Value) : xlsOperand(toText(value));
}

xlsOperand Conversions::coerceBoolean(const xlsOperand& value) const {
    if (value.isError()) return value;
    // An empty value holds the number 0 and so gives FALSE.
    if (!value.isText()) return value.getValue() != 0;
    if (usesTransitionRules) return false;
    const std::optional<TypedValue> denoted = parseTextInFormula(value.getText().view(), workbook);
    return denoted && denoted->value.isBoolean() ? denoted->value : CellError::Value;
}

int Conversions::compareValues(const xlsOperand& a, const xlsOperand& b) const {
    // A text has the value 0 here, so "abc" equals the number 0 with transition rules.
    if (usesTransitionRules && a.getType() != b.getType())
        return xlsCompareDoubles(a.getValue(), b.getValue());
    return a.compare(b);
}

bool ComparisonHolds(Ptg comparison, int order) {
    switch (comparison) {
        case Ptg::Less:
            return order < 0;
        case Ptg::LessEqual:
            return order <= 0;
        case Ptg::Equal:
            return order == 0;
        case Ptg::GreaterEqual:
            return order >= 0;
        case Ptg::Greater:
            return order > 0;
        default:
            return order != 0;
    }
}

xlsOperand ApplyBinary(Ptg ptg, const xlsOperand& left, const xlsOperand& right,
                       const Conversions& conversions) {
    // Two numbers need no conversion, which spares the common case the steps below.
    if (ptg < Ptg::Concat && left.isNumber() && right.isNumber())
        return arithmetic(ptg, left.getValue(), right.getValue());

    const auto coerced = [&](const xlsOperand& value) {
        if (ptg < Ptg::Concat) return conversions.coerceNumber(value);
        return ptg == Ptg::Concat ? conversions.coerceText(value) : value;
    };
    // The left operand is converted and tested first; this is what makes its error win over one on
    // the right. Comparisons pass their operands unconverted, but errors still end here.
    const xlsOperand a = coerced(left);
    if (a.isError()) return a;
    const xlsOperand b = coerced(right);
    if (b.isError()) return b;

    if (ptg < Ptg::Concat) return arithmetic(ptg, a.getValue(), b.getValue());
    if (ptg == Ptg::Concat) return TextResult((a.getText() + b.getText()).view());
    return ComparisonHolds(ptg, conversions.compareValues(a, b));
}

xlsOperand WithoutRoundingError(const xlsOperand& result, const xlsOperand& operand) {
    // About 8.9E-16. For 0.5-0.4-0.1 the result is about -2.8E-17 and the limit for the operand
    // 0.1 about 8.9E-17, so the result becomes 0.
    constexpr double kLargestError = 0x1p-50;  // of the operand
    const bool isError = result.isNumber() && operand.isNumber() &&
                         std::fabs(result.getValue()) < std::fabs(operand.getValue()) * kLargestError;
    return isError ? xlsOperand(0) : result;
}

xlsOperand ApplyUnary(Ptg ptg, const xlsOperand& operand, const Conversions& conversions) {
    // The operand stays as it is, so a text remains a text.
    if (ptg == Ptg::UnaryPlus) return operand;
    const xlsOperand number = conversions.coerceNumber(operand);
    if (number.isError()) return number;
    return FiniteOrError(ptg == Ptg::UnaryMinus ? -number.getValue() : number.getValue() / 100);
}

xlsEvaluator ApplyToReferences(Ptg ptg, const xlsEvaluator& left, const xlsEvaluator& right) {
    // An operand that isn't a reference gives its own error if it has one, the left before the
    // right, otherwise #VALUE!.
    if (left.value() || right.value()) return left.errorOr(right.errorOr(CellError::Value));
    if (ptg == Ptg::Union) return unionOperator(left, right);

    const SheetArea* a = left.area();
    const SheetArea* b = right.area();
    if (!a || !b || a->sheet != b->sheet) return CellError::Value;
    if (ptg == Ptg::Range) return SheetArea{a->sheet, a->range.united(b->range)};
    const std::optional<xlsCellRange> overlap = a->range.intersect(b->range);
    if (!overlap) return CellError::Null;
    return SheetArea{a->sheet, *overlap};
}

xlsOperand Power(double base, double exponent) {
    if (base == 0 && exponent <= 0) return exponent == 0 ? CellError::Num : CellError::DivZero;
    if (base < 0 && exponent > 0 && exponent < 1) {
        // For (-8)^(1/3) the root is 3, which is odd, so the result is -(8^(1/3)) = -2. For 0.4
        // the quotient 2.5 isn't near a whole number, and pow gives NaN, hence #NUM!.
        const double root = std::round(1 / exponent);
        if (std::fabs(1 / exponent - root) < root * 1e-15 && std::fmod(root, 2) == 1)
            return -std::pow(-base, exponent);
    }
    return FiniteOrError(std::pow(base, exponent));
}

xlsOperand FiniteOrError(double number) {
    // Adding 0.0 turns -0.0 into 0.0 and leaves other numbers alone, so it is not redundant.
    return std::isfinite(number) ? xlsOperand(number + 0.0) : xlsOperand(CellError::Num);
}

RefString TextResult(std::u16string_view text) { return text.substr(0, xlsCell::kMaxTextLength); }

}  // namespace kx::sheet
