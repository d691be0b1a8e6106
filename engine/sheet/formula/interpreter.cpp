/*
 * Runs the tokens of a compiled formula in order on a stack and returns the value left at the end.
 * evaluate resets the state and starts runTokens, which sends jumps to jumpFrom and other tokens
 * to resultOf, whose result is converted to the token's operand class and replaces its operands. A
 * name's formula runs through evaluateAt with its own stack and a frame linked to that of its
 * user. When operands are arrays, operators and functions are applied per element over an Extent.
 * markIncomplete records that a result rests on a limit or on values that could not be had.
 */
#include "engine/sheet/formula/interpreter.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/function_call.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {
namespace {

// Names that each use the next one twice would take exponential time, even with a limited depth.
constexpr int kDeepestFormula = 32;
// The budget is shared by all names under one call of evaluate. A chain of 30 names that each use
// the next one twice stays within the depth limit but would need about 2^30 runs.
constexpr int32_t kMostInnerRuns = 1 << 20;

// The size of the result of an operation on each element of some arrays.
struct Extent {
    void cover(const xlsEvaluator& entry) {
        const xlsOperandMatrix* array = entry.matrix();
        if (!array) return;
        const int32_t arrayRows = entry.arrayRows();
        distinctRows = std::max(distinctRows, array->getRows());
        // Behind the end of the shorter array all results are #N/A.
        const int32_t shorter = std::min(rows, arrayRows);
        // Example: after an array of 3 rows comes one of 100 rows that stores 2. Rows 0 to 2 may
        // differ and row 3 is the first with #N/A, so 4 distinct rows stand for all 100. An array
        // of one row is repeated instead and needs no such row.
        if (shorter > 1 && rows != arrayRows) distinctRows = std::max(distinctRows, shorter + 1);
        rows = std::max(rows, arrayRows);
        columns = std::max(columns, array->getColumns());
    }
    bool isEmpty() const { return rows == 0; }

    // Calculates the distinct rows only; the result then carries `rows` as its full height, and
    // elementIndex reads the rows further down from the last stored one. A size that does not fit
    // in an array gives #NUM!.
    template <typename Element>
    xlsEvaluator fill(Element element) const {
        if (!FitsInArray(rows, columns)) return CellError::Num;
        xlsOperandMatrix result(distinctRows, columns);
        for (int32_t row = 0; row < distinctRows; ++row)
            for (int32_t column = 0; column < columns; ++column)
                result.element(row, column) = element(row, column);
        return {std::move(result), rows};
    }

    int32_t rows = 0;
    int32_t columns = 0;
    // After these all rows of the result equal the last one.
    int32_t distinctRows = 0;
};

// The place of the value in the matrix of an array that is extended to a larger one; see ElementOf.
std::optional<size_t> elementIndex(const xlsEvaluator& array, int32_t row, int32_t column) {
    const int32_t rows = array.arrayRows(), columns = array.arrayColumns();
    if (rows == 1) row = 0;
    if (columns == 1) column = 0;
    // This test uses the full height and must come before the row is limited to the stored ones,
    // or a row outside the array would read the last row instead of #N/A. With 2 stored rows of
    // 100 and 3 columns, (50, 1) becomes row 1 and index 1 * 3 + 1 = 4.
    if (row < 0 || row >= rows || column < 0 || column >= columns) return std::nullopt;
    row = std::min(row, array.matrix()->getRows() - 1);
    return static_cast<size_t>(row) * static_cast<size_t>(columns) + static_cast<size_t>(column);
}

// The same element, as the reference that it was.
xlsEvaluator referenceElementOf(const xlsEvaluator& array, int32_t row, int32_t column) {
    const std::optional<size_t> index = elementIndex(array, row, column);
    // The areas lie in the same order as the matrix. One without a sheet marks an element that was
    // no reference, for which the plain value is used.
    const SheetArea area = index ? array.elementAreas()[*index] : SheetArea{};
    return area.sheet ? xlsEvaluator(area) : ElementOf(array, row, column);
}

// The cell of a range in the row or column of the site.
std::optional<CellPosition> implicitIntersection(const xlsCellRange& range, const FormulaSite& site) {
    // A formula in row 4 that reads rows 0 to 9 of one column gets the cell in row 4; from row 20
    // it gets nothing. A range with several rows and columns must contain the site itself.
    const CellPosition cell{range.getRowCount() == 1 ? range.firstRow : site.row,
                            range.getColCount() == 1 ? range.firstCol : site.column};
    return range.contains(cell) ? std::optional(cell) : std::nullopt;
}

// The index of the argument that IF or CHOOSE selects, or the result if there is no such argument.
std::variant<size_t, xlsOperand> branchFor(bool isIf, const xlsOperand& selector, size_t argumentCount,
                                           const Conversions& conversions) {
    const xlsOperand number = isIf ? conversions.coerceBoolean(selector) : conversions.coerceNumber(selector);
    if (number.isError()) return number;
    const int32_t branch = isIf ? (number.getValue() != 0 ? 1 : 2) : ToInt(number.getValue());
    // The count includes the selector. IF(FALSE, x) has 2 arguments and selects number 2, which
    // does not exist, so the result is FALSE; CHOOSE(4, a, b, c) has 4 and gives #VALUE!.
    if (branch >= 1 && static_cast<size_t>(branch) < argumentCount) return static_cast<size_t>(branch);
    return isIf ? xlsOperand(false) : xlsOperand(CellError::Value);
}

}  // namespace

// A single value serves for every row and column. The result can refer to storage inside `values`,
// so it must not be kept longer than that.
const xlsOperand& ElementOf(const xlsEvaluator& values, int32_t row, int32_t column) {
    static const xlsOperand empty;
    static const xlsOperand noValue = CellError::Value;
    static const xlsOperand outside = CellError::NA;
    if (const xlsOperand* value = values.value()) return *value;
    const xlsOperandMatrix* array = values.matrix();
    if (!array) return values.isMissing() ? empty : noValue;
    const std::optional<size_t> index = elementIndex(values, row, column);
    return index ? array->values()[*index] : outside;
}

// Must not be called on an interpreter that is still running a formula, because it clears the
// frame, stack and budget of that run. Nested formulas go through evaluateAt.
xlsEvaluator xlsFormulaInterpreter::evaluate(const xlsCompiledFormula& formula, const FormulaSite& site) {
    m_frame = nullptr;
    m_ownCells = formula.arrayBlock().value_or(xlsCellRange(site.row, site.column));
    m_innerRunsLeft = kMostInnerRuns;
    m_isComplete = true;
    m_stack.clear();
    return runTokens(formula, site, m_stack);
}

xlsEvaluator xlsFormulaInterpreter::evaluateAt(const xlsCompiledFormula& formula, const FormulaSite& site) {
    // Needs a running frame to read the depth from. Stopping here says nothing about the formula's
    // real value, so the result is marked as incomplete.
    if (m_frame->depth >= kDeepestFormula || m_innerRunsLeft == 0) {
        markIncomplete();
        return CellError::Num;
    }
    --m_innerRunsLeft;
    // The outer run may hold spans into its own stack, which would dangle if a nested run made
    // that stack grow.
    std::vector<xlsEvaluator> stack;
    return runTokens(formula, site, stack);
}

xlsEvaluator xlsFormulaInterpreter::runTokens(const xlsCompiledFormula& formula, const FormulaSite& site,
                                              std::vector<xlsEvaluator>& stack) {
    Frame* const outer = m_frame;
    Frame frame{formula, site.baseOf(formula), stack, outer, outer ? outer->depth + 1 : 0};
    m_frame = &frame;

    const std::span<const xlsFormulaToken> tokens = formula.tokens();
    size_t at = 0;
    while (at < tokens.size()) {
        const xlsFormulaToken& token = tokens[at];
        // With a stale value the formula stops here: the cells that it would read next may depend on that
        // value, and reading the wrong ones could look like a circular reference.
        if ((token.ptg == Ptg::Attr || token.call()) && m_cells.hasReadStale()) break;
        if (token.ptg == Ptg::Attr) {
            at = jumpFrom(at, token.jump());
            continue;
        }
        const size_t count = token.operandCount();
        // The operands stay on the stack while the result is calculated, as resultOf gets them as
        // a span into it, and are removed only afterwards. Nothing called from here may change the
        // size of this stack.
        xlsEvaluator result = inClass(resultOf(at++, std::span(stack).last(count)), token.operandClass);
        stack.resize(stack.size() - count);
        stack.push_back(std::move(result));
    }
    m_frame = outer;
    // After a stop at a stale value the stack holds just a part of the formula, so #N/A takes the
    // place of a result.
    return at == tokens.size() ? std::move(stack.back()) : xlsEvaluator(CellError::NA);
}

// Returns the index of the next token. The value of the selected branch is the result of the IF or CHOOSE.
size_t xlsFormulaInterpreter::jumpFrom(size_t at, const TokenJump& jump) {
    // Example: in `condition If a Skip b Skip IF` the tokens have the indexes 0 to 6. If has
    // toCall 5 and the false branch 3, so a true condition continues at 2 and a false one at 4.
    // The Skip at 3 has toCall 3 and continues at 7, behind the IF.
    const size_t callAt = at + jump.toCall;
    const xlsFormulaToken& callToken = m_frame->formula.tokens()[callAt];
    std::vector<size_t>& forArrays = m_frame->branchesForArrays;
    xlsEvaluator& top = m_frame->stack.back();

    if (jump.kind == TokenJump::Kind::Skip) {
        // With an array as selector the branches are all calculated and left on the stack for
        // chooseForEach. Comparing with the innermost entry lets an IF with a single condition,
        // nested in a branch of such a call, still skip normally.
        if (!forArrays.empty() && forArrays.back() == callAt) return at + 1;
        // The call token is passed over, so runTokens never applies its operand class, and that
        // happens here. An omitted branch becomes an empty value, so that an enclosing function
        // does not take it for a missing argument.
        top = top.isMissing() ? xlsOperand() : inClass(std::move(top), callToken.operandClass);
        return callAt + 1;
    }
    // The array stays on the stack as the first argument of the call, and chooseForEach later
    // removes the entry that is pushed here.
    if (top.matrix()) {
        forArrays.push_back(callAt);
        return at + 1;
    }

    const bool isIf = jump.kind == TokenJump::Kind::If;
    const auto branch = branchFor(isIf, dereference(top), callToken.operandCount(), conversions());
    if (const auto* instead = std::get_if<xlsOperand>(&branch)) {
        top = *instead;
        return callAt + 1;
    }
    // Drops the selector, so that the value of the branch takes its place and the stack is as high
    // as after an ordinary call.
    m_frame->stack.pop_back();
    const size_t argument = std::get<size_t>(branch);
    // `branches` has an entry whenever the false branch is taken: without one the call has 2
    // operands, and branchFor has already supplied FALSE.
    if (isIf) return at + (argument == 1 ? 1 : jump.branches.front());
    return at + jump.branches[argument - 1];
}

xlsEvaluator xlsFormulaInterpreter::resultOf(size_t at, std::span<xlsEvaluator> operands) {
    const xlsFormulaToken& token = m_frame->formula.tokens()[at];
    if (const TokenReference* reference = token.reference()) return resolve(*reference, token.operandClass);
    if (const TokenName* name = token.name()) return evaluateName(*name);
    if (const TokenCall* called = token.call()) {
        const xlsFunctionDef& function = *called->function;
        if (function.number == kUserFunction) return callNamed(operands, token.operandClass);
        // These tokens are reached when the selector was an array; for a single selector jumpFrom
        // continues behind them. They have no `evaluate`, so they must not get to callOnce, and
        // neither must kUserFunction.
        if (function.number == kFunctionIf || function.number == kFunctionChoose)
            return chooseForEach(function, operands);
        return call(function, operands, token.operandClass);
    }
    if (!operands.empty()) return applyOperator(at, operands);
    if (token.ptg == Ptg::Array) return token.array();
    return token.ptg == Ptg::MissingArg ? xlsEvaluator() : xlsEvaluator(token.constant());
}

xlsEvaluator xlsFormulaInterpreter::inClass(xlsEvaluator entry, OperandClass wanted) {
    if (wanted == OperandClass::Reference || !entry.isReference()) return entry;
    const SheetArea* area = entry.area();
    // A reference to several areas has no single area, and dereference makes it #VALUE!.
    if (wanted != OperandClass::Array || !area) return dereference(entry);
    // ofCell keeps the origin of the value: walkArguments then treats it as the content of a cell,
    // where a text is not converted as it would be in a direct argument.
    if (area->range.isSingleCell()) return xlsEvaluator::ofCell(dereference(entry));
    return m_cells.array(*area);
}

xlsOperand xlsFormulaInterpreter::dereference(const xlsEvaluator& entry) {
    const SheetArea* area = entry.area();
    if (!area) return ElementOf(entry, 0, 0);
    const std::optional<CellPosition> cell = implicitIntersection(area->range, site());
    return cell ? m_cells.value(*area->sheet, cell->row, cell->col) : CellError::Value;
}

// ---- References and names

xlsEvaluator xlsFormulaInterpreter::resolve(const TokenReference& reference, OperandClass wanted) {
    const xlsCellRange range = reference.rangeFrom(site().row, site().column);
    const xlsExternSheet* sheets = reference.externSheet;
    // The formula of a name that belongs to no sheet may have none to resolve its own references
    // against.
    if (!sheets)
        return site().sheet ? xlsEvaluator(SheetArea{site().sheet, range, reference.rowsBelow})
                            : CellError::Ref;
    if (!sheets->hasSheets()) return CellError::Ref;

    const xlsWorkbook* workbook = sheets->book->workbook();
    if (!workbook) return cachedValues(*sheets, range, wanted);
    if (sheets->lastSheet >= workbook->sheetCount()) return CellError::Ref;
    if (sheets->firstSheet == sheets->lastSheet)
        return SheetArea{workbook->getSheet(sheets->firstSheet), range, reference.rowsBelow};

    AreaList list{.spansSheets = true};
    for (int32_t index = sheets->firstSheet; index <= sheets->lastSheet; ++index)
        list.areas.push_back({workbook->getSheet(index), range});
    return list;
}

// Files cache only those cells of a closed workbook that the formulas read when the file was saved.
xlsEvaluator xlsFormulaInterpreter::cachedValues(const xlsExternSheet& sheets, xlsCellRange range,
                                                 OperandClass wanted) {
    const auto& caches = sheets.book->cachedSheets();
    const auto cache = caches.find(sheets.firstSheet);
    // The later call of rbegin() needs a cache that is not empty. A span of several sheets is
    // refused, because only the cells of the first were looked up.
    const bool isKnown =
        cache != caches.end() && !cache->second.empty() && sheets.firstSheet == sheets.lastSheet;
    // Reduces the range to the one cell that will be used, so that a whole column can still be
    // answered by a single cached cell.
    if (wanted == OperandClass::Value) {
        const std::optional<CellPosition> cell = implicitIntersection(range, site());
        if (!cell) return CellError::Value;
        range = xlsCellRange(*cell);
    }
    const bool isOneValue = wanted != OperandClass::Reference && range.isSingleCell();
    if (isKnown && isOneValue) {
        const auto found = cache->second.find({range.firstRow, range.firstCol});
        if (found != cache->second.end()) return found->second;
    }

    // From here on some value is not in the cache or cannot be known to be. That holds for the
    // array below too, in which cells that are not cached stay empty.
    markIncomplete();
    if (!isKnown) return CellError::Ref;
    if (isOneValue) return xlsOperand();
    // The cache is sorted by row and then column, so its last entry has the greatest row. For rows
    // 0 to 999 and a last cached row of 40 the array gets 41 rows; if the cache ends above the
    // range, one row remains.
    range.lastRow = std::clamp(cache->second.rbegin()->first.first, range.firstRow, range.lastRow);
    if (!FitsInArray(range.getRowCount(), range.getColCount())) return CellError::Ref;
    xlsOperandMatrix values(range.getRowCount(), range.getColCount());
    for (auto cell = cache->second.lower_bound({range.firstRow, 0}); cell != cache->second.end(); ++cell) {
        const auto [row, column] = cell->first;
        if (row > range.lastRow) break;
        if (range.contains(row, column))
            values.element(row - range.firstRow, column - range.firstCol) = cell->second;
    }
    return values;
}

xlsEvaluator xlsFormulaInterpreter::evaluateName(const TokenName& name) {
    // The result stands for the function itself, and callNamed takes it from its first operand.
    if (name.externName && name.externName->addInFunction)
        return xlsEvaluator(*name.externName->addInFunction);

    // Starts from the site of the formula that uses the name, so relative references in the name
    // count from there.
    FormulaSite inner = site();
    const xlsDefinedName* defined = name.definedName;
    if (xlsWorkbook* workbook = name.externSheet ? name.externSheet->book->workbook() : nullptr) {
        xlsSheet* sheet = workbook->getSheet(name.externSheet->firstSheet);
        // In another workbook the sheet is replaced even by null, as a sheet of ours must not be
        // paired with that workbook. In the same workbook the current sheet remains if the name
        // gives none.
        if (sheet || workbook != inner.workbook) inner.sheet = sheet;
        inner.workbook = workbook;
        if (!defined) defined = workbook->findName(name.externName->name.view(), sheet);
    }
    if (defined && defined->getSheet() == xlsDefinedName::kDeletedSheet) return CellError::Ref;
    if (!defined || !defined->getFormula()) {
        // The result is incomplete unless the name is known to have no definition.
        if (!defined || !defined->formulaText.isEmpty()) markIncomplete();
        return CellError::Name;
    }
    // A name that leads back to a formula still running, directly or through other names, gives
    // #NAME? instead of recursing. The formulas are compared by address.
    for (const Frame* frame = m_frame; frame; frame = frame->outer)
        if (&frame->formula == defined->getFormula().get()) return CellError::Name;
    return evaluateAt(*defined->getFormula(), inner);
}

// ---- Operators and functions

xlsEvaluator xlsFormulaInterpreter::applyOperator(size_t at, std::span<const xlsEvaluator> operands) {
    const std::span<const xlsFormulaToken> tokens = m_frame->formula.tokens();
    const Ptg ptg = tokens[at].ptg;
    // Reference operators need the operands as areas, so they are handled before anything reads
    // elements. An array of references is not applied one by one here, hence the mark.
    if (IsReferenceOperator(ptg)) {
        const auto isArray = [](const xlsEvaluator& operand) { return !operand.elementAreas().empty(); };
        if (std::ranges::any_of(operands, isArray)) markIncomplete();
        return ApplyToReferences(ptg, operands[0], operands[1]);
    }

    // The correction is for the sum or difference that ends the outermost formula: =A1-B1 gets it,
    // while =(A1-B1), =(A1-B1)*2 and the formula of a name do not.
    const bool isLastSum = (ptg == Ptg::Add || ptg == Ptg::Subtract) && at + 1 == tokens.size() &&
                           tokens[at].parenCount == 0 && !m_frame->outer;
    const Conversions rules = conversions();
    const auto element = [&](int32_t row, int32_t column) {
        const xlsOperand& first = ElementOf(operands[0], row, column);
        if (operands.size() == 1) return ApplyUnary(ptg, first, rules);
        const xlsOperand result = ApplyBinary(ptg, first, ElementOf(operands[1], row, column), rules);
        return isLastSum ? WithoutRoundingError(result, first) : result;
    };
    Extent extent;
    for (const xlsEvaluator& operand : operands) extent.cover(operand);
    // Without arrays the extent is empty and one calculation is enough. {1;2;3}+{10,20} gives 3
    // rows and 2 columns, with 3+20 = 23 in the last element.
    return extent.isEmpty() ? element(0, 0) : extent.fill(element);
}

xlsEvaluator xlsFormulaInterpreter::chooseForEach(const xlsFunctionDef& function,
                                                  std::span<xlsEvaluator> arguments) {
    // Removes the entry that jumpFrom pushed for this call. Calls nest, so it is the last one.
    m_frame->branchesForArrays.pop_back();
    Extent extent;
    for (xlsEvaluator& argument : arguments) {
        // Areas must become arrays before elements are picked: IF({TRUE;FALSE},A1:A2,9) takes A1
        // for the first row and 9 for the second.
        argument = inClass(std::move(argument), OperandClass::Array);
        extent.cover(argument);
    }
    return extent.fill([&](int32_t row, int32_t column) -> xlsOperand {
        const auto branch = branchFor(function.number == kFunctionIf, ElementOf(arguments[0], row, column),
                                      arguments.size(), conversions());
        if (const auto* instead = std::get_if<xlsOperand>(&branch)) return *instead;
        const xlsOperand& chosen = ElementOf(arguments[std::get<size_t>(branch)], row, column);
        return chosen.isEmpty() ? xlsOperand(0) : chosen;
    });
}

xlsEvaluator xlsFormulaInterpreter::callNamed(std::span<xlsEvaluator> operands, OperandClass wanted) {
    // The first operand is the result of the name token. It holds no function if the name is not
    // that of an add-in function.
    const xlsFunctionDef* function = operands.front().function();
    if (!function) {
        markIncomplete();
        return CellError::Name;
    }
    const std::span<xlsEvaluator> arguments = operands.subspan(1);
    if (arguments.size() < function->minArgs) return CellError::NA;
    if (arguments.size() > function->maxArgs) return CellError::Value;
    return call(*function, arguments, wanted);
}

xlsEvaluator xlsFormulaInterpreter::call(const xlsFunctionDef& function, std::span<xlsEvaluator> arguments,
                                         OperandClass wanted) {
    const auto isReferences = [&](size_t index) {
        return !arguments[index].elementAreas().empty() && function.argumentLetter(index) != 'V';
    };
    const bool spreadsReferences = function.traits & xlsFunctionDef::kSpreadsReferences;
    // Such an argument is handed over one element at a time. An array of references that is not
    // spread is passed on as plain values, which loses the references, so the loop below marks the
    // result.
    const auto isSpread = [&](size_t index) {
        return arguments[index].matrix() &&
               (function.argumentLetter(index) == 'V' || (spreadsReferences && isReferences(index)));
    };
    Extent extent;
    for (size_t index = 0; index < arguments.size(); ++index) {
        if (isSpread(index))
            extent.cover(arguments[index]);
        else if (isReferences(index))
            markIncomplete();
    }
    if (extent.isEmpty()) return callOnce(function, arguments, wanted == OperandClass::Array);
    // A volatile function may return something else at each call, so no row may stand for those
    // below it.
    if (function.isVolatile()) extent.distinctRows = extent.rows;

    // Arguments that are not spread stay whole in this copy: a `V` argument {1;2;3} beside an `R`
    // area makes three calls, each with one number and the entire area.
    std::vector<xlsEvaluator> single(arguments.begin(), arguments.end());
    const bool keepsAreas =
        wanted == OperandClass::Reference && (function.traits & xlsFunctionDef::kReturnsReference);
    std::vector<SheetArea> areas;
    xlsEvaluator results = extent.fill([&](int32_t row, int32_t column) {
        for (size_t index = 0; index < arguments.size(); ++index) {
            if (isSpread(index) && isReferences(index))
                single[index] = referenceElementOf(arguments[index], row, column);
            else if (isSpread(index))
                single[index] = ElementOf(arguments[index], row, column);
        }
        const xlsEvaluator result = callOnce(function, single, false);
        const SheetArea* area = result.area();
        // Every call adds an entry, an empty one if the result is no area, because the position in
        // the list must match that in the matrix.
        if (keepsAreas) areas.push_back(area ? *area : SheetArea{});
        if (!area) return ElementOf(result, 0, 0);
        return m_cells.value(*area->sheet, area->range.firstRow, area->range.firstCol);
    });
    const bool hasAreas =
        std::ranges::any_of(areas, [](const SheetArea& area) { return area.sheet != nullptr; });
    // There is no matrix if the size was refused and `fill` returned an error.
    if (hasAreas && results.matrix()) results.setElementAreas(std::move(areas));
    return results;
}

xlsEvaluator xlsFormulaInterpreter::callOnce(const xlsFunctionDef& function,
                                             std::span<const xlsEvaluator> arguments, bool wantsArray) {
    FunctionCall call(*this, arguments, wantsArray);
    xlsEvaluator result = function.evaluate(call);
    // The error of an argument replaces whatever the function made of the 0 or empty value that it
    // read instead.
    if (call.failed()) return *call.error();
    const xlsOperand* value = result.value();
    if (value && value->isNumber()) return FiniteOrError(value->getValue());
    return result;
}

}  // namespace kx::sheet
