/*
 * Builds lists of text frames and searches them for the first frame or a neighbour. The reading
 * order has the columns of all active pages first, then the floating frames that are not reached
 * through an anchor. The lists are built anew for each call, so none has to be kept up to date
 * when frames change.
 */
#include "engine/xwp/layout/frame_order.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/table/table.h"

namespace kx {

namespace {

using Frames = std::vector<CFrame*>;

// Its own text, or that of its cells or members.
void AddTextOf(CFrame& frame, Frames& found) {
    // Groups are resolved recursively, but the cells of a table are added as they are. A frame
    // with no members, table or text body adds nothing.
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) AddTextOf(member, found);
    } else if (const CTable* table = frame.getTable()) {
        for (CFrame* cell : table->getCellFrames()) found.push_back(cell);
    } else if (frame.getTextBody()) {
        found.push_back(&frame);
    }
}

// What floats on the pages that the user sees, page by page.
Frames GetFloatingFrames(CWpDocument& document) {
    const CPageList& pages = document.getActivePages();
    Frames frames;
    for (CFrame& frame : document.m_bMasterEditing ? document.m_MasterFrames : document.m_Frames) {
        if (frame.m_pPage && frame.m_pPage->m_pOwnerList == &pages) frames.push_back(&frame);
    }
    // The sort must be stable to keep the list order within a page: A, B, C on pages 2, 1, 2
    // become B, A, C.
    std::stable_sort(frames.begin(), frames.end(), [](const CFrame* a, const CFrame* b) {
        return a->m_pPage->m_nPageNumber < b->m_pPage->m_nPageNumber;
    });
    return frames;
}

Frames GetColumns(CWpDocument& document) {
    Frames columns;
    for (const auto& page : document.getActivePages()) {
        for (CFrame& column : *page->m_pColumns) AddTextOf(column, columns);
    }
    return columns;
}

// One gets to a text box or table by its anchor, but never to the members of a group.
bool IsReadAtAnchor(const CFrame& frame) { return frame.m_pAnchorLine && frame.m_nType != FrameType::group; }

Frames GetReadingOrder(CWpDocument& document) {
    Frames order = GetColumns(document);
    for (CFrame* frame : GetFloatingFrames(document)) {
        if (!IsReadAtAnchor(*frame)) AddTextOf(*frame, order);
    }
    return order;
}

// The frames among which one has its place.
Frames GetOrderAround(const CFrame& frame) {
    // In a table that is read at its anchor, a cell has only the other cells as neighbours, so the
    // search ends with null after the last one.
    const CFrame* table = frame.m_pCell ? frame.m_pCell->getTableFrame() : nullptr;
    if (table && table->getTable() && IsReadAtAnchor(*table)) return table->getTable()->getCellFrames();
    CWpDocument* document = frame.getOwnerDocument();
    return document ? GetReadingOrder(*document) : Frames();
}

template <typename Iterator>
CFrame* FirstFrom(Iterator from, Iterator end, bool withLines) {
    auto found = std::find_if(from, end, [&](CFrame* frame) { return !withLines || frame->getFirstLine(); });
    return found != end ? *found : nullptr;
}

template <typename Iterator>
CFrame* NextAfter(Iterator begin, Iterator end, const CFrame& frame, bool withLines) {
    // A frame that is not in the order, such as an anchored text box, has no neighbour and gives
    // null.
    Iterator at = std::find(begin, end, &frame);
    return at != end ? FirstFrom(at + 1, end, withLines) : nullptr;
}

}  // namespace

CFrame* getFirstTextFrame(CWpDocument& document, int32_t page) {
    for (CFrame* frame : GetReadingOrder(document)) {
        // Columns precede floating frames whatever their pages: for page 3, a column with text on
        // page 5 is found before an unanchored box on page 3.
        const bool isBefore = frame->m_pPage && frame->m_pPage->m_nPageNumber < page;
        if (!isBefore && frame->getFirstLine()) return frame;
    }
    return nullptr;
}

CFrame* getNextTextFrame(CFrame& frame, bool withLines) {
    const Frames order = GetOrderAround(frame);
    return NextAfter(order.begin(), order.end(), frame, withLines);
}

CFrame* getPrevTextFrame(CFrame& frame, bool withLines) {
    const Frames order = GetOrderAround(frame);
    // Reverse iterators turn the search for the next frame into one for the previous.
    return NextAfter(order.rbegin(), order.rend(), frame, withLines);
}

std::vector<CFrame*> getAllTextFrames(CWpDocument& document) {
    Frames frames = GetColumns(document);
    for (const auto& page : document.getActivePages()) {
        for (CFrame& frame : *page->m_pPageFrames) AddTextOf(frame, frames);
    }
    // Anchored boxes and tables are included here, behind the columns and page frames instead of
    // at their anchors.
    for (CFrame* frame : GetFloatingFrames(document)) AddTextOf(*frame, frames);
    return frames;
}

}  // namespace kx
