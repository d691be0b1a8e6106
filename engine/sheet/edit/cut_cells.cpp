#include "engine/sheet/edit/cut_cells.h"

#include "engine/sheet/edit/undo_record.h"

namespace kx::sheet {

CutCells::CutCells(xlsSheet& sheet, const xlsCellRange& cells, xlsSSUndoableEdit& edit)
    : m_cells(cells), m_shifts(sheet.workbook()), m_place(&m_shifts.addSheet({.sheet = &sheet})) {
    exchangeState(edit);
}

CutFrom CutCells::from() const {
    CutFrom from{*m_place->sheet, m_shifts.partsOf(*m_place, m_cells, *m_place->sheet), {}};
    m_shifts.forEachChange([&](const ReferenceChange& change) { from.since.push_back(change); });
    return from;
}

void CutCells::notePasted(xlsSSUndoableEdit& edit) { exchangeState(edit); }

void CutCells::exchangeState(xlsSSUndoableEdit& edit) {
    const auto exchange = [isWaiting = m_isWaiting] { *isWaiting = !*isWaiting; };
    edit.willChange(*m_place->sheet, exchange);
    exchange();
}

}  // namespace kx::sheet
