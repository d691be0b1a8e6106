/*
 * Extends the formulas behind a newly entered number so that they count it too. The work is done
 * twice, along the column and along the row of the cell, and Line hides the difference between the
 * two. In each direction, the entered cell must continue a run of numbers. The following cells are
 * then searched for formulas that read this run, and each match gets a new formula with longer
 * areas, after the old one has been handed to the undo record.
 */
#include "engine/sheet/edit/joined_totals.h"

#include <algorithm>
#include <vector>

#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/format_section.h"

namespace kx::sheet {

namespace {

// Several empty lines may have been inserted at once.
constexpr int32_t kFarthestTotal = 20;

// A column, or a row.
struct Line {
    bool isColumn;

    // May lead off the sheet, above all with a negative distance, so a caller checks isValid
    // before it reads the cell.
    CellPosition next(CellPosition at, int32_t distance = 1) const {
        return isColumn ? CellPosition{at.row + distance, at.col} : CellPosition{at.row, at.col + distance};
    }
    // Asks only whether the range covers the column, or the row, of the cell. The cell itself may
    // lie outside the range.
    bool crosses(const xlsCellRange& range, CellPosition at) const {
        return isColumn ? range.firstCol <= at.col && at.col <= range.lastCol
                        : range.firstRow <= at.row && at.row <= range.lastRow;
    }
    // Whether the area of a formula ends in the row, or the column, before this cell.
    bool endsBefore(const TokenReference& area, CellPosition formula, CellPosition at) const {
        // A single cell is no area to extend. For a number entered in row 9, the area has to end
        // in row 8, whichever columns it covers.
        return area.first != area.last && area.rowsBelow == 0 &&
               (isColumn ? area.last.rowFrom(formula.row) == at.row - 1
                         : area.last.columnFrom(formula.col) == at.col - 1);
    }
};

bool IsNumberOfKind(const xlsSheet& sheet, CellPosition number, CellPosition before) {
    const FormatCategory kind = sheet.getNumberFormatCategory(number.row, number.col);
    const bool isAmount =
        kind == FormatCategory::general || kind == FormatCategory::number || kind == FormatCategory::currency;
    // Plain, general and currency numbers may follow one another freely. Any other kind must match
    // the cell before it, so a percentage below amounts is not added to them, but one below
    // percentages is.
    return sheet.valueAt(number.row, number.col).isNumber() &&
           sheet.valueAt(before.row, before.col).isNumber() &&
           (isAmount || kind == sheet.getNumberFormatCategory(before.row, before.col));
}

// The cells on the formula's own sheet that it refers to.
std::vector<xlsCellRange> CellsReadBy(const xlsCompiledFormula& formula, CellPosition at) {
    std::vector<xlsCellRange> cells;
    for (const xlsFormulaToken& token : formula.tokens())
        if (const TokenReference* reference = token.reference(); reference && !reference->externSheet)
            cells.push_back(reference->rangeFrom(at.row, at.col));
    return cells;
}

// With every area that ended before the entered cell going on to it, so that those of SUMPRODUCT stay alike.
FormulaPtr Joined(const xlsCompiledFormula& formula, CellPosition at, CellPosition entered, Line line) {
    // Works on a copy, because the old formula has to stay intact for the undo record.
    std::vector<xlsFormulaToken> tokens(formula.tokens().begin(), formula.tokens().end());
    for (xlsFormulaToken& token : tokens) {
        auto* reference = std::get_if<TokenReference>(&token.data);
        if (!reference || reference->externSheet || !line.endsBefore(*reference, at, entered)) continue;
        if (line.isColumn)
            ++reference->last.row;
        else
            ++reference->last.column;
    }
    return std::make_shared<const xlsCompiledFormula>(std::move(tokens), std::nullopt);
}

void JoinTotals(xlsSheet& sheet, CellPosition entered, Line line, xlsSSUndoableEdit& edit) {
    const CellPosition before = line.next(entered, -1);
    if (!before.isValid() || !IsNumberOfKind(sheet, entered, before)) return;
    for (int32_t distance = 1; distance <= kFarthestTotal; ++distance) {
        const CellPosition at = line.next(entered, distance);
        xlsCell* cell = at.isValid() ? sheet.getCell(at.row, at.col) : nullptr;
        // Empty cells are passed over, but the first filled cell without a formula ends the
        // search, as does an array formula. What stands behind it does not belong to this run.
        if (!cell || (!cell->hasValue() && !cell->hasFormula())) continue;
        if (!cell->hasFormula() || cell->formula()->isArray()) return;
        const std::vector<xlsCellRange> cells = CellsReadBy(*cell->formula(), at);
        // The range must hold the two cells before the entered one, so a formula that merely
        // refers to the last number is not taken for a total. With a number entered in row 5, it
        // has to cover rows 3 and 4.
        const bool readsNumbers = std::ranges::any_of(cells, [&](const xlsCellRange& range) {
            return range.contains(before) && range.contains(line.next(before, -1));
        });
        const bool readsEntered =
            std::ranges::any_of(cells, [&](const xlsCellRange& range) { return range.contains(entered); });
        // The search goes on after a formula that does not match and also after one that was
        // extended, so a sum and an average below each other both grow.
        if (!readsNumbers || readsEntered) continue;
        const FormulaPtr joined = Joined(*cell->formula(), at, entered, line);
        // Has to come before setFormula, while the cell still holds the formula that undo brings
        // back.
        edit.cellWillChange(sheet, at.row, at.col, cell->formula());
        cell->setFormula(joined);
        sheet.workbook().markChanged();
    }
}

}  // namespace

void joinTotals(xlsSheet& sheet, CellPosition entered, xlsSSUndoableEdit& edit) {
    // Each direction is judged by itself. A new SUM(B2:D2) in E2 is a total of its row and leaves
    // that row alone, but it is an ordinary number for column E, so a total further down in E
    // takes it in.
    for (const Line line : {Line{true}, Line{false}}) {
        const xlsCell* cell = sheet.getCell(entered.row, entered.col);
        if (!cell) return;
        // One that reads others of its line is a total itself.
        const bool isTotal =
            cell->hasFormula() &&
            std::ranges::any_of(CellsReadBy(*cell->formula(), entered),
                                [&](const xlsCellRange& range) { return line.crosses(range, entered); });
        if (!isTotal) JoinTotals(sheet, entered, line, edit);
    }
}

}  // namespace kx::sheet
