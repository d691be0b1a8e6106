/*
 * Keeps the selection as a list of frame ids and turns an id back into a frame at each access.
 * Iteration goes through nextFrom, which skips ids that find cannot resolve, so counts and indexes
 * cover live frames only. A stale id stays in the list until it is removed, the list is cleared or
 * insertAt rebuilds it.
 */
#include "engine/xwp/model/frame_selection.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx {

CFrame* CFrameSelection::find(size_t index) const {
    CFrame* frame = m_document.m_Frames.findById(m_Ids[index]);
    if (!frame) frame = m_document.m_MasterFrames.findById(m_Ids[index]);
    // The history holds the pages that were removed.
    return frame && frame->m_pPage && frame->m_pPage->m_pOwnerList ? frame : nullptr;
}

size_t CFrameSelection::nextFrom(size_t index) const {
    while (index < m_Ids.size() && !find(index)) ++index;
    return index;
}

void CFrameSelection::insertAt(int32_t index, const CFrame* frame) {
    if (!frame || index < 0 || index > getCount()) return;
    // One that an undo brings back later is not selected again.
    std::vector<int32_t> ids;
    for (const CFrame* selected : *this) ids.push_back(selected->getId());
    // The index counts live frames, not entries of m_Ids. With ids 7, 8, 9 and frame 8 gone, ids
    // holds 7, 9, and index 2 puts the new one at the end.
    ids.insert(ids.begin() + index, frame->getId());
    m_Ids = std::move(ids);
}

void CFrameSelection::remove(const CFrame* frame) {
    const auto found = frame ? std::ranges::find(m_Ids, frame->getId()) : m_Ids.end();
    if (found != m_Ids.end()) m_Ids.erase(found);
}

int32_t CFrameSelection::indexOf(const CFrame* frame) const {
    const Iterator found = std::ranges::find(*this, frame);
    return found == end() ? -1 : static_cast<int32_t>(std::distance(begin(), found));
}

CFrameSelection::operator CFrameRefList() const {
    CFrameRefList frames;
    for (CFrame* frame : *this) frames.append(frame);
    return frames;
}

}  // namespace kx
