// Calculates formulas and adjusts their references, for all workbooks that are attached to it. These may
// refer to each other, and are calculated together.
//
// The engine has no pointers to cells. Call `markGroupDirty` when a value has changed, and `resetCalcState`
// when a formula was added, removed or moved.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <tuple>
#include <vector>

#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/formula_text.h"

namespace kx::sheet {

class CalcChain;
class xlsCell;
class ReferenceChange;
class xlsEvaluator;
class xlsShapeBase;

// Notified before each change that the engine makes, for undo.
class AdjustRecorder {
public:
    virtual ~AdjustRecorder() = default;

    // Anything on this sheet. `exchange` is called at each undo and each redo, and swaps the present state
    // with the other one.
    virtual void willChange(xlsSheet& sheet, std::function<void()> exchange) = 0;
    // The same for a value that stays at its address.
    template <typename T>
    void rememberValue(xlsSheet& sheet, T& value) {
        willChange(sheet, [&value, other = value]() mutable { std::swap(value, other); });
    }

    virtual void cellWillChange(xlsSheet& sheet, int32_t row, int32_t column, const FormulaPtr& old) = 0;
    virtual void nameWillChange(xlsDefinedName& name, const FormulaPtr& old) = 0;
    // The anchor of the shape is about to change.
    virtual void shapeWillMove(xlsShapeBase&) {}
};

// An object outside the model that has references: charts and the anchors of drawings.
class ReferenceHolder {
public:
    virtual void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) = 0;
    // The user has undone this change, or redone it. `number` is that of changeCount() behind it. For those
    // that were made since: all others have told their recorder.
    virtual void noteHistory(const ReferenceChange& /*change*/, uint64_t /*number*/, bool /*isUndone*/) {}

protected:
    ~ReferenceHolder() = default;
};

class xlsFormulaEngine {
public:
    xlsFormulaEngine();
    ~xlsFormulaEngine();

    // Each must be removed before it is destroyed.
    void attach(xlsWorkbook& workbook);
    void detach(xlsWorkbook& workbook);
    void addHolder(ReferenceHolder& holder);
    void removeHolder(ReferenceHolder& holder);
    // By its file name, with or without the folders, in any case; null when none is attached.
    xlsWorkbook* findWorkbook(std::u16string_view fileName) const;

    // ---- Calculation. A formula that cannot be calculated (an unknown function, a closed workbook without
    // cached values) does not change the result of its cell. Calls during a calculation do nothing.

    void markGroupDirty() { m_isDirty = true; }
    void resetCalcState();
    bool isGroupDirty() const { return m_isDirty; }
    // Calculates every formula, each after those that it reads. Circular ones are iterated if a workbook is
    // set to this, and else keep their results. Yields; if the task ends there, the results stay dirty.
    void calculate();
    void calculateIfDirty();
    // Calculates one formula, using the current results of the others.
    void calculateCell(xlsSheet& sheet, int32_t row, int32_t column);
    bool circularFound() const;
    // Whether the formula there depended on itself in the last calculation, without being iterated.
    bool isInCircle(const xlsSheet& sheet, CellPosition at) const;

    // These store nothing. The first returns a value, the second may also return a reference or an array
    // (evaluator.h).
    xlsOperand evaluateFormula(const xlsCompiledFormula& formula, const FormulaSite& site);
    xlsEvaluator evaluateReference(const xlsCompiledFormula& formula, const FormulaSite& site);
    // Nothing when the text does not parse.
    std::optional<xlsOperand> evaluateFormulaText(std::u16string_view text, const FormulaSite& site);

    // ---- Changes of structure: call these after the cells or sheets have moved.

    void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder = nullptr);
    uint64_t changeCount() const { return m_changeCount; }
    // Formulas and names follow a ReferenceChange::growth.
    void followGrowth(const ReferenceChange& growth, AdjustRecorder& recorder);
    void insertSheetRange(const xlsWorkbook& workbook, int32_t first, int32_t count);
    void removeSheetRange(const xlsWorkbook& workbook, int32_t first, int32_t last);
    // The first of the `count` sheets had the index `from` and has the index `to` now.
    void moveSheetRange(const xlsWorkbook& workbook, int32_t from, int32_t count, int32_t to);
    // For undo: all entries, and giving those of a workbook back the sheets that they had then. Later ones
    // follow newIndexOf(old), which is -1 for a sheet that is gone.
    std::vector<xlsExternSheet> externSheets() const {
        return {m_externSheets.begin(), m_externSheets.end()};
    }
    void restoreExternSheets(const xlsWorkbook& workbook, std::span<const xlsExternSheet> before,
                             const std::function<int32_t(int32_t)>& newIndexOf);

    // ---- External books and sheets. The entries live as long as the engine.

    xlsExternBook& findOrAddSupBook(xlsWorkbook& workbook);
    xlsExternBook& findOrAddSupBook(const RefString& fileName);
    xlsExternBook& addInBook();
    // An attached workbook, or a closed one that formulas refer to, found like by `findWorkbook`; else null.
    xlsExternBook* findSupBook(std::u16string_view fileName);
    // An index below -2, or a negative one beside another, stands for a deleted sheet.
    const xlsExternSheet& findOrAddExternSheet(xlsExternBook& book, int32_t firstSheet, int32_t lastSheet);
    const xlsExternSheet& findOrAddExternSheet(xlsSheet& sheet);
    // Connects external books to attached workbooks of the same name. Call it when a workbook has been
    // loaded.
    void resolveExternalReferences();

private:
    template <typename Renumber>
    void renumberSheets(const xlsWorkbook& workbook, Renumber renumber);

    std::vector<xlsWorkbook*> m_workbooks;
    std::vector<ReferenceHolder*> m_holders;
    std::deque<xlsExternBook> m_externBooks;
    std::deque<xlsExternSheet> m_externSheets;
    // The entries by the sheets for which they were created. These may have changed since, so each hit must
    // be checked.
    std::map<std::tuple<const xlsExternBook*, int32_t, int32_t>, const xlsExternSheet*> m_externSheetHints;
    std::unique_ptr<CalcChain> m_chain;
    uint64_t m_changeCount = 0;
    bool m_isDirty = false;
    bool m_isCalculating = false;
};

}  // namespace kx::sheet
