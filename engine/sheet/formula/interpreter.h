// Runs the tokens of a formula on a stack of operands.
//
// The class of a token determines how a reference that it returns is converted. An operator, or a function
// that takes a single value, is applied to each element of an array.
#pragma once

#include <vector>

#include "engine/sheet/formula/cell_reader.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/operators.h"

namespace kx::sheet {

// The value at this position when a value or an array is extended to a larger array: a single value, row or
// column is repeated, all other positions are #N/A.
const xlsOperand& ElementOf(const xlsEvaluator& values, int32_t row, int32_t column);

class xlsFormulaInterpreter {
public:
    explicit xlsFormulaInterpreter(CalcChain* chain = nullptr) : m_cells(chain) {}

    xlsEvaluator evaluate(const xlsCompiledFormula& formula, const FormulaSite& site);
    // False when the last evaluation needed an unsupported function or missing data. A stored result should
    // then be kept.
    bool isComplete() const { return m_isComplete; }

    // ---- For functions, while a formula runs

    CellReader& cells() { return m_cells; }
    const FormulaSite& site() const { return m_frame->site; }
    // The cells of the running array formula, or the cell of any other.
    const xlsCellRange& ownCells() const { return m_ownCells; }
    bool usesTransitionRules() const { return site().sheet && site().sheet->altExprEval; }
    Conversions conversions() const { return {*site().workbook, usesTransitionRules()}; }
    void markIncomplete() { m_isComplete = false; }

    // Evaluates another formula within the running one.
    xlsEvaluator evaluateAt(const xlsCompiledFormula& formula, const FormulaSite& site);
    // A single value: for an area that of the cell in the formula's row or column, for an array the first
    // element.
    xlsOperand dereference(const xlsEvaluator& entry);

private:
    // A running formula. Names and INDIRECT run other formulas inside it.
    struct Frame {
        const xlsCompiledFormula& formula;
        FormulaSite site;
        std::vector<xlsEvaluator>& stack;
        const Frame* outer;
        int depth;
        // The IF and CHOOSE tokens whose first argument is an array, so that all their branches are
        // evaluated.
        std::vector<size_t> branchesForArrays;
    };

    xlsEvaluator runTokens(const xlsCompiledFormula& formula, const FormulaSite& site,
                           std::vector<xlsEvaluator>& stack);
    size_t jumpFrom(size_t at, const TokenJump& jump);
    xlsEvaluator resultOf(size_t at, std::span<xlsEvaluator> operands);
    xlsEvaluator inClass(xlsEvaluator entry, OperandClass wanted);

    xlsEvaluator resolve(const TokenReference& reference, OperandClass wanted);
    xlsEvaluator cachedValues(const xlsExternSheet& sheets, xlsCellRange range, OperandClass wanted);
    xlsEvaluator evaluateName(const TokenName& name);
    xlsEvaluator applyOperator(size_t at, std::span<const xlsEvaluator> operands);
    xlsEvaluator chooseForEach(const xlsFunctionDef& function, std::span<xlsEvaluator> arguments);
    xlsEvaluator callNamed(std::span<xlsEvaluator> operands, OperandClass wanted);
    xlsEvaluator call(const xlsFunctionDef& function, std::span<xlsEvaluator> arguments, OperandClass wanted);
    xlsEvaluator callOnce(const xlsFunctionDef& function, std::span<const xlsEvaluator> arguments,
                          bool wantsArray);

    CellReader m_cells;
    std::vector<xlsEvaluator> m_stack;  // of the outermost formula; a member to reuse its memory
    Frame* m_frame = nullptr;
    xlsCellRange m_ownCells;
    int32_t m_innerRunsLeft = 0;
    bool m_isComplete = true;
};

}  // namespace kx::sheet
