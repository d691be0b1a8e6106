/*
 * Calculates the attached workbooks as one group and keeps their formulas valid when cells or
 * sheets move. Values are computed through the CalcChain, and m_isDirty tells whether the results
 * are out of date. Moved cells lead to new formulas, made by a ReferenceChange, whereas inserted,
 * removed or moved sheets only renumber the shared entries in m_externSheets. Formulas point to
 * these entries, and the entries to their books, so both are kept in deques and only appended to,
 * which keeps their addresses stable. Both kinds of change reset the calculation state.
 */
#include "engine/sheet/formula/formula_engine.h"

#include <algorithm>

#include "engine/sheet/formula/calc_chain.h"
#include "engine/sheet/formula/interpreter.h"
#include "engine/sheet/formula/reference_change.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {
namespace {

using SheetSpan = std::pair<int32_t, int32_t>;
// For a reference that has lost its sheets. Code that finds one end negative replaces both by
// this.
constexpr SheetSpan kNoSheets{xlsExternSheet::kDeleted, xlsExternSheet::kDeleted};

// Only the last part of each path is compared, so a plain file name matches a workbook that is
// stored with its folders. An empty name matches nothing, not even a book without a name.
bool namesFile(std::u16string_view name, const RefString& path) {
    return !name.empty() && equalsIgnoreCase(WithoutFolders(name), WithoutFolders(path.view()));
}

void adjustCells(xlsSheet& sheet, const ReferenceChange& change, AdjustRecorder* recorder) {
    // Cells with a common formula also get a common new one: array formulas need this, and it saves memory
    // for the others.
    std::unordered_map<FormulaPtr, FormulaPtr> successors;
    sheet.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t column, xlsCell& cell) {
        if (!cell.hasFormula()) return;
        const FormulaPtr old = cell.formula();
        FormulaPtr adjusted = change.adjustCellFormula(old, FormulaSite(sheet, row, column));
        // The same pointer means that nothing changed; such a cell is neither recorded nor set.
        if (adjusted == old) return;

        // The result can depend on the position of the cell, so the successor is shared only if it
        // equals what this cell needs. Otherwise the new one takes its place for the cells that
        // follow.
        FormulaPtr& successor = successors[old];
        if (!successor || !successor->equals(*adjusted)) successor = std::move(adjusted);
        if (recorder) recorder->cellWillChange(sheet, row, column, old);
        cell.setFormula(successor);
    });
}

void adjustNames(xlsWorkbook& workbook, const ReferenceChange& change, AdjustRecorder* recorder) {
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        xlsDefinedName& name = *workbook.getName(index);
        FormulaSite site(workbook);
        // The sheet number of a name is one above the index that the workbook uses.
        site.sheet = workbook.getSheet(name.getSheet() - 1);
        FormulaPtr adjusted = change.adjustFormula(name.getFormula(), site);
        if (adjusted == name.getFormula()) continue;
        if (recorder) recorder->nameWillChange(name, name.getFormula());
        name.setFormula(std::move(adjusted));
    }
}

}  // namespace

xlsFormulaEngine::xlsFormulaEngine() : m_chain(std::make_unique<CalcChain>()) {}
xlsFormulaEngine::~xlsFormulaEngine() = default;

void xlsFormulaEngine::attach(xlsWorkbook& workbook) {
    // A second entry for the same workbook would have it calculated and adjusted twice.
    if (std::ranges::count(m_workbooks, &workbook) == 0) m_workbooks.push_back(&workbook);
    resetCalcState();
}

void xlsFormulaEngine::detach(xlsWorkbook& workbook) {
    std::erase(m_workbooks, &workbook);
    // The books stay, because entries in m_externSheets point to them; they only lose their
    // pointer to the workbook.
    for (xlsExternBook& book : m_externBooks)
        if (book.workbook() == &workbook) book.unbind();
    // The group is not marked dirty, so detaching alone makes calculateIfDirty do nothing new.
    m_chain->reset();
}

void xlsFormulaEngine::addHolder(ReferenceHolder& holder) { m_holders.push_back(&holder); }
void xlsFormulaEngine::removeHolder(ReferenceHolder& holder) { std::erase(m_holders, &holder); }

xlsWorkbook* xlsFormulaEngine::findWorkbook(std::u16string_view fileName) const {
    // If several attached workbooks share a file name in different folders, the one attached first
    // is found.
    const auto found = std::ranges::find_if(
        m_workbooks, [&](const xlsWorkbook* workbook) { return namesFile(fileName, workbook->name()); });
    return found == m_workbooks.end() ? nullptr : *found;
}

// ---- Calculation

void xlsFormulaEngine::resetCalcState() {
    m_chain->reset();
    markGroupDirty();
}

void xlsFormulaEngine::calculate() {
    // A nested call returns at once. What it wanted is not lost if the group was marked dirty,
    // since the loop below then runs again.
    if (m_isCalculating) return;
    m_isCalculating = true;
    try {
        // Repeated if something changed while the calculation yielded.
        do {
            // Cleared before the pass and not after it, so that a change made during the pass is
            // still seen.
            m_isDirty = false;
        } while (!m_chain->calculate(m_workbooks) || m_isDirty);
    } catch (...) {
        // Without this, each later call would return at once. The results are incomplete, so the
        // group stays dirty.
        m_isCalculating = false;
        m_isDirty = true;
        throw;
    }
    // Cleared before the notifications, so that a listener can calculate again. The loop uses an
    // index because iterators would become invalid if a listener attached or detached a workbook.
    m_isCalculating = false;
    for (size_t i = 0; i < m_workbooks.size(); ++i) m_workbooks[i]->notifyRecalculated();
}

void xlsFormulaEngine::calculateIfDirty() {
    if (m_isDirty) calculate();
}

void xlsFormulaEngine::calculateCell(xlsSheet& sheet, int32_t row, int32_t column) {
    // Bypasses the chain, and leaves m_isDirty as it was.
    xlsFormulaInterpreter interpreter;
    CalculateFormulaCell(interpreter, sheet, {row, column});
}

bool xlsFormulaEngine::circularFound() const { return m_chain->circularFound(); }
bool xlsFormulaEngine::isInCircle(const xlsSheet& sheet, CellPosition at) const {
    const xlsCell* cell = sheet.getCell(at.row, at.col);
    return cell && cell->hasFormula() && m_chain->isInCircle(cell->calcMark());
}

xlsOperand xlsFormulaEngine::evaluateFormula(const xlsCompiledFormula& formula, const FormulaSite& site) {
    const xlsEvaluator result = evaluateReference(formula, site);
    // An area gives the value of its top left cell. Other results are read as an array whose
    // origin is the base of the formula: with the base in row 5, a site in row 7 gets the element
    // at row offset 2.
    if (const SheetArea* area = result.area())
        return area->sheet->valueAt(area->range.firstRow, area->range.firstCol);
    const FormulaSite base = site.baseOf(formula);
    return ElementOf(result, site.row - base.row, site.column - base.column);
}

xlsEvaluator xlsFormulaEngine::evaluateReference(const xlsCompiledFormula& formula, const FormulaSite& site) {
    return xlsFormulaInterpreter().evaluate(formula, site);
}

std::optional<xlsOperand> xlsFormulaEngine::evaluateFormulaText(std::u16string_view text,
                                                                const FormulaSite& site) {
    const FormulaPtr formula = parseFormulaText(text, site);
    return formula ? std::optional(evaluateFormula(*formula, site)) : std::nullopt;
}

// ---- Changes of structure

void xlsFormulaEngine::adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) {
    resetCalcState();
    for (xlsWorkbook* workbook : m_workbooks) {
        for (const auto& sheet : workbook->sheets()) adjustCells(*sheet, change, recorder);
        adjustNames(*workbook, change, recorder);
        workbook->validationRules.changeAll([&](xlsValidationRule& rule, int32_t) {
            rule.formula = change.adjustFormula(rule.formula, FormulaSite(*workbook));
        });
    }
    for (size_t i = 0; i < m_holders.size(); ++i) m_holders[i]->adjustReferences(change, recorder);
    // Raised after the holders have adjusted, so changeCount() still gives the previous number
    // during their adjustReferences. The closure below captures the new one.
    ++m_changeCount;
    if (!recorder) return;
    // Has its own copy of the change, and flips isUndone at each call: the first, an undo, reports
    // true, and the next, a redo, reports false. It also keeps `this`, so it must not be called
    // once the engine is destroyed.
    recorder->willChange(change.sheet(), [this, change, number = m_changeCount, isUndone = false]() mutable {
        isUndone = !isUndone;
        for (size_t i = 0; i < m_holders.size(); ++i) m_holders[i]->noteHistory(change, number, isUndone);
    });
}

// In contrast to adjustReferences, this stays within the workbook that has grown: the other
// workbooks and the holders are not told, and changeCount() does not advance.
void xlsFormulaEngine::followGrowth(const ReferenceChange& growth, AdjustRecorder& recorder) {
    resetCalcState();
    xlsWorkbook& workbook = growth.sheet().workbook();
    for (const auto& each : workbook.sheets()) adjustCells(*each, growth, &recorder);
    adjustNames(workbook, growth, &recorder);
}

// Changes the entries in place, so formulas that point to them follow without being rewritten. Two
// entries that become equal are not merged, and the keys of m_externSheetHints keep the old
// numbers.
template <typename Renumber>
void xlsFormulaEngine::renumberSheets(const xlsWorkbook& workbook, Renumber renumber) {
    resetCalcState();
    for (xlsExternSheet& entry : m_externSheets) {
        if (entry.book->workbook() != &workbook || !entry.hasSheets()) continue;
        std::tie(entry.firstSheet, entry.lastSheet) = renumber(entry.firstSheet, entry.lastSheet);
    }
}

void xlsFormulaEngine::insertSheetRange(const xlsWorkbook& workbook, int32_t first, int32_t count) {
    // Sheets inserted inside a span widen it. With two new sheets at index 2, the span 1 to 3
    // becomes 1 to 5; with the two at index 1, it becomes 3 to 5.
    const auto shifted = [&](int32_t index) { return index >= first ? index + count : index; };
    renumberSheets(workbook, [&](int32_t from, int32_t to) { return SheetSpan(shifted(from), shifted(to)); });
}

void xlsFormulaEngine::removeSheetRange(const xlsWorkbook& workbook, int32_t first, int32_t last) {
    // Works on edges between sheets, where the end of a span is the edge behind its last sheet.
    // When 2 to 3 are removed, the span 3 to 5 has the edges 3 and 6; they lose 1 and 2 and become
    // 2 and 4, which is the span 2 to 3.
    const auto shifted = [&](int32_t edge) { return edge - std::clamp(edge - first, 0, last + 1 - first); };
    renumberSheets(workbook, [&](int32_t from, int32_t to) {
        // A span that is wholly removed would end before it starts, so it is replaced instead.
        return from >= first && to <= last ? kNoSheets : SheetSpan(shifted(from), shifted(to + 1) - 1);
    });
}

void xlsFormulaEngine::moveSheetRange(const xlsWorkbook& workbook, int32_t from, int32_t count, int32_t to) {
    // A sheet of the block moves by the fixed distance. For the others, the gap that the block
    // leaves is closed first, then room is made at `to`. With `from` 1, `count` 2 and `to` 3,
    // sheets 1 and 2 become 3 and 4, while 3 and 4 become 1 and 2.
    const auto moved = [&](int32_t index) {
        if (index >= from && index < from + count) return index + to - from;
        if (index >= from) index -= count;
        return index >= to ? index + count : index;
    };
    // Only the two end sheets are followed, and they may change order. In that example the ends of
    // the span 1 to 4 become 3 and 2, so the span is 2 to 3.
    renumberSheets(workbook, [&](int32_t first, int32_t last) {
        return SheetSpan(std::minmax({moved(first), moved(last)}));
    });
}

void xlsFormulaEngine::restoreExternSheets(const xlsWorkbook& workbook,
                                           std::span<const xlsExternSheet> before,
                                           const std::function<int32_t(int32_t)>& newIndexOf) {
    // Goes first, as it renumbers all entries of the workbook, including those that the loop below
    // then overwrites with their old state. In the other order, the restored numbers would be
    // shifted again. A span that has lost either end counts as deleted.
    renumberSheets(workbook, [&](int32_t first, int32_t last) {
        const SheetSpan now = std::minmax({newIndexOf(first), newIndexOf(last)});
        return now.first < 0 ? kNoSheets : now;
    });
    // Entries are only appended, so a position in `before` is still the same position in
    // m_externSheets.
    for (size_t index = 0; const xlsExternSheet& entry : before) {
        if (entry.book->workbook() == &workbook) m_externSheets[index] = entry;
        ++index;
    }
}

// ---- External books and sheets

xlsExternBook& xlsFormulaEngine::findOrAddSupBook(xlsWorkbook& workbook) {
    // Looked up by the bound workbook and not by name, so a closed file with the same name is not
    // mistaken for it.
    const auto found = std::ranges::find(m_externBooks, &workbook, &xlsExternBook::workbook);
    if (found != m_externBooks.end()) return *found;
    xlsExternBook& book = m_externBooks.emplace_back(xlsExternBook::Kind::Workbook, workbook.name());
    book.bind(workbook);
    return book;
}

xlsExternBook& xlsFormulaEngine::findOrAddSupBook(const RefString& fileName) {
    // Only books without an attached workbook are considered, and the folders count here. An empty
    // name gets a new book at each call.
    const auto found = std::ranges::find_if(m_externBooks, [&](const xlsExternBook& book) {
        return !book.workbook() && !fileName.isEmpty() && book.fileName() == fileName;
    });
    return found != m_externBooks.end() ? *found
                                        : m_externBooks.emplace_back(xlsExternBook::Kind::Workbook, fileName);
}

xlsExternBook& xlsFormulaEngine::addInBook() {
    // All add-in functions share one book, which is created at the first call.
    const auto found = std::ranges::find(m_externBooks, xlsExternBook::Kind::AddIns, &xlsExternBook::kind);
    return found != m_externBooks.end()
               ? *found
               : m_externBooks.emplace_back(xlsExternBook::Kind::AddIns, RefString());
}

xlsExternBook* xlsFormulaEngine::findSupBook(std::u16string_view fileName) {
    // An attached workbook takes precedence over a closed book of the same name, and gets its book
    // here if it had none.
    if (xlsWorkbook* workbook = findWorkbook(fileName)) return &findOrAddSupBook(*workbook);
    const auto found = std::ranges::find_if(
        m_externBooks, [&](const xlsExternBook& book) { return namesFile(fileName, book.fileName()); });
    return found == m_externBooks.end() ? nullptr : &*found;
}

const xlsExternSheet& xlsFormulaEngine::findOrAddExternSheet(xlsExternBook& book, int32_t firstSheet,
                                                             int32_t lastSheet) {
    SheetSpan span = std::minmax({firstSheet, lastSheet});
    if (span.first < 0 && span != SheetSpan(xlsExternSheet::kBookLevel, xlsExternSheet::kBookLevel))
        span = kNoSheets;

    const xlsExternSheet wanted{&book, span.first, span.second};
    // A new key gives a null hint, and an entry is then appended without a search. Renumbering can
    // make a hint stale: if the entry made for sheet 2 now says 3, a request for sheet 2 fails the
    // comparison, searches all entries and appends one if none fits. As `hint` refers into the
    // map, the result is stored for the next call.
    const xlsExternSheet*& hint = m_externSheetHints[{&book, span.first, span.second}];
    if (hint && *hint == wanted) return *hint;
    const auto found = hint ? std::ranges::find(m_externSheets, wanted) : m_externSheets.end();
    hint = found != m_externSheets.end() ? &*found : &m_externSheets.emplace_back(wanted);
    return *hint;
}

const xlsExternSheet& xlsFormulaEngine::findOrAddExternSheet(xlsSheet& sheet) {
    return findOrAddExternSheet(findOrAddSupBook(sheet.workbook()), sheet.index(), sheet.index());
}

void xlsFormulaEngine::resolveExternalReferences() {
    // A single workbook may link to a file with its own name in another folder, which is not this workbook.
    if (m_workbooks.size() < 2) return;
    for (xlsExternBook& book : m_externBooks) {
        xlsWorkbook* workbook = book.workbook() ? nullptr : findWorkbook(book.fileName().view());
        if (!workbook) continue;
        // The indices in the entries of a closed book count its own list of sheet names, which may
        // differ in order from the workbook, so each end is looked up by name. Ends found at 4 and
        // 2 give the span 2 to 4; if either is missing, the whole span is deleted.
        const auto indexNow = [&](int32_t index) {
            const xlsSheet* sheet = workbook->findSheet(book.sheetNameAt(index).view());
            return sheet ? sheet->index() : xlsExternSheet::kDeleted;
        };
        for (xlsExternSheet& entry : m_externSheets) {
            if (entry.book != &book || !entry.hasSheets()) continue;
            const SheetSpan span = std::minmax({indexNow(entry.firstSheet), indexNow(entry.lastSheet)});
            std::tie(entry.firstSheet, entry.lastSheet) = span.first < 0 ? kNoSheets : span;
        }
        book.bind(*workbook);
        markGroupDirty();
    }
}

}  // namespace kx::sheet
