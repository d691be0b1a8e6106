/*
 * Fills the wrap table from frames, with the frame id as key, found by a linear search.
 */
#include "engine/xwp/model/wrap_rects.h"

#include "engine/xwp/frame/frame.h"

namespace kx {

int32_t CWrapRectTable::findById(int32_t frameId) const {
    for (int32_t i = 0; i < getCount(); ++i) {
        if (m_Rects[i].frameId == frameId) return i;
    }
    return -1;
}

// Copies values, so a frame that moves must be passed in again; its entry then keeps its index.
void CWrapRectTable::update(const CFrame* frame) {
    if (!frame) return;
    CWrapRect entry{frame->getId(), frame->getWrapRect(), frame->m_nWrapMode, frame->m_bParaRelative,
                    frame->isInline()};
    int32_t index = findById(entry.frameId);
    if (index < 0) {
        append(entry);
    } else {
        m_Rects[index] = entry;
    }
}

}  // namespace kx
