/*
 * Finds how far a list reaches and tells its headings, lines and totals apart. findList and
 * findGroup take the bounds of a table where there is one; otherwise they grow a region up to
 * empty rows and columns, cut totals off and drop a title. Totals are known by their formulas:
 * cellsReadAt resolves the references, ReadBefore keeps those above or left of the cell,
 * totalledAt decides, and hasTotal asks it for each cell of a row. No result is kept, so each one
 * describes the cells at the time of the call.
 */
#include "engine/sheet/edit/data_region.h"

#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/function_def.h"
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

// Null for a position off the sheet too, so callers may ask for the neighbour of a cell at the
// edge.
FormulaPtr FormulaAt(const xlsSheet& sheet, CellPosition at) {
    const xlsCell* cell = at.isValid() ? sheet.getCell(at.row, at.col) : nullptr;
    return cell && cell->hasFormula() ? cell->formula() : nullptr;
}

// No formula's.
bool HasNumber(const xlsSheet& sheet, const xlsCellRange& list, int32_t row) {
    // A typed number marks a line of data. The numbers that formulas give do not count, because
    // totals are such numbers.
    const xlsRow* cells = sheet.cells.getRow(row);
    return cells && std::ranges::any_of(cells->cells(list.firstCol, list.lastCol), [](const xlsCell& cell) {
               return !cell.hasFormula() && cell.value().isNumber();
           });
}

// Whether it is the total of a single line: "SUM(B8)" or "SUBTOTAL(9,B8:B8)" below or behind that, but not
// "SUM(B8*2)", which is another amount.
bool IsTotalOfOneCell(const xlsSheet& sheet, CellPosition at) {
    static constexpr std::string_view kTotals[] = {"SUM", "AVERAGE", "MAX", "MIN", "COUNT", "COUNTA"};
    const std::vector<xlsCellRange> read = cellsReadAt(sheet, at);
    if (read.size() != 1 || !read.front().isSingleCell()) return false;
    const CellPosition line = read.front().topLeft();
    // There is a formula here, since cellsReadAt has found a reference in it.
    const std::span<const xlsFormulaToken> tokens = FormulaAt(sheet, at)->tokens();
    const TokenCall* call = tokens.back().call();
    // The call comes last, after its arguments: "SUM(B8)" is two tokens, the reference and the
    // call, while "SUM(B8*2)" has more.
    const bool isCallAlone =
        tokens.size() == 2 && call && std::ranges::count(kTotals, call->function->name) > 0;
    // A range written out, such as B8:B8, is enough with any function.
    return (line.row == at.row || line.col == at.col) &&
           (isCallAlone || std::ranges::count(tokens, Ptg::Area, &xlsFormulaToken::ptg) > 0);
}

// What a formula reads above its cell, or left of it; nothing for one that goes on from cell to cell.
std::optional<xlsCellRange> ReadBefore(const xlsSheet& sheet, CellPosition at, ShiftAxis axis) {
    std::optional<xlsCellRange> all;
    if (goesOnFromNeighbour(sheet, at, axis)) return all;
    // A reference must end before the cell: SUM(B2:B10) in B5 adds nothing. Several are joined to
    // their bounds, so "=B2+B9" in B12 gives B2:B9.
    for (const xlsCellRange& cells : cellsReadAt(sheet, at))
        if (axis == ShiftAxis::Vertical ? cells.lastRow < at.row : cells.lastCol < at.col)
            all = all.value_or(cells).united(cells);
    return all;
}

// A total, or what is reckoned from those above it.
bool IsReckoned(const xlsSheet& sheet, const xlsCellRange& list, int32_t row) {
    // Weaker than hasTotal: with a total in B9, "=B9*2" in B10 is no total, as it reads a single
    // cell, but it is reckoned from what is above. One typed number makes the row a line.
    const xlsRow* cells = sheet.cells.getRow(row);
    return cells && !HasNumber(sheet, list, row) &&
           std::ranges::any_of(cells->cells(list.firstCol, list.lastCol), [&](const xlsCell& cell) {
               return ReadBefore(sheet, {row, cell.column()}, ShiftAxis::Vertical).has_value();
           });
}

// The range grown until it is surrounded by empty rows and columns, and then trimmed.
std::optional<xlsCellRange> RegionAround(xlsSheet& sheet, xlsCellRange range) {
    // A line beyond the edge of the sheet is invalid and counts as empty, which ends the growth
    // there.
    const auto isFilled = [&](const xlsCellRange& line) {
        return !line.isInvalid() && !isRangeBlank(sheet, line);
    };
    const auto hasRow = [&](int32_t row) { return isFilled({row, range.firstCol, row, range.lastCol}); };
    const auto hasColumn = [&](int32_t col) { return isFilled({range.firstRow, col, range.lastRow, col}); };
    // Growth to one side lengthens the lines that are tested on the others, and a merged block may
    // reach further still, so this repeats until a pass changes nothing. Cells that touch at a
    // corner alone do not join: from A1, column B is tested in row 1, and B2 is not seen.
    for (xlsCellRange before = xlsCellRange::unset(); range != before;) {
        before = range;
        while (hasColumn(range.firstCol - 1)) --range.firstCol;
        while (hasColumn(range.lastCol + 1)) ++range.lastCol;
        while (hasRow(range.firstRow - 1)) --range.firstRow;
        while (hasRow(range.lastRow + 1)) ++range.lastRow;
        range = sheet.merged.enclose(range);
    }
    // The range it started from may have had empty edges of its own.
    return trimToContent(sheet, range);
}

DataList WithoutTitle(xlsSheet& sheet, const xlsCellRange& list) {
    const xlsCellRange rest(list.firstRow + 1, list.firstCol, list.lastRow, list.lastCol);
    // A title is a single filled cell above a row that has several and is itself a heading, as
    // "Sales" above "Month" and "Amount". With two rows or fewer, the first row stays in the list.
    const bool hasTitle = list.getRowCount() > 2 && FilledColumns(sheet, list, list.firstRow).size() == 1 &&
                          FilledColumns(sheet, list, rest.firstRow).size() > 1 && hasHeading(sheet, rest);
    return hasTitle ? DataList{rest, true} : DataList{list, hasHeading(sheet, list)};
}

bool LookDifferent(const xlsSheet& sheet, CellPosition a, CellPosition b) {
    const xlsXF &one = sheet.getCellOrEmptyXF(a.row, a.col), &other = sheet.getCellOrEmptyXF(b.row, b.col);
    // Borders, alignment and number formats make no difference here.
    return one.font != other.font || one.fill != other.fill;
}

}  // namespace

bool hasContent(const xlsCell* cell) {
    return cell && (cell->hasValue() || cell->hasFormula() || cell->storedFormula());
}

bool isOneCell(const xlsSheet& sheet, const xlsCellRange& range) {
    // A part of a merged block passes as well, since the block around its first cell contains it.
    return sheet.merged.enclose(xlsCellRange(range.topLeft())).containsRange(range);
}

std::optional<xlsCellRange> trimToContent(const xlsSheet& sheet, const xlsCellRange& range) {
    std::optional<xlsCellRange> content;
    sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell& cell) {
        const xlsCellRange own(row, col);
        if (cell.hasValue() || cell.hasFormula()) content = content.value_or(own).united(own);
    });
    // Widened to whole merged blocks, so the result can reach beyond `range`.
    return content ? std::optional(sheet.merged.enclose(*content)) : std::nullopt;
}

std::vector<xlsCellRange> cellsReadAt(const xlsSheet& sheet, CellPosition at) {
    std::vector<xlsCellRange> read;
    const FormulaPtr formula = FormulaAt(sheet, at);
    if (!formula) return read;
    for (const xlsFormulaToken& token : formula->tokens()) {
        const TokenReference* reference = token.reference();
        // Relative references are resolved from the cell itself. A cell that is read twice is
        // listed twice.
        if (reference && referencedSheet(*reference, &sheet) == &sheet)
            read.push_back(reference->rangeFrom(at.row, at.col));
    }
    return read;
}

bool goesOnFromNeighbour(const xlsSheet& sheet, CellPosition at, ShiftAxis axis) {
    const FormulaPtr own = FormulaAt(sheet, at);
    // One of the two is 1 and the other 0: B5 is compared with B4 and B6 down the column, or with
    // A5 and C5 along the row.
    const int32_t rows = axis == ShiftAxis::Vertical, columns = !rows;
    for (const CellPosition neighbour :
         {CellPosition{at.row - rows, at.col - columns}, CellPosition{at.row + rows, at.col + columns}})
        if (const FormulaPtr other = FormulaAt(sheet, neighbour); own && other && other->equals(*own))
            return true;
    return false;
}

std::optional<xlsCellRange> totalledAt(const xlsSheet& sheet, CellPosition at, ShiftAxis axis) {
    const std::optional<xlsCellRange> read = ReadBefore(sheet, at, axis);
    // Several cells along the axis make a total: SUM(B2:B9) in B10 reads eight rows. "=B9*2" reads
    // one and is none, while SUM(B9) is let through by IsTotalOfOneCell.
    const bool hasSeveral =
        read && (axis == ShiftAxis::Vertical ? read->getRowCount() : read->getColCount()) > 1;
    return hasSeveral || (read && IsTotalOfOneCell(sheet, at)) ? read : std::nullopt;
}

bool hasTotal(const xlsSheet& sheet, const xlsCellRange& list, int32_t row) {
    const xlsRow* cells = sheet.cells.getRow(row);
    return cells && std::ranges::any_of(cells->cells(list.firstCol, list.lastCol), [&](const xlsCell& cell) {
               const std::optional<xlsCellRange> summed = totalledAt(sheet, {row, cell.column()});
               return summed && summed->intersects(list);
           });
}

bool isTotalBeside(const xlsSheet& sheet, const xlsCellRange& list, CellPosition at) {
    const std::vector<xlsCellRange> read = cellsReadAt(sheet, at);
    // For a list in A2:C9, "=SUM(C2:C9)" in E5 is a total. "=C5/SUM(C2:C9)" is not: it also reads
    // C5 in its own row, and has to move with that row.
    const auto isOwnRow = [&](const xlsCellRange& cells) {
        return cells.intersects(list) && cells.firstRow == at.row && cells.lastRow == at.row;
    };
    const auto isOfList = [&](const xlsCellRange& cells) { return cells.intersects(list); };
    return std::ranges::any_of(read, isOfList) && std::ranges::none_of(read, isOwnRow);
}

std::optional<DataList> findList(xlsSheet& sheet, const xlsCellRange& cells) {
    if (const xlsTable* table = findTableAround(sheet, cells))
        return DataList{table->withoutTotals(), table->hasHeadings};
    // Nothing if the cells and all around them are empty.
    const std::optional<xlsCellRange> region = RegionAround(sheet, cells);
    return region ? std::optional(listWithin(sheet, *region)) : std::nullopt;
}

std::optional<DataList> findGroup(xlsSheet& sheet, const xlsCellRange& cells) {
    if (const xlsTable* table = findTableAround(sheet, cells))
        return DataList{table->withoutTotals(), table->hasHeadings};
    const std::optional<xlsCellRange> region = RegionAround(sheet, cells);
    if (!region) return {};
    xlsCellRange list = *region;
    // The region has been trimmed, so the first of the given rows may lie outside it.
    int32_t line = std::clamp(cells.firstRow, list.firstRow, list.lastRow);
    // Climbs from the totals to the lines they count. With lines down to row 5, a total in row 6
    // and "=B6*0.2" in row 7, a start in row 7 passes both and sets the line to 5, where a typed
    // number ends the climb.
    for (int32_t row = line; row > list.firstRow && IsReckoned(sheet, list, row); --row)
        if (hasTotal(sheet, list, row)) line = row - 1;
    // Judged by the whole region, since `list` is being narrowed meanwhile.
    const auto isTotal = [&](int32_t row) { return hasTotal(sheet, *region, row); };
    for (list.firstRow = line; list.firstRow > region->firstRow && !isTotal(list.firstRow - 1);)
        --list.firstRow;
    for (list.lastRow = line; list.lastRow < region->lastRow && !isTotal(list.lastRow + 1);) ++list.lastRow;
    return WithoutTitle(sheet, list);
}

DataList listWithin(xlsSheet& sheet, const xlsCellRange& selected) {
    xlsCellRange list = selected;
    // Goes up from the end to the first row with a typed number, so totals further up, between
    // groups, stay in. What stands below a total goes with it: with lines to row 8, a total in row
    // 9 and a note in row 10, the list ends at row 8. Without a total the note stays.
    for (int32_t row = list.lastRow; row > list.firstRow && !HasNumber(sheet, list, row); --row)
        if (hasTotal(sheet, list, row)) list.lastRow = row - 1;
    return WithoutTitle(sheet, list);
}

bool hasHeading(xlsSheet& sheet, const xlsCellRange& table) {
    // A table knows by itself whether it has headings, and they can only be in its own first row.
    if (const xlsTable* own = findTableAround(sheet, table))
        return own->hasHeadings && own->range.firstRow == table.firstRow;
    const int32_t row = table.firstRow, next = row + 1;
    const std::vector<int32_t> columns = FilledColumns(sheet, table, row);
    if (table.lastRow < next || columns.empty()) return false;
    const std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    const xlsSheetWindow& window = sheet.window;
    // The last frozen row is a heading: with one row frozen from row 0 on, 0 + 1 equals `next` for
    // row 0.
    if ((filter && filter->filterRange.firstRow == row && filter->filterRange.intersects(table)) ||
        (window.frozenRowCount > 0 && window.frozenFirst.row + window.frozenRowCount == next))
        return true;
    const auto isSetApart = [&](int32_t col) { return LookDifferent(sheet, {row, col}, {next, col}); };
    const auto isDate = [&](int32_t of, int32_t col) {
        return sheet.getNumberFormatCategory(of, col) == FormatCategory::date;
    };
    // Dates can be names as well, such as months above amounts, but not if the cell below is a
    // date too: then both are lines.
    const auto isName = [&](int32_t col) {
        return sheet.valueAt(row, col).isText() || (isDate(row, col) && !isDate(next, col));
    };
    const auto namesNumbers = [&](int32_t col) { return sheet.valueAt(next, col).isNumber(); };
    // Looks suffice if they differ in each filled column. Words suffice if at least one has a
    // number below it, so a plain list of texts has no heading.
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
                // The cell and the one below it are tested as a table of one column, so a year in
                // bold above plain amounts passes as a heading.
                return cell.value().isNumber() && !hasHeading(sheet, {row, col, row + 1, col});
            }));
}

}  // namespace kx::sheet
