/*
 * Keeps tables and floating objects in proportion when page areas change. A PageObjects is made
 * before the change and notes the share of the column that a table fills, the place of an object
 * within its areas and whether it was wholly on its page. After the new layout, adapt() compares
 * that with the new areas and resizes or moves what no longer fits. It keeps frame ids instead of
 * pointers in between, and each altered frame is recorded for undo first.
 */
#include "engine/xwp/page/page_objects.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

// Call this before the frame changes, as it takes the snapshot at once. The selection is restored
// after the frames, since it may lie in the table that they bring back.
void recordForPageSetup(CWpDocument& document, CFrame& frame) {
    CUndoManager* history = GetHistory(document);
    if (!history) return;
    CFrameRefList frames;
    frames.append(&frame);
    history->addRecord(UndoType::pageSetup,
                       MakeSwapRecord([kept = snapshotFrames(document, frames),
                                       caret = document.m_TableSelection->takeSnapshot()](CWpDocument& in) {
                           const bool isDone = kept->undo(in);
                           in.m_TableSelection->restoreSelection(caret);
                           return isDone;
                       }));
}

namespace {

// Shares are counted in these units, so 2500 is half of the column.
constexpr int32_t kWholeColumn = 5000;

// Nothing for a table that is neither in a column nor in a cell, whose width follows the column's.
std::optional<int32_t> RoomOf(const CWpDocument& document, const CFrame& table) {
    const CLine* line = table.m_pAnchorLine;
    const CFrame* holder = line ? line->getFrame() : nullptr;
    const bool isInCell = holder && holder->m_nType == FrameType::cell && !holder->m_bVerticalText;
    if (!isInCell && !(holder && holder->m_nType == FrameType::body)) return std::nullopt;
    return getLineIndentAndWidth(document, *holder, *line).width;
}

// Of tables in cells; 0 for others.
int32_t NestingOf(const CFrame& table) {
    // Climbs from the table to the one whose cell holds it, until the holder isn't a cell. A table
    // in the body gives 0, one in a cell of that table 1.
    int32_t depth = 0;
    for (const CFrame* at = &table; at && at->m_pAnchorLine; ++depth) {
        const CFrame* holder = at->m_pAnchorLine->getFrame();
        if (!holder || !holder->m_pCell) break;
        at = holder->m_pCell->getTableFrame();
    }
    return depth;
}

// 0 for a table with a width of its own.
int32_t ShareOfColumn(const CWpDocument& document, const CFrame& table, int32_t room) {
    // The share from the file counts only while the table still has that width: with 2500 and a
    // column of 9000 it must be about 4500 wide. After a manual change of width, the table counts
    // as full if it reaches across the room or column, and otherwise as having its own width.
    const int32_t inFile =
        document.m_pDocFilter ? document.m_pDocFilter->shareOfColumn(getLastingId(table)) : 0;
    const CFrame& holder = *table.m_pAnchorLine->getFrame();
    const int32_t column = holder.m_nType == FrameType::cell ? room : holder.getWidth();
    const bool isAsInFile =
        std::abs(table.getWidth() - MulDivRound(column, inFile, kWholeColumn)) <= kPlaceRounding;
    if (inFile > 0 && isAsInFile) return inFile;
    const bool fillsColumn = table.getWidth() >= std::min(room, column) - kPlaceRounding;
    return fillsColumn && table.getWidth() <= room + kTableBeyondText ? kWholeColumn : 0;
}

// The frame needs a page and an anchor line within a frame; the callers check this beforehand.
PlaceAreas AreasOf(const CFrame& frame) {
    return {GetPageRect(*frame.m_pPage), frame.m_pPage->getBodyRect(),
            frame.m_pAnchorLine->getFrame()->m_rcFrame};
}

VxPoint WayOntoItsPage(const CFrame& frame) {
    return WayOntoPage(frame.m_rcFrame, GetPageRect(*frame.m_pPage));
}

// Adds the way to the position that the frame names. If the layout put it elsewhere, that position
// is first replaced by the real one: with an origin of 1000 and a left edge at 1200, the frame
// gets 200, and a way of -100 makes it 100. Without this, the move would start from a place where
// the frame never stood.
void Move(CWpDocument& document, CFrame& frame, VxPoint way) {
    if (way == VxPoint()) return;
    recordForPageSetup(document, frame);
    // The layout may have pushed it in from the place that it names, and keeps a table on its page.
    if (const auto origin = way.x != 0 && !TextAxes(frame.m_pAnchorLine->getFrame()).isVertical()
                                ? getHorzOrigin(frame, frame.m_pAnchorLine)
                                : std::nullopt)
        frame.m_nPosX = frame.m_rcFrame.left - *origin;
    const bool isKeptOnPage = frame.getTable() && (frame.m_nVertRelative == VertRelative::page ||
                                                   frame.m_nVertRelative == VertRelative::margin);
    if (const auto origin =
            isKeptOnPage && way.y != 0 ? getVertOrigin(frame, frame.m_pAnchorLine) : std::nullopt)
        frame.m_nPosY = frame.m_rcFrame.top - *origin;
    frame.m_nPosX += way.x;
    frame.m_nPosY += way.y;
    // The new place may call for another anchor, which must be settled before the frame is laid
    // out.
    reanchorFrame(document, frame);
    layOutFrame(document, frame);
}

}  // namespace

PageObjects::PageObjects(CWpDocument& document) : m_document(document) {
    if (document.m_bSlides) return;
    for (const CFrame& frame : document.m_Frames) {
        if (!frame.m_pPage || !frame.m_pAnchorLine || !frame.m_pAnchorLine->getFrame()) continue;
        if (isInHeader(frame)) continue;  // its place is that of the section's (header_objects.h)
        if (frame.isInline()) {
            // Of a table divided among pages only the first part is noted, so that it isn't
            // resized once for each part.
            const bool isTable = frame.getTable() && !GetPrevTablePart(*frame.getTable());
            const std::optional<int32_t> room = isTable ? RoomOf(document, frame) : std::nullopt;
            const int32_t share = room ? ShareOfColumn(document, frame, *room) : 0;
            // A table with its own width that already reached out beyond the room is left out, so
            // a later change doesn't shrink it.
            if (room && (share > 0 || frame.getWidth() <= *room + kTableBeyondText))
                m_tables.push_back(
                    {.frame = frame.getId(), .nesting = NestingOf(frame), .room = *room, .share = share});
        } else {
            // Each direction has a place of its own, so an object can have up to two entries.
            for (const bool isAcross : {true, false}) {
                if (auto place = ObjectPlace::find(frame, frame.m_rcFrame, AreasOf(frame), isAcross))
                    m_places.emplace_back(frame.getId(), *place);
            }
            // Objects that already extended beyond the page are not noted, and so are not pushed
            // onto it later.
            if (WayOntoItsPage(frame) == VxPoint()) m_seenWhole.push_back(frame.getId());
        }
    }
    // Outer tables first: resizing one changes the cells, and with them the room of the tables
    // inside.
    std::ranges::stable_sort(m_tables, {}, &Table::nesting);
}

PageObjects::PageObjects(CWpDocument& document, const CFrame& resized) : m_document(document) {
    if (resized.isInline() || !resized.m_pPage || !resized.m_pAnchorLine ||
        !resized.m_pAnchorLine->getFrame() || isInHeader(resized))
        return;
    const PlaceAreas areas = AreasOf(resized);
    const auto place = ObjectPlace::find(resized, resized.m_rcFrame, areas, true);
    // One that fills its area stands at the near edge.
    if (place && !place->isFilledBy(resized.m_rcFrame, areas)) m_places.emplace_back(resized.getId(), *place);
}

void PageObjects::adapt() {
    for (const Table& before : m_tables) {
        CFrame* table = m_document.findFrameById(before.frame);
        const std::optional<int32_t> room = table ? RoomOf(m_document, *table) : std::nullopt;
        if (!room || *room == before.room) continue;
        // A table with its own width may extend beyond its room where nothing stands beside it. In
        // a cell or next to another column it would cover something, so there it is narrowed to
        // the room.
        const bool hasNeighbour = before.nesting > 0 || table->m_pPage->m_Setup.getColumnCount(0) > 1;
        const bool reachesOut = hasNeighbour && table->getWidth() > *room;
        if (before.share == 0 && !reachesOut) continue;
        // Only the difference is added: if the room shrinks from 9000 to 8000, a table with share
        // 2500 goes from 4500 to 4000. A small deviation from the exact share is thus kept.
        const int32_t more = MulDivRound(*room - before.room, before.share, kWholeColumn);
        const int32_t width = before.share > 0 ? table->getWidth() + more : *room;
        // The found frame may be just one part of a divided table, while record and new width
        // concern the whole.
        CFrame& whole = WholeFrame(m_document, *table);
        recordForPageSetup(m_document, whole);
        fitTableWidth(m_document, *whole.getTable(), width);
    }
    // Looked up anew each time, because resizing tables or moving other frames may have replaced
    // or removed a frame.
    const auto floating = [this](int32_t id) {
        CFrame* frame = m_document.findFrameById(id);
        return frame && frame->m_pAnchorLine && frame->m_pPage ? frame : nullptr;
    };
    for (const auto& [id, place] : m_places) {
        if (CFrame* frame = floating(id))
            Move(m_document, *frame, place.wayTo(frame->m_rcFrame, AreasOf(*frame)));
    }
    // Comes last, since the moves above may have carried an object over the edge of its page.
    for (const int32_t id : m_seenWhole)
        if (CFrame* frame = floating(id)) Move(m_document, *frame, WayOntoItsPage(*frame));
}

}  // namespace kx
