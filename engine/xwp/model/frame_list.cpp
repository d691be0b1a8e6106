/*
 * Keeps frames in drawing order and finds them by id. Only the list at the top of nested groups
 * holds an index, so linking or unlinking a frame at any depth updates that one, for the frame and
 * everything grouped below it. Painting walks a list from the lowest frame to the highest. The
 * reference list owns nothing; to hand frames over, it takes each from the list that owns it.
 */
#include "engine/xwp/model/frame_list.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

CFrameList::CFrameList(CFrame* group) : m_pGroup(group) {}
// Emptied here because m_ById still exists while this body runs; it is gone before the base
// class's destructor starts.
CFrameList::~CFrameList() { removeAll(); }

// ---- Order

CFrame* CFrameList::insertByZOrder(std::unique_ptr<CFrame> frame, int32_t key) {
    if (!frame || key == kTop) return append(std::move(frame));
    frame->m_nZOrderKey = key;
    CFrame* above = getFirst();
    while (above && above->m_nZOrderKey <= key) above = above->getNextInList();
    // With keys 1, 3, 3, 5 a new 3 stops at the 5 and lands above both equal keys. When no key is
    // greater, the frame goes on top.
    return above ? insertBefore(above, std::move(frame)) : append(std::move(frame));
}

CFrame* CFrameList::insertByIndexOf(std::unique_ptr<CFrame> frame, const std::vector<int32_t>& orderIds) {
    if (!frame || isEmpty()) return append(std::move(frame));
    auto found = std::find(orderIds.begin(), orderIds.end(), frame->m_nOrderId);
    // The position becomes the z-order key: in the order 7, 4, 9 a frame with order id 9 gets key
    // 2. This fits only if the other frames' keys come from the same order. An id that was not
    // recorded gets 0, like the first one.
    int32_t key = found == orderIds.end() ? 0 : static_cast<int32_t>(found - orderIds.begin());
    return insertByZOrder(std::move(frame), key);
}

// ---- Search

CFrameList* CFrameList::getTopList() {
    CFrameList* list = this;
    while (list && list->m_pGroup) list = list->m_pGroup->getOwnerList();
    return list;
}

// Visits the frame before its members, down through nested groups.
template <typename Visit>
static void ForFrameAndMembers(CFrame& frame, const Visit& visit) {
    visit(frame);
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) ForFrameAndMembers(member, visit);
    }
}

void CFrameList::onLinked(CFrame& frame) {
    CFrameList* top = getTopList();
    // A group may be filled before it is in a list itself. Its members are then not indexed until
    // the group is linked, when the walk below adds them all.
    if (!top) return;
    ForFrameAndMembers(frame, [&](CFrame& each) { top->m_ById.emplace(each.getId(), &each); });
}

void CFrameList::onUnlinked(CFrame& frame) {
    CFrameList* top = getTopList();
    if (!top) return;
    ForFrameAndMembers(frame, [&](CFrame& each) {
        // Several frames may share an id, such as 0 before they get one, so only the entry that
        // points to this very frame is erased.
        auto [from, to] = top->m_ById.equal_range(each.getId());
        auto own = std::find_if(from, to, [&](const auto& entry) { return entry.second == &each; });
        if (own != to) top->m_ById.erase(own);
    });
}

static CFrame* FindMember(const CFrameList& members, int32_t id) {
    for (CFrame& frame : members) {
        if (frame.getId() == id) return &frame;
        CFrame* found = frame.getChildren() ? FindMember(*frame.getChildren(), id) : nullptr;
        if (found) return found;
    }
    return nullptr;
}

CFrame* CFrameList::findById(int32_t id) const {
    if (id == 0) return nullptr;
    // The index of a group's list stays empty, as its members are entered in the top list; hence
    // the walk.
    if (m_pGroup) return FindMember(*this, id);
    auto found = m_ById.find(id);
    return found == m_ById.end() ? nullptr : found->second;
}

bool CFrameList::hasFrameOfClass(FrameClass frameClass) const {
    return std::any_of(begin(), end(), [&](const CFrame& frame) {
        // A group counts by its members alone, so an empty one has neither class.
        if (const CFrameList* members = frame.getChildren()) return members->hasFrameOfClass(frameClass);
        return frameClass == FrameClass::text
                   ? IsTextFrame(frame.m_nType) || frame.m_nType == FrameType::table
                   : IsDrawingFrame(frame.m_nType) || frame.m_nType == FrameType::chart;
    });
}

// ---- All frames

void CFrameList::setPageOfAll(const CWpDocument& document, CPage* page, uint8_t parts) {
    for (CFrame& frame : *this) frame.setPage(document, page, parts);
}

void CFrameList::invalidateCaches(CacheRelease what) {
    for (CFrame& frame : *this) frame.invalidateCache(what);
}

void CFrameList::releasePictureImages() {
    for (CFrame& frame : *this) frame.releaseCachedImages();
}

VxRect CFrameList::getUnionRect() const {
    if (isEmpty()) return {0, 0, 0, 0};
    // Starting from the first frame keeps an all-zero rectangle out of the union.
    VxRect all = getFirst()->m_rcFrame;
    for (const CFrame& frame : *this) all.unite(frame.m_rcFrame);
    return all;
}

void CFrameList::getBoundsUnion(VxRect& bounds, BoundsMode mode) const {
    for (const CFrame& frame : *this) {
        VxRect one;
        frame.getBoundingRect(one, mode);
        // What the caller passed in is discarded here; with an empty list it stays untouched.
        if (&frame == getFirst()) bounds = one;
        bounds.unite(one);
    }
}

// Moves the rectangles of this list's own frames only; those of group members are not touched
// here.
void CFrameList::offsetAll(int32_t dx, int32_t dy) {
    for (CFrame& frame : *this) frame.m_rcFrame.offset(dx, dy);
}

static TextSide SideOf(const CFrame& frame) {
    return frame.m_bBehindText ? TextSide::behind : TextSide::inFront;
}

void CFrameList::drawPageFrames(const FrameDrawing& drawing, const CPage& page, TextSide side) {
    for (CFrame& frame : *this) {
        // A frame without an anchor counts as placed; an anchored one is not drawn until its line
        // has a place.
        bool isPlaced = !frame.m_pAnchorLine || frame.m_pAnchorLine->isPlaced();
        if (frame.m_pPage == &page && !frame.m_bExcludedFromPage && !frame.isInline() && isPlaced &&
            SideOf(frame) == side) {
            frame.draw(drawing);
        }
    }
}

void CFrameList::drawAll(const FrameDrawing& drawing, std::optional<TextSide> side) {
    for (CFrame& frame : *this) {
        // Unlike drawPageFrames, this checks neither page nor anchor, and draws inline frames too.
        const bool isWanted = !side || SideOf(frame) == *side;
        if (isWanted && !frame.m_bExcludedFromPage) frame.draw(drawing);
    }
}

// ---- References

void CFrameRefList::append(CFrame* frame) {
    if (frame) m_Frames.push_back(frame);
}

void CFrameRefList::insertAt(int32_t index, CFrame* frame) {
    // An index equal to the count appends; one outside the range is ignored.
    if (frame && index >= 0 && index <= getCount()) m_Frames.insert(m_Frames.begin() + index, frame);
}

void CFrameRefList::remove(const CFrame* frame) {
    // Takes out the first reference only, if the frame is listed more than once.
    if (int32_t index = indexOf(frame); index >= 0) m_Frames.erase(m_Frames.begin() + index);
}

int32_t CFrameRefList::indexOf(const CFrame* frame) const {
    auto found = std::find(m_Frames.begin(), m_Frames.end(), frame);
    return found == m_Frames.end() ? -1 : static_cast<int32_t>(found - m_Frames.begin());
}

bool CFrameRefList::anyWrapped() const {
    return std::any_of(m_Frames.begin(), m_Frames.end(),
                       [](const CFrame* frame) { return frame->m_nWrapMode != WrapMode::none; });
}

void CFrameRefList::setVisibleAll(bool visible) {
    for (CFrame* frame : m_Frames) frame->m_bVisible = visible;
}

void CFrameRefList::releaseAll() {
    for (CFrame* frame : m_Frames) frame->invalidateCache();
}

// Frames that are in no list are skipped, so the result may be shorter than this list. The
// references stay and are valid only as long as the frames handed over live.
std::vector<std::unique_ptr<CFrame>> CFrameRefList::unlinkAll() {
    std::vector<std::unique_ptr<CFrame>> frames;
    for (CFrame* frame : m_Frames) {
        if (CFrameList* list = frame->getOwnerList()) frames.push_back(list->unlink(*frame));
    }
    return frames;
}

}  // namespace kx
