#include "engine/xwp/frame/anchor.h"

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

bool mayHoldAnchors(const CLine& line) {
    return !line.m_Chars.isEmpty() && (line.m_Holds.anchors || line.m_bNeedsLayout || !line.isPlaced());
}

void rebindAnchors(CWpDocument& document, CLine& line) {
    for (int32_t i = 0; i < line.getCharCount(); ++i) {
        CFrame* frame = line.getChar(i)->getAnchoredFrame(&document);
        if (!frame) continue;
        frame->m_pAnchorLine = &line;
        frame->m_nAnchorIndex = i;
    }
}

}  // namespace kx
