/*
 * Turns tokens in reverse Polish order into a compiled formula. The add methods hand their tokens
 * to pushToken, which appends them and keeps m_operandStarts, the stack of expressions that are
 * still open, in step. An error only sets m_failed; tokens after it are dropped, and the caller
 * learns of it when the formula is ended. A function call may first rewrite tokens that are
 * already stored, by removing a name or inserting jumps. Operand classes are set last, in finish,
 * because the class of a token depends on what consumes it and on the kind of formula.
 */
#include "engine/sheet/formula/formula_builder.h"

#include <ranges>
#include <utility>

#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/model/defined_name.h"

namespace kx::sheet {
namespace {

// The kind of operand that an operator or function expects.
struct Demand {
    // R and F accept a reference; A and F put the operand, and everything nested in it, into an
    // array context.
    char letter;  // as in xlsFunctionDef::arguments
    bool inArrayContext;

    bool takesReference() const { return letter == 'R' || letter == 'F'; }
};

// Judged by the token alone: a name counts even if it turns out to stand for a plain value.
bool mayBeReference(const xlsFormulaToken& token) {
    if (const TokenCall* call = token.call())
        return call->function->traits & xlsFunctionDef::kReturnsReference;
    return token.reference() || token.name() || IsReferenceOperator(token.ptg);
}

bool isArray(const xlsFormulaToken& token) {
    const TokenCall* call = token.call();
    return token.ptg == Ptg::Array || (call && call->function->traits & xlsFunctionDef::kReturnsArray);
}

// Programs that calculate a saved XLS file take only the first value of an array in the value class.
OperandClass classOf(const xlsFormulaToken& token, Demand demand) {
    // The order matters: a possible reference keeps its class even in an array context, so that a
    // function that wants an area gets the area. Only then does the context force Array. Outside
    // such a context, an array stays whole for a function that takes references and is reduced to
    // Value for the others.
    if (demand.takesReference() && mayBeReference(token)) return OperandClass::Reference;
    if (demand.inArrayContext) return OperandClass::Array;
    return demand.takesReference() && isArray(token) ? OperandClass::Array : OperandClass::Value;
}

// For each call of kUserFunction, by token index, the add-in function that its first argument names.
std::vector<const xlsFunctionDef*> addInsOf(std::span<const xlsFormulaToken> tokens) {
    std::vector<const xlsFunctionDef*> addIns(tokens.size());
    // Replays the evaluation on a stack with one entry for each open expression. An entry is
    // non-null only for a bare name of an add-in function; the result of an operator or call is
    // pushed as null.
    std::vector<const xlsFunctionDef*> operands;
    for (size_t i = 0; i < tokens.size(); ++i) {
        // Jumps neither take nor leave an operand.
        if (tokens[i].ptg == Ptg::Attr) continue;
        const size_t first = operands.size() - tokens[i].operandCount();
        if (tokens[i].call() && tokens[i].call()->function->number == kUserFunction)
            addIns[i] = operands[first];
        operands.resize(first);
        const TokenName* name = tokens[i].name();
        operands.push_back(name && name->externName ? name->externName->addInFunction : nullptr);
    }
    return addIns;
}

char letterOfOperand(const xlsFormulaToken& token, const xlsFunctionDef* addIn, size_t index) {
    const TokenCall* call = token.call();
    if (!call) return IsReferenceOperator(token.ptg) ? 'R' : 'V';
    if (call->function->number != kUserFunction) return call->function->argumentLetter(index);
    // The first argument is the name itself, so the add-in's own letters are shifted by one: index
    // 2 of the call uses argumentLetter(1). When the add-in is unknown, its arguments are all
    // passed as references.
    return addIn && index > 0 ? addIn->argumentLetter(index - 1) : 'R';
}

// Goes through the tokens from the last to the first, so that the top of `demands` is always that for the
// next expression.
void assignClasses(std::span<xlsFormulaToken> tokens, FormulaKind kind) {
    const std::vector<const xlsFunctionDef*> addIns = addInsOf(tokens);
    // The demand on the whole formula: Cell starts with V outside an array context, Array with V
    // inside one, and Reference with R inside one.
    std::vector<Demand> demands{{kind == FormulaKind::Reference ? 'R' : 'V', kind != FormulaKind::Cell}};
    for (size_t i = tokens.size(); i-- > 0;) {
        xlsFormulaToken& token = tokens[i];
        if (token.ptg == Ptg::Attr) continue;
        const Demand demand = demands.back();
        demands.pop_back();
        token.operandClass = classOf(token, demand);
        // Pushed from first to last, so the last operand is on top, and its tokens are the next
        // ones on the way back. For A1 B1 Add, the Add pushes two demands; B1 takes the upper one
        // and A1 the lower.
        for (size_t operand = 0; operand < token.operandCount(); ++operand) {
            const char letter = letterOfOperand(token, addIns[i], operand);
            demands.push_back({letter, demand.inArrayContext || letter == 'A' || letter == 'F'});
        }
    }
}

Ptg ptgOfConstant(ValueType type) {
    // Indexed by the numeric value of ValueType, so the order here must follow that enum.
    constexpr Ptg kByType[] = {Ptg::MissingArg, Ptg::Number, Ptg::String, Ptg::Bool, Ptg::Error};
    return kByType[static_cast<size_t>(type)];
}

}  // namespace

void xlsFormulaBuilder::addConstant(const xlsOperand& value) {
    pushToken({.ptg = ptgOfConstant(value.getType()), .data = value});
}

void xlsFormulaBuilder::addArrayConstant(xlsOperandMatrix values) {
    // Must come before the next statement, which moves the values away.
    m_failed |= values.values().empty();
    pushToken({.ptg = Ptg::Array, .data = std::make_shared<const xlsOperandMatrix>(std::move(values))});
}

void xlsFormulaBuilder::addCellRef(RefCorner cell, const xlsExternSheet* sheets) {
    pushToken({.ptg = sheets ? Ptg::Ref3d : Ptg::Ref, .data = TokenReference{cell, cell, sheets}});
}

void xlsFormulaBuilder::addArea(RefCorner first, RefCorner last, const xlsExternSheet* sheets,
                                int32_t rowsBelow) {
    pushToken(
        {.ptg = sheets ? Ptg::Area3d : Ptg::Area, .data = TokenReference{first, last, sheets, rowsBelow}});
}

void xlsFormulaBuilder::addTableCells(RefCorner first, RefCorner last, const xlsExternSheet* sheets,
                                      const TablePart& part) {
    const bool isCell = part.rows == TableRows::own && first == last;
    const Ptg ptg = isCell ? (sheets ? Ptg::Ref3d : Ptg::Ref) : (sheets ? Ptg::Area3d : Ptg::Area);
    pushToken({.ptg = ptg, .data = TokenReference{first, last, sheets, 0, part}});
}

void xlsFormulaBuilder::addRef3D(const xlsExternSheet& sheets, const xlsCellRange& range) {
    const RefCorner first = RefCorner::at(range.firstRow, range.firstCol, false, false, 0, 0);
    if (range.isSingleCell())
        addCellRef(first, &sheets);
    else
        addArea(first, RefCorner::at(range.lastRow, range.lastCol, false, false, 0, 0), &sheets);
}

void xlsFormulaBuilder::addName(const TokenName& name) {
    // Valid is either a defined name, or an external name together with its sheet entry. The entry
    // alone decides the token, so a defined name that has one becomes a NameX.
    m_failed |= !name.definedName && !(name.externName && name.externSheet);
    pushToken({.ptg = name.externSheet ? Ptg::NameX : Ptg::Name, .data = name});
}

void xlsFormulaBuilder::addOperator(Ptg ptg) {
    // Relies on the order of the Ptg enumerators. A lack of operands is noticed later, in
    // pushToken.
    m_failed |= ptg < Ptg::Add || ptg > Ptg::Percent;
    pushToken({.ptg = ptg});
}

void xlsFormulaBuilder::addFunction(int32_t number, std::optional<int32_t> argumentCount) {
    const xlsFunctionDef* function = GetFunctionDef(number);
    m_failed |= !function;
    if (m_failed) return;
    const int32_t count = argumentCount.value_or(function->minArgs);
    // The count is compared with the open expressions already here, because takeLaterFunction and
    // insertJumps index the last `count` of them before pushToken runs.
    m_failed |= count < function->minArgs || count > function->maxArgs || count > std::ssize(m_operandStarts);
    if (m_failed) return;
    // The name is no longer an operand, so one argument less remains, and the nested call checks
    // that count against the limits of the function found.
    if (const xlsFunctionDef* later = number == kUserFunction ? takeLaterFunction(count) : nullptr)
        return addFunction(later->number, count - 1);

    // Jumps go in before pushToken merges the arguments, since they need the start of each. The
    // insertions make the later starts outdated, but the merge keeps only the first, and nothing
    // is inserted before that one.
    if (number == kFunctionIf) insertJumps(TokenJump::Kind::If, count);
    if (number == kFunctionChoose) insertJumps(TokenJump::Kind::Choose, count);
    pushToken(
        {.ptg = function->hasVariableCount() ? Ptg::FuncVar : Ptg::Func, .data = TokenCall{function, count}});
}

void xlsFormulaBuilder::parenthesizeLast() {
    m_failed |= m_tokens.empty();
    // The last token is the root of the last expression, so its count stands for parentheses
    // around the whole of it. At UINT8_MAX further pairs are dropped without failing.
    if (!m_failed && m_tokens.back().parenCount < UINT8_MAX) ++m_tokens.back().parenCount;
}

FormulaPtr xlsFormulaBuilder::endFormula(FormulaKind kind) { return finish(kind, std::nullopt); }

FormulaPtr xlsFormulaBuilder::endArrayFormula(const xlsCellRange& block) {
    m_failed |= block.isInvalid();
    return finish(FormulaKind::Array, block);
}

// A token without operands opens an expression; any other replaces its operands by one expression
// that starts where the first of them did. With starts 0, 1, 2, a binary operator leaves 0, 1.
// After a failure nothing is added, so tokens and starts stay in step.
void xlsFormulaBuilder::pushToken(xlsFormulaToken token) {
    const size_t operands = token.operandCount();
    m_failed |= operands > m_operandStarts.size();
    if (m_failed) return;
    if (operands == 0)
        m_operandStarts.push_back(m_tokens.size());
    else
        m_operandStarts.resize(m_operandStarts.size() - operands + 1);
    m_tokens.push_back(std::move(token));
}

// The function that the first of the last operands names, as in XLS files. The name is then removed.
const xlsFunctionDef* xlsFormulaBuilder::takeLaterFunction(int32_t operandCount) {
    const size_t operand = m_operandStarts.size() - static_cast<size_t>(operandCount);
    const size_t at = m_operandStarts[operand];
    const size_t end = operandCount > 1 ? m_operandStarts[operand + 1] : m_tokens.size();
    // Only an operand of exactly one token can be the name. In all other cases the call remains
    // one of kUserFunction.
    const TokenName* name = end == at + 1 ? m_tokens[at].name() : nullptr;
    if (!name || !name->definedName) return nullptr;
    const xlsFunctionDef* function = FindLaterFunction(name->definedName->getNameText().view());
    if (!function) return nullptr;
    m_tokens.erase(m_tokens.begin() + static_cast<ptrdiff_t>(at));
    m_operandStarts.erase(m_operandStarts.begin() + static_cast<ptrdiff_t>(operand));
    // The later operands have moved down by one token. With starts 0, 1, 2 and the name at 0, the
    // erasure leaves 1, 2, and this makes them 0, 1.
    for (size_t& start : std::span(m_operandStarts).subspan(operand)) --start;
    return function;
}

// A jump is inserted after each argument. Distances are relative, so jumps inside the arguments stay correct.
void xlsFormulaBuilder::insertJumps(TokenJump::Kind kind, size_t argumentCount) {
    const std::span<const size_t> starts = std::span(m_operandStarts).last(argumentCount);
    const size_t callAt = m_tokens.size() + argumentCount;
    // Runs backwards so that an insertion does not shift the ends still to be used. `jumpAt` and
    // `callAt` are final positions, counting the jumps that will stand before them. An IF with
    // three arguments of one token each has starts 0, 1, 2 and its call at 6; the jumps land at 5,
    // 3 and 1 with distances 1, 3 and 5.
    for (size_t argument = argumentCount; argument-- > 0;) {
        const size_t end = argument + 1 < argumentCount ? starts[argument + 1] : m_tokens.size();
        const size_t jumpAt = end + argument;
        TokenJump jump{argument == 0 ? kind : TokenJump::Kind::Skip, static_cast<int32_t>(callAt - jumpAt)};
        if (argument == 0) {
            // In an IF, the second argument directly follows the jump and needs no entry, while
            // CHOOSE lists all its choices. In the IF above, the third argument moves from 2 to 4,
            // so its entry is 4 - 1 = 3.
            for (size_t branch = kind == TokenJump::Kind::If ? 2 : 1; branch < argumentCount; ++branch)
                jump.branches.push_back(static_cast<int32_t>(starts[branch] + branch - jumpAt));
        }
        m_tokens.insert(m_tokens.begin() + static_cast<ptrdiff_t>(end),
                        {.ptg = Ptg::Attr, .data = std::move(jump)});
    }
}

FormulaPtr xlsFormulaBuilder::finish(FormulaKind kind, std::optional<xlsCellRange> block) {
    // Taking the whole state leaves an empty builder behind, even when this formula has failed.
    xlsFormulaBuilder done = std::exchange(*this, {});
    if (done.m_failed || done.m_operandStarts.size() != 1) return nullptr;
    assignClasses(done.m_tokens, kind);
    done.m_tokens.shrink_to_fit();
    return std::make_shared<const xlsCompiledFormula>(std::move(done.m_tokens), block);
}

}  // namespace kx::sheet
