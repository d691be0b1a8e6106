/*
 * Changes how the selected floating frames lie over each other, and joins them into groups or
 * takes groups apart. A z-order command is checked by planning the move, recorded for undo, and
 * carried out within the owner list, with the plan made anew before each frame moves. Grouping
 * first takes the anchors off, then lets a record do the work: the same toggle runs for the
 * command and for undo, and whether the record owns the empty group tells which way it goes.
 * Anchors are set again only after that.
 */
#include "engine/xwp/object/arrange.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/undo/frame_records.h"
#include "engine/xwp/undo/undo_manager.h"

namespace kx {

// ---- Order

namespace {

enum class Toward : uint8_t { back, front };

// A move in the z-order: to the other side of the text, past another frame, or both.
struct Restacking {
    bool behindText = false;
    CFrame* past = nullptr;
};

CFrame* Neighbour(const CFrame& frame, Toward toward) {
    return toward == Toward::front ? frame.getNextInList() : frame.getPrevInList();
}

// Finds the outermost frame that is not selected, as the selected ones at that end have already
// arrived. The walk inward ends at the frame itself at the latest, which means there is nothing to
// pass: null.
Restacking PlanJump(const CWpDocument& document, const CFrame& frame, Toward toward) {
    const CFrameList& frames = *frame.getOwnerList();
    CFrame* end = toward == Toward::front ? frames.getLast() : frames.getFirst();
    const Toward inward = toward == Toward::front ? Toward::back : Toward::front;
    while (end != &frame && document.m_ObjectSelection.indexOf(end) >= 0) end = Neighbour(*end, inward);
    return {toward == Toward::back && !document.m_bSlides, end == &frame ? nullptr : end};
}

// Looks for the nearest overlapping, unselected frame on the same page and side of the text. Only
// when there is none may the frame change sides, with its place in the list kept: one in front of
// the text, sent backward with nothing below it, goes behind the text.
Restacking PlanStep(const CWpDocument& document, const CFrame& frame, Toward toward) {
    for (CFrame* other = Neighbour(frame, toward); other; other = Neighbour(*other, toward)) {
        const bool isRival = other->m_pPage == frame.m_pPage && other->m_bBehindText == frame.m_bBehindText &&
                             !other->isInline() && document.m_ObjectSelection.indexOf(other) < 0;
        if (isRival && other->m_rcFrame.intersects(frame.m_rcFrame)) return {frame.m_bBehindText, other};
    }
    return {toward == Toward::back && !document.m_bSlides};
}

template <typename Plan>
bool Restack(CWpDocument& document, UndoType type, Toward toward, Plan plan) {
    const CFrameSelection& selection = document.m_ObjectSelection;
    auto changes = [&](const CFrame* frame) {
        const Restacking next = plan(document, *frame, toward);
        return next.past || next.behindText != frame->m_bBehindText;
    };
    // An empty selection is refused here too, because none of its frames changes, so getFirstFrame
    // below finds one.
    if (!IsEditable(document) || CFrameRefList(selection).anyWrapped() ||
        std::ranges::any_of(selection, &CFrame::isInline) || std::ranges::none_of(selection, changes)) {
        return false;
    }
    const UndoGroup step(document);
    // Has to be recorded while the list is still in its old order.
    recordFrameOrder(document, type, *selection.getFirstFrame()->m_pPage);
    // The frames keep their order among themselves: the last in the list leads the way.
    std::vector<CFrame*> waiting;
    // The frame passed in is ignored: each call takes the next one by z-order, so this counts on
    // one call for each selected frame. With A and C selected in A B C D, to the front, C goes
    // first, A B D C, then A lands right after D: B D A C.
    return changeSelectedFrames(document, type, [&](CFrame&) {
        if (waiting.empty()) {
            waiting.assign(selection.begin(), selection.end());
            std::ranges::sort(waiting, {}, &CFrame::getZOrderIndex);
            if (toward == Toward::back) std::ranges::reverse(waiting);
        }
        CFrame& frame = *waiting.back();
        waiting.pop_back();
        // Planned anew, as the frames moved before this one have changed the neighbours.
        const auto [behindText, past] = plan(document, frame, toward);
        frame.m_bBehindText = behindText;
        if (!past) return;
        CFrameList& frames = *frame.getOwnerList();
        if (toward == Toward::front) {
            frames.insertAfter(past, frames.unlink(frame));
        } else {
            frames.insertBefore(past, frames.unlink(frame));
        }
    });
}

}  // namespace

bool bringToFront(CWpDocument& document) {
    return Restack(document, UndoType::toFront, Toward::front, PlanJump);
}
bool sendToBack(CWpDocument& document) { return Restack(document, UndoType::toBack, Toward::back, PlanJump); }
bool bringForward(CWpDocument& document) {
    return Restack(document, UndoType::forward, Toward::front, PlanStep);
}
bool sendBackward(CWpDocument& document) {
    return Restack(document, UndoType::backward, Toward::back, PlanStep);
}

// ---- Groups

namespace {

// Owns the empty group while its members are ungrouped in the document. Neither the group nor the members
// have an anchor.
class CGroupRecord final : public CUndoRecord {
public:
    // For a new group, at the z-order position of one of its members.
    CGroupRecord(std::unique_ptr<CFrame> group, std::vector<int32_t> members, int32_t place)
        : m_id(getLastingId(*group)),
          m_empty(std::move(group)),
          m_members(std::move(members)),
          m_place(place) {}
    explicit CGroupRecord(const CFrame& group) : m_id(getLastingId(group)) {}

    bool undo(CWpDocument& document) override {
        finishEdit(document);
        document.m_ObjectSelection.clear();
        return toggle(document);
    }
    bool toggle(CWpDocument& document) { return m_empty ? assemble(document) : dissolve(document); }

private:
    // The group goes directly above the frame of m_place, then that member leaves the list, so the
    // group ends up in its position: X A B Y, with the members A and B and B as the place, becomes
    // X G Y.
    bool assemble(CWpDocument& document) {
        CFrame* place = findLastingFrame(document, m_place);
        if (!place) return false;
        CFrameList& frames = *place->getOwnerList();
        m_empty->setPage(document, place->m_pPage, kAllParts);
        CFrame& group = *frames.insertAfter(place, std::move(m_empty));
        // Appended from the lowest up, so the group's own list has the same z-order.
        for (int32_t id : m_members) {
            CFrame* member = findLastingFrame(document, id);
            if (!member || member->getOwnerList() != &frames) return false;
            document.m_ObjectSelection.remove(member);
            group.getChildren()->append(frames.unlink(*member));
        }
        layOutFrame(document, group);
        relayoutPageBody(document, *group.m_pPage);
        selectChange(document, group);
        return true;
    }

    bool dissolve(CWpDocument& document) {
        CFrame* group = findLastingFrame(document, m_id);
        if (!group || !group->getChildren() || group->getChildren()->isEmpty()) return false;
        CFrameList& frames = *group->getOwnerList();
        // Kept for the layout below, since setPage takes the page from the group.
        CPage& page = *group->m_pPage;
        m_members.clear();
        for (const CFrame& member : *group->getChildren()) m_members.push_back(getLastingId(member));
        // The members come directly below the group, so putting it above the topmost one later
        // finds the same position.
        m_place = m_members.back();
        frames.insertAllBefore(group, *group->getChildren());
        document.m_ObjectSelection.remove(group);
        m_empty = frames.unlink(*group);
        m_empty->setPage(document, nullptr, kAllParts);
        relayoutPageBody(document, page);
        for (int32_t id : m_members) {
            layOutFrame(document, *findLastingFrame(document, id));
            selectChange(document, *findLastingFrame(document, id));
        }
        return true;
    }

    int32_t m_id;
    std::unique_ptr<CFrame> m_empty;
    std::vector<int32_t> m_members;  // the lowest first
    int32_t m_place = 0;
};

// Without a history the record ends here, and after ungrouping the empty group with it, so the
// caller must not use the group any more.
void Apply(CWpDocument& document, std::unique_ptr<CGroupRecord> record) {
    record->toggle(document);
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::grouping, std::move(record));
}

// Turns the current rectangle into a position on the page, so the frame stays where it is when
// what it was relative to goes.
void PlaceOnPage(CFrame& frame) {
    frame.m_nInlineMode = CFrame::kFloating;
    frame.m_nHorzRelative = HorzRelative::page;
    frame.m_nVertRelative = VertRelative::page;
    frame.m_nPosX = frame.m_rcFrame.left;
    frame.m_nPosY = frame.m_rcFrame.top;
}

// Removes its anchor, but keeps its position. Returns whether it had one.
bool Release(CWpDocument& document, CFrame& frame) {
    recordFrame(document, UndoType::grouping, frame);
    PlaceOnPage(frame);
    if (!frame.m_pAnchorLine) return false;
    moveAnchor(document, frame, {});
    return true;
}

// The bounds start with a member's own, so no default rectangle enters the union. Side of the text
// and wrapping come from the last selected frame, which also gives the z-order position.
std::unique_ptr<CFrame> NewGroupFrame(CWpDocument& document, const CFrameRefList& members) {
    auto group = std::make_unique<CFrame>(FrameType::group);
    giveNewId(document, *group);
    group->createContent();
    group->m_pShapeAttr->m_bUprightBox = true;
    const CFrame& last = *members.getLastFrame();
    VxRect bounds = GetRotatedBounds(last.m_rcFrame, last.getRotation());
    for (const CFrame* member : members)
        bounds.unite(GetRotatedBounds(member->m_rcFrame, member->getRotation()));
    group->setRect(bounds);
    group->m_nPageNum = last.m_pPage->m_nPageNumber;
    group->m_bBehindText = last.m_bBehindText;
    group->m_nWrapMode = last.m_nWrapMode;
    group->m_rcWrapDist = last.m_rcWrapDist;
    group->m_nEditFlags = kNewFrame;
    PlaceOnPage(*group);
    return group;
}

}  // namespace

bool groupSelection(CWpDocument& document) {
    // A copy, because assemble changes the selection.
    const CFrameRefList members = document.m_ObjectSelection;
    auto staysAlone = [&](const CFrame* frame) {
        return frame->isInline() || frame->getTable() || holdsNotes(document, *frame) ||
               frame->m_pPage != members.getFirstFrame()->m_pPage;
    };
    if (!IsEditable(document) || members.getCount() < 2 || std::ranges::any_of(members, staysAlone))
        return false;
    const CUndoNestedList step(document, UndoType::grouping);
    bool wasAnchored = false;
    // With |= Release runs for each member; || would stop at the first that had an anchor.
    for (CFrame* member : members) wasAnchored |= Release(document, *member);

    const CFrame& last = *members.getLastFrame();
    // Read from the list, not the selection, whose order may differ: the record needs the lowest
    // first.
    std::vector<int32_t> ids;
    for (const CFrame& frame : *last.getOwnerList()) {
        if (members.indexOf(&frame) >= 0) ids.push_back(getLastingId(frame));
    }
    recordFrameOrder(document, UndoType::grouping, *last.m_pPage);
    Apply(document, std::make_unique<CGroupRecord>(NewGroupFrame(document, members), std::move(ids),
                                                   getLastingId(last)));
    // The group has replaced its members in the selection, and gets one anchor if any of them had
    // one.
    if (wasAnchored) anchorBesideText(document, *document.m_ObjectSelection.getFirstFrame());
    return true;
}

bool ungroupSelection(CWpDocument& document) {
    // Collected first, since dissolve adds to the selection and removes from it.
    std::vector<CFrame*> groups;
    for (CFrame* frame : document.m_ObjectSelection) {
        if (frame->getChildren() && !frame->getChildren()->isEmpty() && !holdsNotes(document, *frame))
            groups.push_back(frame);
    }
    if (!IsEditable(document) || groups.empty()) return false;
    const CUndoNestedList step(document, UndoType::grouping);
    for (CFrame* group : groups) {
        const bool wasAnchored = Release(document, *group);
        recordFrame(document, UndoType::grouping, *group);
        std::vector<CFrame*> members;
        for (CFrame& member : *group->getChildren()) {
            PlaceOnPage(member);
            // The members get the group's layer and wrapping, so they stay on its side of the
            // text.
            member.m_bBehindText = group->m_bBehindText;
            member.m_nWrapMode = group->m_nWrapMode;
            members.push_back(&member);
        }
        Apply(document, std::make_unique<CGroupRecord>(*group));
        for (CFrame* member : members) {
            if (wasAnchored) anchorBesideText(document, *member);
        }
    }
    return true;
}

}  // namespace kx
