/*
 * Picks master frames by the page they belong to, and among those the one that lies behind the
 * text and covers the paper.
 */
#include "engine/xwp/export/background.h"

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/section_break.h"

namespace kx {

std::vector<CFrame*> MasterFramesOf(CWpDocument& document, int32_t masterPage) {
    const CPage* master = document.m_MasterPages.getPage(masterPage);
    std::vector<CFrame*> frames;
    for (CFrame& frame : document.m_MasterFrames)
        if (master && frame.m_pPage == master) frames.push_back(&frame);
    return frames;
}

CFrame* FindBackgroundFrame(CWpDocument& document, const CSectionBreak& section) {
    const VxRect paper(0, 0, section.pageSize.width, section.pageSize.height);
    // The first match in the order of the master frames wins. Even one unit beyond the paper rules
    // a frame out.
    for (CFrame* frame : MasterFramesOf(document, section.masterPage))
        if (frame->m_bBehindText && frame->m_rcFrame == paper) return frame;
    return nullptr;
}

}  // namespace kx
