/*
 * Extends the references of a total formula over cells that are filled in between the summed
 * numbers and the total. The constructor looks, while those cells are still empty, for the nearest
 * content behind them in each column and row, and keeps it if it is a formula whose numbers end
 * right before them. After the cells are written, takeIn matches the formula again, since the
 * sheet may have changed in between, and replaces it only if the new contents qualify.
 */
#include "engine/sheet/edit/totals_behind.h"

#include <algorithm>
#include <optional>
#include <set>

#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

// Rows that were inserted at once, and are filled one by one.
constexpr int32_t kMostEmptyLines = 20;

// Whether the items continue the numbers in the same column or row.
bool Continue(const xlsCellRange& numbers, const xlsCellRange& items) {
    // With numbers in B2:B5, items in B6:B7 pass, since 5 + 1 is 6 and both ranges lie in column B
    // alone. An item in B7 only would leave a gap and fails.
    const bool isBelow = numbers.lastRow + 1 == items.firstRow && numbers.firstCol == numbers.lastCol &&
                         numbers.firstCol == items.firstCol && items.getColCount() == 1;
    const bool isBeside = numbers.lastCol + 1 == items.firstCol && numbers.firstRow == numbers.lastRow &&
                          numbers.firstRow == items.firstRow && items.getRowCount() == 1;
    // A reference to a single cell is no list of numbers, so =B5*2 stays as it is when B6 is
    // filled.
    return (isBelow || isBeside) && !numbers.isSingleCell();
}

// The numbers before the items that this part of the total's formula reads; nothing if it is not theirs.
std::optional<xlsCellRange> NumbersOf(const xlsFormulaToken& token, CellPosition total,
                                      const xlsCellRange& items) {
    const TokenReference* reference = token.reference();
    if (!reference || reference->externSheet) return {};
    const xlsCellRange numbers = reference->rangeFrom(total.row, total.col);
    const CellPosition last{reference->last.rowFrom(total.row), reference->last.columnFrom(total.col)};
    // WithItems moves just the last corner of a reference, so that corner has to be the bottom
    // right one for the range to grow.
    return last == numbers.bottomRight() && Continue(numbers, items) ? std::optional(numbers) : std::nullopt;
}

std::optional<xlsCellRange> NumbersOf(const xlsCompiledFormula& formula, CellPosition total,
                                      const xlsCellRange& items) {
    for (const xlsFormulaToken& token : formula.tokens())
        if (const std::optional<xlsCellRange> numbers = NumbersOf(token, total, items)) return numbers;
    return {};
}

FormulaPtr WithItems(const xlsCompiledFormula& formula, CellPosition total, const xlsCellRange& items) {
    std::vector<xlsFormulaToken> tokens(formula.tokens().begin(), formula.tokens().end());
    // Each matching reference is extended, not just the first: SUM(B2:B5)/COUNT(B2:B5) must get B6
    // in both parts to stay an average.
    for (xlsFormulaToken& token : tokens) {
        if (!NumbersOf(token, total, items)) continue;
        TokenReference reference = *token.reference();
        // The corner keeps its relative or absolute kind, so B$5 becomes B$6.
        reference.last = RefCorner::at(items.lastRow, items.lastCol, reference.last.rowRelative,
                                       reference.last.columnRelative, total.row, total.col);
        token.data = reference;
    }
    return std::make_shared<const xlsCompiledFormula>(std::move(tokens), std::nullopt);
}

bool Reads(const xlsCompiledFormula& formula, CellPosition cell, const xlsCellRange& numbers) {
    return std::ranges::any_of(formula.tokens(), [&](const xlsFormulaToken& token) {
        const TokenReference* reference = token.reference();
        return reference && !reference->externSheet &&
               reference->rangeFrom(cell.row, cell.col).intersects(numbers);
    });
}

bool AreNumbers(const xlsSheet& sheet, const xlsCellRange& items, const xlsCellRange& numbers) {
    bool hasNumber = false, hasSubtotal = false;
    sheet.cells.forEachCell(items, [&](int32_t row, int32_t col, const xlsCell& cell) {
        hasNumber |= cell.value().isNumber();
        // A formula such as =SUM(B2:B5) in B6 repeats the numbers, and a total over B2:B6 would
        // count them twice.
        hasSubtotal |= cell.hasFormula() && Reads(*cell.formula(), {row, col}, numbers);
    });
    return hasNumber && !hasSubtotal;
}

bool IsEmpty(const xlsCell& cell) {
    return cell.value().isEmpty() && !cell.hasFormula() && !cell.storedFormula();
}

bool AreEmpty(const xlsSheet& sheet, const xlsCellRange& cells) {
    bool areEmpty = true;
    sheet.cells.forEachCell(cells, [&](int32_t, int32_t, const xlsCell& cell) { areEmpty &= IsEmpty(cell); });
    return areEmpty;
}

}  // namespace

TotalsBehind::TotalsBehind(xlsSheet& sheet, const xlsCellRange& cells) : m_sheet(sheet) {
    // The extra 1 is for the line of the total itself, behind at most 20 empty ones: for cells
    // that end in row 6 the search reaches row 27.
    const int32_t lastRow = std::min(cells.lastRow + kMostEmptyLines + 1, kLastRow),
                  lastCol = std::min(cells.lastCol + kMostEmptyLines + 1, kLastColumn);
    if (cells.lastRow < kLastRow)
        find({cells.lastRow + 1, cells.firstCol, lastRow, cells.lastCol}, [&](CellPosition total) {
            return xlsCellRange(cells.firstRow, total.col, cells.lastRow, total.col);
        });
    if (cells.lastCol < kLastColumn)
        find({cells.firstRow, cells.lastCol + 1, cells.lastRow, lastCol}, [&](CellPosition total) {
            return xlsCellRange(total.row, cells.firstCol, total.row, cells.lastCol);
        });
}

template <typename ItemsOf>
void TotalsBehind::find(const xlsCellRange& behind, ItemsOf itemsOf) {
    std::set<CellPosition> seen;  // the first of the items whose next content is known
    m_sheet.cells.forEachCell(behind, [&](int32_t row, int32_t col, const xlsCell& cell) {
        const xlsCellRange items = itemsOf(CellPosition{row, col});
        // Empty cells are passed over, but the first filled one settles its column or row,
        // whatever it holds, so a total beyond other content is not taken.
        if (IsEmpty(cell) || !seen.insert(items.topLeft()).second) return;
        const bool isTotal = cell.hasFormula() && !cell.formula()->isArray() &&
                             NumbersOf(*cell.formula(), {row, col}, items);
        if (isTotal && AreEmpty(m_sheet, items)) m_totals.push_back({{row, col}, items});
    });
}

void TotalsBehind::takeIn(xlsSSUndoableEdit& edit) const {
    for (const auto& [at, items] : m_totals) {
        xlsCell* total = m_sheet.getCell(at.row, at.col);
        if (!total || !total->hasFormula()) continue;
        const std::optional<xlsCellRange> numbers = NumbersOf(*total->formula(), at, items);
        if (!numbers || !AreNumbers(m_sheet, items, *numbers)) continue;
        // The record copies the cell as it is now, so this has to come before setFormula, or undo
        // would bring back the extended formula.
        edit.cellWillChange(m_sheet, at.row, at.col, total->formula());
        total->setFormula(WithItems(*total->formula(), at, items));
        m_sheet.workbook().markChanged();
    }
}

}  // namespace kx::sheet
