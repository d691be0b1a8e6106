#include "engine/xwp/layout/page_flow.h"

#include <algorithm>

#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_columns.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/pages.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/lookups.h"

namespace kx {

PageFlow::PageFlow(LayoutPass& pass, const FlowGoal& goal)
    : m_pass(pass), m_document(pass.document), m_goal(goal), m_notes(pass), m_above(pass) {
    for (const CFrame* frame : findLooseObstacles(pass.document)) m_looseObstacles.push_back(frame->getId());
}

CLine* PageFlow::run(CPage& changed) {
    for (CPage* page = &findStartPage(changed);;) {
        CLine* rest = layOutPage(*page);
        if (!rest && !m_notes.isOwed(m_state.lastFootnote)) {
            removeBlankPages(*page, nullptr);
            formatPagesBetween(*page, nullptr);
            m_notes.finish();
            return nullptr;
        }

        m_disturbedNext |= rest && rest->getPage() == page && m_borrowed.empty();
        CPage& next = turnPage(*page, rest);
        FlowState state = getStateAfter(page, rest);
        state.pageNumber = next.m_nPageNumber;
        const bool hasPassed = hasPassedGoal(*page);
        if (hasPassed && next.m_Flow == state && m_notes.isSettled() && beginsAsBefore(next, rest))
            return nullptr;
        setFlowState(next, std::move(state));

        const bool isAtLimit = m_goal.lastPage > 0 && page->m_nPageNumber >= m_goal.lastPage;
        if (rest && isAtLimit && (hasPassed || !m_goal.placeBeforeLimit)) {
            for (CLine* line = rest; line && (line == rest || !line->m_bNeedsLayout);
                 line = line->getNextInList()) {
                line->m_bNeedsLayout = true;
            }
            m_notes.finish();
            return rest;
        }
        page = &next;
    }
}

// Whether the text begins with a row that the page before may take once a later one changes: headings go with
// the row below them, and others are kept with the next row or as a whole.
static bool BeginsWithKeptRow(const CWpDocument& document, const CLine* first, int32_t depth = 0) {
    constexpr int32_t kDeepest = 8;
    if (!first || !first->m_Holds.table || depth > kDeepest) return false;
    if (!first->m_Holds.continuesTable) return true;
    return std::ranges::any_of(first->m_Chars, [&](const CTextChar& anchor) {
        const CFrame* frame = anchor.getAnchoredFrame(&document);
        const CTable* table = frame && frame->isInline() ? frame->getTable() : nullptr;
        const CTableRow* row = table ? table->getFirst() : nullptr;
        return row && (row->m_bKeptWithNext || std::ranges::any_of(*row, [&](const CTableCell& cell) {
                           return cell.m_bKeepWhole ||
                                  BeginsWithKeptRow(document, cell.getFrame()->getFirstLine(), depth + 1);
                       }));
    });
}

// With widow control, the two lines after it also decide whether a line stays on the page before.
static bool IsHeldByLineOn(const CPage& changed, const CLine* line) {
    if (!line || !changed.getDocument()->m_ParaAttrPool.get(line->m_nParaAttr).widowControl) return false;
    for (int i = 0; i < 2 && line && !line->m_bParaEnd; ++i) {
        line = line->getNextLine();
        if (line && line->getPage() == &changed) return true;
    }
    return false;
}

// The previous page may take lines now, and the one before that a paragraph that was kept with them.
CPage& PageFlow::findStartPage(CPage& changed) {
    const CPageList& pages = *changed.m_pOwnerList;
    int32_t number = std::max(changed.m_nPageNumber - 1, 1);
    const CLine* first = pages.getPage(number)->getFirstLine();
    const CParaAttr* attr = first ? &m_document.m_ParaAttrPool.get(first->m_nParaAttr) : nullptr;
    const bool isKept = attr && (attr->keepWithNext || attr->keepLinesTogether);
    if (number > 1 && (isKept || BeginsWithKeptRow(m_document, first))) --number;
    while (number > 1 && IsHeldByLineOn(changed, pages.getPage(number)->getFirstLine())) --number;

    auto canBegin = [](const CPage& page) {
        const CLine* line = page.getFirstLine();
        return page.m_Flow.pageNumber == page.m_nPageNumber && line && !line->m_bNeedsLayout;
    };
    while (number > 1 &&
           (!canBegin(*pages.getPage(number)) || dependsOn(changed, *pages.getPage(number - 1))))
        --number;
    // Pages before the text that only have drawings stay without text.
    while (number < changed.m_nPageNumber && !pages.getPage(number)->getFirstLine() &&
           !isBlankPage(*pages.getPage(number)))
        ++number;

    CPage& page = *pages.getPage(number);
    if (number == 1 || !canBegin(page)) {
        FlowState state = getStateAfter(nullptr, removeEmptyLinesFrom(getFirstLine(m_document)));
        state.pageNumber = number;
        setFlowState(page, std::move(state));
    }
    return page;
}

// Where a page ends can depend on what floats beside text that was tried there and went on to later pages.
// That is at most what fills the page when nothing is in its way, and the rest of the last paragraph. Notes
// may come from any later page.
bool PageFlow::dependsOn(const CPage& changed, const CPage& page) const {
    if (!page.m_bLookedAhead || m_document.m_FootnoteSettings.noteCount > 0) return page.m_bLookedAhead;
    int64_t room = 0, length = 0;
    for (const CFrame& column : *page.m_pColumns) {
        const FrameAxes axes(column);
        room += int64_t{axes.length} * axes.depth;
        length = std::max<int64_t>(length, axes.length);
    }
    const CLine* line = page.getFirstLine();
    for (; line && line->getPage() != &changed && room >= 0; line = line->getNextLine()) {
        if (!line->isPlaced() || !line->m_bPositionsValid) return true;
        const bool isWholeParagraph = line->m_bParaStart && line->m_bParaEnd;
        const int64_t width = int64_t{line->m_Positions.back()} - line->m_Positions.front();
        room -=
            (isWholeParagraph ? length : std::clamp<int64_t>(width, 0, length)) * line->getHeight(m_document);
    }
    if (room >= 0) return true;
    while (line && !line->m_bParaStart && line->getPage() != &changed) line = line->getNextLine();
    return !line || !line->m_bParaStart;
}

FlowState PageFlow::getStateAfter(const CPage* page, CLine* first) const {
    FlowState state = page ? m_state : FlowState();
    if (state.shownNumber) state.shownNumber = WrapAdd(*state.shownNumber, 1);
    if (first && first->m_pSection) {
        applySectionBreak(*first);
        state.section = first->m_pSection;
        if (state.section->firstPageNumber) state.shownNumber = state.section->firstPageNumber;
        // Printed on both sides, such a section begins on the next sheet or its back. The blank page between
        // is counted, but not shown.
        const int32_t number = state.shownNumber.value_or(page ? WrapAdd(page->m_nPageNumber, 1) : 1);
        const BreakKind kind = state.section->kind;
        if (kind == (number % 2 == 0 ? BreakKind::oddPage : BreakKind::evenPage))
            state.shownNumber = WrapAdd(number, 1);
    }
    return state;
}

// Whether the line is on a new page only because the previous one was full.
static bool RunsOn(const CWpDocument& document, const CLine& line) {
    const CLine* previous = line.getPrevLine();
    const bool isSent = line.m_pSection || (previous && previous->endsWithPageBreak()) ||
                        (line.m_bParaStart && document.m_ParaAttrPool.get(line.m_nParaAttr).pageBreakBefore);
    return !isSent;
}

// Whether the rest comes from pages behind empty ones on which it will be again. A table leaves them when it
// is laid out anew, and what floats there must stay.
static bool IsLeftByTable(const CPage* next, const CLine& rest) {
    const CLine* before = rest.getPrevLine();
    return next && !next->getFirstLine() && before && before->m_Holds.tableContinuesNext;
}

// Returns the page on which the rest of the text, or of the notes, continues.
CPage& PageFlow::turnPage(CPage& page, CLine* rest) {
    CPage* next = page.m_pOwnerList->getPage(page.m_nPageNumber + 1);
    const bool isAhead = rest && rest->getPage() != &page && !IsLeftByTable(next, *rest);
    if (isAhead) {
        removeBlankPages(page, rest->getPage());
        next = page.m_pOwnerList->getPage(page.m_nPageNumber + 1);
        if (rest->getPage() == next || !RunsOn(m_document, *rest)) {
            formatPagesBetween(page, rest->getPage());
            return *rest->getPage();
        }
        m_disturbedNext = true;  // a page without text remains because of a drawing
    } else if (!next || (rest && !canTakeRest(*next, *rest))) {
        // A section with its own header would replace it at once.
        next = &insertPage(m_document, page, !m_state.section || !m_state.section->furniture);
    }
    if (next->m_pColumns->isEmpty() && !makeColumnFrames(*next)) addColumnFrame(*next, next->getBodyRect());
    if (rest) moveTailToFrame(*rest, *next->m_pColumns->getFirst());
    return *next;
}

// The page after a hard break keeps its own text, because in a note this belongs to the drawings there. If
// only the drawings are left, the text after the break moves to them.
bool PageFlow::canTakeRest(const CPage& next, CLine& rest) const {
    if (const CLine* first = next.getFirstLine()) {
        return (m_lender && m_lender->m_pPage == &next) ||
               (!rest.flowEndsWithPageBreak() && !first->m_pSection);
    }
    const CLine* before = rest.getPrevLine();
    return m_hadNextText || IsLeftByTable(&next, rest) || !next.getFirstFloatingFrame() ||
           !rest.flowEndsWithPageBreak() || (before && before->endsWithPageBreak());
}

// Removes the blank pages after `page`, up to `end` or the last one.
void PageFlow::removeBlankPages(CPage& page, const CPage* end) {
    const CPageList& pages = *page.m_pOwnerList;
    const int32_t first = page.m_nPageNumber + 1;
    int32_t last = end ? end->m_nPageNumber - 1 : pages.getCount();
    for (int32_t number = first; number <= last; ++number) {
        m_notes.beginPage(*pages.getPage(number));
        m_notes.endPage(*pages.getPage(number));
    }
    m_notes.endPage(page);

    while (last >= first) {
        int32_t from = last + 1;
        while (from > first && isBlankPage(*pages.getPage(from - 1)))
            m_pass.forgetPage(*pages.getPage(--from));
        if (from <= last) deletePages(m_document, from, last);
        last = from - 2;
    }
}

// Pages without text stay for their drawings, and belong to the section before them.
void PageFlow::formatPagesBetween(const CPage& before, const CPage* end) {
    const CPageList& pages = *before.m_pOwnerList;
    for (int32_t number = before.m_nPageNumber + 1;; ++number) {
        CPage* page = pages.getPage(number);
        if (!page || page == end) return;
        FlowState state = getStateAfter(&before, nullptr);
        state.pageNumber = number;
        setFlowState(*page, std::move(state));
        preparePage(*page);
    }
}

bool PageFlow::hasPassedGoal(const CPage& page) const {
    const CPage* goal = m_goal.place && m_goal.place->line ? m_goal.place->line->getPage() : nullptr;
    return !m_pass.recomposesAll && page.m_nPageNumber >= m_goal.page &&
           (!goal || page.m_nPageNumber >= goal->m_nPageNumber);
}

// In this case the lines that were tried on the previous page get their old positions.
bool PageFlow::beginsAsBefore(CPage& page, const CLine* rest) {
    if (m_disturbedNext || m_reached == &page) return false;
    if (!rest || rest->m_bNeedsLayout || rest != page.getFirstLine()) return false;
    if (m_borrowed.empty()) return !m_lender;
    if (m_borrowed.front().line != rest || m_lender != rest->getFrame()) return false;
    for (const Borrowed& borrowed : m_borrowed) borrowed.line->m_nBaseline = borrowed.baseline;
    return true;
}

}  // namespace kx
