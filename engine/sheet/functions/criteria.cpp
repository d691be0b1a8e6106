#include "engine/sheet/functions/criteria.h"

#include "engine/common/letter_case.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/formula/value_text.h"

namespace kx::sheet {

bool MatchesPattern(std::u16string_view pattern, std::u16string_view text) {
    size_t inPattern = 0;
    size_t inText = 0;
    // After a mismatch the last "*" takes one more character; no earlier one ever needs to.
    size_t afterStar = pattern.npos;
    size_t starEnd = 0;
    while (inText < text.size()) {
        if (inPattern < pattern.size()) {
            const char16_t unit = pattern[inPattern++];
            if (unit == '*') {
                afterStar = inPattern;
                starEnd = inText;
                continue;
            }
            const bool escapes = unit == '~' && HasWildcards(pattern.substr(inPattern, 1));
            const char16_t literal = escapes ? pattern[inPattern++] : unit;
            const char16_t found = text[inText++];
            if (unit == '?' || literal == found || ToCapitalLetter(literal) == ToCapitalLetter(found))
                continue;
        }
        if (afterStar == pattern.npos) return false;
        inPattern = afterStar;
        inText = ++starEnd;
    }
    return pattern.find_first_not_of('*', inPattern) == pattern.npos;
}

bool HasWildcards(std::u16string_view text) { return text.find_first_of(u"*?~") != text.npos; }

xlsCriteria::xlsCriteria(const xlsOperand& condition, const xlsWorkbook& workbook)
    : m_value(condition.isEmpty() ? xlsOperand(0) : condition), m_workbook(&workbook) {
    std::u16string_view text = condition.getText().view();
    if (text.empty()) return;
    for (const xlsFormulaOperator& op : FormulaOperators()) {
        if (op.level != xlsFormulaOperator::kLoosestLevel || !text.starts_with(op.text)) continue;
        m_comparison = op.ptg;
        text.remove_prefix(op.text.size());
        break;
    }
    if (const std::optional<TypedValue> typed = parseText(text, workbook))
        m_value = typed->value;
    else
        m_value = text.empty() ? xlsOperand() : xlsOperand(RefString(text));
    m_isPattern = HasWildcards(m_value.getText().view());
}

bool xlsCriteria::isEqual(const xlsOperand& candidate) const {
    if (m_isPattern)
        return candidate.isText() && MatchesPattern(m_value.getText().view(), candidate.getText().view());
    if (candidate.isEmpty()) return m_value.isEmpty() || (m_value.isText() && m_value.getText().isEmpty());
    return candidate.getType() == m_value.getType() && candidate.compare(m_value) == 0;
}

bool xlsCriteria::matches(const xlsOperand& candidate) const {
    if (m_comparison == Ptg::Unequal) return !isEqual(candidate);
    if (m_comparison != Ptg::Equal)
        return !m_value.isEmpty() && candidate.getType() == m_value.getType() &&
               ComparisonHolds(m_comparison, candidate.compare(m_value));

    // The condition "007" has become a number, and must still find that text.
    if (m_value.isNumber() && candidate.isText()) {
        const std::optional<TypedValue> typed = parseText(candidate.getText().view(), *m_workbook);
        return typed && isEqual(typed->value);
    }
    return isEqual(candidate);
}

}  // namespace kx::sheet
