/*
 * Decides whether a copied formula would lose a result that cannot be had again by calculating.
 * Two things must meet: the result is kept from the file or needs a workbook that is not open, and
 * a relative reference leads out of the copied cells. For a stored formula the second is enough.
 */
#include "engine/sheet/edit/copied_result.h"

#include <algorithm>

#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/model/cells/stored_formula.h"

namespace kx::sheet {

namespace {

bool IsRelative(const RefCorner& corner) { return corner.rowRelative || corner.columnRelative; }

bool ReadsClosedWorkbook(const xlsFormulaToken& token) {
    const TokenReference* reference = token.reference();
    return reference && reference->externSheet && !reference->externSheet->book->workbook();
}

// With B2:C5 copied, B2*2 in C2 reads inside and does not count, but A2*2 does. $A$2*2 does not,
// as it reads the same cell from the copy.
bool ReadsOthersInCopy(const xlsCompiledFormula& formula, CellPosition from, const xlsCellRange& copied) {
    return std::ranges::any_of(formula.tokens(), [&](const xlsFormulaToken& token) {
        const TokenReference* reference = token.reference();
        return reference && (IsRelative(reference->first) || IsRelative(reference->last)) &&
               (reference->externSheet || !copied.containsRange(reference->rangeFrom(from.row, from.col)));
    });
}

bool ReadsOthersInCopy(const StoredFormula& formula, const xlsCellRange& copied) {
    bool readsOthers = false;
    RewriteReferences(formula.text.view(), [&](const TextReference& reference) {
        const auto& [range, isRange, first, last, rowsBelow] = reference.cells;
        const bool isFixed = first.row && first.column && last.row && last.column;
        // All four parts must be fixed: $A$1:B$2 still moves with its last column.
        readsOthers |= !isFixed && (!reference.sheet.empty() || !copied.containsRange(range));
    });
    return readsOthers;
}

}  // namespace

bool LosesResultInCopy(const xlsCell& cell, CellPosition from, const xlsCellRange& copied) {
    if (const StoredFormula* stored = cell.storedFormula()) return ReadsOthersInCopy(*stored, copied);
    if (!cell.hasFormula()) return false;
    const xlsCompiledFormula& formula = *cell.formula();
    // The references of an array formula count from the first cell of its block, wherever in it
    // `from` lies.
    return (KeepsResultOfFile(cell) || std::ranges::any_of(formula.tokens(), ReadsClosedWorkbook)) &&
           ReadsOthersInCopy(formula, formula.isArray() ? formula.arrayBlock()->topLeft() : from, copied);
}

}  // namespace kx::sheet
