// An auto filter and the last sort as stored in files, in one form for both formats. The conditions are only
// kept for saving: nothing here hides a row.
#pragma once

#include <optional>
#include <vector>

#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

enum class FilterOperatorCode : uint8_t {
    equal = 1,
    notEqual,
    greaterThan,
    greaterThanOrEqual,
    lessThan,
    lessThanOrEqual,
};

// With an empty value it matches the blank cells, or all others.
struct xlsCustomFilter {
    FilterOperatorCode op = FilterOperatorCode::equal;
    xlsOperand value;
    friend bool operator==(const xlsCustomFilter&, const xlsCustomFilter&) = default;
};

// A day, or all of a month or year, or an hour, a minute or a second: the year, the month and so on, down to
// what was chosen.
using xlsFilterDate = std::vector<int32_t>;

struct xlsFilterColumn {
    int32_t columnId = 0;  // from the first column of the filter
    // Either the texts and dates that are shown, or up to two conditions.
    std::vector<RefString> values;
    std::vector<xlsFilterDate> dates;
    bool showsBlanks = false;
    std::vector<xlsCustomFilter> customFilters;
    bool needsBoth = false;
    // As [MS-XLS] 2.4.6 AutoFilter has them, with the "top ten" settings; 0 from another source.
    uint16_t entryFlags = 0;
    // Other programs show no button for its menu.
    bool hidesButton = false;

    bool hasCustomFilters() const { return !customFilters.empty(); }
    bool listsValues() const { return !values.empty() || !dates.empty() || showsBlanks; }
    bool onlyHidesButton() const { return hidesButton && !hasCustomFilters() && !listsValues(); }
};

struct xlsSortCondition {
    xlsCellRange range;  // the key column
    bool descending = false;
};

struct xlsSortState {
    xlsCellRange range;
    std::optional<xlsSortCondition> condition;
};

struct xlsAutoFilter {
    xlsCellRange filterRange = xlsCellRange::unset();  // with its row of headings
    bool filterMode = false;                           // it hides rows at present
    std::vector<xlsFilterColumn> columns;
    std::optional<xlsSortState> sortState;

    bool hasFilterRange() const { return !filterRange.isInvalid(); }
};

// XLS files store the range of a sheet's filter as a hidden name. Defines or updates this name.
void defineFilterDatabase(xlsSheet& sheet, const xlsCellRange& range);

}  // namespace kx::sheet
