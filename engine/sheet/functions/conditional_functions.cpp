// Counts, sums and means of the cells that meet conditions.
#include <algorithm>
#include <optional>
#include <vector>

#include "engine/sheet/functions/criteria.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/sample.h"

namespace kx::sheet {
namespace {

// Calls `visit` with each row of the area whose cell gives another result than a blank one, in any order.
// False, without a call, if no index knows them.
template <typename Visit>
bool forEachRowUnlikeBlanks(FunctionCall& call, const SheetArea& area, const xlsCriteria& criteria,
                            Visit visit) {
    const ColumnIndex* index = call.cells().findIndex(area);
    const std::optional<xlsCriteria::RowLists> found =
        index ? criteria.rowsUnlikeBlanks(*index) : std::nullopt;
    if (!found) return false;
    for (const SortedValues::Rows rows : *found)
        for (int32_t row : rows)
            if (row >= area.range.firstRow && row <= area.range.lastRow) visit(row);
    return true;
}

int64_t cellCountOf(const SheetArea& area) {
    return area.range.cellCount() + int64_t{area.rowsBelow} * area.range.getColCount();
}

xlsEvaluator countMatches(FunctionCall& call, const xlsOperand& condition) {
    const std::optional<SheetArea> area = call.area(0, CellError::NA);
    if (!area) return {};
    const xlsCriteria criteria(condition, call.workbook());
    // All positions without a cell give the same result, so only the cells with the other result are counted.
    const bool blanksMatch = criteria.matches({});
    int64_t others = 0;
    if (!forEachRowUnlikeBlanks(call, *area, criteria, [&](int32_t) { ++others; }))
        call.cells().forEachCell(*area, [&](int32_t, int32_t, const xlsCell& cell) {
            others += criteria.matches(cell.value()) != blanksMatch;
        });
    return static_cast<double>(blanksMatch ? cellCountOf(*area) - others : others);
}

xlsEvaluator CountIf(FunctionCall& call) { return countMatches(call, call.value(1)); }
xlsEvaluator CountBlank(FunctionCall& call) { return countMatches(call, RefString()); }

// ---- Several conditions, each on an area of its own. A place is the distance from an area's first cell.

struct Condition {
    SheetArea area;
    xlsCriteria criteria;

    bool blanksMatch() const { return criteria.matches({}); }
    bool holdsAt(FunctionCall& call, CellPosition place) const {
        return criteria.matches(call.cells().value(*area.sheet, area.range.firstRow + place.row,
                                                   area.range.firstCol + place.col));
    }
};
using Conditions = std::span<const Condition>;

bool holdAt(FunctionCall& call, Conditions conditions, CellPosition place) {
    return std::ranges::all_of(conditions,
                               [&](const Condition& condition) { return condition.holdsAt(call, place); });
}

// The places where all conditions hold and the area has a cell, row by row.
std::vector<CellPosition> matchingPlaces(FunctionCall& call, Conditions conditions, const SheetArea& area) {
    std::vector<CellPosition> places;
    const auto isKnown = [&](const Condition& condition) {
        return !condition.blanksMatch() &&
               forEachRowUnlikeBlanks(call, condition.area, condition.criteria, [&](int32_t row) {
                   places.push_back({row - condition.area.range.firstRow, 0});
               });
    };
    if (std::ranges::any_of(conditions, isKnown)) {
        std::ranges::sort(places);
        std::erase_if(places, [&](CellPosition place) { return !holdAt(call, conditions, place); });
        return places;
    }
    area.sheet->cells.forEachCell(area.range, [&](int32_t row, int32_t column, const xlsCell&) {
        const CellPosition place{row - area.range.firstRow, column - area.range.firstCol};
        if (holdAt(call, conditions, place)) places.push_back(place);
    });
    return places;
}

template <Aggregate kKind>
xlsEvaluator ofMatches(FunctionCall& call, Conditions conditions, const SheetArea& area, size_t argument) {
    std::vector<double> numbers;
    for (const CellPosition place : matchingPlaces(call, conditions, area)) {
        const xlsOperand& value =
            call.cells().value(*area.sheet, area.range.firstRow + place.row, area.range.firstCol + place.col);
        if (value.isError()) call.fail(argument, value.getErrorCode());
        if (value.isNumber()) numbers.push_back(value.getValue());
    }
    return AggregateOf(kKind, numbers);
}

template <Aggregate kKind>
xlsEvaluator OfMatchesIf(FunctionCall& call) {
    const std::optional<SheetArea> tested = call.area(0, CellError::Value);
    std::optional<SheetArea> area = call.has(2) ? call.area(2, CellError::Value) : tested;
    if (call.failed()) return {};

    // Only the first cell of the range with the numbers matters: its size is always that of the tested one.
    area->range.lastRow = area->range.firstRow + tested->range.getRowCount() - 1;
    area->range.lastCol = area->range.firstCol + tested->range.getColCount() - 1;
    const Condition condition{*tested, xlsCriteria(call.value(1), call.workbook())};
    return ofMatches<kKind>(call, {&condition, 1}, *area, 2);
}

// The pairs of arguments from this one on. The call fails if an area has another size than the first
// argument.
std::vector<Condition> readConditions(FunctionCall& call, size_t first) {
    const std::optional<SheetArea> measure = call.area(0, CellError::Value);
    std::vector<Condition> conditions;
    for (size_t index = first; measure && index < call.count(); index += 2) {
        const std::optional<SheetArea> area = call.area(index, CellError::Value);
        if (!area) break;
        if (area->range.getRowCount() != measure->range.getRowCount() ||
            area->range.getColCount() != measure->range.getColCount() || index + 1 == call.count())
            call.fail(index, CellError::Value);
        conditions.push_back({*area, xlsCriteria(call.value(index + 1), call.workbook())});
    }
    return conditions;
}

template <Aggregate kKind>
xlsEvaluator OfMatchesIfs(FunctionCall& call) {
    const std::vector<Condition> conditions = readConditions(call, 1);
    if (call.failed()) return {};
    return ofMatches<kKind>(call, conditions, *call.argument(0).area(), 0);
}

xlsEvaluator CountIfs(FunctionCall& call) {
    const std::vector<Condition> conditions = readConditions(call, 0);
    if (call.failed()) return {};
    const auto exacting = std::ranges::find_if_not(conditions, &Condition::blanksMatch);
    if (exacting != conditions.end())
        return static_cast<double>(matchingPlaces(call, conditions, exacting->area).size());

    // Blank places count, so those that fail are subtracted, each for the first condition that it fails.
    int64_t count = cellCountOf(conditions.front().area);
    for (size_t index = 0; index < conditions.size(); ++index) {
        const SheetArea& area = conditions[index].area;
        call.cells().forEachCell(area, [&](int32_t row, int32_t column, const xlsCell& cell) {
            const CellPosition place{row - area.range.firstRow, column - area.range.firstCol};
            count -= !conditions[index].criteria.matches(cell.value()) &&
                     holdAt(call, Conditions(conditions).first(index), place);
        });
    }
    return static_cast<double>(count);
}

constexpr uint8_t kIfs = xlsFunctionDef::kSpreadsReferences | xlsFunctionDef::kTakesPairs;

constexpr xlsFunctionDef kFunctions[] = {
    {"AVERAGEIF", kFunctionAverageIf, 2, 3, "RVR", OfMatchesIf<Aggregate::Average>,
     xlsFunctionDef::kSpreadsReferences},
    {"AVERAGEIFS", kFunctionAverageIfs, 3, kMostArguments, "RRV", OfMatchesIfs<Aggregate::Average>, kIfs},
    {"COUNTBLANK", 347, 1, 1, "R", CountBlank, xlsFunctionDef::kSpreadsReferences},
    {"COUNTIF", 346, 2, 2, "RV", CountIf, xlsFunctionDef::kSpreadsReferences},
    {"COUNTIFS", kFunctionCountIfs, 2, kMostArguments, "RV", CountIfs, kIfs},
    {"SUMIF", 345, 2, 3, "RVR", OfMatchesIf<Aggregate::Sum>, xlsFunctionDef::kSpreadsReferences},
    {"SUMIFS", kFunctionSumIfs, 3, kMostArguments, "RRV", OfMatchesIfs<Aggregate::Sum>, kIfs},
};

}  // namespace

FunctionTable ConditionalFunctions() { return kFunctions; }

}  // namespace kx::sheet
