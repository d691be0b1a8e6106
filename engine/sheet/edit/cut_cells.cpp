/*
 * Remembers a cut range until it is pasted. The constructor registers all sheets with m_shifts,
 * collects the formulas that read the range and turns the waiting flag on. from() then hands out
 * the place with the reference changes since the cut, putBackObjects replays the same changes on
 * the objects, and notePasted turns the flag off.
 */
#include "engine/sheet/edit/cut_cells.h"

#include <algorithm>

#include "engine/sheet/edit/undo_record.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

namespace {

bool Reads(const FormulaSite& site, const xlsCompiledFormula& formula, const xlsSheet& sheet,
           const xlsCellRange& cells) {
    // A reference counts if it lies wholly in the cut cells: with B2:B9 cut, B3:B4 does, B3:B12
    // does not.
    return std::ranges::any_of(formula.tokens(), [&](const xlsFormulaToken& token) {
        const TokenReference* reference = token.reference();
        return reference && referencedSheet(*reference, site.sheet) == &sheet &&
               cells.containsRange(reference->rangeFrom(site.row, site.column));
    });
}

}  // namespace

CutCells::CutCells(xlsSheet& sheet, const xlsCellRange& cells, std::vector<HeldObject> objects,
                   xlsSSUndoableEdit& edit)
    : m_cells(cells), m_shifts(sheet.workbook()), m_objects(std::move(objects)) {
    // m_place and the readers refer to entries of m_shifts, so all sheets are added before either
    // is looked up.
    for (const auto& each : sheet.workbook().sheets()) m_shifts.addSheet({.sheet = each.get()});
    m_place = m_shifts.find(sheet);
    for (const SourceSheet& each : m_shifts.sheets()) findReaders(each);
    exchangeState(edit);
}

void CutCells::findReaders(const SourceSheet& sheet) {
    sheet.sheet->cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
        if (cell.hasFormula() && !cell.formula()->isArray() &&
            Reads({*sheet.sheet, row, col}, *cell.formula(), *m_place->sheet, m_cells))
            m_readers.push_back({sheet, {row, col}, cell.formula()});
    });
}

CutFrom CutCells::from() const {
    CutFrom from{*m_place->sheet, m_shifts.partsOf(*m_place, m_cells, *m_place->sheet), {}, {}};
    m_shifts.forEachChange([&](const ReferenceChange& change) { from.since.push_back(change); });
    // A reader whose sheet has been deleted since the cut is left out.
    for (const auto& [sheet, cell, formula] : m_readers)
        if (sheet.sheet) from.readers.push_back({{*sheet.sheet, cell.row, cell.col}, formula});
    return from;
}

std::vector<xlsShapeBase*> CutCells::putBackObjects(xlsSSUndoableEdit& edit) const {
    std::vector<xlsShapeBase*> objects;
    for (const HeldObject& held : m_objects) objects.push_back(&putBackObject(held, edit));
    // The objects come back as they were held, so the shifts since the cut still have to be
    // applied to them.
    m_shifts.forEachChange([&](const ReferenceChange& change) {
        for (xlsShapeBase* object : objects) object->adjustReferences(change, &edit);
    });
    return objects;
}

void CutCells::notePasted(xlsSSUndoableEdit& edit) { exchangeState(edit); }

void CutCells::exchangeState(xlsSSUndoableEdit& edit) {
    // The step holds the shared flag and not `this`, so it may outlive this object. A toggle is
    // its own reverse: the cut sets true, its undo false, its redo true again.
    const auto exchange = [isWaiting = m_isWaiting] { *isWaiting = !*isWaiting; };
    edit.willChange(*m_place->sheet, exchange);
    exchange();
}

}  // namespace kx::sheet
