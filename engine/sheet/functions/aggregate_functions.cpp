// Sums, counts, means and extremes: of all values, or of the visible ones.
#include <algorithm>
#include <optional>

#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/sample.h"
#include "engine/sheet/model/range_services.h"

namespace kx::sheet {
namespace {

using Source = FunctionCall::Source;

// Nothing where the numbers of the column are not all that counts.
std::optional<double> SumOfColumn(FunctionCall& call) {
    // The shortcut is for a single argument that is one area. For anything else SumOfColumn
    // returns nothing, and Sum walks its arguments itself.
    const SheetArea* area = call.count() == 1 ? call.argument(0).area() : nullptr;
    CellReader::ColumnSum* known =
        area && !call.usesTransitionRules() ? call.cells().findColumnSum(*area) : nullptr;
    if (!known) return std::nullopt;
    SheetArea rest = *area;
    // Only the rows below the recorded ones are left to add. With a record down to row 9 and an
    // area down to row 14, rows 10 to 14 are read; if the record reaches the area's end, the range
    // is inverted and the loop is skipped.
    rest.range.firstRow = known->lastRow + 1;
    // This is a copy, so that a sum given up because of an error leaves the record as it was.
    Summation sum = known->sum;
    bool hasError = false;
    if (rest.range.firstRow <= rest.range.lastRow) {
        call.cells().forEachCell(rest, [&](int32_t, int32_t, const xlsCell& cell) {
            // Texts, booleans and empty cells add nothing. An error can't end the walk from here,
            // so it is noted and checked afterwards.
            if (cell.value().isNumber()) sum.add(cell.value().getValue());
            hasError |= cell.value().isError();
        });
    }
    if (hasError) return std::nullopt;
    // The record now covers the whole area, and a formula with a longer range can continue from
    // it. After a stale read it is not updated, since an outdated value would pass into later
    // sums.
    if (!call.cells().hasReadStale()) *known = {area->range.firstRow, area->range.lastRow, sum};
    return sum.total();
}

xlsEvaluator Sum(FunctionCall& call) {
    if (const std::optional<double> total = SumOfColumn(call)) return *total;
    Summation sum;
    call.walkNumbers(0, call.kAll, [&](double x) { sum.add(x); });
    return sum.total();
}

xlsEvaluator SumSq(FunctionCall& call) {
    Summation sum;
    call.walkNumbers(0, call.kAll, [&](double x) { sum.add(x * x); });
    return sum.total();
}

template <Aggregate kKind>
xlsEvaluator OfAllNumbers(FunctionCall& call) {
    call.takeNumbersOnly();
    return AggregateOf(kKind, call.collectNumbers());
}

// In cells and arrays a text counts as 0 and a boolean as 1 or 0.
template <Aggregate kKind>
xlsEvaluator OfAllValues(FunctionCall& call) {
    const Conversions conversions = call.interpreter().conversions();
    std::vector<double> numbers;
    call.walkArguments(0, call.kAll, [&](const xlsOperand& value, Source source) {
        // Conversion applies to values written directly as arguments. The error check comes after
        // it and so covers failed conversions as well as errors that were passed in.
        const xlsOperand number = source == Source::Argument ? conversions.coerceNumber(value) : value;
        if (number.isError()) call.fail(0, number.getErrorCode());
        numbers.push_back(number.getValue());
    });
    return AggregateOf(kKind, numbers);
}

xlsEvaluator Count(FunctionCall& call) {
    const Conversions conversions = call.interpreter().conversions();
    double count = 0;
    call.walkArguments(0, call.kAll, [&](const xlsOperand& value, Source source) {
        // A value that is no number, even an error, adds 0 here and doesn't fail the call.
        count += source == Source::Argument ? conversions.coerceNumber(value).isNumber() : value.isNumber();
    });
    return count;
}

xlsEvaluator CountA(FunctionCall& call) {
    double count = 0;
    call.walkArguments(0, call.kAll, [&](const xlsOperand&, Source) { ++count; });
    return count;
}

// ---- SUBTOTAL

xlsEvaluator Subtotal(FunctionCall& call) {
    // Code 9 and code 109 give the same kind, the second without hidden cells. The cast needs
    // Aggregate to be numbered like the codes. 100 itself is not reduced and is refused below, as
    // are 0 and negative codes.
    constexpr int32_t kWithoutHidden = 100;
    const int32_t code = call.integer(0);
    const bool skipsHidden = code > kWithoutHidden;
    const auto kind = static_cast<Aggregate>(skipsHidden ? code - kWithoutHidden : code);
    if (kind < Aggregate::Average || kind > Aggregate::VarP) return CellError::Value;

    AggregateAccumulator collector(kind, call.usesTransitionRules());
    for (size_t index = 1; index < call.count(); ++index) {
        const xlsEvaluator& argument = call.argument(index);
        if (argument.areaList() && argument.areaList()->spansSheets) return CellError::Value;
        if (!argument.isReference())
            call.walkArguments(index, index + 1,
                               [&](const xlsOperand& value, Source) { collector.add(value); });
        for (const SheetArea& area : argument.areas()) {
            const xlsSheet& sheet = *area.sheet;
            sheet.cells.forEachCell(area.range, [&](int32_t row, int32_t column, const xlsCell& cell) {
                // Codes above 100 leave out hidden rows and columns; the lower ones leave out rows
                // hidden by a filter and ignore the state of columns.
                if (skipsHidden ? sheet.isRowHidden(row) || sheet.isColumnHidden(column)
                                : isHiddenByFilter(sheet, row))
                    return;
                // A cell that has a subtotal itself is left out, so that nothing counts twice:
                // over 10, 20 and their subtotal 30 the result is 30, not 60.
                if (!cell.hasFormula() || !cell.formula()->hasSubtotal())
                    collector.add(call.cells().value(sheet, row, column));
            });
        }
    }
    return collector.result();
}

// The rows may stand in any order, because the catalogue sorts by name. It keeps pointers to them,
// so the table must have static storage.
constexpr xlsFunctionDef kFunctions[] = {
    {"AVERAGE", 5, 1, kMostArguments, "R", OfAllNumbers<Aggregate::Average>},
    {"AVERAGEA", 361, 1, kMostArguments, "R", OfAllValues<Aggregate::Average>},
    {"COUNT", 0, 1, kMostArguments, "R", Count},
    {"COUNTA", 169, 1, kMostArguments, "R", CountA},
    {"MAX", 7, 1, kMostArguments, "R", OfAllNumbers<Aggregate::Max>},
    {"MAXA", 362, 1, kMostArguments, "R", OfAllValues<Aggregate::Max>},
    {"MIN", 6, 1, kMostArguments, "R", OfAllNumbers<Aggregate::Min>},
    {"MINA", 363, 1, kMostArguments, "R", OfAllValues<Aggregate::Min>},
    {"PRODUCT", 183, 1, kMostArguments, "R", OfAllNumbers<Aggregate::Product>},
    {"STDEV", 12, 1, kMostArguments, "R", OfAllNumbers<Aggregate::StDev>},
    {"STDEVA", 366, 1, kMostArguments, "R", OfAllValues<Aggregate::StDev>},
    {"STDEVP", 193, 1, kMostArguments, "R", OfAllNumbers<Aggregate::StDevP>},
    {"STDEVPA", 364, 1, kMostArguments, "R", OfAllValues<Aggregate::StDevP>},
    {"SUBTOTAL", kFunctionSubtotal, 1, kMostArguments, "VR", Subtotal, xlsFunctionDef::kSpreadsReferences},
    {"SUM", kFunctionSum, 1, kMostArguments, "R", Sum},
    {"SUMSQ", 321, 1, kMostArguments, "R", SumSq},
    {"VAR", 46, 1, kMostArguments, "R", OfAllNumbers<Aggregate::Var>},
    {"VARA", 367, 1, kMostArguments, "R", OfAllValues<Aggregate::Var>},
    {"VARP", 194, 1, kMostArguments, "R", OfAllNumbers<Aggregate::VarP>},
    {"VARPA", 365, 1, kMostArguments, "R", OfAllValues<Aggregate::VarP>},
};

}  // namespace

FunctionTable AggregateFunctions() { return kFunctions; }

}  // namespace kx::sheet
