/*
 * Fills a new sheet from another one and then turns what belongs to the original towards the copy.
 * Names are gathered as pairs of original and copy, the tables are copied, and both lists then
 * drive a single pass over the formulas of the copied cells. The order matters: a name may stand
 * for a part of a table, so the names need the copied tables, and the cells need both.
 */
#include "engine/sheet/edit/sheet_copy.h"

#include <unordered_map>

#include "engine/sheet/edit/cell_block.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/partial_source.h"

namespace kx::sheet {

namespace {

struct CopiedName {
    const xlsDefinedName* original;
    RefString definition;  // on the copy
    xlsDefinedName* copy = nullptr;
};

// The names that are local to the sheet, and those of the workbook for its cells.
std::vector<CopiedName> NamesOf(const xlsSheet& original, const RefString& nameOfCopy) {
    const xlsWorkbook& workbook = original.workbook();
    const FormulaRewrite rewrite = RenamingSheet(original, nameOfCopy);
    std::vector<CopiedName> names;
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        const xlsDefinedName& name = *workbook.getName(index);
        // The name of a filter's range is made anew.
        if (!name.getFormula() || name.is(BuiltInName::filterDatabase)) continue;
        const RefString definition = name.getFormulaText(false), onCopy = rewrite(definition.view());
        // A name of the workbook counts only if the rewrite changes its text, so that it mentions
        // the original sheet, and if a lookup from that sheet finds this very name and not another
        // of the same text. A name for the constant 5 keeps its text and stays shared.
        const bool isForItsCells = name.getSheet() == xlsDefinedName::kWholeWorkbook &&
                                   onCopy != definition &&
                                   workbook.findName(name.getNameText().view(), &original) == &name;
        if (name.isLocalTo(original.index()) || isForItsCells) names.push_back({&name, onCopy});
    }
    return names;
}

// One that is nothing but a part of a table.
bool IsOfTable(const xlsDefinedName& name) {
    const TokenReference* reference = name.getFormula()->singleReference();
    return reference && reference->table.table != 0;
}

void CopyNames(std::vector<CopiedName>& names, const xlsSheet& copy, std::span<const CopiedTable> tables) {
    for (CopiedName& name : names) {
        name.copy = &copy.workbook().appendName();
        name.copy->options = name.original->options;
        name.copy->setNameText(name.original->getNameText());
        name.copy->setSheet(copy.index() + 1);
    }
    // A definition may contain any of the other names.
    for (const CopiedName& name : names) {
        name.copy->setDefinition(name.definition.view());
        // Replaces the formula just made from the text by the original's own, with its table
        // exchanged for the copied one.
        if (IsOfTable(*name.original))
            name.copy->setFormula(ReferringToCopies(name.original->getFormula(), {}, tables));
    }
}

// Gives back the same pointer if no token has one of the names. Such formulas stay shared, and the
// caller sees by comparing pointers that a cell needs no change. Names are matched by their
// address, not by their text.
FormulaPtr WithNames(const FormulaPtr& formula, std::span<const CopiedName> names) {
    std::vector<xlsFormulaToken> tokens(formula->tokens().begin(), formula->tokens().end());
    bool isChanged = false;
    for (xlsFormulaToken& token : tokens) {
        TokenName* name = std::get_if<TokenName>(&token.data);
        if (!name || token.ptg != Ptg::Name) continue;
        const auto found = std::ranges::find(names, name->definedName, &CopiedName::original);
        if (found == names.end()) continue;
        name->definedName = found->copy;
        isChanged = true;
    }
    if (!isChanged) return formula;
    return std::make_shared<const xlsCompiledFormula>(std::move(tokens), formula->arrayBlock());
}

// The formulas of the copy use its own names and tables.
void UseCopies(std::span<const CopiedName> names, std::span<const CopiedTable> tables, xlsSheet& copy) {
    if (names.empty() && tables.empty()) return;
    // If 1000 cells share a formula, it is rebuilt for the first of them and the others take the
    // result from here, so they share the new one too. The keys also keep the old formulas alive
    // during the pass, so no new formula can get the address of an old one.
    std::unordered_map<FormulaPtr, FormulaPtr> changed;  // cells share formulas
    copy.cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
        if (!cell.formula()) return;
        const auto [known, isNew] = changed.try_emplace(cell.formula());
        if (isNew) known->second = ReferringToCopies(WithNames(cell.formula(), names), {row, col}, tables);
        if (known->second != cell.formula()) cell.setFormula(known->second);
    });
}

}  // namespace

void CopySheet(const xlsSheet& original, xlsSheet& copy) {
    // Read before copyFrom and set again after it, so that the definitions below are rewritten to
    // the name that the copy really bears.
    const RefString name = copy.name();
    copy.copyFrom(original);
    copy.setName(name);
    std::vector<CopiedName> names = NamesOf(original, name);
    const std::vector<CopiedTable> tables = copyTables(original.tables, copy, {});
    CopyNames(names, copy, tables);
    UseCopies(names, tables, copy);
    if (auto* source = dynamic_cast<PartialWorkbookSource*>(copy.workbook().source()))
        source->sheetWasCopied(original, copy);
}

}  // namespace kx::sheet
