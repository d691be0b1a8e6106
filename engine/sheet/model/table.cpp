/*
 * Finds, names and adds the tables of sheets, and carries them along when cells shift or move.
 * Tables are kept by value in the list of their sheet, and the lookups return pointers into it, so
 * these last no longer than the list stays unchanged. addTable guards the rules that the rest
 * relies on: a valid name that is unique in the workbook, at least one data row, no overlap on a
 * sheet, and one column entry for each column. adjustTables puts tables back through it as well.
 */
#include "engine/sheet/model/table.h"

#include <algorithm>
#include <set>
#include <utility>

#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/formatted_text.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

// Looks at the first match alone. A table with merged cells in it counts as not found unless the
// caller accepts these.
template <typename Matches>
const xlsTable* FindOn(const xlsSheet& sheet, Matches matches, bool mayHaveMergedCells = false) {
    const auto found = std::ranges::find_if(sheet.tables, matches);
    if (found == sheet.tables.end()) return nullptr;
    return mayHaveMergedCells || sheet.merged.intersecting(found->range).empty() ? &*found : nullptr;
}

bool IsNameTaken(const xlsWorkbook& workbook, std::u16string_view name) {
    return std::ranges::any_of(workbook.sheets(), [&](const auto& sheet) {
        return std::ranges::any_of(
            sheet->tables, [&](const xlsTable& table) { return equalsIgnoreCase(table.name.view(), name); });
    });
}

// Programs refuse a file in which a table has any other.
bool IsTableName(std::u16string_view name) {
    // A name that reads as a cell, such as A1, would be ambiguous in formulas. It is allowed when
    // its column lies beyond the large grid.
    const std::optional<xlsCellRange> cell = parseRangeReference(name);
    return IsPlainName(name) && name.find('?') == name.npos && !(cell && cell->firstCol < kLargeGridColumns);
}

RefString HeadingText(const xlsSheet& sheet, CellPosition at) {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    if (!cell) return {};
    // Text is taken as it is; a number or other value gives the text that its cell shows.
    if (cell->value().isText()) return cell->value().getText();
    xlsFormattedText shown;
    formatCell(sheet.workbook(), *cell, shown);
    return RefString(shown.text);
}

// The columns as they lie in the new range. False when the headings or all rows are gone.
bool Follow(xlsTable& table, xlsSheet& sheet, const xlsCellRange& today, const ReferenceChange& change) {
    const xlsCellRange before = table.range;
    const auto rowToday = [&](int32_t row) {
        const auto place = change.adjustRange(sheet, {row, before.firstCol, row, before.lastCol});
        return place ? std::optional(place->range.firstRow) : std::nullopt;
    };
    // The heading row must still be the first one, otherwise the caller drops the table. Losing
    // the totals row merely clears its flag.
    if (table.hasHeadings && rowToday(before.firstRow) != today.firstRow) return false;
    table.hasTotals &= rowToday(before.lastRow) == today.lastRow;

    // Entries that no old column fills stay blank, as for inserted columns. When columns 2 to 4
    // become 2, 4 and 5, they go to entries 0, 2 and 3, and entry 1 is new.
    std::vector<xlsTable::Column> columns(static_cast<size_t>(today.getColCount()));
    for (int32_t col = before.firstCol; col <= before.lastCol; ++col) {
        const auto place = change.adjustRange(sheet, {before.firstRow, col, before.lastRow, col});
        // A column can end up outside when the caller has kept the old range; it is dropped then.
        if (place && place->range.firstCol >= today.firstCol && place->range.firstCol <= today.lastCol)
            columns[static_cast<size_t>(place->range.firstCol - today.firstCol)] =
                std::move(table.columns[static_cast<size_t>(col - before.firstCol)]);
    }
    table.columns = std::move(columns);
    table.range = today;
    return true;
}

}  // namespace

// Unites those of the requested rows that the table has. With headings in row 1, data in 2 to 9
// and totals in 10, headings and data give 1 to 9. Without headings their range is invalid and
// adds nothing, and `own` counts only within the data.
std::optional<xlsCellRange> xlsTable::rows(TableRows which, int32_t own) const {
    const xlsCellRange data = dataRows();
    const std::pair<TableRows, xlsCellRange> parts[] = {
        {TableRows::headings, {range.firstRow, range.firstCol, data.firstRow - 1, range.lastCol}},
        {TableRows::data, data},
        {TableRows::totals, {data.lastRow + 1, range.firstCol, range.lastRow, range.lastCol}},
        {TableRows::own, {own, range.firstCol, own, range.lastCol}},
    };
    std::optional<xlsCellRange> found;
    for (const auto& [rows, cells] : parts) {
        const bool isMeant = static_cast<uint8_t>(which) & static_cast<uint8_t>(rows);
        const bool isThere = rows == TableRows::own ? data.containsRange(cells) : !cells.isInvalid();
        if (isMeant && isThere) found = cells.united(found.value_or(cells));
    }
    return found;
}

std::optional<xlsCellRange> xlsTable::cellsOf(const TablePart& part, const xlsCellRange& before) const {
    std::optional<xlsCellRange> cells = rows(part.rows, before.firstRow);
    if (cells && part.hasColumns) {
        cells->firstCol = before.firstCol;
        cells->lastCol = before.lastCol;
    }
    // The result must cover `before`, or the part would stand for other cells than those given.
    return cells && range.containsRange(*cells) && cells->containsRange(before) ? cells : std::nullopt;
}

const xlsTable* findTable(const xlsSheet& sheet, uint16_t id) {
    return FindOn(sheet, [&](const xlsTable& table) { return table.id == id; });
}

const xlsTable* findTableAround(const xlsSheet& sheet, const xlsCellRange& cells) {
    return FindOn(sheet, [&](const xlsTable& table) { return table.range.containsRange(cells); });
}

PlacedTable findTable(const xlsWorkbook& workbook, std::u16string_view name, bool mayHaveMergedCells) {
    for (const auto& sheet : workbook.sheets()) {
        const xlsTable* table = FindOn(
            *sheet, [&](const xlsTable& each) { return equalsIgnoreCase(each.name.view(), name); },
            mayHaveMergedCells);
        if (table) return {sheet.get(), table};
    }
    return {};
}

std::vector<RefString> columnNames(const xlsSheet& sheet, const xlsTable& table) {
    std::vector<RefString> names;
    for (int32_t col = table.range.firstCol; const xlsTable::Column& column : table.columns) {
        // The cells of the heading row take precedence over the stored names, which serve when the
        // sheet is not loaded, has no headings or has an empty one.
        names.push_back(sheet.isLoaded && table.hasHeadings ? HeadingText(sheet, {table.range.firstRow, col})
                                                            : column.name);
        if (names.back().isEmpty()) names.back() = column.name;
        ++col;
    }
    std::set<RefString> taken;
    // Names are compared in upper case, as they must differ in more than that. With "Name" taken,
    // "name" becomes "name2", then "name3" if that is taken too. The stem must be a copy, since
    // `name` is overwritten in the loop.
    const auto makeUnique = [&](RefString& name, const RefString& stem, int32_t number) {
        for (; !taken.insert(name.toUpper()).second; ++number) name = stem + RefString::number(number);
    };
    // A new column takes none of the names that are there.
    for (RefString& name : names)
        if (!name.isEmpty()) makeUnique(name, RefString(name), 2);
    // Comes after the named columns, so a blank one yields to them. The third column becomes
    // "Column3" or, if that is taken, the first free one from "Column1" on.
    for (int32_t number = 1; RefString & name : names) {
        if (name.isEmpty()) makeUnique(name = RefString("Column") + RefString::number(number), "Column", 1);
        ++number;
    }
    return names;
}

bool addTable(xlsSheet& sheet, xlsTable table) {
    const auto isInTheWay = [&](const xlsTable& other) { return other.range.intersects(table.range); };
    // A refused table leaves the sheet as it was.
    if (!IsTableName(table.name.view()) || table.range.isInvalid() || table.dataRows().isInvalid() ||
        IsNameTaken(sheet.workbook(), table.name.view()) || std::ranges::any_of(sheet.tables, isInTheWay))
        return false;
    // An id of 0 asks for a new one; if that is 0 too, none could be had.
    if (table.id == 0) table.id = sheet.workbook().newTableId();
    if (table.id == 0) return false;
    table.columns.resize(static_cast<size_t>(table.range.getColCount()));
    sheet.tables.push_back(std::move(table));
    return true;
}

// The number is appended even if the name itself is free: "Sales" gives "Sales_2" at the least.
// Defined names are avoided as well as tables.
RefString freeTableName(const xlsWorkbook& workbook, const RefString& name) {
    const auto isFree = [&](const RefString& text) {
        return !IsNameTaken(workbook, text.view()) && !workbook.findName(text.view(), nullptr);
    };
    for (int32_t number = 2;; ++number)
        if (RefString next = name + "_" + RefString::number(number); isFree(next)) return next;
}

void adjustTables(xlsSheet& sheet, xlsSheet& target, const ReferenceChange& change) {
    // All tables are taken out first, as addTable would refuse one that overlaps the old place of
    // another. When both sheets are the same, the second round finds an empty list, so nothing is
    // doubled.
    std::vector<std::pair<xlsSheet*, xlsTable>> before;
    for (xlsSheet* each : {&sheet, &target})
        for (xlsTable& table : std::exchange(each->tables, {})) before.emplace_back(each, std::move(table));
    for (auto& [home, table] : before) {
        std::optional<ReferenceChange::Place> place = change.adjustRange(*home, table.range);
        // A move that stretches it over another one takes its edge away instead.
        const auto isCovered = [&](const auto& other) {
            return &other.second != &table && other.first == home &&
                   other.second.range.intersects(place->range);
        };
        const bool isStretched =
            place && change.isMove() && place->range.cellCount() > table.range.cellCount();
        // isCovered reads `place`, which isStretched has found to be set. The table then keeps its
        // old range, and Follow drops the columns that have left it.
        if (isStretched && std::ranges::any_of(before, isCovered)) place->range = table.range;
        // A table that has no place, lost its headings or is refused by addTable ends here.
        if (place && Follow(table, *home, place->range, change)) addTable(*place->sheet, std::move(table));
    }
}

}  // namespace kx::sheet
