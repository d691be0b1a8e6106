// Conditions as COUNTIF, SUMIF and the database functions take them: 5, "apple", ">=10", "<>", "b*".
#pragma once

#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class xlsWorkbook;

class xlsCriteria {
public:
    xlsCriteria(const xlsOperand& condition, const xlsWorkbook& workbook);

    // Values of another type than the condition's are unequal to it, and neither below nor above.
    bool matches(const xlsOperand& candidate) const;

private:
    bool isEqual(const xlsOperand& candidate) const;

    Ptg m_comparison = Ptg::Equal;
    xlsOperand m_value;  // empty for an operator alone, which asks for blank cells or for the others
    bool m_isPattern = false;
    const xlsWorkbook* m_workbook;
};

}  // namespace kx::sheet
