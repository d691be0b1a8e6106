#include "engine/sheet/edit/cut_cells.h"

#include "engine/sheet/edit/undo_record.h"

namespace kx::sheet {

CutCells::CutCells(xlsSheet& sheet, const xlsCellRange& cells, xlsSSUndoableEdit& edit)
    : m_cells(cells), m_shifts(sheet.workbook()), m_place(&m_shifts.addSheet({.sheet = &sheet})) {
    exchangeState(edit);
}

CutFrom CutCells::from() const {
    CutFrom from{*m_place->sheet, {}, {}};
    const std::optional<SourceCells::Place> today = m_shifts.placeOf(*m_place, m_cells);
    if (today && today->range.getRowCount() == m_cells.getRowCount() &&
        today->range.getColCount() == m_cells.getColCount())
        from.cells = today->range;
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
