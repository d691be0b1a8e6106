// Builds a formula from its tokens in reverse Polish order, for the parser, the XLS reader and code that
// needs a reference as a formula.
//
// The builder computes the operand classes and the jumps of IF and CHOOSE: a reader skips the class bits and
// the PtgAttrIf, PtgAttrChoose and PtgAttrGoto of its file. All input is checked: after an operator without
// operands, an unknown function or a wrong count of arguments, `endFormula` returns null.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/formula/compiled_formula.h"

namespace kx::sheet {

// The use of a formula, which determines how its references are evaluated.
enum class FormulaKind : uint8_t {
    Cell,       // one value: an area stands for its cell in the formula's row or column
    Array,      // an area stands for all its values
    Reference,  // a defined name or chart series: as Array, and a reference at the top stays one
};

class xlsFormulaBuilder {
public:
    // An empty operand is a missing argument.
    void addConstant(const xlsOperand& value);
    void addArrayConstant(xlsOperandMatrix values);
    // With an external sheet, a 3-D reference.
    void addCellRef(RefCorner cell, const xlsExternSheet* sheets = nullptr);
    // For `rowsBelow` see TokenReference.
    void addArea(RefCorner first, RefCorner last, const xlsExternSheet* sheets = nullptr,
                 int32_t rowsBelow = 0);
    // Cells of a table. One in the formula's own row is a single cell; all others may get more.
    void addTableCells(RefCorner first, RefCorner last, const xlsExternSheet* sheets, const TablePart& part);
    // An absolute reference to a cell or an area.
    void addRef3D(const xlsExternSheet& sheets, const xlsCellRange& range);
    void addName(const TokenName& name);

    // Ptg::Add to Ptg::Percent.
    void addOperator(Ptg ptg);
    // By its number in the catalogue; without a count, the function's fixed one. A call by a name that XLS
    // files give to a newer function of the catalogue becomes one of that function.
    void addFunction(int32_t number, std::optional<int32_t> argumentCount = std::nullopt);
    void parenthesizeLast();

    // Null unless the tokens are exactly one expression. The builder is then ready for the next formula.
    FormulaPtr endFormula(FormulaKind kind = FormulaKind::Cell);
    FormulaPtr endArrayFormula(const xlsCellRange& block);

private:
    void pushToken(xlsFormulaToken token);
    const xlsFunctionDef* takeLaterFunction(int32_t operandCount);
    void insertJumps(TokenJump::Kind kind, size_t argumentCount);
    FormulaPtr finish(FormulaKind kind, std::optional<xlsCellRange> block);

    std::vector<xlsFormulaToken> m_tokens;
    std::vector<size_t> m_operandStarts;  // the first token of each expression that nothing has consumed yet
    bool m_failed = false;
};

}  // namespace kx::sheet
