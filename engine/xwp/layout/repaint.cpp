/*
 * Turns changed frames and lines into areas to redraw: FrameInvalidRect only computes its
 * rectangle, while the other two functions hand theirs on to the view.
 */
#include "engine/xwp/layout/repaint.h"

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

void FrameInvalidRect(VxRect& rect, const VxRect* other, const FrameInsets& around) {
    constexpr int32_t kMargin = 200;
    if (other) rect.unite(*other);
    rect.inflateSides(around.left, around.top, around.right, around.bottom);
    rect.inflate(kMargin, kMargin);
}

void invalidateBoxOf(CWpDocument& document, const CLine& line) {
    const CFrame* frame = line.getFrame();
    if (frame && frame->m_nType == FrameType::textBox) invalidateFrame(document, frame);
}

void invalidateLines(CWpDocument& document, CLine& from, CLine* to) {
    if (!document.m_CmdEngine) return;
    const int32_t lastPage = document.m_CmdEngine->m_nLastVisiblePage;
    // Each pass covers one list of lines with the rectangle around its first and last, then goes
    // on in the next list. Without `to` it ends at an unplaced line, the end of the text or a page
    // after the visible ones.
    for (const CLine* first = &from; first && first->isPlaced();) {
        const CPage* page = first->getPage();
        if (!page || (first != &from && page->m_nPageNumber > lastPage)) return;
        const CLine* last = first;
        while (last != to && last->getNextInList() && last->getNextInList()->isPlaced())
            last = last->getNextInList();

        VxRect rect = *getLineRect(document, *first);
        rect.unite(*getLineRect(document, *last));
        invalidatePageRect(document, page, rect);
        first = last == to ? nullptr : last->getNextLine();
    }
}

}  // namespace kx
