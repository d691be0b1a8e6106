#include "engine/xwp/page/shared_tables.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/edit/page_text.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/table_seams.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

namespace {

// Whole rows, from the first cell to the last. The ids of these stay valid while text is laid out.
struct Rows {
    int32_t firstCell = 0;  // 0 for none
    int32_t lastCell = 0;
};

CTable* TableAt(const CWpDocument& document, const CLine& line) {
    const CFrame* frame = line.getFirstChar()->getAnchoredFrame(&document);
    return frame ? frame->getTable() : nullptr;
}

bool BeginsHere(const CTableRow& row) {
    return std::ranges::none_of(row, [](const CTableCell& cell) { return cell.hasPrevPiece(); });
}

// One that reaches into no other row, if there is one.
const CTableCell& LowestCellOf(const CTableRow& row) {
    const CTableCell* lowest = row.getFirst();
    for (const CTableCell& cell : row)
        if (std::pair(cell.hasNextPiece(), cell.getHeight()) <
            std::pair(lowest->hasNextPiece(), lowest->getHeight()))
            lowest = &cell;
    return *lowest;
}

Rows RowsFrom(const CTable* part, int32_t lastPage) {
    Rows rows;
    for (; part && part->getPage()->m_nPageNumber <= lastPage; part = GetNextTablePart(*part)) {
        for (const CTableRow& row : *part) {
            if (row.isEmpty() || !BeginsHere(row)) continue;
            rows.lastCell = LowestCellOf(row).getFrame()->getId();
            if (rows.firstCell == 0) rows.firstCell = rows.lastCell;
        }
    }
    return rows;
}

bool DeleteRows(CWpDocument& document, const Rows& rows) {
    const CFrame* const first = document.findFrameById(rows.firstCell);
    const CFrame* const last = document.findFrameById(rows.lastCell);
    if (!first || !first->m_pCell || !last || !last->m_pCell) return false;
    document.m_TableSelection->select(*first->m_pCell, *last->m_pCell, CTableSelection::Shape::rows);
    const bool isDone = deleteRowsOrColumns(document, Band::rows);
    document.m_TableSelection->leaveCellSelection();
    return isDone;
}

}  // namespace

bool deletePagesOfSharedTables(CWpDocument& document, int32_t first, int32_t last) {
    const CPageList& pages = document.getActivePages();
    CLine* top = pages.getPage(first)->getFirstLine();
    CLine* end = BeforeEndnotes(pages.getPage(last)->getLastLine());
    if (!top || !end) return false;

    const UndoGroup step(document);
    Rows above, below;
    const CTable* const shared = isBetweenTableParts({top, 0}) ? TableAt(document, *top) : nullptr;
    if (shared) {
        above = RowsFrom(shared, last);
        while (top != end && isBetweenTableParts({top, top->getCharCount()})) top = top->getNextLine();
        top = top == end ? nullptr : top->getNextLine();
    }
    CLocation endOfText(end, end->getCharCount());
    if (top && isBetweenTableParts(endOfText)) {
        while (isBetweenTableParts({end, 0})) end = end->getPrevLine();
        below = RowsFrom(TableAt(document, *end), last);
        endOfText = {end, 0};
    } else if (!end->getNextLine()) {
        --endOfText.index;  // a document ends with a paragraph
    }
    bool isChanged = DeleteRows(document, below);
    if (top && !endOfText.isSamePosition({top, 0}))
        isChanged |= deleteRange(document, {{top, 0}, endOfText}).isValid();
    return DeleteRows(document, above) || isChanged;
}

}  // namespace kx
