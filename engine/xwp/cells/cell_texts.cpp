/*
 * Finds cells by their lasting ids and turns them into text ranges, lists of ids or a selection.
 * The lookups by id go through the table selection, so a command can keep ids across its edits and
 * fetch the cell anew just before it is used.
 */
#include "engine/xwp/cells/cell_texts.h"

#include <utility>

#include "engine/xwp/cells/table_edit.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

CTableCell* FindCell(const CWpDocument& document, int32_t id) {
    return document.m_TableSelection->findCell(id);
}

CTableCell& CellOf(CWpDocument& document, int32_t id) { return *FindCell(document, id); }

CRange TextOf(CWpDocument& document, int32_t id) {
    CLine* first = getCellFirstLine(CellOf(document, id));
    // A cell without a line gives a default range, so callers have to be ready for one that
    // HasText denies.
    return first ? CRange({first, 0}, getFlowAt({first, 0}).end) : CRange();
}

bool HasText(const CRange& text) { return text.isValid() && text.getState() != CRange::State::empty; }

void placeCaretAtCellStart(CWpDocument& document, int32_t id) {
    editTextAt(document, TextOf(document, id).start);
}

std::vector<int32_t> IdsOf(const std::vector<GridCell>& cells) {
    std::vector<int32_t> ids;
    for (const GridCell& at : cells) ids.push_back(GetCellId(*at.cell));
    return ids;
}

CellRows RowsOf(const std::vector<GridCell>& cells) {
    CellRows rows;
    int32_t top = -1;
    for (const GridCell& at : cells) {
        // A new row begins whenever the top edge changes, so the cells must come sorted by it:
        // tops of 0, 0 and 500 give two rows. A merged cell is listed just in the row where it
        // begins.
        if (std::exchange(top, at.rect.top) != top) rows.emplace_back();
        rows.back().push_back(GetCellId(*at.cell));
    }
    return rows;
}

CellBlock CurrentBlock(CWpDocument& document) {
    CTable* table = GetEditedTable(document);
    return table ? document.m_TableSelection->getBlock(TableGrid(*table)) : CellBlock();
}

void SelectCells(CWpDocument& document, int32_t anchor, int32_t focus) {
    CTableCell *first = FindCell(document, anchor), *last = FindCell(document, focus);
    // If one of the two is gone, the selection stays as it is.
    if (first && last) document.m_TableSelection->selectChanged(*first, *last);
}

}  // namespace kx
