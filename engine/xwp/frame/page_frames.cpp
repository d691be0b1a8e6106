/*
 * Moves text and note areas between the frames of a page. Whole lines change their owner, and
 * moved ones lose their position, so that a page layout has to place them again. Columns are
 * rebuilt by gathering their text in the first one, replacing the frames and handing the text
 * back.
 */
#include "engine/xwp/frame/page_frames.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"

namespace kx {

void placeNoteAreasAbove(CPage& page, int32_t limit) {
    if (page.m_Setup.getRowCount() != 1 || page.m_Setup.getColumnCount(0) != 1) return;
    for (CFrame& area : *page.m_pPageFrames) {
        const CFrame* column =
            area.m_nType == FrameType::noteArea ? page.findFrameById(area.m_nLinkId) : nullptr;
        if (!column) continue;
        // The limit is carried on to the areas after this one and never grows. With a limit of
        // 15000 and a column that ends at 14000, an area that ends at 13200 moves down by 800.
        limit = std::min(limit, column->m_rcFrame.bottom);
        VxRect place = area.m_rcFrame;
        place.offset(0, WrapSub(limit, place.bottom));
        area.moveTo(place);
    }
}

CFrame* findNextLinkedOnPage(const CFrame& frame) {
    // Columns without a note area are passed over. On a frame without a page the loop ends at
    // once.
    for (const CFrame* next = frame.getNextInList(); next && frame.m_pPage; next = next->getNextInList()) {
        if (CFrame* area = frame.m_pPage->findNoteAreaById(next->m_nLinkId)) return area;
    }
    return nullptr;
}

bool moveLinesToFrame(CLine& first, CFrame& frame) {
    CLineList* source = first.getOwnerList();
    if (!source) return false;
    CLineList moved;
    for (CLine* line = &first; line;) {
        // Read before the line is unlinked, as its place in the list is lost then. Appending one
        // by one keeps the order of the lines.
        CLine* next = line->getNextInList();
        line->m_nBaseline = 0;
        line->m_bNeedsLayout = true;
        moved.append(source->unlink(*line));
        line = next;
    }
    if (!frame.getLineList()) frame.setLineList(std::make_unique<CLineList>());
    frame.getLineList()->prependAll(moved);
    return true;
}

bool requestPageLayout(const CWpDocument& document, const CFrame& frame) {
    return frame.m_pPage && frame.getFirstUnplacedLine() && document.observer().layOutPage(*frame.m_pPage);
}

void setMasterColumns(CWpDocument& document, int32_t count) {
    for (const auto& page : document.m_MasterPages) {
        // A page that already has the count keeps its frames and their text as they are.
        if (page->m_Setup.getColumnCount(0) == count) continue;
        page->m_Setup.setPageColumns(page->m_Size, count);
        rebuildPageBodyFrames(*page);
    }
}

CFrame* rebuildPageBodyFrames(CPage& page) {
    CFrame* first = page.m_pColumns->getFirst();
    if (!first) return nullptr;
    for (CFrame* column = first->getNextInList(); column; column = column->getNextInList()) {
        first->mergeTextFrom(*column);
    }
    // The text must be taken out before the columns are removed, or it would go with them. The
    // list then replaces that of the new first column.
    std::unique_ptr<CLineList> text = first->takeLineList();
    page.m_pColumns->removeAll();
    first = makeColumnFrames(page);
    if (first && text) first->setLineList(std::move(text));
    return first;
}

}  // namespace kx
