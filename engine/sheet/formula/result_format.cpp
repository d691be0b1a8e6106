/*
 * Works out a number format for the result of a formula from the formats of the cells that it
 * refers to and from its operators and functions. formatOfResult runs through the tokens in
 * postfix order with a stack of Part: ResultOf reads the operands of a token from the top, and its
 * own Part takes their place. References and names start the chain with the format of their cells,
 * while calls and operators combine what they are given, mostly by the order of Quantity. A plain
 * Part means that nothing is known, and if one is left at the end, no format is returned.
 */
#include "engine/sheet/formula/result_format.h"

#include <algorithm>
#include <span>
#include <vector>

#include "engine/common/platform.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/evaluator.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// What a number tells. The later ones prevail in sums and products.
enum class Quantity : uint8_t { plain, decimal, percent, money, time, date };

// An operand of the formula, or one of its results on the way.
struct Part {
    // The order of the enumerators matters: GreaterOf picks the highest one, and comparisons with
    // time split off date and time from the quantities below them.
    Quantity quantity = Quantity::plain;
    xlsNumberFormat format;  // General for a plain number
    // The format hides all decimals of a number, as a budget in whole dollars does.
    bool isRounded = false;
    // Kept beside the format so that VLOOKUP can narrow the table to one column and look at its
    // cells again.
    std::optional<SheetArea> area;             // the referenced cells
    // Read where the value of an argument decides: the column of VLOOKUP, the divisor of MOD and
    // the kind of SUBTOTAL.
    std::optional<double> constant;            // a number in the formula
    const xlsFunctionDef* function = nullptr;  // the operand is the name of this one
};

// The date is tested before the time, so a format that shows both counts as a date. For the other
// kinds the first section of the format decides.
Quantity QuantityOf(const xlsNumberFormat& format) {
    if (format.isBadCode()) return Quantity::plain;
    if (format.hasDate()) return Quantity::date;
    if (format.hasTime()) return Quantity::time;
    switch (format.sections().front().category) {
        case FormatCategory::percent:
            return Quantity::percent;
        case FormatCategory::number:
            return Quantity::decimal;
        case FormatCategory::currency:
            return Quantity::money;
        default:
            return Quantity::plain;
    }
}

// Drops the format of a plain quantity, so a category that QuantityOf doesn't list is not passed
// on to the result.
Part PartOf(const xlsNumberFormat& format) {
    const Quantity quantity = QuantityOf(format);
    return {quantity, quantity == Quantity::plain ? xlsNumberFormat() : format};
}

bool HasDecimals(const xlsNumberFormat& format) {
    return !format.isBadCode() && format.sections().front().groups[xlsFormatSection::kDecimals] > 0;
}

// True for a decimal, percent or money format under which the shown number differs from the stored
// one: 2.5 in whole dollars does, 5 does not. Dates and times are left out.
bool HidesDecimals(const xlsNumberFormat& format, const xlsOperand& value) {
    const Quantity quantity = QuantityOf(format);
    return quantity != Quantity::plain && quantity < Quantity::time && value.isNumber() &&
           xlsCompareDoubles(format.roundToDisplayed(value.getValue()), value.getValue()) != 0;
}

// ---- Operands

// The format of the first number that has one, or of a single cell, whatever it has.
Part PartOf(const SheetArea& area) {
    const xlsWorkbook& workbook = area.sheet->workbook();
    const CellPosition first = area.range.topLeft();
    Part found;
    // A single cell gives its format even if it is empty or holds text; in a larger range a cell
    // must hold a number to count.
    if (area.range.isSingleCell())
        found = PartOf(workbook.getNumFormatOfXF(area.sheet->getCellOrEmptyXF(first.row, first.col)));
    area.sheet->cells.forEachCell(area.range, [&](int32_t, int32_t, const xlsCell& cell) {
        // Once a rounded number is found, the remaining cells can't change anything. Until then
        // the walk goes on even if a format is already known, because a later cell may still hide
        // decimals.
        if (!cell.value().isNumber() || found.isRounded) return;
        const xlsNumberFormat& format = workbook.getNumFormatOfXF(workbook.getXF(cell.getXFIndex()));
        if (found.quantity == Quantity::plain) found = PartOf(format);
        found.isRounded = !HasDecimals(format) && HidesDecimals(format, cell.value());
    });
    // Set last, because each assignment to `found` above replaces the whole Part and would clear
    // the area.
    found.area = area;
    return found;
}

// A reference into another workbook stays plain. One over several sheets takes the format from the
// first of them, unlike namedSheet, which gives null there.
Part PartOf(const TokenReference& reference, const FormulaSite& site) {
    const xlsExternSheet* sheets = reference.externSheet;
    if (sheets && (!sheets->hasSheets() || sheets->book->workbook() != site.workbook)) return {};
    xlsSheet* sheet = sheets ? site.workbook->getSheet(sheets->firstSheet) : site.sheet;
    return sheet ? PartOf(SheetArea{sheet, reference.rangeFrom(site.row, site.column)}) : Part();
}

// An external name hands on its add-in function, which ResultOf needs when this name is the first
// operand of a call. A defined name counts if its formula is nothing but one reference, whose
// relative parts are resolved from the cell of the formula.
Part PartOf(const TokenName& name, const FormulaSite& site) {
    if (name.externName) return {.function = name.externName->addInFunction};
    const FormulaPtr formula = name.definedName ? name.definedName->getFormula() : nullptr;
    const TokenReference* reference = formula ? formula->singleReference() : nullptr;
    return reference ? PartOf(*reference, site) : Part();
}

// ---- Operators

const Part& GreaterOf(std::span<const Part> parts) {
    // Among equals the first one wins, so the sum of two different money formats gets that of the
    // left operand. The span must not be empty.
    return *std::ranges::max_element(parts, {}, &Part::quantity);
}

Part SumOf(const Part& a, const Part& b, bool isDifference) {
    // A date less a date is a number of days: 10 March less 1 March is 9, not a date.
    const bool isSpan = isDifference && b.quantity == Quantity::date;
    if (isSpan) return {};
    const Part operands[] = {a, b};
    const Part& greater = GreaterOf(operands);
    // A date format without a time would hide the hours that were added, so a format with both
    // replaces it. If the date format already shows a time, it is kept.
    const bool addsTime = greater.quantity == Quantity::date && !greater.format.hasTime() &&
                          std::ranges::count(operands, Quantity::time, &Part::quantity) > 0;
    return addsTime ? PartOf(xlsNumberFormat::builtIn(BuiltInFormatOfInputKind(InputKind::dateAndTime)))
                    : greater;
}

// Hours times a wage are money, and hours times 24 a plain number.
Part ProductOf(std::span<const Part> factors) {
    // Points to the greatest factor so far, leaving out times. It stays null when all factors are
    // times, and the product is then plain.
    const Part* result = nullptr;
    for (const Part& factor : factors) {
        if (factor.quantity == Quantity::date) return {};
        if (factor.quantity == Quantity::time) continue;
        // Money times money has no unit that a format could show. The check works in any order of
        // factors, since nothing that gets past the date check outranks money in `result`.
        if (factor.quantity == Quantity::money && result && result->quantity == Quantity::money) return {};
        if (!result || factor.quantity > result->quantity) result = &factor;
    }
    const auto isPlain = [](const Part& factor) { return factor.quantity == Quantity::plain; };
    const bool isShare = result && result->quantity == Quantity::percent;
    // A percentage of a plain number is a plain number: 10% of 200 is 20, not 2000%. Without a
    // plain factor the percent format stays, as 50% times 10% is 5%.
    return !result || (isShare && std::ranges::any_of(factors, isPlain)) ? Part() : *result;
}

Part QuotientOf(const Part& dividend, const Part& divisor) {
    // Like divided by like is a ratio: $10 by $5 is 2. Otherwise the dividend decides, so $100 by
    // a time or by a plain number is still money.
    const bool isRatio = dividend.quantity == divisor.quantity || dividend.quantity == Quantity::date ||
                         divisor.quantity == Quantity::date;
    return isRatio ? Part() : dividend;
}

Part ResultOfOperator(Ptg ptg, std::span<const Part> operands) {
    switch (ptg) {
        case Ptg::Add:
        case Ptg::Subtract:
            return SumOf(operands[0], operands[1], ptg == Ptg::Subtract);
        case Ptg::Multiply:
            return ProductOf(operands);
        case Ptg::Divide:
            return QuotientOf(operands[0], operands[1]);
        case Ptg::UnaryMinus:
            // Decimals, percentages and money keep their format when negated; a negated date or
            // time becomes plain.
            return operands[0].quantity < Quantity::time ? operands[0] : Part();
        case Ptg::UnaryPlus:
            return operands[0];
        default:
            return {};
    }
}

// ---- Functions

std::u16string_view FormatOfFunction(int32_t number) {
    // An empty text means that the function has no format of its own, and ResultOfCall then goes
    // on to its arguments.
    const bool yearFirst = BGetLocale() == kKoreanLocale;
    switch (number) {
        case kFunctionNow:
            return yearFirst ? u"yyyy-mm-dd h:mm" : u"h:mm mm/dd/yyyy";
        case kFunctionToday:
            return yearFirst ? u"yyyy-mm-dd" : u"mm/dd/yyyy";
        case kFunctionDate:
            return xlsLocale::builtinFormatText(BuiltInFormatOfInputKind(InputKind::date));
        case kFunctionTime:
            return u"h:mm AM/PM;@";
        default:
            return {};
    }
}

// The functions whose result is a quantity of the same kind as some of their arguments.
struct KeepingFunction {
    std::string_view name;
    // Both indexes count from 0 and are inclusive. The default of `last` stands for all remaining
    // arguments, as ResultOfCall limits it to those present.
    uint8_t first = 0;  // the arguments that tell the kind
    uint8_t last = 0xFF;
};
// The ranges leave out arguments that say nothing about the result: the condition of IF, the
// digits of ROUND, the rate of PMT. If PMT started at 0, a rate from a percent cell would turn a
// payment on a plain amount into a percentage.
constexpr KeepingFunction kKeepingFunctions[] = {{"ABS"},
                                                 {"AVERAGE"},
                                                 {"AVERAGEIFS", 0, 0},
                                                 {"CEILING"},
                                                 {"CHOOSE", 1},
                                                 {"EDATE"},
                                                 {"EOMONTH"},
                                                 {"FLOOR"},
                                                 {"FV", 2},
                                                 {"IF", 1},
                                                 {"IFERROR"},
                                                 {"IFNA"},
                                                 {"INDEX", 0, 0},
                                                 {"INT"},
                                                 {"IPMT", 3},
                                                 {"LARGE", 0, 0},
                                                 {"MAX"},
                                                 {"MEDIAN"},
                                                 {"MIN"},
                                                 {"MROUND"},
                                                 {"PMT", 2},
                                                 {"PPMT", 3},
                                                 {"PV", 2},
                                                 {"ROUND", 0, 0},
                                                 {"ROUNDDOWN", 0, 0},
                                                 {"ROUNDUP", 0, 0},
                                                 {"SMALL", 0, 0},
                                                 {"SUM"},
                                                 {"SUMIFS", 0, 0},
                                                 {"TRUNC", 0, 0},
                                                 {"WORKDAY", 0, 0}};

// The sum of times can have more than 24 hours.
Part AsDuration(const Part& part) {
    if (part.quantity != Quantity::time) return part;
    return PartOf(xlsNumberFormat::fromFile(u"[h]:mm"));
}

Part ResultOfLookup(std::span<const Part> arguments) {
    const Part& table = arguments[1];
    if (arguments.size() < 3 || !table.area || !arguments[2].constant) return {};
    const double column = *arguments[2].constant;
    SheetArea area = *table.area;
    // Written as a negation so that NaN is rejected, too. The cast below then gets a value between
    // 1 and the number of columns, and drops a fraction.
    if (!(column >= 1 && column <= area.range.getColCount())) return {};
    // Column 3 of B2:E9 is B + 3 - 1, so the format comes from the numbers in D2:D9.
    area.range.firstCol = area.range.lastCol = area.range.firstCol + static_cast<int32_t>(column) - 1;
    return PartOf(area);
}

// What is over a day is a time; a date's place in the week is a number.
Part RemainderOf(std::span<const Part> arguments) {
    const Part& dividend = arguments[0];
    if (dividend.quantity != Quantity::date) return dividend;
    // MOD(date, 1) leaves the fraction of the day, so 45000.75 gives 0.75, shown as 18:00. With
    // another divisor, such as 7, or one that isn't a literal number, a date gives a plain result.
    const bool isTimeOfDay = arguments.size() > 1 && arguments[1].constant == 1.0;
    return isTimeOfDay ? PartOf(xlsNumberFormat::builtIn(BuiltInFormatOfInputKind(InputKind::hourMinute)))
                       : Part();
}

Part ResultOfCall(const xlsFunctionDef& function, std::span<const Part> arguments) {
    // Must come before the check for arguments, since NOW and TODAY have none.
    if (const std::u16string_view format = FormatOfFunction(function.number); !format.empty())
        return PartOf(xlsNumberFormat::fromFile(format));
    if (arguments.empty()) return {};
    if (function.name == "VLOOKUP") return ResultOfLookup(arguments);
    if (function.name == "MOD") return RemainderOf(arguments);
    if (function.name == "SUMPRODUCT" || function.name == "PRODUCT") return ProductOf(arguments);
    if (function.name == "SUMIF" || function.name == "AVERAGEIF")
        return AsDuration(arguments[arguments.size() > 2 ? 2 : 0]);
    if (function.number == kFunctionSubtotal) {
        // The kinds from 101 on repeat those from 1 on, so 102 becomes 2 and is a count as well. A
        // kind that isn't a literal number becomes 0 and is treated as no count.
        const int32_t kind = static_cast<int32_t>(arguments[0].constant.value_or(0)) % 100;
        constexpr int32_t kCount = 2, kCountA = 3;
        return kind == kCount || kind == kCountA ? Part() : AsDuration(GreaterOf(arguments));
    }
    const auto keeping = std::ranges::find(kKeepingFunctions, function.name, &KeepingFunction::name);
    if (keeping == std::end(kKeepingFunctions) || keeping->first >= arguments.size()) return {};
    // IF with three arguments gives min(255, 2) - 1 + 1 = 2, its two branches; ROUND gives min(0,
    // 1) - 0 + 1 = 1. The check above keeps the subtraction from going below zero.
    const size_t count = std::min<size_t>(keeping->last, arguments.size() - 1) - keeping->first + 1;
    const Part& result = GreaterOf(arguments.subspan(keeping->first, count));
    // Of the functions in the table, those that add up get a duration format; AVERAGE, MAX and the
    // rest keep that of a time as it is.
    return function.number == kFunctionSum || function.number == kFunctionSumIfs ? AsDuration(result)
                                                                                 : result;
}

Part ResultOf(const xlsFormulaToken& token, std::span<const Part> operands, const FormulaSite& site) {
    if (const TokenReference* reference = token.reference()) return PartOf(*reference, site);
    if (const TokenName* name = token.name()) return PartOf(*name, site);
    if (const TokenCall* call = token.call()) {
        if (call->function->number != kUserFunction) return ResultOfCall(*call->function, operands);
        // The first operand of such a call is the name of the function, so the real arguments
        // begin at the second.
        return operands[0].function ? ResultOfCall(*operands[0].function, operands.subspan(1)) : Part();
    }
    if (token.ptg == Ptg::Number) return {.constant = token.constant().getValue()};
    return ResultOfOperator(token.ptg, operands);
}

}  // namespace

std::optional<xlsNumberFormat> formatOfResult(const xlsCompiledFormula& formula, const FormulaSite& site,
                                              const xlsOperand& result) {
    std::vector<Part> parts;
    bool isRounded = false;
    for (const xlsFormulaToken& token : formula.tokens()) {
        // These tokens neither take nor leave an operand here; pushing a Part for one would shift
        // the operands of all later tokens.
        if (token.ptg == Ptg::Attr) continue;
        const size_t count = token.operandCount();
        // Has to be computed before the stack shrinks, because the span points into `parts`. The
        // last `count` entries are the operands from left to right.
        Part part = ResultOf(token, std::span(parts).last(count), site);
        // Collected from every token, even if its format is lost on the way: one cell with 4.80
        // shown as $5 is enough to keep the result in whole dollars.
        isRounded |= part.isRounded;
        parts.resize(parts.size() - count);
        parts.push_back(std::move(part));
    }
    // Relies on the formula having at least one token besides Attr; the stack would be empty
    // otherwise.
    const Part& whole = parts.back();
    if (whole.quantity == Quantity::plain) return std::nullopt;
    // Half of $5 is $2.50, but a budget stays in whole dollars.
    return !isRounded && HidesDecimals(whole.format, result) ? whole.format.withDecimals() : whole.format;
}

}  // namespace kx::sheet
