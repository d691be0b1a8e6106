// Keeps the results of formulas up to date and their references true, for all the workbooks that are attached
// to it: these may refer to each other, and are calculated together.
//
// The engine holds no pointer to a cell. Tell it `markGroupDirty` when a value has changed and
// `resetCalcState` when a formula has come, gone or moved.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <tuple>
#include <vector>

#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/formula_text.h"

namespace kx::sheet {

class CalcChain;
class ReferenceChange;
class xlsEvaluator;
class xlsShapeBase;

// Is told of everything that the engine is about to change, so that it can be undone.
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
    virtual void externSheetWillChange(xlsExternSheet& entry) = 0;
    // Its anchor.
    virtual void shapeWillMove(xlsShapeBase&) {}
};

// Whatever holds references and is no part of the model: charts and the anchors of drawings.
class ReferenceHolder {
public:
    virtual void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder) = 0;

protected:
    ~ReferenceHolder() = default;
};

class xlsFormulaEngine {
public:
    xlsFormulaEngine();
    ~xlsFormulaEngine();

    // Each must leave before it is destroyed.
    void attach(xlsWorkbook& workbook);
    void detach(xlsWorkbook& workbook);
    void addHolder(ReferenceHolder& holder);
    void removeHolder(ReferenceHolder& holder);
    // By its file name, with or without the folders, in any case; null when none is attached.
    xlsWorkbook* findWorkbook(std::u16string_view fileName) const;

    // ---- Calculation. A formula that needs what we do not have (an unknown function, a closed workbook
    // whose values the file has not kept) leaves its cell's result as it is. A call while one runs does
    // nothing.

    void markGroupDirty() { m_isDirty = true; }
    void resetCalcState();
    bool isGroupDirty() const { return m_isDirty; }
    // Calculates every formula, each after those that it reads. Circular ones are iterated where a workbook
    // asks for that, and else calculated once. Yields; if the task ends there, the results stay dirty.
    void calculate();
    void calculateIfDirty();
    // One formula, from the results that the others have now.
    void calculateCell(xlsSheet& sheet, int32_t row, int32_t column);
    bool circularFound() const;

    // These store nothing. The first gives a value; the second leaves a reference or an array as it is
    // (evaluator.h).
    xlsOperand evaluateFormula(const xlsCompiledFormula& formula, const FormulaSite& site);
    xlsEvaluator evaluateReference(const xlsCompiledFormula& formula, const FormulaSite& site);
    // Nothing when the text does not parse.
    std::optional<xlsOperand> evaluateFormulaText(std::u16string_view text, const FormulaSite& site);

    // ---- Changes of structure: call these after the cells or sheets have moved.

    void adjustReferences(const ReferenceChange& change, AdjustRecorder* recorder = nullptr);
    void insertSheetRange(xlsWorkbook& workbook, int32_t first, int32_t count,
                          AdjustRecorder* recorder = nullptr);
    void removeSheetRange(xlsWorkbook& workbook, int32_t first, int32_t last,
                          AdjustRecorder* recorder = nullptr);
    // The first of the `count` sheets had the index `from` and has the index `to` now.
    void moveSheetRange(xlsWorkbook& workbook, int32_t from, int32_t count, int32_t to,
                        AdjustRecorder* recorder = nullptr);

    // ---- External books and sheets. The entries live as long as the engine.

    xlsExternBook& findOrAddSupBook(xlsWorkbook& workbook);
    xlsExternBook& findOrAddSupBook(const RefString& fileName);
    xlsExternBook& addInBook();
    // An attached workbook, or a closed one that formulas refer to, as `findWorkbook` finds them; else null.
    xlsExternBook* findSupBook(std::u16string_view fileName);
    // An index below -2, or a negative one beside another, stands for a deleted sheet.
    const xlsExternSheet& findOrAddExternSheet(xlsExternBook& book, int32_t firstSheet, int32_t lastSheet);
    const xlsExternSheet& findOrAddExternSheet(xlsSheet& sheet);
    // Binds the books that are known by name only to attached workbooks of that name. Call it when a workbook
    // has been loaded.
    void resolveExternalReferences();

private:
    template <typename Renumber>
    void renumberSheets(const xlsWorkbook& workbook, AdjustRecorder* recorder, Renumber renumber);

    std::vector<xlsWorkbook*> m_workbooks;
    std::vector<ReferenceHolder*> m_holders;
    std::deque<xlsExternBook> m_externBooks;
    std::deque<xlsExternSheet> m_externSheets;
    // Where an entry was when it was made; changes of sheets, and their undoing, may have moved it since.
    std::map<std::tuple<const xlsExternBook*, int32_t, int32_t>, const xlsExternSheet*> m_externSheetHints;
    std::unique_ptr<CalcChain> m_chain;
    bool m_isDirty = false;
    bool m_isCalculating = false;
};

}  // namespace kx::sheet
