// A formula ready to run. It is immutable and has no reference to its cell, so all cells of a filled column
// share one object. Its tokens point to the defined names of its workbook and to the external sheets of its
// engine, which must live longer. To copy a formula to another workbook, print it and parse it there.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/sheet/formula/formula_ptr.h"
#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class xlsCompiledFormula {
public:
    // The tokens must form one expression, as xlsFormulaBuilder ensures.
    xlsCompiledFormula(std::vector<xlsFormulaToken> tokens, std::optional<xlsCellRange> arrayBlock);

    std::span<const xlsFormulaToken> tokens() const { return m_tokens; }

    // The cells that an array formula fills. Each of them holds the formula, and its relative references
    // count from the first.
    const std::optional<xlsCellRange>& arrayBlock() const { return m_arrayBlock; }
    bool isArray() const { return m_arrayBlock.has_value(); }
    // The same formula for a block that has been copied elsewhere.
    FormulaPtr withArrayBlock(const xlsCellRange& block) const;

    bool isVolatile() const { return m_isVolatile; }
    // SUBTOTAL ignores cells that contain a SUBTOTAL themselves.
    bool hasSubtotal() const { return m_hasSubtotal; }
    // The reference, when the formula is nothing else, as most names and chart series are.
    const TokenReference* singleReference() const;

    bool equals(const xlsCompiledFormula& other) const;

private:
    std::vector<xlsFormulaToken> m_tokens;
    std::optional<xlsCellRange> m_arrayBlock;
    bool m_isVolatile = false;
    bool m_hasSubtotal = false;
};

}  // namespace kx::sheet
