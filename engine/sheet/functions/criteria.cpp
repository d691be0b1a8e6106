/*
 * Decides whether a cell's value meets a condition such as ">=10". The constructor splits the
 * condition once into a comparison, a value and a pattern flag, and `matches` tests candidates
 * against these, through `isEqual` or an ordered comparison. `rowsUnlikeBlanks` answers the same
 * question from a column index instead of cell by cell, so a change to the rules of `matches` must
 * be mirrored there, or the two ways give different results. The workbook is kept by pointer and
 * must outlive the object.
 */
#include "engine/sheet/functions/criteria.h"

#include "engine/sheet/formula/operators.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

xlsCriteria::xlsCriteria(const xlsOperand& condition, const xlsWorkbook& workbook, PlainText plainText)
    : m_value(condition.isEmpty() ? xlsOperand(0) : condition), m_workbook(&workbook) {
    std::u16string_view text = condition.getText().view();
    if (text.empty()) return;
    bool hasOperator = false;
    for (const xlsFormulaOperator& op : FormulaOperators()) {
        // The first prefix that fits ends the loop, so "<=" and "<>" must be listed ahead of "<".
        if (op.level != xlsFormulaOperator::kLoosestLevel || !text.starts_with(op.text)) continue;
        m_comparison = op.ptg;
        text.remove_prefix(op.text.size());
        hasOperator = true;
        break;
    }
    if (const std::optional<TypedValue> typed = parseTextInFormula(text, workbook))
        m_value = typed->value;
    else
        m_value = text.empty() ? xlsOperand() : xlsOperand(RefString(text));
    // "apple" becomes "apple*", while "=apple" still asks for the whole text.
    if (plainText == PlainText::isBeginning && !hasOperator && m_value.isText())
        m_value = m_value.getText() + RefString(u"*");
    m_isPattern = HasWildcards(m_value.getText().view());
}

bool xlsCriteria::isEqual(const xlsOperand& candidate) const {
    if (m_isPattern)
        return candidate.isText() && wildcardMatch(m_value.getText().view(), candidate.getText().view());
    if (candidate.isEmpty()) return m_value.isEmpty() || (m_value.isText() && m_value.getText().isEmpty());
    return candidate.getType() == m_value.getType() && candidate.compare(m_value) == 0;
}

bool xlsCriteria::matches(const xlsOperand& candidate) const {
    // Texts are not converted here: the text "007" meets "<>7", although it also meets "7".
    if (m_comparison == Ptg::Unequal) return !isEqual(candidate);
    if (m_comparison != Ptg::Equal)
        return !m_value.isEmpty() && candidate.getType() == m_value.getType() &&
               ComparisonHolds(m_comparison, candidate.compare(m_value));

    // The condition "007" was converted to a number, but must also match this text.
    if (m_value.isNumber() && candidate.isText()) {
        const std::optional<TypedValue> typed = parseTextInFormula(candidate.getText().view(), *m_workbook);
        return typed && isEqual(typed->value);
    }
    return isEqual(candidate);
}

std::optional<xlsCriteria::RowLists> xlsCriteria::rowsUnlikeBlanks(const ColumnIndex& column) const {
    if (m_isPattern || m_value.isEmpty() || (m_value.isText() && m_value.getText().isEmpty())) return {};
    const auto [below, equal, above] = column.values().divideAt(m_value);
    // A blank fails ">=10", so the rows that pass are returned. It passes "<>10", so there the
    // rows equal to 10 are.
    switch (m_comparison) {
        case Ptg::Less:
            return RowLists{below};
        case Ptg::LessEqual:
            return RowLists{below, equal};
        case Ptg::Greater:
            return RowLists{above};
        case Ptg::GreaterEqual:
            return RowLists{equal, above};
        case Ptg::Equal:
            if (m_value.isNumber()) return RowLists{equal, column.typedTexts().divideAt(m_value).equal};
            [[fallthrough]];
        default:
            return RowLists{equal};
    }
}

}  // namespace kx::sheet
