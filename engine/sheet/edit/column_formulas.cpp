#include "engine/sheet/edit/column_formulas.h"

#include <algorithm>
#include <set>

#include "engine/sheet/edit/data_region.h"
#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/range_services.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// Behind more of them another list begins.
constexpr int32_t kMostEmptyRows = 100;

// New rows, with the nearest ones around them that have any content; -1 without.
struct NewRows {
    int32_t first;
    int32_t last;
    int32_t above = -1;
    int32_t below = -1;

    // How many rows came between the others, and how many of them are still empty behind the new ones.
    int32_t inserted() const { return below - above - 1; }
    int32_t emptyBehind() const { return below - last - 1; }
};

int32_t NearestFilledRow(const xlsSheet& sheet, int32_t row, int32_t step) {
    for (int32_t passed = 0; passed <= kMostEmptyRows; ++passed, row += step) {
        const xlsRow* cells = sheet.cells.getRow(row);
        if (!cells) return -1;
        if (std::ranges::any_of(cells->cells(), [](const xlsCell& cell) { return hasContent(&cell); }))
            return row;
    }
    return -1;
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

class ListColumn {
public:
    ListColumn(xlsSheet& sheet, const NewRows& rows, int32_t col) : m_sheet(sheet), m_rows(rows), m_col(col) {
        if (const xlsTable* table = findTableAround(sheet, {rows.first, col, rows.last, col}))
            m_table = table->dataRows();
    }

    const xlsCell* cell(int32_t row) const { return m_sheet.getCell(row, m_col); }
    FormulaPtr formula(int32_t row) const {
        const xlsCell* found = row < 0 ? nullptr : cell(row);
        return found && found->hasFormula() && !found->isArrayFormula() ? found->formula() : nullptr;
    }

    // The one that all rows have; null if one has another or a value.
    FormulaPtr commonFormula() const {
        if (const FormulaPtr above = formula(m_rows.above); above && isCommon(above)) return above;
        const FormulaPtr below = formula(m_rows.below);
        const FormulaPtr before =
            below ? WithRowsBetween(below, siteAt(m_rows.below), -m_rows.inserted()) : nullptr;
        return before && isCommon(before) ? before : nullptr;
    }

    // Whether it reads one of the new cells in the row. Behind the last row, where somebody may write
    // anything, it also finds as many values there as in the row above.
    bool isReady(const FormulaPtr& formula, int32_t row, const std::set<CellPosition>& newCells) const {
        const auto isNew = [&](CellPosition at) { return newCells.contains(at); };
        const auto isFilled = [&](CellPosition at) { return hasContent(m_sheet.getCell(at.row, at.col)); };
        return countRead(formula, row, isNew) > 0 &&
               (this->formula(m_rows.below) ||
                countRead(formula, row, isFilled) >= countRead(formula, m_rows.above, isFilled));
    }

    // The row behind goes on from the new one, if it went on from the one above.
    void reconnectRowBehind(xlsSSUndoableEdit& edit) const {
        const FormulaPtr last = formula(m_rows.last), behind = formula(m_rows.below);
        if (!last || !behind || behind->equals(*last) || !goesOnFromRowAbove(last)) return;
        const FormulaSite site = siteAt(m_rows.below);
        if (!behind->equals(*WithRowsBetween(last, site, m_rows.inserted())) || !mayChange(m_rows.below))
            return;
        edit.cellWillChange(m_sheet, m_rows.below, m_col, behind);
        m_sheet.getCell(m_rows.below, m_col)->setFormula(WithRowsBetween(last, site, m_rows.emptyBehind()));
        m_sheet.workbook().markChanged();
    }

    bool isEmpty(int32_t row) const { return !hasContent(cell(row)); }
    bool mayChange(int32_t row) const {
        const xlsCellRange own(row, m_col);
        return checkRange(m_sheet, own) == RangeVerdict::allowed && m_sheet.merged.intersecting(own).empty();
    }

    void place(const FormulaPtr& formula, int32_t row, xlsSSUndoableEdit& edit) const {
        edit.rememberCells(m_sheet, xlsCellRange(row, m_col));
        xlsCell& placed = m_sheet.createCellAt(row, m_col);
        const xlsCell* model = cell(modelRow());
        if (placed.getXFIndex() == kDefaultXF && model) placed.setXFIndex(model->getXFIndex());
        m_sheet.setCellFormula(row, m_col, formula);
        m_sheet.workbook().getFormulaEngine().calculateCell(m_sheet, row, m_col);
    }

private:
    // The references that find such a cell in the row.
    template <typename Predicate>
    int64_t countRead(const FormulaPtr& formula, int32_t row, Predicate matches) const {
        const xlsRow* cells = m_sheet.cells.getRow(row);
        return std::ranges::count_if(formula->tokens(), [&](const xlsFormulaToken& token) {
            const TokenReference* reference = token.reference();
            if (!cells || !reference || referencedSheet(*reference, &m_sheet) != &m_sheet) return false;
            const xlsCellRange read = reference->rangeFrom(row, m_col);
            return read.firstRow <= row && row <= read.lastRow &&
                   std::ranges::any_of(cells->cells(read.firstCol, read.lastCol), [&](const xlsCell& cell) {
                       return matches(CellPosition{row, cell.column()});
                   });
        });
    }

    FormulaSite siteAt(int32_t row) const { return {m_sheet, row, m_col}; }
    int32_t modelRow() const { return formula(m_rows.above) ? m_rows.above : m_rows.below; }

    // "=C3+B4", which after an insertion reads "=C3+B5".
    bool goesOnFromRowAbove(const FormulaPtr& formula) const {
        constexpr int32_t kAnyRow = kRowCount / 2;
        return WithRowsBetween(formula, siteAt(kAnyRow), 1) != formula;
    }
    bool has(const FormulaPtr& formula, int32_t row) const {
        const FormulaPtr own = this->formula(row);
        return own && (own == formula || own->equals(*formula));
    }
    // Of a table all rows count. Without one, the cell may be a heading or a total.
    bool endsList(int32_t row) const {
        const auto isWord = [&] { return !cell(row)->hasFormula() && cell(row)->value().isText(); };
        return isEmpty(row) || (!m_table && (isWord() || hasTotal(m_sheet, xlsCellRange::wholeSheet(), row) ||
                                             hasHeading(m_sheet, {row, m_col, row + 1, m_col})));
    }

    bool isCommon(const FormulaPtr& formula) const {
        if (!ReadsOnlyItsRow(*formula, {m_rows.first, m_col})) return false;
        const int32_t first = m_table ? m_table->firstRow : 0, last = m_table ? m_table->lastRow : kLastRow;
        int32_t top = m_rows.above;
        while (top >= first && has(formula, top)) --top;
        const int32_t rowsAbove = m_rows.above - top;
        const bool isAtEnd = top < first || endsList(top);
        // The first row of a running balance has nothing to go on from, nor would this one.
        if (goesOnFromRowAbove(formula) ? isAtEnd && rowsAbove == 0 : !isAtEnd) return false;
        // What is written above a list without a heading may become one: "2025" above amounts.
        if (rowsAbove == 0 && !m_table && (m_rows.above < 0 || isEmpty(m_rows.above))) return false;

        int32_t rowsBelow = 0;
        if (const int32_t below = m_rows.below; below >= 0 && below <= last) {
            const bool goesOn = has(formula, below) ||
                                (goesOnFromRowAbove(formula) &&
                                 has(WithRowsBetween(formula, siteAt(below), m_rows.inserted()), below));
            if (goesOn) ++rowsBelow;
            while (goesOn && below + rowsBelow <= last && has(formula, below + rowsBelow)) ++rowsBelow;
            if (below + rowsBelow <= last && !endsList(below + rowsBelow)) return false;
        }
        // Beyond empty rows another list may begin.
        const bool isBeside = rowsAbove > 0 ? rowsBelow > 0 || m_rows.above == m_rows.first - 1
                                            : m_rows.above == m_rows.first - 1 || m_rows.emptyBehind() == 0;
        return isBeside && rowsAbove + rowsBelow >= (m_table ? 1 : 2);
    }

    xlsSheet& m_sheet;
    const NewRows& m_rows;
    int32_t m_col;
    std::optional<xlsCellRange> m_table;  // its data
};

}  // namespace

std::vector<CellPosition> continueFormulas(xlsSheet& sheet, std::span<const CellPosition> added,
                                           xlsSSUndoableEdit& edit) {
    const int32_t firstRow = added.front().row, lastRow = added.back().row;
    const NewRows rows{firstRow, lastRow, NearestFilledRow(sheet, firstRow - 1, -1),
                       NearestFilledRow(sheet, lastRow + 1, 1)};
    std::set<int32_t> columns;
    for (const int32_t row : {rows.above, rows.below}) {
        const xlsRow* cells = sheet.cells.getRow(row);
        if (!cells) continue;
        for (const xlsCell& cell : cells->cells())
            if (cell.hasFormula()) columns.insert(cell.column());
    }
    std::vector<CellPosition> continued;
    // A word below numbers is no value of the list, nor is a total.
    const auto isOfList = [&](CellPosition cell) {
        const auto typeAt = [&](int32_t row) { return sheet.valueAt(row, cell.col).getType(); };
        const ValueType own = typeAt(cell.row), above = typeAt(rows.above), below = typeAt(rows.below);
        return !totalledAt(sheet, cell) &&
               (own == above || own == below || (above == ValueType::Empty && below == ValueType::Empty));
    };
    std::set<CellPosition> newCells;
    std::ranges::copy_if(added, std::inserter(newCells, newCells.end()), isOfList);
    // A formula may read what another one gives.
    for (size_t before = SIZE_MAX; before != continued.size();) {
        before = continued.size();
        for (const int32_t col : columns) {
            const ListColumn column(sheet, rows, col);
            FormulaPtr common;
            for (int32_t row = firstRow; row <= lastRow; ++row) {
                if (!column.isEmpty(row) || !column.mayChange(row)) continue;
                if (!common && !(common = column.commonFormula())) break;
                if (!column.isReady(common, row, newCells)) continue;
                column.place(common, row, edit);
                continued.push_back({row, col});
                newCells.insert({row, col});
            }
        }
    }
    for (const std::span<const CellPosition> cells : {added, std::span<const CellPosition>(continued)})
        for (const CellPosition cell : cells)
            if (cell.row == lastRow) ListColumn(sheet, rows, cell.col).reconnectRowBehind(edit);
    return continued;
}

}  // namespace kx::sheet
