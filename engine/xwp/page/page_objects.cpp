#include "engine/xwp/page/page_objects.h"

#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

// Nothing for a table that is not in a column.
std::optional<int32_t> RoomOf(const CWpDocument& document, const CFrame& table) {
    const CLine* line = table.m_pAnchorLine;
    if (!line || line->getFrame()->m_nType != FrameType::body) return std::nullopt;
    return getLineIndentAndWidth(document, *line->getFrame(), *line).width;
}

// How far it is from the middle of the page, of the room between the margins, or of its column.
int32_t DistanceFromMiddle(const CFrame& frame) {
    const CPage& page = *frame.m_pPage;
    const VxRect column = frame.m_pAnchorLine->getFrame()->m_rcFrame;
    const auto [left, right] =
        frame.m_nHorzRelative == HorzRelative::page ? std::pair(0, page.m_Size.width)
        : frame.m_nHorzRelative == HorzRelative::margin
            ? std::pair(page.m_Setup.marginLeft, page.m_Size.width - page.m_Setup.marginRight)
            : std::pair(column.left, column.right);
    return (frame.m_rcFrame.left + frame.m_rcFrame.right - left - right) / 2;
}

// How far it must move to be on its page.
VxPoint WayOntoPage(const CFrame& frame) {
    VxPoint way = keepOnPage(frame.m_rcFrame, *frame.m_pPage).topLeft();
    return way -= frame.m_rcFrame.topLeft();
}

// The layout makes these copies anew for each page.
bool IsInHeaderCopy(const CFrame& frame) {
    const FrameType outermost = getOutermostFrame(frame).m_nType;
    return outermost == FrameType::header || outermost == FrameType::footer;
}

// Undo leaves the caret where it was.
void Record(CWpDocument& document, CFrame& frame) {
    CUndoManager* history = GetHistory(document);
    if (!history) return;
    CFrameRefList frames;
    frames.append(&frame);
    history->addRecord(UndoType::pageSetup,
                       MakeSwapRecord([kept = snapshotFrames(frames),
                                       caret = document.m_TableSelection->takeSnapshot()](CWpDocument& in) {
                           const bool isDone = kept->undo(in);
                           in.m_TableSelection->restoreSelection(caret);
                           return isDone;
                       }));
}

void Move(CWpDocument& document, CFrame& frame, VxPoint way) {
    if (way == VxPoint()) return;
    Record(document, frame);
    frame.m_nPosX += way.x;
    frame.m_nPosY += way.y;
    reanchorFrame(document, frame);
    layOutFrame(document, frame);
}

}  // namespace

PageObjects::PageObjects(CWpDocument& document) : m_document(document) {
    constexpr int32_t kRounding = 20, kCellMargins = 240;  // by which tables of word processors are wider
    if (document.m_bSlides) return;
    for (const CFrame& frame : document.m_Frames) {
        if (!frame.m_pPage || !frame.m_pAnchorLine || !frame.m_pAnchorLine->getFrame()) continue;
        if (IsInHeaderCopy(frame)) continue;
        if (frame.isInline()) {
            const bool isTable = frame.getTable() && !GetPrevTablePart(*frame.getTable());
            const std::optional<int32_t> room = isTable ? RoomOf(document, frame) : std::nullopt;
            if (!room || frame.getWidth() > *room + kCellMargins) continue;
            const bool fillsColumn = frame.getWidth() >= *room - kRounding;
            m_tables.push_back({.frame = frame.getId(), .room = *room, .fillsColumn = fillsColumn});
        } else {
            if (std::abs(DistanceFromMiddle(frame)) <= kRounding) m_centred.push_back(frame.getId());
            if (WayOntoPage(frame) == VxPoint()) m_seenWhole.push_back(frame.getId());
        }
    }
}

void PageObjects::adapt() {
    for (const Table& before : m_tables) {
        CFrame* table = m_document.findFrameById(before.frame);
        const std::optional<int32_t> room = table ? RoomOf(m_document, *table) : std::nullopt;
        if (!room || *room == before.room) continue;
        const bool reachesOut = table->getWidth() > *room && table->m_pPage->m_Setup.getColumnCount(0) > 1;
        if (!before.fillsColumn && !reachesOut) continue;
        const int32_t width = before.fillsColumn ? table->getWidth() + *room - before.room : *room;
        CFrame& whole = WholeFrame(m_document, *table);
        Record(m_document, whole);
        fitTableWidth(m_document, *whole.getTable(), width);
    }
    const auto floating = [this](int32_t id) {
        CFrame* frame = m_document.findFrameById(id);
        return frame && frame->m_pAnchorLine && frame->m_pPage ? frame : nullptr;
    };
    for (const int32_t id : m_centred)
        if (CFrame* frame = floating(id)) Move(m_document, *frame, {-DistanceFromMiddle(*frame), 0});
    for (const int32_t id : m_seenWhole)
        if (CFrame* frame = floating(id)) Move(m_document, *frame, WayOntoPage(*frame));
}

}  // namespace kx
