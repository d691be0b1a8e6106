/*
 * Resolves the references of tokens against a base cell, tells how many operands a token takes,
 * and compares formulas. The constructor goes through the tokens once and keeps what their
 * functions imply for the whole formula; as the tokens never change, these flags stay right.
 */
#include "engine/sheet/formula/compiled_formula.h"

#include <algorithm>

#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/function_def.h"

namespace kx::sheet {

xlsCellRange TokenReference::rangeFrom(int32_t baseRow, int32_t baseColumn) const {
    xlsCellRange range(first.rowFrom(baseRow), first.columnFrom(baseColumn), last.rowFrom(baseRow),
                       last.columnFrom(baseColumn));
    // With only one relative corner, the corners can change places: A1:A$5 filled down five rows
    // becomes A6:A$5, which is turned into rows 5 to 6.
    if (range.firstRow > range.lastRow) std::swap(range.firstRow, range.lastRow);
    if (range.firstCol > range.lastCol) std::swap(range.firstCol, range.lastCol);
    return range;
}

size_t xlsFormulaToken::operandCount() const {
    if (const TokenCall* function = call()) return function->argumentCount;
    // Relies on the order of Ptg: binary operators come before UnaryPlus, and unary ones end with
    // Percent. Later tokens other than calls take nothing.
    if (ptg < Ptg::UnaryPlus) return 2;
    return ptg <= Ptg::Percent ? 1 : 0;
}

bool xlsFormulaToken::isSame(const xlsFormulaToken& other) const {
    if (ptg != other.ptg || operandClass != other.operandClass || parenCount != other.parenCount)
        return false;
    // Arrays are compared by what array() points to, not by the stored data.
    return ptg == Ptg::Array ? *array() == *other.array() : data == other.data;
}

xlsCompiledFormula::xlsCompiledFormula(std::vector<xlsFormulaToken> tokens,
                                       std::optional<xlsCellRange> arrayBlock)
    : m_tokens(std::move(tokens)), m_arrayBlock(arrayBlock) {
    for (const xlsFormulaToken& token : m_tokens) {
        const xlsFunctionDef* function = token.call() ? token.call()->function : nullptr;
        // An add-in function is found through its name token, so one that is volatile makes the
        // formula volatile too.
        if (token.name() && token.name()->externName) function = token.name()->externName->addInFunction;
        if (!function) continue;
        m_isVolatile |= function->isVolatile();
        m_hasSubtotal |= function->number == kFunctionSubtotal;
    }
}

FormulaPtr xlsCompiledFormula::withArrayBlock(const xlsCellRange& block) const {
    return std::make_shared<const xlsCompiledFormula>(m_tokens, block);
}

const TokenReference* xlsCompiledFormula::singleReference() const {
    return m_tokens.size() == 1 ? m_tokens.front().reference() : nullptr;
}

bool xlsCompiledFormula::equals(const xlsCompiledFormula& other) const {
    return m_arrayBlock == other.m_arrayBlock &&
           std::ranges::equal(m_tokens, other.m_tokens, &xlsFormulaToken::isSame);
}

}  // namespace kx::sheet
