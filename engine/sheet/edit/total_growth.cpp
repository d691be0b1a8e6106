#include "engine/sheet/edit/total_growth.h"

#include <algorithm>

#include "engine/sheet/edit/auto_sum.h"
#include "engine/sheet/edit/chart_growth.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::sheet {

namespace {

// A total that stands further away is not that of the list.
constexpr int32_t kMostEmptyCells = 100;

bool IsFilled(const xlsCell* cell) {
    return cell && (cell->hasValue() || cell->hasFormula() || cell->storedFormula());
}

// Neighbouring cells of a line.
struct Span {
    int32_t first;
    int32_t last;
    friend bool operator==(const Span&, const Span&) = default;
};

// A column or a row of the sheet; places in it count from its start.
struct Line {
    xlsSheet& sheet;
    ShiftAxis axis;
    int32_t index;

    bool isRow() const { return axis == ShiftAxis::Horizontal; }
    CellPosition at(int32_t place) const {
        return isRow() ? CellPosition{index, place} : CellPosition{place, index};
    }
    xlsCellRange cells(Span span) const { return {at(span.first), at(span.last)}; }
    Span along(const xlsCellRange& range) const {
        return isRow() ? Span{range.firstCol, range.lastCol} : Span{range.firstRow, range.lastRow};
    }
    const xlsCell* cell(int32_t place) const {
        return place < 0 ? nullptr : sheet.getCell(at(place).row, at(place).col);
    }
    FormulaPtr formula(int32_t place) const {
        const xlsCell* found = cell(place);
        return found && found->hasFormula() && !found->isArrayFormula() ? found->formula() : nullptr;
    }
    const xlsOperand& value(int32_t place) const { return sheet.valueAt(at(place).row, at(place).col); }
    int32_t last() const { return isRow() ? kLastColumn : sheet.cells.rowCount() - 1; }
};

// A formula and its place, which may be on another sheet than the line.
struct PlacedFormula {
    std::span<const xlsFormulaToken> tokens;
    FormulaSite site;

    std::optional<xlsCellRange> cellsOf(const xlsFormulaToken& token, const xlsSheet& sheet) const {
        const TokenReference* reference = token.reference();
        if (!reference || referencedSheet(*reference, site.sheet) != &sheet) return {};
        return reference->rangeFrom(site.row, site.column);
    }
    bool reads(const xlsSheet& sheet, const xlsCellRange& cells) const {
        return std::ranges::any_of(tokens, [&](const xlsFormulaToken& token) {
            const std::optional<xlsCellRange> read = cellsOf(token, sheet);
            return read && read->intersects(cells);
        });
    }
    // "SUM(B2)", as the sum button writes it for a single number.
    bool isArgumentOfTotal(size_t token) const {
        const TokenCall* call = token + 1 < tokens.size() ? tokens[token + 1].call() : nullptr;
        if (!call || !call->function || call->argumentCount != 1) return false;
        return std::ranges::any_of(kAutoSumFunctions, [&](std::u16string_view name) {
            return std::ranges::equal(name, call->function->name);
        });
    }
    // The cells of the line that it names as a list. Tables follow by themselves.
    std::optional<Span> listOf(size_t token, const Line& line) const {
        const std::optional<xlsCellRange> cells = cellsOf(tokens[token], line.sheet);
        if (!cells || !cells->intersects(line.cells({0, kLastColumn})) ||
            tokens[token].reference()->table.table != 0)
            return {};
        if (line.isRow() && cells->getRowCount() > 1) return {};  // the columns of a table
        const Span span = line.along(*cells);
        const bool isList =
            span.first < span.last ||
            (cells->isSingleCell() && (tokens[token].ptg == Ptg::Area || tokens[token].ptg == Ptg::Area3d ||
                                       isArgumentOfTotal(token)));
        return isList ? std::optional(span) : std::nullopt;
    }
};

bool IsOfOneKind(const Line& line, int32_t place, int32_t neighbour) {
    const auto kindAt = [&](int32_t at) {
        const FormatCategory category = line.sheet.getNumberFormatCategory(line.at(at).row, line.at(at).col);
        const bool isAmount = category != FormatCategory::date && category != FormatCategory::time &&
                              category != FormatCategory::percent;
        return isAmount ? FormatCategory::general : category;
    };
    if (line.value(place).isText()) return line.value(neighbour).isText();
    if (!line.value(place).isNumber() && !line.formula(place)) return false;
    return !line.value(neighbour).isNumber() || kindAt(place) == kindAt(neighbour);
}

// Whether the cell sums others of its line. One that only goes on as its neighbour does not.
bool IsTotal(const Line& line, int32_t place, int32_t neighbour) {
    const FormulaPtr formula = line.formula(place), other = line.formula(neighbour);
    if (!formula || (other && other->equals(*formula))) return false;
    const auto [row, col] = line.at(place);
    return PlacedFormula{formula->tokens(), {line.sheet, row, col}}.reads(line.sheet, line.cells({0, place}));
}

// The first of its lists for which `matches` holds.
template <typename Matches>
std::optional<Span> FindList(const Line& line, int32_t place, Matches matches) {
    const FormulaPtr formula = line.formula(place);
    if (!formula) return {};
    const auto [row, col] = line.at(place);
    const PlacedFormula placed{formula->tokens(), {line.sheet, row, col}};
    for (size_t token = 0; token < placed.tokens.size(); ++token)
        if (const std::optional<Span> list = placed.listOf(token, line); list && matches(*list)) return list;
    return {};
}

// The cells right before the new ones that a total behind them sums.
std::optional<Span> ListBefore(const Line& line, Span added) {
    int32_t total = added.last + 1;
    const int32_t end = std::min(added.last + kMostEmptyCells, line.last());
    while (total <= end && !IsFilled(line.cell(total))) ++total;
    return FindList(line, total, [&](Span list) { return list.last == added.first - 1; });
}

// The same for the cells below a new first line. Before the numbers of a row stand others that describe it,
// such as a code or a year.
std::optional<Span> ListBehind(const Line& line, Span added) {
    if (line.isRow()) return {};
    const auto isWord = [&](int32_t place) {
        const xlsCell* cell = line.cell(place);
        return cell && cell->value().isText() && !cell->hasFormula();
    };
    if (!isWord(added.first - 1) || !IsFilled(line.cell(added.last + 1))) return {};
    for (int32_t place = added.last + 2, empty = 0; place <= line.last() && empty < kMostEmptyCells;
         ++place) {
        const auto isMeant = [&](Span list) { return list.first == added.last + 1 && list.last < place; };
        if (const std::optional<Span> list = FindList(line, place, isMeant)) return list;
        if (isWord(place)) return {};
        empty = IsFilled(line.cell(place)) ? 0 : empty + 1;
    }
    return {};
}

// Whether a formula beyond the list names one of the cells by itself, "=B5/B4": the number of persons that
// share a total is no part of it.
bool IsNamedAlone(const Line& line, Span added, Span list) {
    bool isNamed = false;
    line.sheet.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
        const int32_t place = line.isRow() ? col : row;
        if (isNamed || !cell.hasFormula() || (place >= list.first && place <= list.last)) return;
        const PlacedFormula placed{cell.formula()->tokens(), {line.sheet, row, col}};
        isNamed = std::ranges::any_of(placed.tokens, [&](const xlsFormulaToken& token) {
            const std::optional<xlsCellRange> cells = placed.cellsOf(token, line.sheet);
            return cells && cells->isSingleCell() && cells->intersects(line.cells(added));
        });
    });
    return isNamed;
}

// Whether the reference goes on from row to row, as in running totals and averages of the last days: it
// meets the list only by chance. A total stands on the line itself.
bool IsOfEachRow(const TokenReference& reference, const FormulaSite& site, const Line& line, Span list) {
    const auto isRelative = [&](const RefCorner& corner) {
        return line.isRow() ? corner.columnRelative : corner.rowRelative;
    };
    const int32_t place = line.isRow() ? site.column : site.row;
    const bool isOnSheet = site.sheet == &line.sheet, isBeside = place >= list.first && place <= list.last;
    if (isOnSheet && !isBeside && line.index == (line.isRow() ? site.row : site.column)) return false;
    return isRelative(reference.first) != isRelative(reference.last) ||
           (isOnSheet && isBeside && isRelative(reference.first));
}

// The formula with the longer list, and all its other references to the same rows: "SUMIF(A1:A3,1,B1:B3)".
// The same pointer if it does not have the list.
FormulaPtr WithLongerList(const FormulaPtr& formula, const FormulaSite& site, const Line& line, Span list,
                          Span longer) {
    const PlacedFormula placed{formula->tokens(), site};
    const auto isList = [&](size_t token) {
        return placed.listOf(token, line) == list &&
               !IsOfEachRow(*placed.tokens[token].reference(), site, line, list);
    };
    size_t first = 0;
    while (first < placed.tokens.size() && !isList(first)) ++first;
    if (first == placed.tokens.size()) return formula;

    std::vector<xlsFormulaToken> tokens(placed.tokens.begin(), placed.tokens.end());
    for (size_t index = 0; index < tokens.size(); ++index) {
        const std::optional<xlsCellRange> cells = placed.cellsOf(tokens[index], line.sheet);
        if (!cells || line.along(*cells) != list || (list.first == list.last && !isList(index))) continue;
        TokenReference reference = *tokens[index].reference();
        const auto stretch = [&](RefCorner& corner, int32_t from, int32_t to) {
            CellPosition at{corner.rowFrom(site.row), corner.columnFrom(site.column)};
            int32_t& place = line.isRow() ? at.col : at.row;
            if (place != from) return false;
            place = to;
            corner = RefCorner::at(at.row, at.col, corner.rowRelative, corner.columnRelative, site.row,
                                   site.column);
            return true;
        };
        if (list.first != longer.first && !stretch(reference.first, list.first, longer.first))
            stretch(reference.last, list.first, longer.first);
        if (list.last != longer.last && !stretch(reference.last, list.last, longer.last))
            stretch(reference.first, list.last, longer.last);
        tokens[index].data = reference;
        tokens[index].ptg = reference.externSheet ? Ptg::Area3d : Ptg::Area;
    }
    return std::make_shared<const xlsCompiledFormula>(std::move(tokens), std::nullopt);
}

}  // namespace

void growTotals(xlsSheet& sheet, const xlsCellRange& added, ShiftAxis axis, xlsSSUndoableEdit& edit) {
    const Line line{sheet, axis, axis == ShiftAxis::Horizontal ? added.firstRow : added.firstCol};
    const Span own = line.along(added);
    const std::optional<Span> before = own.first > 0 ? ListBefore(line, own) : std::nullopt;
    const std::optional<Span> list = before ? before : ListBehind(line, own);
    if (!list || sheet.protectedFlag) return;
    const int32_t neighbour = before ? own.first - 1 : own.last + 1;
    if (!IsOfOneKind(line, before ? own.first : own.last, neighbour)) return;
    for (int32_t place = own.first; place <= own.last; ++place)
        if (IsTotal(line, place, before ? place - 1 : place + 1)) return;

    const Span longer{std::min(list->first, own.first), std::max(list->last, own.last)};
    if (IsNamedAlone(line, own, longer)) return;

    sheet.workbook().loadAllSheets();
    for (const auto& each : sheet.workbook().sheets()) {
        each->cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
            if (!cell.hasFormula() || cell.isArrayFormula()) return;
            const FormulaSite site(*each, row, col);
            const int32_t place = line.isRow() ? col : row;
            const bool isInNewLine = each.get() == &sheet && place >= own.first && place <= own.last;
            if (!isInNewLine && PlacedFormula{cell.formula()->tokens(), site}.reads(sheet, added)) return;
            FormulaPtr grown = WithLongerList(cell.formula(), site, line, *list, longer);
            if (grown == cell.formula()) return;
            edit.cellWillChange(*each, row, col, cell.formula());
            cell.setFormula(each->cells.sharedWithCellAbove({row, col}, std::move(grown)));
        });
    }
    growCharts(sheet, line.cells(*list), line.cells(longer), axis, edit);
    sheet.workbook().markChanged();
}

}  // namespace kx::sheet
