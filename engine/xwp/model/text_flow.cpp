// How text runs on from frame to frame: from column to column and page to page, from note area to note area,
// and through the pieces of a divided cell.

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/table/table.h"

namespace kx {

namespace {

CFrame* FrameOf(const CTableCell* cell) { return cell ? cell->getFrame() : nullptr; }

// Gives the area and its parts their page before handing it out, because getNextLinkedFrame goes
// on from m_pPage of the frame it gets; with no page the walk would end there.
CFrame* NoteAreaOf(CPage& page) {
    CFrame* area = page.getNoteAreaFrame();
    if (area) area->setPage(*page.getDocument(), &page, kAllParts);
    return area;
}

// Searches from the back, so frames of another type or without a text body behind the wanted one
// are passed over.
CFrame* LastFrameWithText(const CFrameList& frames, FrameType type) {
    for (CFrame* frame = frames.getLast(); frame; frame = frame->getPrevInList()) {
        if (frame->m_nType == type && frame->getTextBody()) return frame;
    }
    return nullptr;
}

}  // namespace

// A cell's text goes on only in the pieces of that cell. For the other flow frames just the direct
// neighbour in the list is tried, then the pages behind.
CFrame* CFrame::getNextLinkedFrame() const {
    if (!IsFlowFrame(m_nType)) return nullptr;
    if (m_nType == FrameType::cell) return m_pCell ? FrameOf(m_pCell->getNextPiece()) : nullptr;

    CFrame* next = getNextInList();
    if (next && next->m_nType == m_nType) return next;
    const CPageList* pages = m_pPage ? m_pPage->m_pOwnerList : nullptr;
    if (!pages) return nullptr;
    // Pages without a fitting frame are skipped: from a note area on page 3, with none on page 4,
    // the search reaches that of page 5. It ends at the first number without a page.
    for (int32_t number = m_pPage->m_nPageNumber + 1; CPage* page = pages->getPage(number); ++number) {
        next = m_nType == FrameType::body ? page->m_pColumns->getFirst() : NoteAreaOf(*page);
        if (next) return next;
    }
    return nullptr;
}

CFrame* CFrame::getPrevLinkedFrame() const {
    if (!IsFlowFrame(m_nType)) return nullptr;
    if (m_nType == FrameType::cell) return m_pCell ? FrameOf(m_pCell->getPrevPiece()) : nullptr;

    CFrame* previous = getPrevInList();
    if (previous && previous->m_nType == m_nType) return previous;
    const CPageList* pages = m_pPage ? m_pPage->m_pOwnerList : nullptr;
    if (!pages) return nullptr;
    for (int32_t number = m_pPage->m_nPageNumber - 1; CPage* page = pages->getPage(number); --number) {
        previous =
            LastFrameWithText(m_nType == FrameType::body ? *page->m_pColumns : *page->m_pPageFrames, m_nType);
        if (previous) return previous;
    }
    return nullptr;
}

// Frames without lines are passed over, so null means that no later frame of the flow has one, or
// that the line is in no frame.
CLine* CLine::getNextLine() const {
    if (CLine* next = getNextInList()) return next;
    const CFrame* frame = getFrame();
    while (frame && (frame = frame->getNextLinkedFrame())) {
        if (CLine* first = frame->getFirstLine()) return first;
    }
    return nullptr;
}

CLine* CLine::getPrevLine() const {
    if (CLine* previous = getPrevInList()) return previous;
    const CFrame* frame = getFrame();
    while (frame && (frame = frame->getPrevLinkedFrame())) {
        if (CLine* last = frame->getLastLine()) return last;
    }
    return nullptr;
}

CLine* CLine::getFirstLineOfFlow() {
    CLine* line = this;
    while (CLine* previous = line->getPrevLine()) line = previous;
    return line;
}

CLine* CLine::getLastLineOfFlow() {
    CLine* line = this;
    while (CLine* next = line->getNextLine()) line = next;
    return line;
}

}  // namespace kx
