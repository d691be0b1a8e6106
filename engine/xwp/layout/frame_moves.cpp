#include "engine/xwp/layout/frame_moves.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

static bool HoldsNothing(const CFrame& frame) {
    return !frame.getChildren() && !frame.getTable() && !frame.getTextBody();
}

void moveFrameBy(CWpDocument&, CPage* page, CFrame& frame, int32_t dx, int32_t dy) {
    if (dx == 0 && dy == 0 && frame.m_pPage == page) return;
    auto move = [&](CFrame& moved) {
        moved.m_pPage = page;
        VxRect& rect = moved.m_rcFrame;
        rect = {WrapAdd(rect.left, dx), WrapAdd(rect.top, dy), WrapAdd(rect.right, dx),
                WrapAdd(rect.bottom, dy)};
    };
    move(frame);
    if (HoldsNothing(frame)) return;
    for (CFrame* held : frame.getHeldFrames()) move(*held);
}

void moveFrameTo(CWpDocument& document, CPage* page, CFrame& frame, VxPoint topLeft) {
    topLeft -= frame.m_rcFrame.topLeft();
    moveFrameBy(document, page, frame, topLeft.x, topLeft.y);
}

void reanchorFrame(CWpDocument& document, CFrame& frame) {
    CLine* line = frame.m_pAnchorLine;
    if (!line || frame.isInline()) return;
    moveFrameTo(document, line->getPage(), frame, computeAnchoredFrameRect(frame, *line).topLeft());
}

bool moveAnchoredFrames(CWpDocument& document, const CTextCharArray& cells, CFrameList& target) {
    bool moved = false;
    for (const CTextChar& cell : cells) {
        CFrame* frame = cell.getAnchoredFrame(&document);
        if (!frame || frame->getOwnerList() != &document.m_Frames) continue;
        target.insertByZOrder(document.m_Frames.unlink(*frame), CFrameList::kTop);
        moved = true;
    }
    return moved;
}

void removeAnchoredFrames(CWpDocument& document, CFrame& frame) {
    std::vector<CFrame*> going = frame.getHeldFrames();
    going.push_back(&frame);
    for (CLocation* place : document.m_TrackedPlaces) {
        if (!place->line || std::ranges::find(going, place->line->getFrame()) == going.end()) continue;
        CLine* start = getFirstLine(document);
        *place = CLocation(start && start->getFrame() != &frame ? start : nullptr, 0);
    }
    for (const CFrame* gone : going) {
        document.m_ObjectSelection.remove(gone);
        document.m_FieldList->takeFrameHyperlink(*gone);
    }

    // Cells and members are destroyed with their table or group, so they are excluded first.
    std::erase_if(going, [&](const CFrame* held) {
        return held == &frame || held->getOwnerList() != &document.m_Frames;
    });
    for (CFrame* held : going) document.m_Frames.remove(*held);
}

}  // namespace kx
