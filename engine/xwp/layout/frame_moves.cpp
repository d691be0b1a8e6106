/*
 * Rewrites the rectangles and page pointers of a frame and of what it holds, but composes no text.
 * The other moves end in moveFrameBy, which works through a list that grows as it goes: each frame
 * found inside a moved one is added with a displacement derived from its holder's.
 */
#include "engine/xwp/layout/frame_moves.h"

#include <algorithm>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frames_in.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

// How a frame moves along with the text that holds its anchor. One at a fixed place on the page stays there,
// unless it is kept inside that text.
static VxPoint moveWithText(const CFrame& frame, const CFrame& text, VxPoint by) {
    if (!frame.m_pAnchorLine || frame.isInline()) return by;
    bool staysX =
        frame.m_nHorzRelative == HorzRelative::page || frame.m_nHorzRelative == HorzRelative::margin;
    bool staysY =
        frame.m_nVertRelative == VertRelative::page || frame.m_nVertRelative == VertRelative::margin;
    if (!staysX && !staysY) return by;
    // The flags are set in terms of the text's directions, so in vertical text they trade places
    // before they select page coordinates.
    if (TextAxes(&text).isVertical()) std::swap(staysX, staysY);
    // moveFrameBy has already updated the holder here. A coordinate that stays gets the distance
    // to its computed place, which need not be 0.
    VxPoint toPlace = computeAnchoredFrameRect(frame, *frame.m_pAnchorLine).topLeft();
    toPlace -= frame.m_rcFrame.topLeft();
    return {staysX ? toPlace.x : by.x, staysY ? toPlace.y : by.y};
}

void moveFrameBy(const CWpDocument& document, CPage* page, CFrame& frame, int32_t dx, int32_t dy) {
    // A zero distance still goes on when the page differs, because the held frames need the new
    // page too.
    if (dx == 0 && dy == 0 && frame.m_pPage == page) return;
    std::vector<std::pair<CFrame*, VxPoint>> moving{{&frame, {dx, dy}}};
    // Each frame enters the list once, so none moves twice and frames anchored in each other
    // cannot loop forever.
    std::unordered_set<const CFrame*> known{&frame};
    for (size_t i = 0; i < moving.size(); ++i) {
        CFrame& moved = *moving[i].first;
        // This is a copy because emplace_back below may reallocate the list.
        const VxPoint by = moving[i].second;
        VxRect& rect = moved.m_rcFrame;
        moved.m_pPage = page;
        rect = {WrapAdd(rect.left, by.x), WrapAdd(rect.top, by.y), WrapAdd(rect.right, by.x),
                WrapAdd(rect.bottom, by.y)};
        forEachFrameIn(document, moved, [&](CFrame& held) {
            if (known.insert(&held).second) moving.emplace_back(&held, moveWithText(held, moved, by));
        });
    }
}

void moveFrameTo(CWpDocument& document, CPage* page, CFrame& frame, VxPoint topLeft) {
    // From here on this is a distance: from (100, 200) to (150, 180) it becomes (50, -20).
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
        // Only frames in the document's own list can be unlinked from it.
        if (!frame || frame->getOwnerList() != &document.m_Frames) continue;
        target.insertByZOrder(document.m_Frames.unlink(*frame), CFrameList::kTop);
        moved = true;
    }
    return moved;
}

void removeAnchoredFrames(CWpDocument& document, CFrame& frame) {
    std::vector<CFrame*> going = frame.getHeldFrames(document);
    going.push_back(&frame);
    // Tracked places are reset while the lines still exist, since getFrame is called on them.
    for (CLocation* place : TrackedPlace::all()) {
        if (!place->line || std::ranges::find(going, place->line->getFrame()) == going.end()) continue;
        CLine* start = getFirstLine(document);
        *place = CLocation(start && start->getFrame() != &frame ? start : nullptr, 0);
    }
    for (const CFrame* gone : going) document.m_FieldList->takeFrameHyperlink(*gone);

    // Cells and members are destroyed with their table or group, so they are excluded first.
    std::erase_if(going, [&](const CFrame* held) {
        // The frame itself is left for the caller to destroy.
        return held == &frame || held->getOwnerList() != &document.m_Frames;
    });
    for (CFrame* held : going) document.m_Frames.remove(*held);
}

}  // namespace kx
