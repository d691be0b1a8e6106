#include "engine/sheet/edit/auto_sum.h"

#include <algorithm>
#include <ranges>

#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/cells/cell_text.h"
#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

enum class CellClass : uint8_t { other, number, text, subtotal };

CellClass classifyCell(xlsSheet& sheet, CellPosition at) {
    const ValueKind kind = getValueKind(sheet, at.row, at.col);
    if (kind.type == ValueType::Number) {
        const bool isSubtotal =
            kind.isFormula && getFormulaText(sheet, at.row, at.col).startsWith("SUBTOTAL");
        return isSubtotal ? CellClass::subtotal : CellClass::number;
    }
    const bool isText = !kind.isFormula && (kind.type == ValueType::Text || kind.type == ValueType::Boolean);
    return isText ? CellClass::text : CellClass::other;
}

// Whether a total may be written there.
bool IsFree(xlsSheet& sheet, CellPosition at) {
    const ValueKind kind = getValueKind(sheet, at.row, at.col);
    return kind.type == ValueType::Empty && !kind.isFormula;
}

// Whether the formula there gives an amount beside those that it reads, such as a tip of "(B2+B3)*10%" or a
// rest of "90-B2-B3".
bool IsOwnAmount(const xlsSheet& sheet, CellPosition at) {
    constexpr Ptg kOperators[] = {Ptg::Subtract, Ptg::Multiply,   Ptg::Divide,
                                  Ptg::Power,    Ptg::UnaryMinus, Ptg::Percent};
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    return cell && cell->hasFormula() &&
           std::ranges::any_of(cell->formula()->tokens(), [&](const xlsFormulaToken& token) {
               return std::ranges::count(kOperators, token.ptg) > 0;
           });
}

// A column, or with `isRow` a row: the same rules apply to both.
struct Line {
    xlsSheet& sheet;
    bool isRow;
    int32_t index;

    CellPosition at(int32_t place) const {
        return isRow ? CellPosition{index, place} : CellPosition{place, index};
    }
    xlsCellRange range(int32_t first, int32_t last) const { return {at(first), at(last)}; }
    CellClass classAt(int32_t place) const { return classifyCell(sheet, at(place)); }
    bool isFree(int32_t place) const { return at(place).isValid() && IsFree(sheet, at(place)); }
    bool reads(int32_t place, int32_t other) const {
        return std::ranges::any_of(cellsReadAt(sheet, at(place)), [&](const xlsCellRange& cells) {
            return cells.containsRange(range(other, other));
        });
    }
    // Whether the cell has a total of those from `first` on, which a sum of all would count twice.
    bool isTotal(int32_t place, int32_t first) const {
        const ShiftAxis axis = isRow ? ShiftAxis::Horizontal : ShiftAxis::Vertical;
        const std::optional<xlsCellRange> summed = totalledAt(sheet, at(place), axis);
        return summed && summed->intersects(range(first, place)) && !IsOwnAmount(sheet, at(place));
    }
    Line crossing(int32_t place) const { return {sheet, !isRow, place}; }

    // The first free cell from this index on; may be beyond the end of the sheet.
    int32_t firstFree(int32_t place) const {
        while (at(place).isValid() && !isFree(place)) ++place;
        return place;
    }
};

struct Run {
    int32_t start;
    int32_t end;  // behind the last one
    CellClass of;
};

// Back from `end`, over blanks, and then over one run of numbers, or of subtotals.
Run RunBefore(const Line& line, int32_t end) {
    CellClass found = CellClass::other;
    int32_t start = end;
    for (; start > 0; --start) {
        const CellClass next = line.classAt(start - 1);
        if (next == CellClass::text || (found != CellClass::other && next != found)) break;
        found = next;
    }
    return {start, end, found};
}

// What a new total at `end` is for: the lines since the last total. One from which such a line is reckoned,
// as VAT is, counts with it.
Run LinesBefore(const Line& line, int32_t end) {
    Run run = RunBefore(line, end);
    if (run.of != CellClass::number) return run;
    int32_t last = run.end - 1;
    while (line.classAt(last) == CellClass::other) --last;

    // Totals may stand apart from the lines above them.
    const int32_t above = RunBefore(line, run.start).start;
    const auto isTotalOfThem = [&](int32_t place) { return line.isTotal(place, above); };
    if (std::ranges::all_of(std::views::iota(run.start, last + 1), isTotalOfThem)) run.start = above;

    for (; line.isTotal(last, run.start); --last) run.end = last;
    int32_t total = last;
    while (total > run.start && !line.isTotal(total, run.start)) --total;
    if (total == run.start) return run;
    int32_t reader = total + 1;
    while (reader < run.end && !line.reads(reader, total)) ++reader;
    const bool isReckoned = reader < run.end && IsOwnAmount(line.sheet, line.at(reader));
    run.start = isReckoned ? total : total + 1;  // else it is done with, or carried forward
    return run;
}

// Where the numbers before `end` begin, passing over texts.
std::optional<int32_t> StartOfNumbers(const Line& line, int32_t end) {
    std::optional<int32_t> start, subtotal;
    for (int32_t place = end - 1; place >= 0; --place) {
        const CellClass found = line.classAt(place);
        if (found == CellClass::subtotal && place == end - 1) return place;
        if (found == CellClass::number) start = place;
        if (found == CellClass::subtotal) subtotal = place;
        if (start && (found == CellClass::subtotal || found == CellClass::other)) break;
    }
    return start ? start : subtotal;
}

// Numbers count once: the totals among and behind them are left out.
std::vector<xlsCellRange> WithoutTotals(const Line& line, int32_t first, int32_t last) {
    std::vector<xlsCellRange> parts;
    for (int32_t place = first; place <= last; ++place) {
        if (line.isTotal(place, first)) continue;
        const int32_t start = place;
        while (place < last && !line.isTotal(place + 1, first)) ++place;
        parts.push_back(line.range(start, place));
    }
    return parts;
}

void AddTotal(AutoSumPlan& plan, const Line& line, int32_t first, int32_t last, int32_t place) {
    constexpr size_t kMostArguments = 30;  // of a function in an XLS file
    if (first > last || !line.isFree(place)) return;
    std::vector<xlsCellRange> parts = WithoutTotals(line, first, last);
    if (parts.size() > kMostArguments) return;
    plan.totals.push_back({line.at(place), std::move(parts)});
    plan.selection = plan.selection.united(xlsCellRange(line.at(place)));
}

void PlanLine(AutoSumPlan& plan, const Line& line, int32_t first, int32_t last) {
    if (!line.isFree(last)) return AddTotal(plan, line, first, last, line.firstFree(last + 1));

    // Without numbers of its own it gets the totals of the lines that cross it, behind its labels and theirs.
    bool hasNumbers = false;
    int32_t from = last + 1;
    std::optional<int32_t> start;
    for (int32_t place = first; !hasNumbers && place <= last; ++place) {
        const CellClass found = line.classAt(place);
        hasNumbers = found == CellClass::number || found == CellClass::subtotal;
        if (start || found == CellClass::text) continue;
        start = StartOfNumbers(line.crossing(place), line.index);
        from = place;
    }
    if (hasNumbers || !start) return AddTotal(plan, line, first, last - 1, last);
    for (int32_t place = from; place <= last; ++place)
        AddTotal(plan, line.crossing(place), *start, line.index - 1, line.index);
}

xlsCellRange DataWithin(xlsSheet& sheet, const xlsCellRange& block) {
    std::optional<xlsCellRange> data;
    for (xlsCellIterator at(sheet.cells, block); at.next();) {
        const xlsCellRange cell(at.row(), at.column());
        if (!IsFree(sheet, cell.topLeft())) data = data.value_or(cell).united(cell);
    }
    return data.value_or(xlsCellRange(block.firstRow, block.firstCol, block.lastRow - 1, block.lastCol - 1));
}

void PlanBlock(AutoSumPlan& plan, xlsSheet& sheet, const xlsCellRange& block) {
    const xlsCellRange data = DataWithin(sheet, block);
    const bool hasFreeColumn = data.lastCol < block.lastCol, hasFreeRow = data.lastRow < block.lastRow;
    const bool isFull = !hasFreeColumn && !hasFreeRow;
    for (int32_t row = data.firstRow, col = block.lastCol + 1; row <= data.lastRow; ++row) {
        const Line line{sheet, true, row};
        if (hasFreeColumn) AddTotal(plan, line, data.firstCol, block.lastCol - 1, block.lastCol);
        if (isFull) AddTotal(plan, line, block.firstCol, block.lastCol, col = line.firstFree(col));
    }
    for (int32_t col = data.firstCol, row = block.lastRow + 1; col <= data.lastCol; ++col) {
        const Line line{sheet, false, col};
        if (hasFreeRow) AddTotal(plan, line, data.firstRow, block.lastRow - 1, block.lastRow);
        if (isFull) AddTotal(plan, line, block.firstRow, block.lastRow, row = line.firstFree(row));
    }
    if (!hasFreeColumn || !hasFreeRow) return;
    AddTotal(plan, {sheet, true, block.lastRow}, data.firstCol, block.lastCol - 1, block.lastCol);
    plan.selection = {data.topLeft(), block.bottomRight()};
}

}  // namespace

std::optional<xlsCellRange> proposeSumRange(xlsSheet& sheet, CellPosition cell) {
    const Line column{sheet, false, cell.col}, row{sheet, true, cell.row};
    const Run above = LinesBefore(column, cell.row), left = LinesBefore(row, cell.col);
    // At the edge of the sheet there is only one direction, which is used even without numbers.
    if (above.start < above.end && (above.of != CellClass::other || cell.col == 0))
        return column.range(above.start, above.end - 1);
    if (left.start < left.end && (left.of != CellClass::other || cell.row == 0))
        return row.range(left.start, left.end - 1);
    return {};
}

AutoSumPlan planAutoSum(xlsSheet& sheet, xlsCellRange selection) {
    // Whole rows and columns end with the sheet's cells.
    const xlsCellRange used = sheet.cells.getUsedRange();
    if (selection.spansAllRows()) selection.lastRow = std::max(used.lastRow, 0);
    if (selection.spansAllColumns()) selection.lastCol = std::max(used.lastCol, 0);

    AutoSumPlan plan{.selection = selection};
    if (selection.getColCount() == 1)
        PlanLine(plan, {sheet, false, selection.firstCol}, selection.firstRow, selection.lastRow);
    else if (selection.getRowCount() == 1)
        PlanLine(plan, {sheet, true, selection.firstRow}, selection.firstCol, selection.lastCol);
    else
        PlanBlock(plan, sheet, selection);
    return plan;
}

}  // namespace kx::sheet
