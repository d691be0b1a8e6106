// The conditions of COUNTIF, SUMIF and the database functions: 5, "apple", ">=10", "<>", "b*".
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/formula/column_index.h"
#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class xlsWorkbook;

class xlsCriteria {
public:
    // What a condition such as "apple" says: this text, or one that begins with it.
    enum class PlainText : uint8_t { isWhole, isBeginning };
    xlsCriteria(const xlsOperand& condition, const xlsWorkbook& workbook,
                PlainText plainText = PlainText::isWhole);

    // A value of another type than the condition's is unequal to it, and neither less nor greater.
    bool matches(const xlsOperand& candidate) const;
    // The rows where `matches` gives another result than for a blank cell, in several parts. Nothing for
    // conditions that an index cannot answer: patterns, and those about blank cells.
    using RowLists = std::vector<SortedValues::Rows>;
    std::optional<RowLists> rowsUnlikeBlanks(const ColumnIndex& column) const;

private:
    bool isEqual(const xlsOperand& candidate) const;

    Ptg m_comparison = Ptg::Equal;
    xlsOperand m_value;  // empty for an operator alone, which matches blank or non-blank cells
    bool m_isPattern = false;
    const xlsWorkbook* m_workbook;
};

}  // namespace kx::sheet
