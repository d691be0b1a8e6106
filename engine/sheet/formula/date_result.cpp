/*
 * Works out the format of a formula's result without calculating it. dateFormatOf goes through the
 * tokens in postfix order with a stack that holds a Part for each operand instead of its value,
 * and ResultOf turns the parts that a token takes into one. Formats come only from NOW, TODAY and
 * TIME; a referenced cell can count as a date, which matters for differences, but passes on no
 * format.
 */
#include "engine/sheet/formula/date_result.h"

#include <algorithm>
#include <span>
#include <vector>

#include "engine/common/platform.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// An operand of the formula, or one of its results on the way.
struct Part {
    bool isDate = false;
    std::u16string_view format;                // of a date or a time that a function has given
    const xlsFunctionDef* function = nullptr;  // the operand is the name of this one
};

std::u16string_view FormatOfFunction(int32_t number) {
    const bool yearFirst = BGetLocale() == kKoreanLocale;
    switch (number) {
        case kFunctionNow:
            return yearFirst ? u"yyyy-mm-dd h:mm" : u"h:mm mm/dd/yyyy";
        case kFunctionToday:
            return yearFirst ? u"yyyy-mm-dd" : u"mm/dd/yyyy";
        case kFunctionTime:
            return u"h:mm AM/PM;@";
        default:
            return {};
    }
}

// Given a date, these give a date.
bool KeepsDates(const xlsFunctionDef& function) {
    constexpr std::string_view kNames[] = {"CHOOSE", "EDATE", "EOMONTH", "IF",        "INT",   "MAX",
                                           "MIN",    "ROUND", "ROUNDUP", "ROUNDDOWN", "TRUNC", "WORKDAY"};
    return std::ranges::find(kNames, function.name) != std::end(kNames);
}

Part ResultOfCall(const TokenCall& call, std::span<const Part> operands) {
    const std::u16string_view format = FormatOfFunction(call.function->number);
    // TIME gives a format but no date, so that subtracting it leaves a date as it is:
    // NOW()-TIME(1,0,0) keeps the format of NOW.
    if (!format.empty()) return {call.function->number != kFunctionTime, format};
    // A function that is called by name has this name as its first operand, ahead of the
    // arguments.
    const bool isByName = call.function->number == kUserFunction && !operands.empty();
    const xlsFunctionDef* function = isByName ? operands.front().function : call.function;
    if (!function || !KeepsDates(*function)) return {};
    const bool isChoice = function->number == kFunctionIf || function->number == kFunctionChoose;
    // Skips that name, or the condition of IF and the index of CHOOSE, which never become the
    // result.
    const auto arguments = operands.subspan(isByName || isChoice);
    const auto found = std::ranges::find_if(arguments, [](const Part& part) { return !part.format.empty(); });
    return found == arguments.end() ? Part() : *found;
}

Part ResultOf(const xlsFormulaToken& token, std::span<const Part> operands, const FormulaSite& site) {
    if (const TokenCall* call = token.call()) return ResultOfCall(*call, operands);
    if (const TokenName* name = token.name())
        return {.function = name->externName ? name->externName->addInFunction : nullptr};
    if (token.ptg == Ptg::Ref) {
        const CellPosition cell = token.reference()->rangeFrom(site.row, site.column).topLeft();
        return {site.workbook->getNumFormatOfXF(site.sheet->getCellOrEmptyXF(cell.row, cell.col)).hasDate()};
    }
    // If both sides have a format, the left one wins: TODAY()+TIME(6,0,0) is shown as a date.
    if (token.ptg == Ptg::Add)
        return {operands[0].isDate || operands[1].isDate,
                operands[0].format.empty() ? operands[1].format : operands[0].format};
    // TODAY()-7 is still a date, but TODAY()-A1 with a date in A1 is a number of days and gets no
    // format.
    const bool isLeftAsItIs = token.ptg == Ptg::Subtract && !operands[1].isDate;
    return isLeftAsItIs || token.ptg == Ptg::UnaryPlus ? operands[0] : Part();
}

}  // namespace

std::u16string_view dateFormatOf(const xlsCompiledFormula& formula, const FormulaSite& site) {
    if (!formula.firstFunction()) return {};
    std::vector<Part> parts;
    for (const xlsFormulaToken& token : formula.tokens()) {
        // These take no operand and leave no result, so a part for them would shift the stack.
        if (token.ptg == Ptg::Attr) continue;
        const size_t count = token.operandCount();
        // The operands are a view into the stack, so the result must be complete before the stack
        // shrinks.
        const Part result = ResultOf(token, std::span(parts).last(count), site);
        parts.resize(parts.size() - count);
        parts.push_back(result);
    }
    return parts.back().format;
}

}  // namespace kx::sheet
