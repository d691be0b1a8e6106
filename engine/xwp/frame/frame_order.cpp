/*
 * Finds what is read next, in either direction, at three levels: text frames, table cells and
 * lines. Each step is worked out afresh from the page lists, frame lists and table parts, so no
 * order is stored here that could go stale. A step from a frame first tries the other cells of its
 * table, then the rest of its outermost frame, then the neighbours of that one in the document.
 * Side::after means forwards and Side::before backwards throughout, and null means that the end
 * was reached.
 */
#include "engine/xwp/frame/frame_order.h"

#include <algorithm>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/location.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

namespace {

using Frames = std::vector<CFrame*>;

// Adds the frames in the text of a frame, or in its cells or members.
void AddTextOf(CFrame& frame, Frames& found) {
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) AddTextOf(member, found);
    } else if (const CTable* table = frame.getTable()) {
        // Cells are added without asking whether they have text, so a caller that needs a line has
        // to go through FirstWithText.
        for (CFrame* cell : table->getCellFrames()) found.push_back(cell);
    } else if (frame.getTextBody()) {
        found.push_back(&frame);
    }
}

Frames GetTextOf(CFrame& frame) {
    Frames found;
    AddTextOf(frame, found);
    return found;
}

// Going back, the search starts at the end: of {A, B, C} where only C has no line, Side::after
// gives A and Side::before gives B.
CFrame* FirstWithText(const Frames& frames, Side side) {
    const auto wanted = [](const CFrame* frame) { return frame->getFirstLine() != nullptr; };
    if (side == Side::after) {
        auto found = std::find_if(frames.begin(), frames.end(), wanted);
        return found != frames.end() ? *found : nullptr;
    }
    auto found = std::find_if(frames.rbegin(), frames.rend(), wanted);
    return found != frames.rend() ? *found : nullptr;
}

// ---- From one frame of the document to the next: the columns of all pages, then what floats, page by page

CFrame* FirstOf(const CFrameList& frames, Side side) {
    return side == Side::after ? frames.getFirst() : frames.getLast();
}
CFrame* Neighbour(const CFrame& frame, Side side) {
    return side == Side::after ? frame.getNextInList() : frame.getPrevInList();
}

// Text boxes and tables with an anchor are read there, but the members of a group are not.
bool IsReadAtAnchor(const CFrame& frame) { return frame.m_pAnchorLine && frame.m_nType != FrameType::group; }

// This has to stay a reference to the list in the document, because GetNeighbourInDocument
// compares its address with the owner list of a frame.
const CFrameList& GetFloatingFrames(const CWpDocument& document) {
    return document.m_bMasterEditing ? document.m_MasterFrames : document.m_Frames;
}
bool IsSeen(CWpDocument& document, const CFrame& frame) {
    return frame.m_pPage && frame.m_pPage->m_pOwnerList == &document.getActivePages();
}

// The first column on the pages from one on.
CFrame* GetColumn(const CPageList& pages, int32_t page, Side side) {
    // Pages without columns are passed over. The loop ends where getPage gives null, so a start
    // beyond either end of the document simply finds nothing.
    for (; pages.getPage(page); page += side == Side::after ? 1 : -1) {
        if (CFrame* column = FirstOf(*pages.getPage(page)->m_pColumns, side)) return column;
    }
    return nullptr;
}

// The first floating frame on the nearest further page that has one.
CFrame* GetFloatingBeyond(CWpDocument& document, int32_t page, Side side) {
    // The comparison is strict, so the given page itself is left out, and a caller that wants it
    // passes the number before it. Among frames on the same page, the one met first stays. Going
    // on from page 1 with frames on pages 3, 2 and 2, the result is the first of the two on page
    // 2.
    CFrame* nearest = nullptr;
    auto isNearer = [side](int32_t a, int32_t b) { return side == Side::after ? a < b : a > b; };
    for (CFrame* frame = FirstOf(GetFloatingFrames(document), side); frame; frame = Neighbour(*frame, side)) {
        if (!IsSeen(document, *frame) || IsReadAtAnchor(*frame)) continue;
        const int32_t number = frame->m_pPage->m_nPageNumber;
        if (!isNearer(page, number)) continue;
        if (!nearest || isNearer(number, nearest->m_pPage->m_nPageNumber)) nearest = frame;
    }
    return nearest;
}

CFrame* GetNeighbourInDocument(CWpDocument& document, const CFrame& frame, Side side) {
    // A frame without a page, or on a page of another list than the active one, has no neighbours.
    if (!IsSeen(document, frame)) return nullptr;
    const CPageList& pages = document.getActivePages();
    const int32_t page = frame.m_pPage->m_nPageNumber;
    if (frame.getOwnerList() == frame.m_pPage->m_pColumns.get()) {
        if (CFrame* column = Neighbour(frame, side)) return column;
        CFrame* column = GetColumn(pages, side == Side::after ? page + 1 : page - 1, side);
        // Behind the last column come the floating frames of all pages, so the search starts from
        // page 0 and not from the page of this column. Nothing comes before the first column.
        return column || side == Side::before ? column : GetFloatingBeyond(document, 0, side);
    }
    // A frame in some other list, such as the m_pPageFrames of a page, has no place in this order.
    if (frame.getOwnerList() != &GetFloatingFrames(document)) return nullptr;
    for (CFrame* next = Neighbour(frame, side); next; next = Neighbour(*next, side)) {
        // The list is not sorted by page, so all of its rest is searched for the same page before
        // a further page is tried.
        if (next->m_pPage == frame.m_pPage && !IsReadAtAnchor(*next)) return next;
    }
    CFrame* next = GetFloatingBeyond(document, page, side);
    // Going back, the last column of the last page that has one comes before the first floating
    // frame.
    return next || side == Side::after ? next : GetColumn(pages, pages.getCount(), side);
}

// The frame of the document that a text is in.
CFrame* GetOutermost(CFrame& frame) {
    CFrame* outer = &frame;
    while (true) {
        // A cell leads to the frame of its table and a member to its group, until neither applies.
        // A table within a group therefore ends at the group. An anchor is not followed, so an
        // anchored box is its own outermost frame.
        CFrame* table = outer->m_pCell ? outer->m_pCell->getTableFrame() : nullptr;
        CFrame* group = outer->getOwnerList() ? outer->getOwnerList()->getGroup() : nullptr;
        if (!table && !group) return outer;
        outer = table ? table : group;
    }
}

// The next cell or, for a later piece of a cell, the next place to look for one.
CTableCell* StepOver(const CTableCell& cell, Side side) {
    CTableCell* next = side == Side::after ? cell.getNextCell() : cell.getPrevCell();
    if (next) return next;
    // This part of the table has no more cells in that direction, so the search goes on at the
    // near edge of the part beside it.
    const CTable& table = *cell.getTable();
    const CTable* part = side == Side::after ? GetNextTablePart(table) : GetPrevTablePart(table);
    if (!part) return nullptr;
    return side == Side::after ? part->getFirstCell() : part->getLastCell();
}

CTableCell* SkipToReadable(CTableCell* cell, Side side) {
    while (cell && (cell->hasPrevPiece() || isGap(*cell))) cell = StepOver(*cell, side);
    return cell;
}

// The variable last marks the place in the outermost frame from which the search goes on.
CFrame* GetTextFrameBeside(CFrame& frame, Side side) {
    const CFrame* last = &frame;
    if (CTableCell* cell = frame.m_pCell) {
        while ((cell = getCellBeside(*cell, side))) {
            if (CFrame* text = getTextFrameOf(*cell, side)) return text;
        }
        const Frames cells = frame.m_pCell->getTable()->getCellFrames();
        // The loop above has already tried the cells of all parts, so the search continues behind
        // the whole part and not behind this cell.
        last = side == Side::after ? cells.back() : cells.front();
    }
    CFrame* outer = GetOutermost(frame);
    Frames texts = GetTextOf(*outer);
    auto at = std::find(texts.begin(), texts.end(), last);
    // A group or table passed in as such is not in its own list, only its members or cells are, so
    // there is no place to go on from.
    if (at == texts.end()) return nullptr;
    if (side == Side::after) {
        // Of {A, B, C} and a start at B, this leaves {C}, and the other branch leaves {A}. B
        // itself must go, or the step would stay where it is.
        texts.erase(texts.begin(), at + 1);
    } else {
        texts.erase(at, texts.end());
    }
    CFrame* found = FirstWithText(texts, side);
    CWpDocument* document = outer->getOwnerDocument();
    // After a frame that is anchored in a text, the rest of that text follows.
    if (!document || IsReadAtAnchor(*outer)) return found;
    // Neighbours without lines are passed over, and outer moves along with the search.
    while (!found && (outer = GetNeighbourInDocument(*document, *outer, side))) {
        found = FirstWithText(GetTextOf(*outer), side);
    }
    return found;
}

}  // namespace

CFrame* getFirstTextFrame(CWpDocument& document, int32_t page) {
    const CPageList& pages = document.getActivePages();
    for (int32_t number = page; const CPage* at = pages.getPage(number); ++number) {
        for (CFrame& column : *at->m_pColumns) {
            if (CFrame* found = FirstWithText(GetTextOf(column), Side::after)) return found;
        }
    }
    // GetFloatingBeyond leaves out the page it is given, so one less includes the floating frames
    // of the page itself.
    CFrame* outer = GetFloatingBeyond(document, page - 1, Side::after);
    for (; outer; outer = GetNeighbourInDocument(document, *outer, Side::after)) {
        if (CFrame* found = FirstWithText(GetTextOf(*outer), Side::after)) return found;
    }
    return nullptr;
}

CFrame* getNextTextFrame(CFrame& frame) { return GetTextFrameBeside(frame, Side::after); }
CFrame* getPrevTextFrame(CFrame& frame) { return GetTextFrameBeside(frame, Side::before); }

CTableCell* getCellAtEdge(CTable& table, Side side) {
    CTableCell* cell =
        side == Side::after ? GetFirstTablePart(table).getFirstCell() : GetLastTablePart(table).getLastCell();
    return SkipToReadable(cell, side);
}

CTableCell* getCellBeside(CTableCell& from, Side side) {
    // A cell is read where its first piece is, so the step has to start there. If a page break
    // cuts the cells A and B of a row, a step back from the later piece of A would otherwise reach
    // B, which is read after A.
    const CTableCell& cell = from.hasPrevPiece() ? *FindFirstPiece(from) : from;
    return SkipToReadable(StepOver(cell, side), side);
}

CFrame* getTextFrameOf(const CTableCell& cell, Side side) {
    const CLine* line = side == Side::after ? getCellFirstLine(cell) : getCellLastLine(cell);
    // A cell without lines gives null, on which GetTextFrameBeside tries the next cell.
    return line ? line->getFrame() : nullptr;
}

std::tuple<int32_t, int32_t, int32_t> getReadingPlace(const CFrame& frame) {
    constexpr int32_t kRow = 300;
    // Division puts tops into bands of 300, so that boxes at nearly the same height are read from
    // left to right. Tops of 310 and 590 share row 1, while 610 is in row 2.
    return {frame.m_pPage ? frame.m_pPage->m_nPageNumber : 0, frame.m_rcFrame.top / kRow,
            frame.m_rcFrame.left};
}

std::vector<CFrame*> getFloatsAsRead(CWpDocument& document, const CPage* page) {
    std::vector<CFrame*> frames;
    for (CFrame& frame : page ? page->getDocFrameList(document) : document.m_Frames)
        if (!page || frame.m_pPage == page) frames.push_back(&frame);
    if (document.m_bSlides)
        std::ranges::stable_sort(frames, {}, [](const CFrame* frame) { return getReadingPlace(*frame); });
    return frames;
}

std::vector<CFrame*> getAllTextFrames(CWpDocument& document) {
    Frames frames;
    for (const auto& page : document.getActivePages()) {
        for (CFrame& column : *page->m_pColumns) AddTextOf(column, frames);
        for (CFrame& frame : *page->m_pPageFrames) AddTextOf(frame, frames);
    }
    for (CFrame& frame : GetFloatingFrames(document)) {
        // Anchored frames are not left out here, unlike in the steps from frame to frame.
        if (IsSeen(document, frame)) AddTextOf(frame, frames);
    }
    return frames;
}

// The first line of the cells from one on, over all parts. A divided cell is read where it begins.
static CLine* FirstLineFrom(const CTable* part, const CTableCell* cell) {
    // The cell may be null, as it is behind the last cell of a part; the search then goes on in
    // the next part.
    while (part) {
        for (; cell; cell = cell->getNextCell()) {
            if (CLine* line = cell->hasPrevPiece() ? nullptr : getCellFirstLine(*cell)) return line;
        }
        part = GetNextTablePart(*part);
        cell = part ? part->getFirstCell() : nullptr;
    }
    return nullptr;
}

// A table is read behind the anchor of its last part, so that the order does not depend on how it is divided.
CLine* getNextLineInReadingOrder(CWpDocument& document, CLine& line) {
    for (int32_t i = 0; mayHoldAnchors(line) && i < line.getCharCount(); ++i) {
        const CFrame* frame = line.getChar(i)->getAnchoredFrame(&document);
        CTable* table = frame && frame->isInline() ? frame->getTable() : nullptr;
        // With parts P1, P2 and P3, the anchors of P1 and P2 are passed over, and at that of P3
        // reading begins in the first cell of P1. A table anchored within itself is left out,
        // since following its anchor would lead in a circle.
        if (!table || GetNextTablePart(*table) || isAnchoredWithin(*frame, *frame)) continue;
        const CTable& first = GetFirstTablePart(*table);
        if (CLine* inside = FirstLineFrom(&first, first.getFirstCell())) return inside;
    }
    // Each round leaves one table: first the next line is tried, then the following cells, then
    // the line that holds the anchor of the last part. A line outside any table ends the search,
    // so it does not go on into another frame.
    for (const CLine* at = &line; at;) {
        if (CLine* next = at->getNextLine()) return next;
        CTableCell* cell = at->getFrame() ? at->getFrame()->m_pCell : nullptr;
        // The following cells are counted from where this one begins, or those beside its first
        // piece would be missed.
        if (cell && cell->isPiece()) cell = FindFirstPiece(*cell);
        if (!cell || !cell->getTable()) break;
        if (CLine* next = FirstLineFrom(cell->getTable(), cell->getNextCell())) return next;
        const CFrame& last = GetLastTablePart(*cell->getTable()).getFrame();
        at = last.isInline() && !isAnchoredWithin(last, last) ? last.m_pAnchorLine : nullptr;
    }
    return nullptr;
}

}  // namespace kx
