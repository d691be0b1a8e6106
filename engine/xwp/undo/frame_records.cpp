/*
 * Records and carries out changes of frames. Some records hold clones and swap them with the
 * frames in the document, one kind keeps the z-order, and others move a frame with its anchor out
 * of the document and into it. The latter rest on Lift, which cuts a frame out and notes its
 * place, and Drop, which puts it in at such a place. Records find the frames again by their
 * lasting id and page number, as the objects themselves may have been replaced.
 */
#include "engine/xwp/undo/frame_records.h"

#include <algorithm>
#include <map>
#include <optional>
#include <unordered_set>
#include <utility>
#include <vector>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

// Undo also restores the FrameEdit flags, so that an object that is as in its file is saved as it is there.

static int32_t PageNumberOf(const CFrame& frame) { return frame.m_pPage ? frame.m_pPage->m_nPageNumber : 1; }

// The document may have fewer pages since the number was recorded.
static CPage& NearestPage(CWpDocument& document, int32_t number) {
    const CPageList& pages = document.getActivePages();
    // Page 7 of a document that has only 5 pages now becomes page 5.
    return *pages.getPage(std::clamp(number, 1, pages.getCount()));
}

CFrame& WholeFrame(CWpDocument& document, CFrame& frame) {
    CTable* table = frame.getTable();
    if (!table || (!GetNextTablePart(*table) && !GetPrevTablePart(*table))) return frame;
    const bool isSelected = document.m_ObjectSelection.indexOf(&frame) >= 0;
    // Taken out before the join, which may put another frame in place of this part. The joined
    // table then goes to the end of the selection.
    document.m_ObjectSelection.remove(&frame);
    CFrame& whole = joinTableParts(document, *table).getFrame();
    if (isSelected) document.m_ObjectSelection.append(&whole);
    return whole;
}

void forgetPlacesIn(CWpDocument& document, CFrame& frame) {
    const std::vector<CFrame*> held = frame.getHeldFrames(document);
    std::unordered_set<const CFrame*> going(held.begin(), held.end());
    going.insert(&frame);
    if (going.contains(document.m_Caret->getFrame())) leaveCaretMode(document);
    for (CLocation* place : TrackedPlace::all()) {
        if (place->line && going.contains(place->line->getFrame())) *place = {};
    }
}

void layOutFrame(CWpDocument& document, CFrame& frame) {
    frame.invalidateCache();
    // Code that restores a frame has to set its older flags after this call, as Exchange and Drop
    // do.
    frame.setEdited(kObjectEdited);
    if (frame.m_pPage) frame.m_pPage->setDirty();
    if (CTable* table = frame.getTable()) {
        relayoutTable(document, *table);
    } else {
        reflowFrameText(document, frame);
        reflowAroundFrame(document, frame);
    }
    invalidateView(document);
    SetDocModified(document);
}

// ---- Copies

namespace {

class CUndoFrameList final : public CUndoRecord {
public:
    CUndoFrameList(const CWpDocument& document, const CFrameRefList& frames) {
        for (const CFrame* frame : frames)
            m_kept.push_back(Keep(document, frame->clone(), CopyIds(document, *frame)));
    }

    bool undo(CWpDocument& document) override {
        finishEdit(document);
        document.m_ObjectSelection.clear();
        return std::ranges::all_of(m_kept, [&](Kept& kept) { return Exchange(document, kept); });
    }

private:
    struct Kept {
        int32_t page;
        std::unique_ptr<CFrame> frame;
        CopyIds ids;
    };

    // The layout may destroy pages, so a stored frame has no pointer to its page.
    static Kept Keep(const CWpDocument& document, std::unique_ptr<CFrame> frame, CopyIds ids) {
        // Read first, as PageNumberOf returns 1 for a frame without a page. A frame from page 5
        // would otherwise be kept as one of page 1.
        const int32_t page = PageNumberOf(*frame);
        frame->setPage(document, nullptr, kCellFrames | kGroupMembers);
        frame->releaseCachedImages();
        return {page, std::move(frame), std::move(ids)};
    }

    // Swaps the stored frame with the one in the document. Afterwards `kept` owns the replaced
    // frame, with its page and ids, for the next run in the other direction.
    static bool Exchange(CWpDocument& document, Kept& kept) {
        CFrame* found = findLastingFrame(document, getLastingId(*kept.frame), kept.page);
        if (!found) return false;
        CFrame& present = WholeFrame(document, *found);
        CFrame& restored = *kept.frame;
        // layOutFrame below marks the frame as edited, so its own flags are saved here and set
        // again afterwards.
        const uint8_t edits = restored.m_nEditFlags;
        CPage* left = present.m_pPage;
        // The layout may destroy the page, so later on `left` is only compared and the page is
        // looked up by its number.
        const int32_t leftNumber = PageNumberOf(present);
        // A frame with an anchor stays on the page where the present one is. Others go back to the
        // recorded page or the one nearest to it.
        CPage* page = present.m_pAnchorLine ? left : &NearestPage(document, kept.page);
        forgetPlacesIn(document, present);
        // Read while `present` is still in the document. Keep stores them for the opposite step.
        CopyIds ids(document, present);
        kept.ids.replaceIn(restored, ids);
        std::unique_ptr<CFrame> replaced = present.replaceWith(document, std::move(kept.frame));
        if (!replaced) return false;
        kept = Keep(document, std::move(replaced), std::move(ids));
        restored.setPage(document, page, kAllParts);
        layOutFrame(document, restored);
        restored.m_nEditFlags = edits;
        if (page != left) relayoutPageBody(document, NearestPage(document, leftNumber));
        selectChange(document, restored);
        return true;
    }

    std::vector<Kept> m_kept;
};

// Only changed frames are written anew when the document is saved.
void NoteChange(const CWpDocument& document, CFrame& frame) {
    if (document.m_nDocKind == DocumentKind::text) frame.m_nEditFlags |= kObjectEdited;
}

// A frame in the z-order.
struct StackedFrame {
    explicit StackedFrame(const CFrame& frame)
        : id(getLastingId(frame)), page(PageNumberOf(frame)), edits(frame.m_nEditFlags) {}
    int32_t id;
    int32_t page;
    uint8_t edits;
};

std::vector<StackedFrame> OrderOf(const CFrameList& frames) {
    std::vector<StackedFrame> order;
    for (const CFrame& frame : frames) order.emplace_back(frame);
    return order;
}

void Restack(CFrameList& frames, const std::vector<StackedFrame>& order) {
    // Copies of a header frame share their lasting id, so several frames may wait under one id.
    std::multimap<int32_t, CFrame*> waiting;
    for (CFrame& frame : frames) waiting.emplace(StackedFrame(frame).id, &frame);
    // Moves the recorded frames to the end of the list one after another, which leaves them in the
    // recorded order. With the order C A B, the list A B C stays A B C after the first step, then
    // becomes B C A and C A B. A frame that is not in the order ends up in front of these.
    for (const StackedFrame& place : order) {
        const auto [first, last] = waiting.equal_range(place.id);
        if (first == last) continue;
        auto next = std::find_if(first, last,
                                 [&](const auto& copy) { return PageNumberOf(*copy.second) == place.page; });
        if (next == last) next = first;
        next->second->m_nEditFlags = place.edits;
        frames.append(frames.unlink(*next->second));
        waiting.erase(next);
    }
}

}  // namespace

std::unique_ptr<CUndoRecord> snapshotFrames(const CWpDocument& document, const CFrameRefList& frames) {
    return std::make_unique<CUndoFrameList>(document, frames);
}

void recordFrames(CWpDocument& document, UndoType type, const CFrameRefList& frames) {
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(type, snapshotFrames(document, frames));
    // Comes after the copying, so that the copies have the flags from before the change. It is
    // done without a history, too, since saving depends on it.
    for (CFrame* frame : frames) NoteChange(document, *frame);
}

void recordFrame(CWpDocument& document, UndoType type, CFrame& frame) {
    CFrameRefList one;
    one.append(&frame);
    recordFrames(document, type, one);
}

void recordFrameOrder(CWpDocument& document, UndoType type, CPage& page) {
    CFrameList* frames = &page.getDocFrameList(document);
    if (CUndoManager* history = GetHistory(document)) {
        history->addRecord(type, MakeSwapRecord([frames, order = OrderOf(*frames),
                                                 number = page.m_nPageNumber](CWpDocument& edited) mutable {
                               // OrderOf reads the present order before Restack changes it, so the
                               // record has it for the redo.
                               Restack(*frames, std::exchange(order, OrderOf(*frames)));
                               nameChange(edited, NearestPage(edited, number));
                               invalidateView(edited);
                               SetDocModified(edited);
                               return true;
                           }));
    }
}

// ---- Adding and removing frames, and moving their anchors

namespace {

struct FramePlace {
    int32_t page = 1;
    std::optional<CDocPosition> anchor;  // in the text without it
    std::optional<CTextChar> cell;       // that was there
    std::optional<uint8_t> edits;        // the frame's FrameEdit flags there
};

// Takes a whole frame out of the document and fills in `from`, so that Drop at this place reverses
// it. With or without an anchor in the text, the result is a fragment whose first cell is an
// anchor, from which Drop reads the id.
TextFragment Lift(CWpDocument& document, CFrame& part, FramePlace& from) {
    CFrame& frame = WholeFrame(document, part);
    from = {.page = PageNumberOf(frame), .edits = frame.m_nEditFlags};
    forgetPlacesIn(document, frame);
    if (frame.m_pPage) frame.m_pPage->setDirty();
    // A page may have hundreds of pen strokes, which need no repainting.
    const bool isApart = !frame.m_pAnchorLine && !frame.isInline() && !frame.wrapsText() &&
                         document.m_ObjectSelection.indexOf(&frame) < 0;
    if (isApart) invalidateFrame(document, &frame);
    TextFragment lifted;
    if (const CLocation anchor(frame.m_pAnchorLine, frame.m_nAnchorIndex); anchor.line) {
        // Once the cell is cut, the same position is in front of the character that followed it,
        // which is where Drop has to insert it again.
        from.anchor = PositionOf(document, anchor);
        from.cell = *anchor.line->getChar(anchor.index);
        layOutEdit(document, CRange(cutFragment(document, rangeOfLength(anchor, 1), lifted)));
    } else {
        lifted.cells.add(CTextChar::make(frame.getId(), 0, CharKind::anchor, 0));
        takeObjects(document, lifted);
    }
    CPage& page = NearestPage(document, from.page);
    // The layout removes empty pages, so a page that held nothing but this frame is laid out even
    // if no text flowed around it. Slides are exempt.
    const bool wasAlone = !document.m_bSlides && isBlankPage(page);
    if (!frame.isInline() && (frame.wrapsText() || wasAlone)) relayoutPageBody(document, page);
    if (!isApart || wasAlone) invalidateView(document);
    SetDocModified(document);
    return lifted;
}

// Null when the place no longer exists.
CFrame* Drop(CWpDocument& document, TextFragment lifted, const FramePlace& to) {
    CTextChar& cell = *lifted.cells.getAt(0);
    const int32_t id = cell.code;
    if (to.anchor) {
        const CLocation place = LocationOf(document, *to.anchor);
        if (!place.isValid()) return nullptr;
        // An anchor without a recorded cell takes the attributes of the character after it, or
        // index 0 if there is none.
        const CTextChar* neighbour = place.getCharAround(Side::after);
        cell =
            to.cell.value_or(CTextChar::make(id, neighbour ? neighbour->attrIndex : 0, CharKind::anchor, 0));
        cell.code = id;  // it may have been in another copy of a header
        layOutEdit(document, insertFragment(document, place, std::move(lifted)));
    } else {
        putObjectsBack(document, lifted, &NearestPage(document, to.page));
    }
    // The fragment may have been moved from by now, so the frame is looked up by the id saved
    // above.
    CFrame* frame = document.findFrameById(id);
    if (!frame) return nullptr;
    layOutFrame(document, *frame);
    // Set after layOutFrame, which marks the frame as edited. That mark stays if no flags were
    // recorded, as for a new frame.
    frame->m_nEditFlags = to.edits.value_or(frame->m_nEditFlags);
    return frame;
}

// Owns the frame while it is not in the document; undo and redo move it between the document and the record.
class CObjectEntry final : public CUndoRecord {
public:
    explicit CObjectEntry(const CFrame& frame)
        : m_id(getLastingId(frame)), m_place{.page = PageNumberOf(frame)} {}

    bool undo(CWpDocument& document) override {
        finishEdit(document);
        // An empty m_lifted means that the frame is in the document. The record of an added frame
        // starts that way, so its undo lifts the frame. That of a removed frame starts with the
        // frame lifted, so its undo drops it.
        if (!m_lifted) {
            if (const CFrame* frame = find(document)) nameChange(document, *frame);
            return lift(document);
        }
        CFrame* frame = Drop(document, *std::exchange(m_lifted, std::nullopt), m_place);
        if (frame) selectChange(document, *frame);
        return frame;
    }

    bool lift(CWpDocument& document) {
        CFrame* frame = find(document);
        if (frame) m_lifted = Lift(document, *frame, m_place);
        return frame;
    }

private:
    CFrame* find(const CWpDocument& document) const { return findLastingFrame(document, m_id, m_place.page); }

    int32_t m_id;
    FramePlace m_place;
    std::optional<TextFragment> m_lifted;
};

}  // namespace

CFrame& addFrame(CWpDocument& document, CPage& page, TextFragment frame, UndoType type,
                 const CLocation& anchor) {
    FramePlace place{.page = page.m_nPageNumber};
    if (anchor.isValid()) place.anchor = PositionOf(document, anchor);
    CFrame& added = *Drop(document, std::move(frame), place);
    added.m_nPageNum = PageNumberOf(added);
    added.setEdited(kNewFrame);
    if (CUndoManager* history = GetHistory(document)) {
        history->addRecord(type, std::make_unique<CObjectEntry>(added));
    }
    return added;
}

CFrame& addFrame(CWpDocument& document, CPage& page, std::unique_ptr<CFrame> frame, UndoType type,
                 const CLocation& anchor) {
    TextFragment fragment;
    fragment.cells.add(CTextChar::make(frame->getId(), 0, CharKind::anchor, 0));
    fragment.frames.push_back({std::move(frame), std::nullopt});
    return addFrame(document, page, std::move(fragment), type, anchor);
}

void removeFrame(CWpDocument& document, CFrame& frame) {
    // Chosen before the frame is lifted and loses its anchor.
    const UndoType type = frame.m_pAnchorLine ? UndoType::anchoredDeleted : UndoType::objectsDeleted;
    auto record = std::make_unique<CObjectEntry>(WholeFrame(document, frame));
    record->lift(document);
    // Without a history the record ends here, and the frame it owns with it.
    if (CUndoManager* history = GetHistory(document)) history->addRecord(type, std::move(record));
}

void moveAnchor(CWpDocument& document, CFrame& part, const CLocation& place) {
    // Cutting the old anchor shifts the text behind it: with the anchor at index 2 and the place
    // at 6 of the same line, the place is at 5 afterwards, which a tracked one follows. Lift also
    // resets the tracked places inside the frame, so `place` must not be there.
    const TrackedPlace target(place);
    CFrame& frame = WholeFrame(document, part);
    const int32_t id = getLastingId(frame);
    // Read after WholeFrame, which may move a joined table to the end of the selection. The moved
    // frame is inserted at this index again.
    const int32_t selected = document.m_ObjectSelection.indexOf(&frame);
    FramePlace from;
    TextFragment lifted = Lift(document, frame, from);
    FramePlace to{.page = from.page, .anchor = PositionOf(document, target)};
    CFrame* moved = Drop(document, std::move(lifted), to);
    if (selected >= 0) document.m_ObjectSelection.insertAt(selected, moved);

    CUndoManager* history = GetHistory(document);
    if (!history) return;
    history->addRecord(UndoType::objectsMoved,
                       MakeSwapRecord([id, other = from](CWpDocument& edited) mutable {
                           finishEdit(edited);
                           CFrame* found = findLastingFrame(edited, id, other.page);
                           if (!found) return false;
                           // Copied because Lift overwrites `other` with the present place, which
                           // the next run needs. Without the copy, the frame would be dropped just
                           // where it was lifted.
                           const FramePlace back = other;
                           found = Drop(edited, Lift(edited, *found, other), back);
                           if (found) selectChange(edited, *found);
                           return found != nullptr;
                       }));
}

}  // namespace kx
