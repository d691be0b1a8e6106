/*
 * Runs the filter of a sheet: which rows it covers and hides, and what its menus offer. A choice
 * in a menu goes through runFilterItem, which either sorts the rows or has SetCondition replace
 * the condition of that column, after which HideRows works out all rows anew. The state is the
 * sheet's autoFilterInfo and rowRuns, and what changes them here records them with the edit first.
 * Menus and columnId count from the first column of the filter range. Most helpers read
 * autoFilterInfo unchecked, so a filter must exist before they are called.
 */
#include "engine/sheet/edit/filter_menus.h"

#include <array>
#include <unordered_set>

#include "engine/common/text/utf8.h"
#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/kept_object_sizes.h"
#include "engine/sheet/edit/range_sort.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/table.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {

namespace {

constexpr std::string_view kAll = "All";
constexpr std::string_view kAscending = "Ascending";
constexpr std::string_view kDescending = "Descending";
// A wider filter was set on whole rows.
constexpr int32_t kMostMenusWithoutHeading = 255;

bool HasContent(const xlsSheet& sheet, const xlsCellRange& data, int32_t row) {
    for (int32_t col = data.firstCol; col <= data.lastCol; ++col)
        if (sheet.hasValue(row, col)) return true;
    return false;
}

// Below the headings, and no further down than the sheet has cells. Invalid without rows. What has been
// written right below the list since the filter came belongs to it, but for totals.
xlsCellRange dataRange(const xlsSheet& sheet) {
    xlsCellRange data = sheet.autoFilterInfo->filterRange;
    const int32_t lastUsed = sheet.cells.getLastUsedRow();
    const xlsTable* table = findTableAround(sheet, data);
    ++data.firstRow;
    // The totals of a table end its data, whatever is written below them.
    if (table && table->hasTotals) {
        data.lastRow = table->dataRows().lastRow;
        return data;
    }
    // A filter on rows 0 to 99 of a sheet used down to row 40 gives rows 1 to 40. If nothing is
    // used below the headings, the end comes before the start and the range is invalid.
    if (data.lastRow >= lastUsed || data.isInvalid()) {
        data.lastRow = std::min(data.lastRow, lastUsed);
        return data;
    }
    // With a filter down to row 20, entries in rows 21 and 22 and a total in row 23, the data ends
    // at row 22. An empty row ends it too.
    while (data.lastRow < lastUsed && HasContent(sheet, data, data.lastRow + 1) &&
           !hasTotal(sheet, data, data.lastRow + 1))
        ++data.lastRow;
    return data;
}

bool HasMenu(const xlsSheet& sheet, int32_t menu) {
    return isAutoFilterRunning(sheet) && menu >= 0 && menu < filterHeaderOf(sheet).getColCount();
}

const xlsFilterColumn* ConditionOf(const xlsAutoFilter& filter, int32_t menu) {
    const auto found = std::ranges::find(filter.columns, menu, &xlsFilterColumn::columnId);
    // An entry that is there just to hide the button of its column is no condition.
    return found == filter.columns.end() || found->onlyHidesButton() ? nullptr : &*found;
}

// Rows that were hidden before the filter came, by the user or by the filter of another table.
bool HidesOtherRows(const xlsSheet& sheet) {
    const xlsCellRange data = dataRange(sheet);
    // With filterMode on, hidden rows are taken for the filter's own.
    return !sheet.autoFilterInfo->filterMode && !data.isInvalid() &&
           sheet.rowRuns.hasHidden(data.firstRow, data.lastRow);
}

// The value serves for comparing and sorting, the text as displayed for matching and for the menu.
// The date is set for numbers in a date or time format.
struct ShownValue {
    xlsOperand value;
    RefString text;
    std::optional<xlsDateTime> date;
};

ShownValue ShownAt(const xlsSheet& sheet, int32_t row, int32_t col) {
    const xlsCell* cell = sheet.getCell(row, col);
    // A cell that does not exist has an empty text and so counts as blank.
    if (!cell) return {};
    xlsFormattedText shown;
    const xlsWorkbook& workbook = sheet.workbook();
    formatCell(workbook, *cell, shown);
    const bool isDate = cell->value().isNumber() &&
                        workbook.getNumFormatOfXF(workbook.getXF(cell->getXFIndex())).hasDateOrTime();
    return {cell->value(), RefString(shown.text),
            isDate ? xlsDateTime::fromSerial(cell->value().getValue(), workbook.dateSystem) : std::nullopt};
}

// ---- Conditions

bool Satisfies(const ShownValue& cell, const xlsCustomFilter& custom) {
    using enum FilterOperatorCode;
    const xlsOperand& wanted = custom.value;
    // Values of different types have no order: the text "5" is neither above nor below the number
    // 3.
    const bool isComparable = cell.value.getType() == wanted.getType();
    const int order = isComparable ? cell.value.compare(wanted) : 0;
    if (custom.op == equal || custom.op == notEqual) {
        // Blank means that nothing is displayed, whatever the value. A wanted text is a pattern
        // for the displayed text, so "1*" finds a number shown as 12; a wanted number is compared
        // by value.
        const bool isEqual = wanted.isEmpty()  ? cell.text.isEmpty()
                             : wanted.isText() ? wildcardMatch(wanted.getText().view(), cell.text.view())
                                               : isComparable && order == 0;
        // The exact opposite for notEqual, so a cell of another type passes "not equal to 5".
        return isEqual == (custom.op == equal);
    }
    if (!isComparable) return false;
    if (order == 0) return custom.op == greaterThanOrEqual || custom.op == lessThanOrEqual;
    // The order is not 0 here. For the two "less" operators the right side is false, and so a
    // negative order makes both sides equal.
    return (order > 0) == (custom.op == greaterThan || custom.op == greaterThanOrEqual);
}

// A kind of condition that is not supported, such as by colour. It matches every row.
bool IsUnknown(const xlsFilterColumn& column) { return !column.hasCustomFilters() && !column.listsValues(); }

bool IsWithin(const xlsDateTime& date, const xlsFilterDate& period) {
    const std::array parts{date.year, date.month, date.day, date.hour, date.minute, date.second};
    // A period names the leading parts of a date: one of year and month takes in each day and time
    // of that month.
    return period.size() <= parts.size() && std::ranges::equal(period, std::span(parts).first(period.size()));
}

bool Passes(const ShownValue& cell, const xlsFilterColumn& column) {
    // Custom conditions come first; listed values are not looked at if a column has both.
    if (column.hasCustomFilters()) {
        const auto holds = [&](const xlsCustomFilter& custom) { return Satisfies(cell, custom); };
        return column.needsBoth ? std::ranges::all_of(column.customFilters, holds)
                                : std::ranges::any_of(column.customFilters, holds);
    }
    if (IsUnknown(column)) return true;
    // Blank cells depend on showsBlanks alone and are not compared with the listed values.
    if (cell.text.isEmpty()) return column.showsBlanks;
    const auto isShown = [&](const RefString& text) {
        return equalsIgnoreCase(text.view(), cell.text.view());
    };
    return std::ranges::any_of(column.values, isShown) ||
           (cell.date && std::ranges::any_of(column.dates, [&](const xlsFilterDate& period) {
                return IsWithin(*cell.date, period);
            }));
}

// Files can express "no value" only as a contradiction: blank and not blank.
xlsFilterColumn ShowingNothing(int32_t menu) {
    return {.columnId = menu,
            .customFilters = {{FilterOperatorCode::equal}, {FilterOperatorCode::notEqual}},
            .needsBoth = true};
}

bool PassesAll(const xlsSheet& sheet, int32_t row, const xlsAutoFilter& filter) {
    return std::ranges::all_of(filter.columns, [&](const xlsFilterColumn& column) {
        // A condition beyond the width of the range is ignored, such as columnId 5 in a filter of
        // four columns.
        return column.columnId >= filter.filterRange.getColCount() ||
               Passes(ShownAt(sheet, row, filter.filterRange.firstCol + column.columnId), column);
    });
}

// While a column has an unknown condition, hidden rows that the known conditions do not explain were hidden
// by it, and stay hidden.
void HideRows(xlsSheet& sheet, const xlsAutoFilter& before, xlsSSUndoableEdit& edit) {
    const xlsCellRange data = dataRange(sheet);
    if (data.isInvalid()) return;
    const bool hasUnknown = std::ranges::any_of(sheet.autoFilterInfo->columns, IsUnknown);
    // A copy, because the next steps show all rows and the loop still has to know which were
    // hidden.
    const xlsSegmentList rows = sheet.rowRuns;
    const KeptObjectSizes objects(sheet);
    sheet.setRowsHidden(data.firstRow, data.lastRow, false);
    for (int32_t row = data.firstRow; row <= data.lastRow; ++row) {
        const bool wasHidden = rows.seek(row).hidden;
        // An unknown condition lets each row pass in PassesAll. A row that was hidden although it
        // passed `before` was therefore hidden by something else.
        const bool staysHidden = hasUnknown && wasHidden && PassesAll(sheet, row, before);
        if (staysHidden || !PassesAll(sheet, row, *sheet.autoFilterInfo))
            sheet.rowRuns.setHidden(row, row, true);
    }
    objects.restore(edit);
}

void SetCondition(xlsSheet& sheet, int32_t menu, std::optional<xlsFilterColumn> condition,
                  xlsSSUndoableEdit& edit) {
    edit.rememberValue(sheet, sheet.autoFilterInfo);
    edit.rememberValue(sheet, sheet.rowRuns);
    // Rows written below the list since then become part of the filter for good. The larger end is
    // taken, since dataRange may also stop earlier, at the last used row.
    sheet.autoFilterInfo->filterRange.lastRow =
        std::max(sheet.autoFilterInfo->filterRange.lastRow, dataRange(sheet).lastRow);
    // Copied after the range has grown and before the columns change, for HideRows to tell why a
    // row was hidden.
    const xlsAutoFilter before = *sheet.autoFilterInfo;
    std::vector<xlsFilterColumn>& columns = sheet.autoFilterInfo->columns;
    const bool hidesButton = std::ranges::any_of(columns, [&](const xlsFilterColumn& column) {
        return column.columnId == menu && column.hidesButton;
    });
    std::erase_if(columns, [&](const xlsFilterColumn& column) { return column.columnId == menu; });
    // A button that was hidden stays so: without a condition, an entry remains that does nothing
    // else.
    if (hidesButton && !condition) condition = xlsFilterColumn{.columnId = menu};
    if (condition) {
        condition->hidesButton = hidesButton;
        columns.push_back(std::move(*condition));
    }
    std::ranges::stable_sort(columns, {}, &xlsFilterColumn::columnId);
    // False for an empty list too, or for one that just hides buttons.
    sheet.autoFilterInfo->filterMode = !std::ranges::all_of(columns, &xlsFilterColumn::onlyHidesButton);
    HideRows(sheet, before, edit);
}

// With what has been written right behind the list since the filter came, but for totals: a row stays
// together.
xlsCellRange WithNewColumns(const xlsSheet& sheet, xlsCellRange data) {
    if (findTableAround(sheet, data)) return data;
    // A column goes along if it has something in these rows and no total of the list. The first
    // one that does not ends the widening, even if others follow.
    const auto goesAlong = [&](int32_t col) {
        bool hasContent = false;
        for (int32_t row = data.firstRow; row <= data.lastRow; ++row) {
            if (isTotalBeside(sheet, data, {row, col})) return false;
            hasContent |= sheet.hasValue(row, col);
        }
        return hasContent;
    };
    while (data.lastCol < kLastColumn && goesAlong(data.lastCol + 1)) ++data.lastCol;
    return data;
}

// The lines between two totals. They are sorted by themselves, since the total below counts them. A table is
// one group.
std::vector<xlsCellRange> GroupsOf(const xlsSheet& sheet, const xlsCellRange& data) {
    if (findTableAround(sheet, data)) return {data};
    std::vector<xlsCellRange> groups{data};
    // In rows 2 to 12 with totals in 6 and 10, the groups are 2 to 5, 7 to 9 and 11 to 12. Two
    // totals in a row leave a group that ends before it starts, which is erased below.
    for (int32_t row = data.firstRow; row <= data.lastRow; ++row) {
        if (!hasTotal(sheet, data, row)) continue;
        groups.back().lastRow = row - 1;
        groups.emplace_back(row + 1, data.firstCol, data.lastRow, data.lastCol);
    }
    std::erase_if(groups, [](const xlsCellRange& group) { return group.isInvalid(); });
    return groups;
}

bool sortRangeByColumn(xlsSheet& sheet, int32_t menu, bool descending, xlsSSUndoableEdit& edit) {
    // Widening moves the last column and not the first, so `menu` still counts from the same one.
    const xlsCellRange data = WithNewColumns(sheet, dataRange(sheet));
    const auto isSorted = [&](const xlsCellRange& group) {
        return sortByKeys(sheet, {.range = group, .sortKeys = {{menu, descending}}}, edit) ==
               SortOutcome::sorted;
    };
    const std::vector<xlsCellRange> groups = GroupsOf(sheet, data);
    if (groups.empty() || !std::ranges::all_of(groups, isSorted)) return false;
    const int32_t col = data.firstCol + menu;
    edit.rememberValue(sheet, sheet.autoFilterInfo);
    // The mark for the menu covers all the data, although each group was sorted by itself. It is
    // set once all groups have been sorted.
    sheet.autoFilterInfo->sortState =
        xlsSortState{data, xlsSortCondition{{data.firstRow, col, data.lastRow, col}, descending}};
    return true;
}

// Each text once, ignoring case.
std::vector<ShownValue> DistinctValues(const xlsSheet& sheet, int32_t menu) {
    const xlsCellRange data = dataRange(sheet);
    std::vector<ShownValue> values;
    std::unordered_set<xlsStringBuffer> seen;
    // Hidden rows are read as well, so the menu also offers the values that are filtered out. Of
    // "Apple" and "apple" the upper one is kept, in its own spelling. Blank cells are left out.
    for (int32_t row = data.firstRow; row <= data.lastRow; ++row) {
        ShownValue cell = ShownAt(sheet, row, data.firstCol + menu);
        xlsStringBuffer key(cell.text.view());
        toLower(key);
        if (!key.empty() && seen.insert(std::move(key)).second) values.push_back(std::move(cell));
    }
    // By value and not by text, so 9 comes before 10. Equal values that are shown differently keep
    // the order of their rows.
    std::ranges::stable_sort(
        values, [](const ShownValue& a, const ShownValue& b) { return a.value.compare(b.value) < 0; });
    return values;
}

}  // namespace

bool isAutoFilterRunning(const xlsSheet& sheet) {
    return sheet.autoFilterInfo && sheet.autoFilterInfo->hasFilterRange();
}

xlsCellRange filterHeaderOf(const xlsSheet& sheet) {
    if (!isAutoFilterRunning(sheet)) return xlsCellRange::unset();
    xlsCellRange header = sheet.autoFilterInfo->filterRange;
    header.lastRow = header.firstRow;
    if (header.getColCount() > kMostMenusWithoutHeading) {
        const xlsRow* headings = sheet.cells.getRow(header.firstRow);
        // Without any cell in the heading row this is 0, which the clamp turns into the first
        // column: one menu remains.
        const int32_t last = headings && !headings->isEmpty() ? headings->cells().back().column() : 0;
        header.lastCol = std::clamp(last, header.firstCol, header.lastCol);
    }
    return header;
}

bool buildFilter(xlsSheet& sheet, const xlsCellRange& selected, xlsSSUndoableEdit& edit) {
    const std::optional<xlsCellRange> content = trimToContent(sheet, selected);
    if (!content) return false;
    xlsCellRange list = *content;
    // A single cell stands for the list around it. The result can be used unchecked, since `list`
    // has content and so a region is found.
    if (isOneCell(sheet, selected))
        list = findList(sheet, list)->cells;
    else if (selected.spansAllRows())
        list = listWithin(sheet, list).cells;
    else if (list.getRowCount() == 1) {
        // A single row is taken for headings, and the filter reaches from there to the end of the
        // list, in the selected columns: A1:C1 on a list in A1:E20 gives A1:C20.
        const xlsCellRange around = findList(sheet, list)->cells;
        // findList leaves out the totals at the end, so a row below its last one is a total, and
        // the whole list is meant.
        const bool isBehind = list.firstRow > around.lastRow;  // a row of totals
        list = isBehind ? around : xlsCellRange(list.topLeft(), {around.lastRow, list.lastCol});
    }
    if (const xlsTable* table = findTableAround(sheet, list)) list = table->withoutTotals();
    edit.rememberValue(sheet, sheet.autoFilterInfo);
    sheet.autoFilterInfo = xlsAutoFilter{.filterRange = list};
    return true;
}

void clearFilter(xlsSheet& sheet, xlsSSUndoableEdit& edit) {
    edit.rememberValue(sheet, sheet.autoFilterInfo);
    // Without a condition the filter has hidden nothing, so rows hidden by hand stay hidden.
    if (sheet.autoFilterInfo->filterMode) {
        edit.rememberValue(sheet, sheet.rowRuns);
        const KeptObjectSizes objects(sheet);
        // A reference into autoFilterInfo, which is why the filter is reset last.
        const xlsCellRange& rows = sheet.autoFilterInfo->filterRange;
        sheet.setRowsHidden(rows.firstRow, rows.lastRow, false);
        objects.restore(edit);
    }
    sheet.autoFilterInfo.reset();
}

void releaseFilteredRows(xlsSheet& sheet, std::span<const xlsCellRange> deleted, xlsSSUndoableEdit& edit) {
    if (!isAutoFilterRunning(sheet) || !sheet.autoFilterInfo->filterMode) return;
    const auto isDeleted = [&](const xlsCellRange& range) {
        // One deleted range has to cover it alone; two that cover half each do not count.
        return std::ranges::any_of(deleted,
                                   [&](const xlsCellRange& cells) { return cells.containsRange(range); });
    };
    // Without its headings the filter has no menus, so it ends and its rows are shown.
    if (isDeleted(filterHeaderOf(sheet))) return clearFilter(sheet, edit);
    // A copy, because SetCondition rewrites the list of columns that this loop would go through.
    const xlsAutoFilter before = *sheet.autoFilterInfo;
    for (const xlsFilterColumn& column : before.columns) {
        xlsCellRange cells = before.filterRange;
        cells.firstCol = cells.lastCol = cells.firstCol + column.columnId;
        if (!column.onlyHidesButton() && isDeleted(cells)) SetCondition(sheet, column.columnId, {}, edit);
    }
}

void moveFilter(xlsSheet& from, const xlsCellRange& cells, xlsSheet& to, CellPosition first,
                xlsSSUndoableEdit& edit) {
    // The filter moves as a whole or not at all.
    if (!isAutoFilterRunning(from) || !cells.containsRange(from.autoFilterInfo->filterRange)) return;
    xlsAutoFilter moved = *from.autoFilterInfo;
    std::vector<int32_t> hiddenRows;
    // Noted before clearFilter shows them, and already as rows of the target: for cells from row 2
    // that go to row 10, hidden row 5 becomes 13.
    for (int32_t row = moved.filterRange.firstRow; row <= moved.filterRange.lastRow; ++row)
        if (isHiddenByFilter(from, row)) hiddenRows.push_back(row + first.row - cells.firstRow);
    clearFilter(from, edit);
    // A filter that the target has already stays, and the moved one is dropped. On the same sheet
    // the old one has just been cleared, so it does not stand in the way.
    if (isAutoFilterRunning(to)) return;

    const auto move = [&](xlsCellRange& range) {
        range.offset(first.row - cells.firstRow, first.col - cells.firstCol);
    };
    move(moved.filterRange);
    if (moved.sortState) move(moved.sortState->range);
    // The sort has two ranges of its own, and buildFilterMenu finds the sorted column by the
    // second.
    if (moved.sortState && moved.sortState->condition) move(moved.sortState->condition->range);
    edit.rememberValue(to, to.autoFilterInfo);
    edit.rememberValue(to, to.rowRuns);
    to.autoFilterInfo = std::move(moved);
    for (const int32_t row : hiddenRows) to.rowRuns.setHidden(row, row, true);
}

std::vector<VxFilterMenuItem> buildFilterMenu(const xlsSheet& sheet, int32_t menu) {
    if (!HasMenu(sheet, menu)) return {};
    const xlsAutoFilter& filter = *sheet.autoFilterInfo;
    const xlsFilterColumn* condition = ConditionOf(filter, menu);
    const std::optional<xlsSortCondition> sort =
        filter.sortState ? filter.sortState->condition : std::nullopt;
    // The sort is noted with columns of the sheet, so the menu is converted to one.
    const bool isKey = sort && sort->range.firstCol == filter.filterRange.firstCol + menu;

    std::vector<VxFilterMenuItem> items;
    const auto add = [&](std::string_view text, bool checked, bool fixed) {
        items.push_back({std::string(text), VxFilterMenuItem::kWithCheckMark, checked, fixed});
    };
    // The last argument marks the commands, so that a cell with the text "All" can be told from
    // the command of that name.
    add(kAll, !condition, true);
    add(kAscending, isKey && !sort->descending, true);
    add(kDescending, isKey && sort->descending, true);
    // Without a condition all values are checked; otherwise those that it lets through.
    for (const ShownValue& value : DistinctValues(sheet, menu))
        add(Utf16ToUtf8(value.text), !condition || Passes(value, *condition), false);
    return items;
}

bool runFilterItem(xlsSheet& sheet, int32_t menu, bool isFixed, std::string_view text,
                   xlsSSUndoableEdit& edit) {
    if (!HasMenu(sheet, menu)) return false;
    if (isFixed && (text == kAscending || text == kDescending))
        return sortRangeByColumn(sheet, menu, text == kDescending, edit);
    if (isFixed) {
        if (text != kAll) return false;
        // "All" works as a switch: if there is a condition or a hidden row, it shows the rows;
        // chosen once more, when all are shown, it hides them all.
        const bool showsAll = !ConditionOf(*sheet.autoFilterInfo, menu) && !HidesOtherRows(sheet);
        SetCondition(sheet, menu, showsAll ? std::optional(ShowingNothing(menu)) : std::nullopt, edit);
        return true;
    }
    const RefString chosen = Utf8ToRefString(text);
    // The text has to be one that the menu offers, in the same spelling. Otherwise nothing
    // changes.
    if (std::ranges::count(DistinctValues(sheet, menu), chosen, &ShownValue::text) == 0) return false;
    // Takes the place of the column's former condition: choosing "A" and then "B" shows just "B".
    SetCondition(sheet, menu, xlsFilterColumn{.columnId = menu, .values = {chosen}}, edit);
    return true;
}

RefString patternOfText(std::u16string_view text) {
    xlsStringBuffer pattern;
    // The condition counts as 1 or 0 tildes, which go before the character: "5*" becomes "5~*" and
    // matches just that text.
    for (const char16_t unit : text) pattern.append(HasWildcards({&unit, 1}), '~') += unit;
    return RefString(pattern);
}

// Turns any condition of a column into a list of values that must not appear, each as a "not
// equal".
std::vector<xlsCustomFilter> hiddenValuesOf(const xlsSheet& sheet, const xlsFilterColumn& column) {
    std::vector<xlsCustomFilter> hidden;
    const auto hide = [&](xlsOperand value) {
        hidden.push_back({FilterOperatorCode::notEqual, std::move(value)});
    };
    // Numbers go in by value. Other values go in as text, escaped, because Satisfies reads a
    // wanted text as a pattern.
    for (const ShownValue& cell : DistinctValues(sheet, column.columnId))
        if (!Passes(cell, column)) hide(cell.value.isNumber() ? cell.value : patternOfText(cell.text.view()));

    const xlsCellRange data = dataRange(sheet);
    // DistinctValues skips blank cells, so they need a pass of their own.
    bool hasBlanks = false;
    for (int32_t row = data.firstRow; row <= data.lastRow; ++row)
        hasBlanks |= ShownAt(sheet, row, data.firstCol + column.columnId).text.isEmpty();
    // An empty ShownValue stands for a blank cell, and an empty operand with notEqual hides those.
    if (hasBlanks && !Passes({}, column)) hide({});
    return hidden;
}

}  // namespace kx::sheet
