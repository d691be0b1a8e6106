/*
 * Turns the rows and columns of a page setup into body frames, appended in the order in which text
 * flows through them. The frames get no lines here, so a caller that rebuilds a page has to save
 * its text and remove the old columns first.
 */
#include "engine/xwp/frame/page_columns.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"

namespace kx {

std::vector<VxRect> getColumnRectsInFlowOrder(const CPageSetup& setup) {
    std::vector<VxRect> ordered;
    std::vector<std::vector<VxRect>> rows = setup.getColumnRects();
    for (size_t i = 0; i < rows.size(); ++i) {
        const std::vector<PageColumn>& columns = setup.rows[i].columns;
        // The rectangles come in the order of the row's columns. If the flow numbers run 2, 1, the
        // row is reversed so that column 1 comes first.
        if (!columns.empty() && columns.front().flowNumber > columns.back().flowNumber)
            std::ranges::reverse(rows[i]);
        ordered.insert(ordered.end(), rows[i].begin(), rows[i].end());
    }
    return ordered;
}

CFrame& addColumnFrame(CPage& page, const VxRect& rect) {
    auto column = std::make_unique<CFrame>(FrameType::body);
    if (CWpDocument* document = page.getDocument()) column->setId(document->newFrameId());
    // Set after the id, so that a column's lasting id is its own.
    column->m_nOrderId = column->getId();
    column->m_pPage = &page;
    column->m_nPageNum = page.m_nPageNumber;
    column->m_rcFrame = rect;
    column->createContent();
    return *page.m_pColumns->append(std::move(column));
}

CFrame* makeColumnFrames(CPage& page) {
    for (const VxRect& rect : getColumnRectsInFlowOrder(page.m_Setup)) addColumnFrame(page, rect);
    return page.m_pColumns->getFirst();
}

}  // namespace kx
