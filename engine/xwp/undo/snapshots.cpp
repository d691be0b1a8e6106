/*
 * Copies what a change is about to alter, so that records can put it back. Frames are cloned into
 * entries that name their neighbour in the list by id, their page by number and their anchor by a
 * stored position. Blocks of table cells become spans of row, first cell and count, found from a
 * rectangle or from the selected cells, and the look of a single cell is copied with its frame.
 */
#include "engine/xwp/undo/snapshots.h"

#include <algorithm>
#include <utility>

#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_selection.h"

namespace kx {

// ---- Frames

static CLocation PlaceOfAnchor(const CFrame& frame, bool beforePictures) {
    // For a picture frame with its anchor at index 5, the place before it is index 4. At index 0
    // it is the last cell of the line before, or index 0 there if that line is empty; without such
    // a line the place stays as it is.
    CLocation place(frame.m_pAnchorLine, frame.m_nAnchorIndex);
    if (!place.line || !frame.m_bPictureFrame || !beforePictures) return place;
    if (place.index > 0) {
        --place.index;
    } else if (CLine* previous = place.line->getPrevLine()) {
        place.set(previous, std::max(previous->getCharCount() - 1, 0));
    }
    return place;
}

bool CUndoFrameList::fill(const CFrameRefList& frames, bool beforePictures) {
    m_Entries.clear();
    for (const CFrame* frame : frames) {
        Entry entry;
        entry.isAnchored = frame->isInline();
        if (entry.isAnchored) {
            const CLocation place = PlaceOfAnchor(*frame, beforePictures);
            const CFrame* holder = place.line ? place.line->getFrame() : nullptr;
            if (!holder || !entry.anchor.set(frame->getOwnerDocument(), holder, place.line, place.index)) {
                return false;
            }
        }
        if (const CFrame* before = frame->getPrevInList()) entry.beforeId = before->getId();
        if (frame->m_pPage) entry.pageNumber = frame->m_pPage->m_nPageNumber;
        entry.frame = frame->clone();
        m_Entries.push_back(std::move(entry));
    }
    return true;
}

// ---- Tables

CTableRowSpans CTableRowSpans::fromRect(const std::vector<std::vector<CFrame*>>& table, const VxRect& rect) {
    CTableRowSpans spans;
    for (size_t row = 0; row < table.size(); ++row) {
        TableRowSpan span{static_cast<int32_t>(row)};
        for (size_t cell = 0; cell < table[row].size(); ++cell) {
            VxRect common;
            if (!common.intersectStrict(table[row][cell]->m_rcFrame, rect)) continue;
            if (span.cellCount == 0) span.firstCell = static_cast<int32_t>(cell);
            // Counts from the first touched cell up to this one, so a cell between two touched
            // ones is included: if cells 1 and 3 are touched, firstCell is 1 and cellCount is 3.
            span.cellCount = static_cast<int32_t>(cell) - span.firstCell + 1;
        }
        if (span.cellCount > 0) spans.m_Rows.push_back(span);
    }
    return spans;
}

CTableRowSpans CTableRowSpans::fromSelection(const CTableSelection& selection) {
    const CTable* table = selection.getTable();
    return table ? fromRect(table->getRowFrames(), selection.getRect()) : CTableRowSpans();
}

CTableRowSpans CTableRowSpans::fromRows(const CTableSelection& selection) {
    CTableRowSpans spans;
    const CTable* table = selection.getTable();
    if (!table) return spans;
    const auto rows = table->getRowFrames();
    for (const std::vector<CFrame*>& selected : selection.getSelectedRows()) {
        if (selected.empty()) continue;
        for (size_t row = 0; row < rows.size(); ++row) {
            // The row is found by its first selected cell alone, and the count is that of the
            // selected cells, so these must stand side by side in the row.
            auto first = std::find(rows[row].begin(), rows[row].end(), selected.front());
            if (first == rows[row].end()) continue;
            spans.m_Rows.push_back({static_cast<int32_t>(row),
                                    static_cast<int32_t>(first - rows[row].begin()),
                                    static_cast<int32_t>(selected.size())});
        }
    }
    return spans;
}

void CUndoCellContent::fill(const CTableCell& cell) {
    m_Borders = cell.getBorders();
    m_Diagonals = cell.getDiagonals();
    m_pFrame = cell.getFrame() ? cell.getFrame()->clone() : nullptr;
    if (m_pFrame) m_pFrame->takeLineList();
}

}  // namespace kx
