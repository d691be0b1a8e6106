// The conditions of COUNTIF, SUMIF and the database functions: 5, "apple", ">=10", "<>", "b*".
#pragma once

#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class xlsWorkbook;

class xlsCriteria {
public:
    xlsCriteria(const xlsOperand& condition, const xlsWorkbook& workbook);

    // A value of another type than the condition's is unequal to it, and neither less nor greater.
    bool matches(const xlsOperand& candidate) const;

private:
    bool isEqual(const xlsOperand& candidate) const;

    Ptg m_comparison = Ptg::Equal;
    xlsOperand m_value;  // empty for an operator alone, which matches blank or non-blank cells
    bool m_isPattern = false;
    const xlsWorkbook* m_workbook;
};

}  // namespace kx::sheet
