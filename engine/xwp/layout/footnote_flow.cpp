/*
 * Moves footnote lines between a waiting queue and the note areas of the columns. For each page,
 * beginPage queues the notes placed there earlier, getRoomFor pulls the owed lines into a column's
 * area and measures them, layoutFootnotes keeps what fits and queues the rest again, and endPage
 * drops empty areas; finish hands back what is left. If the queue is empty, lines are taken from
 * later pages. The lines must stay in the order of their note numbers throughout, because the
 * first one alone decides whether anything is owed. The endless page bypasses the queue and has
 * its notes placed below the text.
 */
#include "engine/xwp/layout/footnote_flow.h"

#include <algorithm>

#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/model/document.h"

namespace kx {

// ---- References

static int32_t LastRefIn(const CLine& line) {
    // The code of a reference is its note number. A cleared footnoteRefs flag saves the scan only
    // if the line needs no layout; otherwise the characters are looked at anyway.
    int32_t last = 0;
    for (int32_t i = 0; (line.m_Holds.footnoteRefs || line.m_bNeedsLayout) && i < line.getCharCount(); ++i) {
        const CTextChar& cell = *line.getChar(i);
        if (cell.getKind() == CharKind::note && cell.getSubKind() == kFootnoteRef)
            last = std::max(last, cell.code);
    }
    return last;
}

int32_t getLastFootnoteRef(const CWpDocument& document, const CFrame& frame) {
    int32_t last = 0;
    auto search = [&](const CFrame& text) {
        for (const CLine* line = text.getFirstLine(); line; line = line->getNextInList()) {
            last = std::max(last, LastRefIn(*line));
        }
    };
    search(frame);
    for (const CFrame* held : frame.getHeldFrames(document)) search(*held);
    return last;
}

int32_t getLastFootnoteRef(const CWpDocument& document, const CLine& line) {
    if (document.m_FootnoteSettings.noteCount == 0) return 0;
    int32_t last = LastRefIn(line);
    // A line that refers to note 3 and anchors a box with a reference to note 5 yields 5, so the
    // notes of the box are placed with this line.
    for (int32_t i = 0; line.m_Holds.anchors && i < line.getCharCount(); ++i) {
        const CFrame* frame = line.getChar(i)->getAnchoredFrame(&document);
        if (frame) last = std::max(last, getLastFootnoteRef(document, *frame));
    }
    return last;
}

// ---- The lines without an area

static void TakeNotesOf(const CPage& page, CLineList& lines) {
    // The areas stay on the page without lines, so that getArea can use them again; endPage
    // removes those that were not refilled.
    for (const CFrame& area : *page.m_pPageFrames) {
        if (area.m_nType == FrameType::noteArea && area.getLineList()) lines.appendAll(*area.getLineList());
    }
}

FootnoteFlow::FootnoteFlow(LayoutPass& pass) : m_pass(pass), m_document(pass.document) {}

void FootnoteFlow::beginPage(CPage& page) {
    m_page = &page;
    // The page's remaining notes are now queued and will be laid out with it, so it no longer
    // counts as a later page that lost some.
    m_robbed.erase(&page);
    TakeNotesOf(page, m_waiting);
}

void FootnoteFlow::clearFootnotes(CPage& page) {
    // The lines are gathered in a list of their own and then put in front as a whole. With notes 3
    // and 4 on the page and 5 waiting, the queue becomes 3, 4, 5.
    CLineList lines;
    TakeNotesOf(page, lines);
    m_waiting.prependAll(lines);
}

static void RemoveArea(CPage& page, CFrame& area) {
    CFrame* column = page.findFrameById(area.m_nLinkId);
    // Column and area name each other by id. The column's link is cleared only if it still points
    // to this area, as it may have been linked to another one.
    if (column && column->m_nLinkId == area.getId()) column->m_nLinkId = 0;
    page.m_pPageFrames->remove(area);
}

void takeFootnotesAlong(CWpDocument& document, const CPageList& from) {
    CLineList lines;
    for (const auto& page : from) {
        TakeNotesOf(*page, lines);
        while (CFrame* area = page->getNoteAreaFrame()) RemoveArea(*page, *area);
    }
    if (lines.isEmpty()) return;
    parkFootnoteText(document, lines);
    const CPageList& pages = document.getActivePages();
    const CFrame& parked = *pages.getPage(pages.getCount())->getNoteAreaFrame();
    // Frames held by the notes must name the page on which the lines are parked now, not one of
    // the list they came from.
    for (CFrame* held : parked.getHeldFrames(document)) held->m_pPage = parked.m_pPage;
}

void FootnoteFlow::endPage(CPage& page) {
    m_page = &page;
    for (CFrame *area = page.m_pPageFrames->getFirst(), *next; area; area = next) {
        // The successor is read first, because RemoveArea takes the area out of the list. Its
        // rectangle is likewise reported while the area still exists.
        next = area->getNextInList();
        if (area->m_nType != FrameType::noteArea || area->getFirstLine()) continue;
        m_pass.noteChange(&page, area->getWrapRect());
        RemoveArea(page, *area);
    }
}

CFrame* FootnoteFlow::findLaterArea() {
    const CPageList& pages = *m_page->m_pOwnerList;
    // Needs m_page, so beginPage or endPage must have run. A search that finds nothing is
    // remembered, which saves walking through all later pages at each further query.
    for (int32_t number = m_page->m_nPageNumber + 1; !m_isExhausted && number <= pages.getCount(); ++number) {
        for (CFrame& area : *pages.getPage(number)->m_pPageFrames) {
            if (area.m_nType == FrameType::noteArea && area.getFirstLine()) return &area;
        }
    }
    m_isExhausted = true;
    return nullptr;
}

CLine* FootnoteFlow::peek() {
    // Waiting lines precede those of later pages in the text, so later pages are asked only when
    // the queue is empty.
    if (!m_waiting.isEmpty()) return m_waiting.getFirst();
    const CFrame* area = findLaterArea();
    return area ? area->getFirstLine() : nullptr;
}

bool FootnoteFlow::isOwed(int32_t number) {
    // If the next line belongs to note 4, it is owed for 4 or 5 but not for 3. A number of 0 means
    // no reference and avoids the search.
    const CLine* next = number > 0 ? peek() : nullptr;
    return next && next->m_nNoteId <= number;
}

void FootnoteFlow::finish() {
    if (m_waiting.isEmpty()) return;
    CFrame* area = findLaterArea();
    if (!area) return parkFootnoteText(m_document, m_waiting);
    // The leftover lines go before the first notes of a later page, which keeps the order. Their
    // old positions do not hold there, so they are marked as unplaced.
    for (CLine& line : m_waiting) line.setUnplaced();
    area->getLineList()->prependAll(m_waiting);
}

// ---- The area of a column

// The depth of an area that ends with this line. Its space after is dropped, as at the end of the page's
// text.
static int32_t DepthThrough(const CWpDocument& document, const CLine& line) {
    return WrapAdd(WrapAdd(line.m_nBaseline, line.m_nDescent), getSpacingBelow(document, line, true));
}

static int32_t SeparatorRoom(const CWpDocument& document) {
    const CNoteSettings& settings = document.m_FootnoteSettings;
    // With gaps of 100 above and 60 below, the room is 160 with a separator line and 100 without
    // one.
    return Bounded(settings.gapAbove) + (settings.hasSeparator ? Bounded(settings.gapBelow) : 0);
}

int32_t FootnoteFlow::getSeparatorRoom() const { return SeparatorRoom(m_document); }

void placeFootnotesBelow(LayoutPass& pass, CFrame& column) {
    CWpDocument& document = pass.document;
    CPage* page = column.m_pPage;
    CFrame* area = page ? page->getNoteAreaFrame() : nullptr;
    const CLine* last = column.getLastLine();
    // The notes start where the text ends, so the last line must have its final position.
    if (!area || !area->getFirstLine() || !last || !last->isPlaced() || last->m_bNeedsLayout) return;

    const VxRect before = area->getWrapRect();
    area->m_rcWrapDist.top = SeparatorRoom(document);
    const int32_t top =
        WrapAdd(column.m_rcFrame.top, BoundedDepth(getLineBottom(column, *last)) + SeparatorRoom(document));
    // A column at 1000 whose text is 5000 deep, with 160 for the separator, puts the area at 6160.
    // Position and width must be set before the lines are filled in, and the bottom follows from
    // the filled lines.
    moveFrameTo(document, page, *area, {column.m_rcFrame.left, top});
    area->m_rcFrame.right = column.m_rcFrame.right;
    FrameFiller(pass, *area).fill();
    area->m_rcFrame.bottom = WrapAdd(top, Bounded(DepthThrough(document, *area->getLastLine())));
    page->m_Size.height = std::max(page->m_Size.height, area->m_rcFrame.bottom);
    pass.noteChange(page, before);
    pass.noteChange(page, area->getWrapRect());
}

CFrame& FootnoteFlow::getArea(CFrame& column) {
    CFrameList& frames = *column.m_pPage->m_pPageFrames;
    CFrame* area = column.m_pPage->findNoteAreaById(column.m_nLinkId);
    if (area && area->getFirstLine()) return *area;

    // The text runs through the areas in the order of the list.
    area = frames.append(area ? frames.unlink(*area)
                              : createNoteAreaFrame(m_document, column, column.m_rcFrame));
    if (!area->getLineList()) area->createContent();
    area->m_bVerticalText = column.m_bVerticalText;
    area->m_nTextDirection = column.m_nTextDirection;
    VxRect& rect = area->m_rcFrame;
    const VxRect& above = column.m_rcFrame;
    // Only the edges along the text are taken from the column; the depth is set when
    // layoutFootnotes places the area. Vertical text proceeds from right to left, so there the
    // separator's room is on the right.
    rect = column.m_bVerticalText ? VxRect(rect.left, above.top, rect.right, above.bottom)
                                  : VxRect(above.left, rect.top, above.right, rect.bottom);
    area->m_rcWrapDist = {};
    (column.m_bVerticalText ? area->m_rcWrapDist.right : area->m_rcWrapDist.top) = getSeparatorRoom();
    return *area;
}

FootnoteFlow::Room FootnoteFlow::getRoomFor(CFrame& column, int32_t number) {
    if (isOwed(number)) {
        CFrame& area = getArea(column);
        CLineList& lines = *area.getLineList();
        // Lines up to this one were measured by an earlier call for the column; only those added
        // behind it are placed below.
        const CLine* before = lines.getLast();
        // All owed lines are taken, even more than the column can hold, since their depth has to
        // be measured first. layoutFootnotes returns the surplus to the queue.
        while (isOwed(number)) {
            CLine& next = *peek();
            // A line that still has a page comes from a later one. isSettled stays false until
            // that page is begun and its notes are laid out again.
            if (next.getPage()) m_robbed.insert(next.getPage());
            lines.append(next.getOwnerList()->unlink(next));
        }
        FrameFiller filler(m_pass, area);
        CLine* line = before ? before->getNextInList() : lines.getFirst();
        for (; (line = removeEmptyLinesFrom(line)) && line->getFrame() == &area;
             line = line->getNextInList()) {
            filler.place(*line);
        }
    }

    const CFrame* area = column.m_pPage->findNoteAreaById(column.m_nLinkId);
    // The area may already hold notes of higher numbers, measured for text further down, which
    // must not count here.
    const CLine* last = area ? area->getLastLine() : nullptr;
    while (last && last->m_nNoteId > number) last = last->getPrevInList();
    if (!last) return {};
    const CLine* first = last;
    while (first->getPrevInList() && first->getPrevInList()->m_nNoteId == last->m_nNoteId)
        first = first->getPrevInList();
    auto roomThrough = [&](const CLine& line) {
        return Bounded(DepthThrough(m_document, line)) + getSeparatorRoom();
    };
    // If note 1 ends at a depth of 200 and the two lines of note 2 at 400 and 600, a separator
    // room of 160 gives 760 as whole and 560 as least for number 2.
    return {roomThrough(*last), roomThrough(*first)};
}

bool FootnoteFlow::layoutFootnotes(CFrame& column, int32_t number, int32_t textBottom, int32_t bottom) {
    // Called for its effect: it brings the owed lines into the area and places them, so that their
    // depths can be compared below.
    getRoomFor(column, number);
    CFrame* area = column.m_pPage->findNoteAreaById(column.m_nLinkId);
    if (!area || !area->getFirstLine()) return true;

    CLineList& lines = *area->getLineList();
    const int32_t measured = lines.getCount();
    const int32_t room = bottom - textBottom - getSeparatorRoom();
    // Lines are dropped from the end, and each goes to the front of the queue, which restores
    // their order. With bottom 9000, text to 8000 and a separator of 160, the room is 840; of
    // lines ending at 300, 600 and 900 the last one goes back.
    while (CLine* last = lines.getLast()) {
        // A page without text takes a line of any height, or the layout would not terminate.
        const bool isForced = !column.m_pPage->getFirstLine() && last == lines.getFirst();
        if (last->m_nNoteId <= number && (isForced || DepthThrough(m_document, *last) <= room)) break;
        m_waiting.prepend(lines.unlink(*last));
    }
    // The empty area stays on the page until endPage removes it or getArea fills it again.
    if (lines.isEmpty()) return false;

    const VxRect before = area->getWrapRect();
    const FrameAxes axes(column);
    const VxRect place =
        axes.toPage({0, WrapSub(bottom, DepthThrough(m_document, *lines.getLast())), axes.length, bottom});
    // Frames anchored in the notes are moved with their first line.
    const VxRect& old = area->m_rcFrame;
    // The move is computed from the top right corner, where vertical text begins. It must come
    // before the new rectangle is assigned, because `old` refers to the area's own rectangle and
    // would show no distance afterwards.
    moveFrameBy(m_document, column.m_pPage, *area, WrapSub(place.right, old.right),
                WrapSub(place.top, old.top));
    area->m_rcFrame = place;
    m_pass.noteChange(column.m_pPage, before);
    m_pass.noteChange(column.m_pPage, area->getWrapRect());
    return lines.getCount() == measured;
}

}  // namespace kx
