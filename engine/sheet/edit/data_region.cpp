#include "engine/sheet/edit/data_region.h"

#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// The columns of the row's cells with content. A merged block has one.
std::vector<int32_t> FilledColumns(xlsSheet& sheet, const xlsCellRange& table, int32_t row) {
    std::vector<int32_t> columns;
    for (int32_t col = table.firstCol; col <= table.lastCol; ++col)
        if (sheet.hasValue(row, col)) columns.push_back(col);
    return columns;
}

FormulaPtr FormulaAt(const xlsSheet& sheet, CellPosition at) {
    const xlsCell* cell = at.isValid() ? sheet.getCell(at.row, at.col) : nullptr;
    return cell && cell->hasFormula() ? cell->formula() : nullptr;
}

// No formula's.
bool HasNumber(const xlsSheet& sheet, const xlsCellRange& list, int32_t row) {
    const xlsRow* cells = sheet.cells.getRow(row);
    return cells && std::ranges::any_of(cells->cells(list.firstCol, list.lastCol), [](const xlsCell& cell) {
               return !cell.hasFormula() && cell.value().isNumber();
           });
}

bool LookDifferent(const xlsSheet& sheet, CellPosition a, CellPosition b) {
    const xlsXF &one = sheet.getCellOrEmptyXF(a.row, a.col), &other = sheet.getCellOrEmptyXF(b.row, b.col);
    return one.font != other.font || one.fill != other.fill;
}

}  // namespace

bool hasContent(const xlsCell* cell) {
    return cell && (cell->hasValue() || cell->hasFormula() || cell->storedFormula());
}

bool isOneCell(const xlsSheet& sheet, const xlsCellRange& range) {
    return sheet.merged.enclose(xlsCellRange(range.topLeft())).containsRange(range);
}

std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range) {
    std::optional<xlsCellRange> content;
    sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell& cell) {
        const xlsCellRange own(row, col);
        if (cell.hasValue() || cell.hasFormula()) content = content.value_or(own).united(own);
    });
    return content ? std::optional(sheet.merged.enclose(*content)) : std::nullopt;
}

bool isTotalBeside(const xlsSheet& sheet, const xlsCellRange& list, CellPosition at) {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    if (!cell || !cell->hasFormula()) return false;
    bool readsList = false;
    for (const xlsFormulaToken& token : cell->formula()->tokens()) {
        const TokenReference* reference = token.reference();
        if (!reference || referencedSheet(*reference, &sheet) != &sheet) continue;
        const xlsCellRange read = reference->rangeFrom(at.row, at.col);
        if (!read.intersects(list)) continue;
        if (read.firstRow == at.row && read.lastRow == at.row) return false;
        readsList = true;
    }
    return readsList;
}

bool goesOnFromNeighbour(const xlsSheet& sheet, CellPosition at, ShiftAxis axis) {
    const FormulaPtr own = FormulaAt(sheet, at);
    const int32_t rows = axis == ShiftAxis::Vertical, columns = !rows;
    for (const CellPosition neighbour :
         {CellPosition{at.row - rows, at.col - columns}, CellPosition{at.row + rows, at.col + columns}})
        if (const FormulaPtr other = FormulaAt(sheet, neighbour); own && other && other->equals(*own))
            return true;
    return false;
}

std::optional<int32_t> firstRowOfTotal(const xlsSheet& sheet, const xlsCellRange& list, int32_t row) {
    std::optional<int32_t> first;
    const xlsRow* cells = sheet.cells.getRow(row);
    if (!cells) return first;
    for (const xlsCell& cell : cells->cells(list.firstCol, list.lastCol)) {
        if (!cell.hasFormula() || goesOnFromNeighbour(sheet, {row, cell.column()}, ShiftAxis::Vertical))
            continue;
        std::optional<xlsCellRange> read;
        for (const xlsFormulaToken& token : cell.formula()->tokens()) {
            const TokenReference* reference = token.reference();
            if (!reference || referencedSheet(*reference, &sheet) != &sheet) continue;
            const xlsCellRange cells = reference->rangeFrom(row, cell.column());
            if (cells.lastRow < row && cells.intersects(list)) read = read.value_or(cells).united(cells);
        }
        if (read && read->getRowCount() > 1) first = std::max(first.value_or(0), read->firstRow);
    }
    return first;
}

// The row behind the last one without any.
static int32_t FirstTotal(const xlsSheet& sheet, const xlsCellRange& list) {
    constexpr int32_t kMostRowsBelow = 100;
    int32_t firstTotal = list.lastRow + 1, firstSummed = 0;
    for (int32_t row = list.lastRow; row > list.firstRow && firstTotal - row <= kMostRowsBelow; --row) {
        const std::optional<int32_t> summed = firstRowOfTotal(sheet, list, row);
        if (!summed) continue;
        if (firstSummed > row) break;  // the total of a group, with another one below it
        firstSummed = std::max(firstSummed, *summed);
        firstTotal = row;
    }
    return firstTotal;
}

xlsCellRange withoutTotals(const xlsSheet& sheet, xlsCellRange list) {
    const int32_t total = FirstTotal(sheet, list);
    for (int32_t row = total; row <= list.lastRow; ++row)
        if (HasNumber(sheet, list, row)) return list;
    list.lastRow = total - 1;
    return list;
}

std::optional<xlsCellRange> expandToDataRegion(xlsSheet& sheet, xlsCellRange range) {
    if (const xlsTable* table = findTableAround(sheet, range)) return table->withoutTotals();
    const auto hasContent = [&](const xlsCellRange& line) {
        return !line.isInvalid() && !isRangeBlank(sheet, line);
    };
    const auto hasRow = [&](int32_t row) { return hasContent({row, range.firstCol, row, range.lastCol}); };
    const auto hasColumn = [&](int32_t col) { return hasContent({range.firstRow, col, range.lastRow, col}); };
    const int32_t seed = range.firstRow;
    for (xlsCellRange before = xlsCellRange::unset(); range != before;) {
        before = range;
        while (hasColumn(range.firstCol - 1)) --range.firstCol;
        while (hasColumn(range.lastCol + 1)) ++range.lastCol;
        while (hasRow(range.firstRow - 1)) --range.firstRow;
        while (hasRow(range.lastRow + 1)) ++range.lastRow;
        range = sheet.merged.enclose(range);
    }
    std::optional<xlsCellRange> region = trimToContent(sheet, range);
    if (!region) return {};
    const int32_t total = FirstTotal(sheet, *region);
    // Numbers below the totals are those of another list.
    if (seed < total || !HasNumber(sheet, *region, seed)) region->lastRow = total - 1;
    return region;
}

bool hasHeading(xlsSheet& sheet, const xlsCellRange& table) {
    if (const xlsTable* own = findTableAround(sheet, table))
        return own->hasHeadings && own->range.firstRow == table.firstRow;
    const int32_t row = table.firstRow, next = row + 1;
    const std::vector<int32_t> columns = FilledColumns(sheet, table, row);
    if (table.lastRow < next || columns.empty()) return false;
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    const xlsSheetWindow& window = sheet.window;
    if ((filter && filter->filterRange.firstRow == row && filter->filterRange.intersects(table)) ||
        (window.frozenRowCount > 0 && window.frozenFirst.row + window.frozenRowCount == next))
        return true;
    const auto isSetApart = [&](int32_t col) { return LookDifferent(sheet, {row, col}, {next, col}); };
    const auto isDate = [&](int32_t of, int32_t col) {
        return sheet.getNumberFormatCategory(of, col) == FormatCategory::date;
    };
    const auto isName = [&](int32_t col) {
        return sheet.valueAt(row, col).isText() || (isDate(row, col) && !isDate(next, col));
    };
    const auto namesNumbers = [&](int32_t col) { return sheet.valueAt(next, col).isNumber(); };
    return std::ranges::all_of(columns, isSetApart) ||
           (std::ranges::all_of(columns, isName) && std::ranges::any_of(columns, namesNumbers));
}

bool isBelowHeading(xlsSheet& sheet, const xlsCellRange& list) {
    const int32_t row = list.firstRow - 1;
    const xlsRow* above = sheet.cells.getRow(row);
    return row >= 0 &&
           (!above ||
            std::ranges::none_of(above->cells(list.firstCol, list.lastCol), [&](const xlsCell& cell) {
                const int32_t col = cell.column();
                return cell.value().isNumber() && !hasHeading(sheet, {row, col, row + 1, col});
            }));
}

xlsCellRange withoutTitle(xlsSheet& sheet, xlsCellRange table) {
    if (findTableAround(sheet, table)) return table;
    while (table.getRowCount() > 2 && FilledColumns(sheet, table, table.firstRow).size() == 1 &&
           FilledColumns(sheet, table, table.firstRow + 1).size() > 1) {
        const xlsCellRange rest(table.firstRow + 1, table.firstCol, table.lastRow, table.lastCol);
        if (!hasHeading(sheet, rest)) break;
        table = rest;
    }
    return table;
}

xlsCellRange withoutHeading(xlsSheet& sheet, xlsCellRange table) {
    table = withoutTitle(sheet, table);
    if (hasHeading(sheet, table)) ++table.firstRow;
    return table;
}

}  // namespace kx::sheet
