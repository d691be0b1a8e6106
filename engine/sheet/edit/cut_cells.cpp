#include "engine/sheet/edit/cut_cells.h"

#include "engine/sheet/edit/undo_record.h"

namespace kx::sheet {

CutCells::CutCells(xlsSheet& sheet, const xlsCellRange& cells, xlsSSUndoableEdit& edit)
    : m_cells(cells), m_shifts(sheet.workbook()), m_place(&m_shifts.addSheet({.sheet = &sheet})) {
    exchangeState(edit);
}

CutFrom CutCells::from() const {
    CutFrom from{*m_place->sheet, {{m_cells, m_cells}}, {}};
    m_shifts.forEachChange([&](const ReferenceChange& change) {
        from.since.push_back(change);
        std::vector<CutFrom::Part> parts;
        for (const auto& [before, today] : from.parts) {
            for (const xlsCellRange& part : change.unbrokenParts(from.sheet, today)) {
                const auto place = change.adjustRange(from.sheet, part);
                if (!place || place->sheet != &from.sheet) continue;
                xlsCellRange origin = part;
                origin.offset(before.firstRow - today.firstRow, before.firstCol - today.firstCol);
                parts.push_back({origin, place->range});
            }
        }
        from.parts = std::move(parts);
    });
    return from;
}

void CutCells::notePasted(xlsSSUndoableEdit& edit) { exchangeState(edit); }

void CutCells::exchangeState(xlsSSUndoableEdit& edit) {
    const auto exchange = [isWaiting = m_isWaiting] { *isWaiting = !*isWaiting; };
    edit.willChange(*m_place->sheet, exchange);
    exchange();
}

}  // namespace kx::sheet
