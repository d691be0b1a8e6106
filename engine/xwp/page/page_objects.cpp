#include "engine/xwp/page/page_objects.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>

#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/compose/line_extent.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

namespace {

constexpr int32_t kRounding = 20, kCellMargins = 240;  // by which tables of word processors are wider
constexpr int32_t kWholeColumn = 5000;

// Nothing for a table that is not in a column.
std::optional<int32_t> RoomOf(const CWpDocument& document, const CFrame& table) {
    const CLine* line = table.m_pAnchorLine;
    if (!line || line->getFrame()->m_nType != FrameType::body) return std::nullopt;
    return getLineIndentAndWidth(document, *line->getFrame(), *line).width;
}

// 0 for a table with a width of its own.
int32_t ShareOfColumn(const CWpDocument& document, const CFrame& table, int32_t room) {
    const int32_t inFile = document.m_pDocFilter ? document.m_pDocFilter->shareOfColumn(table.getId()) : 0;
    const int32_t column = table.m_pAnchorLine->getFrame()->getWidth();
    const bool isAsInFile =
        std::abs(table.getWidth() - MulDivRound(column, inFile, kWholeColumn)) <= kRounding;
    if (inFile > 0 && isAsInFile) return inFile;
    const bool fillsColumn = table.getWidth() >= std::min(room, column) - kRounding;
    return fillsColumn && table.getWidth() <= room + kCellMargins ? kWholeColumn : 0;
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

int32_t PageObjects::distanceFrom(const CFrame& frame, const Place& place) {
    const CPage& page = *frame.m_pPage;
    const VxRect area = place.area == Area::page      ? GetPageRect(page)
                        : place.area == Area::margins ? page.getBodyRect()
                                                      : frame.m_pAnchorLine->getFrame()->m_rcFrame;
    const VxRect& own = frame.m_rcFrame;
    const int32_t before = place.isAcross ? own.left - area.left : own.top - area.top;
    const int32_t behind = place.isAcross ? own.right - area.right : own.bottom - area.bottom;
    return place.isMiddle ? (before + behind) / 2 : behind;
}

void PageObjects::notePlace(const CFrame& frame, bool isAcross) {
    using enum Area;
    const bool isInText = isAcross ? frame.m_nHorzRelative > HorzRelative::margin
                                   : frame.m_nVertRelative > VertRelative::margin;
    const bool isByPage =
        isAcross ? frame.m_nHorzRelative == HorzRelative::page : frame.m_nVertRelative == VertRelative::page;
    if (isInText && !isAcross) return;
    std::vector<Area> areas{column};
    if (!isInText) areas = isByPage ? std::vector{page, margins} : std::vector{margins, page};
    for (const bool isMiddle : {true, false}) {
        for (const Area area : areas) {
            Place place{frame.getId(), area, isAcross, isMiddle, 0};
            const int32_t distance = distanceFrom(frame, place);
            const int32_t size = isAcross ? frame.getWidth() : frame.getHeight();
            const bool isInFarMargin = area == margins && !isMiddle && distance >= size;
            if (std::abs(distance) > kRounding && !isInFarMargin) continue;
            if (isInFarMargin) place.distance = distance;
            return m_places.push_back(place);
        }
    }
}

PageObjects::PageObjects(CWpDocument& document) : m_document(document) {
    if (document.m_bSlides) return;
    for (const CFrame& frame : document.m_Frames) {
        if (!frame.m_pPage || !frame.m_pAnchorLine || !frame.m_pAnchorLine->getFrame()) continue;
        if (IsInHeaderCopy(frame)) continue;
        if (frame.isInline()) {
            const bool isTable = frame.getTable() && !GetPrevTablePart(*frame.getTable());
            const std::optional<int32_t> room = isTable ? RoomOf(document, frame) : std::nullopt;
            const int32_t share = room ? ShareOfColumn(document, frame, *room) : 0;
            if (room && (share > 0 || frame.getWidth() <= *room + kCellMargins))
                m_tables.push_back({.frame = frame.getId(), .room = *room, .share = share});
        } else {
            notePlace(frame, true);
            notePlace(frame, false);
            if (WayOntoPage(frame) == VxPoint()) m_seenWhole.push_back(frame.getId());
        }
    }
}

PageObjects::PageObjects(CWpDocument& document, const CFrame& resized) : m_document(document) {
    if (resized.isInline() || !resized.m_pPage || !resized.m_pAnchorLine ||
        !resized.m_pAnchorLine->getFrame() || IsInHeaderCopy(resized))
        return;
    notePlace(resized, true);
    // One that fills its area stands at the near edge.
    std::erase_if(m_places, [&](const Place& place) {
        const Place farEdge{place.frame, place.area, true, false, 0};
        return place.isMiddle && std::abs(distanceFrom(resized, farEdge)) <= kRounding;
    });
}

void PageObjects::adapt() {
    for (const Table& before : m_tables) {
        CFrame* table = m_document.findFrameById(before.frame);
        const std::optional<int32_t> room = table ? RoomOf(m_document, *table) : std::nullopt;
        if (!room || *room == before.room) continue;
        const bool reachesOut = table->getWidth() > *room && table->m_pPage->m_Setup.getColumnCount(0) > 1;
        if (before.share == 0 && !reachesOut) continue;
        const int32_t more = MulDivRound(*room - before.room, before.share, kWholeColumn);
        const int32_t width = before.share > 0 ? table->getWidth() + more : *room;
        CFrame& whole = WholeFrame(m_document, *table);
        Record(m_document, whole);
        fitTableWidth(m_document, *whole.getTable(), width);
    }
    const auto floating = [this](int32_t id) {
        CFrame* frame = m_document.findFrameById(id);
        return frame && frame->m_pAnchorLine && frame->m_pPage ? frame : nullptr;
    };
    for (const Place& place : m_places) {
        CFrame* frame = floating(place.frame);
        if (!frame) continue;
        const int32_t way = place.distance - distanceFrom(*frame, place);
        Move(m_document, *frame, place.isAcross ? VxPoint(way, 0) : VxPoint(0, way));
    }
    for (const int32_t id : m_seenWhole)
        if (CFrame* frame = floating(id)) Move(m_document, *frame, WayOntoPage(*frame));
}

}  // namespace kx
