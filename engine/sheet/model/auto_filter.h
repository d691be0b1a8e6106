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

struct xlsFilterColumn {
    int32_t columnId = 0;  // from the first column of the filter
    // Either the texts that are shown, or up to two conditions.
    std::vector<RefString> values;
    bool showsBlanks = false;
    std::vector<xlsCustomFilter> customFilters;
    bool needsBoth = false;
    // As [MS-XLS] 2.4.6 AutoFilter has them, with the "top ten" settings; 0 from another source.
    uint16_t entryFlags = 0;
    // Other programs show no button for its menu.
    bool hidesButton = false;

    bool hasCustomFilters() const { return !customFilters.empty(); }
    bool onlyHidesButton() const {
        return hidesButton && !hasCustomFilters() && values.empty() && !showsBlanks;
    }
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
