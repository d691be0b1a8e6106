/*
 * Puts a floating table into the text once it is higher than the body column that holds its
 * anchor, and records that. The search goes outwards from a frame through the tables around it and
 * changes at most one table per call. Exchanging the mode and the distances twice gives the first
 * state again, so the edit and its record share one function.
 */
#include "engine/xwp/undo/tall_tables.h"

#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

static bool IsTooHighToFloat(const CWpDocument& document, const CFrame& table) {
    const CFrame* column = table.m_pAnchorLine ? table.m_pAnchorLine->getFrame() : nullptr;
    return !table.isInline() && !document.m_bSlides && !document.m_bContinuousView && column &&
           column->m_nType == FrameType::body && !column->m_bVerticalText &&
           table.getHeight() > column->getHeight();
}

// In the text, there is none around a table. Undo and redo leave the caret where it is: it is for the edit
// itself to place it.
static bool ExchangeFloating(CWpDocument& document, int32_t tableId, FrameInsets& distances) {
    CFrame* found = findLastingFrame(document, tableId);
    if (!found) return false;
    CFrame& table = WholeFrame(document, *found);
    table.m_nInlineMode = table.isInline() ? CFrame::kFloating : CFrame::kInline;
    // The caller gets the old distances back, which the next exchange needs to restore them.
    std::swap(table.m_rcWrapDist, distances);
    layOutFrame(document, table);
    return true;
}

void keepTablesDivisible(CWpDocument& document, const CFrame* frame) {
    CUndoManager* history = GetHistory(document);
    constexpr int kMaxNesting = 100;
    const CFrame* at = frame;
    for (int depth = 0; history && at && depth < kMaxNesting; ++depth) {
        if (at->m_pCell) at = at->m_pCell->getTableFrame();
        if (!at || !at->getTable()) return;
        if (IsTooHighToFloat(document, *at)) {
            const int32_t id = getLastingId(*at);
            FrameInsets distances{};
            ExchangeFloating(document, id, distances);
            // Captured after the exchange, so the record starts with the distances that the table
            // had while floating. It is mutable because each run swaps its own copy.
            history->addRecord(UndoType::wrapping, MakeSwapRecord([=](CWpDocument& edited) mutable {
                                   return ExchangeFloating(edited, id, distances);
                               }));
            return;
        }
        // The frame with the anchor may be a cell of an outer table, which is checked next.
        at = at->m_pAnchorLine ? at->m_pAnchorLine->getFrame() : nullptr;
    }
}

}  // namespace kx
