#include "engine/sheet/edit/column_formulas.h"

#include <algorithm>
#include <set>
#include <vector>

#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// The nearest row from there on that has any content; -1 without.
int32_t FilledRow(const xlsSheet& sheet, int32_t row, int32_t step) {
    for (; const xlsRow* cells = sheet.cells.getRow(row); row += step)
        if (std::ranges::any_of(cells->cells(), [](const xlsCell& cell) { return hasContent(&cell); }))
            return row;
    return -1;
}

// The lines of the list in which these cells are: the data of a table, or what the next total counts.
std::optional<xlsCellRange> LinesAround(const xlsSheet& sheet, const xlsCellRange& cells) {
    if (const xlsTable* table = findTableAround(sheet, cells)) return table->dataRows();
    for (xlsCellIterator at(sheet.cells, {cells.lastRow + 1, 0, kLastRow, kLastColumn}); at.next();) {
        const std::optional<xlsCellRange> lines = totalledAt(sheet, {at.row(), at.column()});
        if (lines && lines->intersects(cells) && lines->firstRow <= cells.firstRow &&
            cells.lastRow <= lines->lastRow)
            return lines;
    }
    return {};
}

// A formula at this cell of a list, where relative references to rows above have come so many rows further
// from it, or nearer with a negative number.
FormulaPtr WithRowsBetween(const FormulaPtr& formula, const FormulaSite& site, int32_t rows) {
    std::vector<xlsFormulaToken> tokens(formula->tokens().begin(), formula->tokens().end());
    bool isChanged = false;
    for (xlsFormulaToken& token : tokens) {
        if (!token.reference() || referencedSheet(*token.reference(), site.sheet) != site.sheet) continue;
        TokenReference reference = *token.reference();
        for (RefCorner* corner : {&reference.first, &reference.last}) {
            const int32_t row = corner->rowFrom(site.row);
            if (!corner->rowRelative || row >= site.row + std::min(rows, 0) || row < rows) continue;
            corner->row = (corner->row - rows) & kLastRow;
            isChanged = true;
        }
        token.data = reference;
    }
    return isChanged ? std::make_shared<const xlsCompiledFormula>(std::move(tokens), std::nullopt) : formula;
}

// Whether a formula in this row reads nothing but the row, the one above and fixed cells. Fixed rows of the
// list have this one among them: else the others would not count it.
bool ReadsOnlyItsRow(const xlsCompiledFormula& formula, CellPosition at) {
    return std::ranges::all_of(formula.tokens(), [&](const xlsFormulaToken& token) {
        const TokenReference* reference = token.reference();
        if (!reference) return true;
        const xlsCellRange cells = reference->rangeFrom(at.row, at.col);
        const auto isNear = [&](const RefCorner& corner) {
            const int32_t row = corner.rowFrom(at.row);
            return !corner.rowRelative || row == at.row || row == at.row - 1;
        };
        const bool leavesOutOwn = cells.getRowCount() > 1 && cells.lastRow == at.row - 1;
        return isNear(reference->first) && isNear(reference->last) && !leavesOutOwn;
    });
}

bool AreSame(const FormulaPtr& a, const FormulaPtr& b) { return a && b && a->equals(*b); }

// A column of a list that has got rows, and the nearest rows above and below these that have any content.
struct ListColumn {
    xlsSheet& sheet;
    int32_t col, above, first, last, below;

    FormulaPtr formula(int32_t row) const {
        const xlsCell* cell = row < 0 ? nullptr : sheet.getCell(row, col);
        return cell && cell->hasFormula() && !cell->isArrayFormula() ? cell->formula() : nullptr;
    }
    bool isFull() const {
        int32_t row = first;
        while (row <= last && hasContent(sheet.getCell(row, col))) ++row;
        return row > last;
    }
    // That of the row below as it was before rows came between: "=C3+B4", which has become "=C3+B5".
    FormulaPtr formerBelow() const {
        const FormulaPtr own = formula(below);
        return own ? WithRowsBetween(own, {sheet, below, col}, above + 1 - below) : nullptr;
    }

    // The one that goes on in the new rows, where values have come into another column; null without.
    FormulaPtr common(int32_t filledCol) const {
        const FormulaPtr before = formula(above), behind = formerBelow();
        FormulaPtr found;
        // The first row of a balance has another formula than those that go on from it.
        if (AreSame(before, behind) || (behind != formula(below) && AreSame(behind, formula(below + 1))))
            found = behind;
        else if (const auto lines =
                     LinesAround(sheet, {first, std::min(col, filledCol), last, std::max(col, filledCol)}))
            found = below < 0 || below > lines->lastRow ? before : above < lines->firstRow ? behind : nullptr;
        return found && ReadsOnlyItsRow(*found, {first, col}) ? found : nullptr;
    }

    bool mayChange(int32_t row) const {
        const xlsCellRange own(row, col);
        return checkRange(sheet, own) == RangeVerdict::allowed && sheet.merged.intersecting(own).empty();
    }
    // False where the cell is not free, or the formula has no result yet.
    bool place(const FormulaPtr& formula, int32_t row, xlsSSUndoableEdit& edit) const {
        xlsFormulaEngine& engine = sheet.workbook().getFormulaEngine();
        if (hasContent(sheet.getCell(row, col)) || !mayChange(row) ||
            engine.evaluateFormula(*formula, {sheet, row, col}).isError())
            return false;
        edit.rememberCells(sheet, xlsCellRange(row, col));
        xlsCell& placed = sheet.createCellAt(row, col);
        if (placed.getXFIndex() == kDefaultXF)
            placed.setXFIndex(sheet.getXFIndexAt(this->formula(above) ? above : below, col));
        sheet.setCellFormula(row, col, formula);
        engine.calculateCell(sheet, row, col);
        return true;
    }

    // The row below goes on from the last new one, if it went on from the one above.
    void reconnectBelow(xlsSSUndoableEdit& edit) const {
        const FormulaPtr own = formula(last), behind = formula(below), former = formerBelow();
        if (former == behind || !AreSame(own, former) || !mayChange(below)) return;
        edit.cellWillChange(sheet, below, col, behind);
        sheet.getCell(below, col)->setFormula(WithRowsBetween(own, {sheet, below, col}, below - last - 1));
        sheet.workbook().markChanged();
    }
};

using Cells = std::set<CellPosition>;

// Whether a formula there reads one of these cells in its row.
bool ReadsAny(const Cells& cells, const xlsCompiledFormula& formula, const xlsSheet& sheet, CellPosition at) {
    return std::ranges::any_of(formula.tokens(), [&](const xlsFormulaToken& token) {
        const TokenReference* reference = token.reference();
        if (!reference || referencedSheet(*reference, &sheet) != &sheet) return false;
        const xlsCellRange read = reference->rangeFrom(at.row, at.col);
        const auto next = cells.lower_bound({at.row, read.firstCol});
        return next != cells.end() && next->row == at.row && read.contains(*next);
    });
}

}  // namespace

void continueFormulas(xlsSheet& sheet, std::span<const CellPosition> added, xlsSSUndoableEdit& edit) {
    const int32_t first = added.front().row, last = added.back().row;
    const int32_t above = FilledRow(sheet, first - 1, -1), below = FilledRow(sheet, last + 1, 1);
    std::vector<ListColumn> columns;
    for (const int32_t row : {above, below})
        if (const xlsRow* cells = sheet.cells.getRow(row))
            for (const xlsCell& cell : cells->cells())
                if (cell.hasFormula() && std::ranges::count(columns, cell.column(), &ListColumn::col) == 0)
                    columns.push_back({sheet, cell.column(), above, first, last, below});

    Cells filled;
    std::ranges::copy_if(added, std::inserter(filled, filled.end()),
                         [&](CellPosition cell) { return !totalledAt(sheet, cell); });
    // A formula may read what another one gives.
    for (size_t before = 0; before != filled.size();) {
        before = filled.size();
        for (const ListColumn& column : columns) {
            const FormulaPtr common = column.isFull() ? nullptr : column.common(added.front().col);
            for (CellPosition at{first, column.col}; common && at.row <= last; ++at.row)
                if (ReadsAny(filled, *common, sheet, at) && column.place(common, at.row, edit))
                    filled.insert(at);
        }
    }
    for (const ListColumn& column : columns)
        if (const CellPosition end{last, column.col};
            filled.contains(end) || std::ranges::binary_search(added, end))
            column.reconnectBelow(edit);
}

}  // namespace kx::sheet
