// The part of PageFlow that fills one page: its rows of columns, with their breaks, footnotes and floating
// frames.
#include <algorithm>

#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/keep_rules.h"
#include "engine/xwp/layout/page_flow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/section_break.h"

namespace kx {

namespace {

CLine* FirstLineFrom(const CFrame* column) {
    while (column && !column->getFirstLine()) column = column->getNextLinkedFrame();
    return column ? column->getFirstLine() : nullptr;
}

// The bottom of a column's text before the line `rest`, measured from the column's top.
int32_t GetTextBottom(const CFrame& column, const CLine* rest) {
    const CLine* last = rest && rest->getFrame() == &column ? rest->getPrevInList() : column.getLastLine();
    return last ? BoundedDepth(getBottomAsLast(column, *last)) : getTopOverlap(column);
}

bool HasText(const CPage& page) {
    const CLine* line = page.getFirstLine();
    while (line && line->m_Chars.isEmpty() && line->getPage() == &page) line = line->getNextLine();
    return line && line->getPage() == &page;
}

bool IsAtTopOfPage(const CFrame& column) {
    return column.m_rcFrame.top == column.m_pPage->m_pColumns->getFirst()->m_rcFrame.top;
}

// The columns that have text before the line `rest`.
VxRect GetFilledArea(const CPage& page, const CLine* rest = nullptr) {
    VxRect area;
    for (const CFrame& column : *page.m_pColumns) {
        if (!column.getFirstLine()) continue;
        if (column.getFirstLine() == rest) break;
        area.isEmpty() ? void(area = column.m_rcFrame) : area.unite(column.m_rcFrame);
    }
    return area;
}

// Without the footnotes, which depend on the lines.
int32_t GetColumnLimit(const CFrame& column) {
    const FrameAxes axes(column);
    const CFrame* footer = column.m_pPage->getFooterFrame();
    const int32_t limit = axes.depth - axes.insetAfter;
    return footer && !column.m_bVerticalText ? std::min(limit, axes.toLines(footer->getWrapRect()).top)
                                             : limit;
}

// Whether the anchor of a frame is in the text that stays on the page.
bool StaysOnPage(const CWpDocument& document, int32_t frameId, const CPage& page, const CLine* rest) {
    const CFrame* frame = document.m_Frames.findById(frameId);
    const CLine* anchor = frame ? frame->m_pAnchorLine : nullptr;
    const CLine* line = page.getFirstLine();
    while (line && line != rest && line != anchor && line->getPage() == &page) line = line->getNextLine();
    return line && line != rest && line->getPage() == &page;
}

}  // namespace

std::vector<CFrame*> findLooseObstacles(const CWpDocument& document) {
    std::vector<CFrame*> found;
    for (CFrame& frame : document.m_Frames) {
        if (frame.m_pPage && !frame.m_pAnchorLine && IsWrapObstacle(frame)) found.push_back(&frame);
    }
    return found;
}

// ---- The page

CLine* PageFlow::layOutPage(CPage& page) {
    const VxRect before = GetFilledArea(page);
    m_notes.beginPage(page);
    m_borrowed.clear();
    m_above = ObstaclesAbove(m_pass);
    m_deferred.clear();
    m_lender = nullptr;
    const CPage* next = page.m_pOwnerList->getPage(page.m_nPageNumber + 1);
    m_hadNextText = next && HasText(*next);
    m_disturbedNext = page.m_bLookedAhead = false;
    if (m_reached == &page) m_reached = nullptr;

    Outcome outcome;
    for (int tries = 1;; ++tries) {
        preparePage(page);
        m_aboveRow = {m_obstacles, m_lateObstacles, m_floating};
        outcome = fillRow(*m_row, FirstLineFrom(m_row), Notes::placed);
        while (outcome.stop == Stop::newColumns) {
            const FlowState stateAbove = m_state;
            CFrame& rowAbove = *m_row;
            m_row = &beginRow(rowAbove, *outcome.rest);
            m_aboveRow = {m_obstacles, m_lateObstacles, m_floating};
            outcome = fillRow(*m_row, outcome.rest, Notes::placed);
            const bool isRowEmpty = outcome.rest && outcome.rest == m_row->getFirstLine();
            CLine* heading = isRowEmpty ? findHeadingOf(m_document, *outcome.rest) : nullptr;
            if (!heading || m_row->m_nLinkId != 0) continue;
            // The section goes to the next page, and its heading with it.
            moveTextToFrame(*m_row, *outcome.rest->getPrevLine()->getFrame());
            removeColumnSet(*m_row);
            m_row = &rowAbove;
            m_state = stateAbove;
            outcome.rest = heading;
        }
        if (!reviseObstacles(page, outcome.rest, tries) || tries == ObstaclesAbove::kMostTries) break;
        m_notes.clearFootnotes(page);
        m_disturbedNext |= m_lender != nullptr;
    }
    m_notes.endPage(page);
    alignText(page, outcome.rest);
    if (!before.isEmpty() && !GetFilledArea(page, outcome.rest).contains(before))
        m_pass.noteChange(&page, before);

    page.m_bLookedAhead |= !m_deferred.empty();
    page.m_WrapRects = {};
    for (const CWrapRect& obstacle : m_obstacles) page.m_WrapRects.append(obstacle);
    return outcome.rest;
}

// An obstacle above its anchor is only known when the anchor's line is placed, and one that the text already
// flows around may move to the next page with its anchor. In both cases this returns true, and the page must
// be filled again.
bool PageFlow::reviseObstacles(CPage& page, const CLine* rest, int tries) {
    bool isRevised = false;
    auto defer = [&](int32_t id) {
        m_above.remove(id);
        if (std::ranges::count(m_deferred, id) == 0) {
            m_deferred.push_back(id);
            isRevised = true;
        }
    };

    const std::vector<CWrapRect> known = m_above.get();
    for (const CWrapRect& obstacle : known) {
        if (!StaysOnPage(m_document, obstacle.frameId, page, rest)) defer(obstacle.frameId);
    }
    for (int32_t id : m_floating) {
        if (StaysOnPage(m_document, id, page, rest)) continue;
        m_disturbedNext = page.m_bLookedAhead = true;
        if (rest && !rest->m_bParaStart) defer(id);
    }
    for (const CWrapRect& obstacle : m_lateObstacles) {
        if (std::ranges::count(m_deferred, obstacle.frameId) > 0) continue;
        if (!StaysOnPage(m_document, obstacle.frameId, page, rest)) continue;
        isRevised |= m_above.add(obstacle, tries);
    }
    return isRevised;
}

void PageFlow::alignText(CPage& page, const CLine* rest) {
    const CSectionBreak* section = page.m_Flow.section.get();
    if (!section || section->textAnchor == TextAnchor::top || section->isVertical ||
        page.m_bDividedBySections)
        return;
    for (CFrame& column : *page.m_pColumns) {
        const int32_t slack = computeBottomLimit(column) - GetTextBottom(column, rest);
        if (slack <= 0 || !column.getFirstLine() || column.getFirstLine() == rest) continue;
        shiftLines(m_pass, column, rest, section->textAnchor == TextAnchor::middle ? slack / 2 : slack);
        m_pass.noteChange(&page, column.m_rcFrame);
    }
}

void PageFlow::preparePage(CPage& page) {
    const CLine* first = FirstLineFrom(page.m_pColumns->getFirst());
    if (formatPage(m_document, page, first && first->m_pSection))
        m_pass.noteChange(&page, {0, 0, page.m_Size.width, page.m_Size.height});
    m_state = page.m_Flow;
    m_row = page.m_pColumns->getFirst();
    m_isPageEmpty = true;

    m_floating.clear();
    m_lateObstacles.clear();
    m_obstacles = m_above.get();
    for (CFrame* frame : {page.getHeaderFrame(), page.getFooterFrame()}) {
        if (!frame) continue;
        layOutContent(m_pass, *frame);
        if (m_document.m_bCompatLayout) collectWrapObstacles(m_document, *frame, nullptr, m_obstacles);
    }
    shortenVerticalColumns(page);
    for (const int32_t id : m_looseObstacles) {
        CFrame* frame = m_document.m_Frames.findById(id);
        if (!frame || frame->m_pPage != &page) continue;
        layOutContent(m_pass, *frame);
        m_obstacles.push_back(GetWrapObstacle(*frame));
    }
}

// ---- Rows of columns

PageFlow::Outcome PageFlow::fillRow(CFrame& first, CLine* line, Notes notes) {
    for (CFrame* column = &first;; column = column->getNextInList()) {
        if (line && line->getPage() == column->m_pPage && line->getFrame() != column)
            moveTailToFrame(*line, *column);
        const Outcome outcome = fillColumn(*column, line, notes);
        if (outcome.stop != Stop::columnEnd || !column->getNextInList()) return outcome;
        line = outcome.rest;
    }
}

// For a continuous section that begins at `start`. The footnotes go below its columns.
CFrame& PageFlow::beginRow(CFrame& first, const CLine& start) {
    const int32_t bottom = first.m_rcFrame.bottom;
    m_notes.clearFootnotes(*first.m_pPage);
    if (first.getNextInList()) balanceColumns(first, start);

    int32_t depth = 0;
    for (const CFrame* column = &first; column; column = column->getNextInList()) {
        depth = std::max(depth, GetTextBottom(*column, &start));
    }
    return addColumnSet(first, std::min(WrapAdd(first.m_rcFrame.top, depth), bottom), bottom,
                        *start.m_pSection);
}

// Finds the smallest depth at which all text before a line fits into the columns.
void PageFlow::balanceColumns(CFrame& first, const CLine& end) {
    constexpr int32_t kPrecision = 20;
    auto holdsAll = [&](int32_t depth) {
        for (CFrame* column = &first; column; column = column->getNextInList()) {
            column->m_rcFrame.bottom = WrapAdd(column->m_rcFrame.top, depth);
            if (column != &first) moveTextToFrame(*column, first);
        }
        m_isPageEmpty = !first.getPrevInList();
        // The frames that are anchored in these columns are placed anew.
        m_obstacles = m_aboveRow.obstacles;
        m_lateObstacles = m_aboveRow.late;
        m_floating = m_aboveRow.floating;
        return fillRow(first, FirstLineFrom(&first), Notes::ignored).rest == &end;
    };
    int32_t tooLow = 0, enough = FrameAxes(first).depth;
    while (enough - tooLow > kPrecision) {
        const int32_t depth = tooLow + (enough - tooLow) / 2;
        (holdsAll(depth) ? enough : tooLow) = depth;
    }
    holdsAll(enough);
    m_disturbedNext |= m_lender != nullptr;
}

// ---- A column

PageFlow::Outcome PageFlow::fillColumn(CFrame& column, CLine* line, Notes notes) {
    FrameFiller filler(m_pass, column, std::move(m_obstacles));
    filler.defer(m_deferred);
    const Outcome outcome = placeLines(filler, column, line, notes);

    m_obstacles = filler.getObstacles();
    m_lateObstacles.insert(m_lateObstacles.end(), filler.getLateObstacles().begin(),
                           filler.getLateObstacles().end());
    for (const CFrame* frame : filler.getPlacedObstacles()) m_floating.push_back(frame->getId());

    const CLine* last = nullptr;
    for (const CLine* at = column.getFirstLine(); at && at != outcome.rest; at = at->getNextInList()) {
        m_state.lastFootnote = std::max(m_state.lastFootnote, getLastFootnoteRef(m_document, *(last = at)));
    }
    if (notes == Notes::placed) {
        const int32_t textBottom = last ? getNeededBottom(*last) : getTopOverlap(column);
        if (!m_notes.layoutFootnotes(column, m_state.lastFootnote, textBottom, GetColumnLimit(column))) {
            column.m_pPage->m_bLookedAhead = true;
        }
    }
    // A full column needs no repainting at its end, unless lines moved from it to the next.
    const bool loses = outcome.rest && outcome.rest->getFrame() == &column &&
                       std::ranges::count(m_borrowed, outcome.rest, &Borrowed::line) == 0;
    if (outcome.stop != Stop::columnEnd || !last || loses) {
        const FrameAxes axes(column);
        m_pass.noteChange(column.m_pPage,
                          axes.toPage({0, GetTextBottom(column, outcome.rest), axes.length, axes.depth}));
    }
    return outcome;
}

PageFlow::Outcome PageFlow::placeLines(FrameFiller& filler, CFrame& column, CLine* line, Notes notes) {
    const int32_t limit = GetColumnLimit(column);
    const bool hasNotes = notes == Notes::placed && m_document.m_FootnoteSettings.noteCount > 0;
    int32_t lastNote = m_state.lastFootnote;
    int32_t notesRoom = hasNotes ? m_notes.getRoomFor(column, lastNote).whole : 0;

    TableRoom room;
    if (hasNotes) {
        // Half of the column is reserved for the rows, so that a table with long notes still gets on.
        room.getFootnoteRoom = [&](int32_t number) {
            return std::max(std::min(m_notes.getRoomFor(column, number).whole, limit / 2) - notesRoom, 0);
        };
    }
    room.mustPlace = IsAtTopOfPage(column);

    while ((line = findText(line, *column.m_pPage))) {
        if (const std::optional<Stop> stop = getStopBefore(*line, column)) return {*stop, line};
        if (line->getFrame() != &column) borrow(*line, column);

        room.bottom = limit - notesRoom;
        if (!room.mustPlace && isBelow(*line, column, room.bottom)) return endColumn(*line, column);
        const FrameFiller::Placed placed = filler.place(*line, room);
        m_disturbedNext |= m_lender && placed >= FrameFiller::Placed::composed;

        FootnoteFlow::Room needed{notesRoom, notesRoom};
        if (const int32_t number = hasNotes && placed != FrameFiller::Placed::refused
                                       ? getLastFootnoteRef(m_document, *line)
                                       : 0;
            number > lastNote) {
            needed = m_notes.getRoomFor(column, lastNote = number);
        }
        // The mark before a section becomes its break, and may need no room then.
        if (CLine* next = line->isBlank() ? line->getNextLine() : nullptr; next && next->m_pSection)
            applySectionBreak(*next);
        const bool isKept = placed != FrameFiller::Placed::refused &&
                            (room.mustPlace || line->m_Holds.table || fits(*line, limit - needed.least));
        if (!isKept) return endColumn(*line, column);
        notesRoom = needed.whole;
        room.mustPlace = m_isPageEmpty = false;

        const CLine& done = *line;
        line = findText(line->getNextLine(), *column.m_pPage);
        if (!line) break;
        if (done.endsWithPageBreak()) return {Stop::pageEnd, line};
        if (done.m_Holds.tableContinuesNext || (done.endsWithColumnBreak() && !line->m_pSection))
            return {Stop::columnEnd, line};
    }
    return {};
}

PageFlow::Outcome PageFlow::endColumn(CLine& overflow, const CFrame& column) const {
    CLine& rest = applyKeepRules(m_document, overflow);
    // A section that continues on the page does not begin in its second column.
    const bool isWholeRow = !IsAtTopOfPage(column) && &column == m_row && &rest == column.getFirstLine();
    return {isWholeRow ? Stop::pageEnd : Stop::columnEnd, &rest};
}

// Whether not even the first letter of a paragraph has room. To try the line would move what floats beside
// it, and the next page, on which it stays, would have to be laid out again.
bool PageFlow::isBelow(const CLine& line, const CFrame& column, int32_t limit) const {
    if (!line.m_bParaStart || column.m_bVerticalText) return false;
    const auto isMark = [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&m_document);
        return cell.getKind() == CharKind::bookmark || (frame && !frame->isInline());
    };
    const auto first = std::ranges::find_if_not(line.m_Chars, isMark);
    if (first == line.m_Chars.end() || !IsPlainTextCharacter(*first) || first->code <= ' ') return false;
    const CCharAttr& attr = m_document.getCharAttr(*first);
    return !attr.hidden && computeLineTop(m_document, column, line) + std::min(attr.size, attr.size2) > limit;
}

// The next line with characters. Beyond the following page, the one that was reached has lost its first
// lines.
CLine* PageFlow::findText(CLine* from, const CPage& page) {
    CLine* line = removeEmptyLinesFrom(from);
    if (line && line->getPage()->m_nPageNumber > page.m_nPageNumber + 1) m_reached = line->getPage();
    return line;
}

// Also starts a section that continues in the same columns.
std::optional<PageFlow::Stop> PageFlow::getStopBefore(CLine& line, const CFrame& column) {
    if (m_isPageEmpty) return std::nullopt;
    if (joinParagraph(line)) line.m_bNeedsLayout = true;
    if (line.m_bParaStart && m_document.m_ParaAttrPool.get(line.m_nParaAttr).pageBreakBefore)
        return Stop::pageEnd;
    if (!line.m_pSection) return std::nullopt;

    applySectionBreak(line);
    const CSectionBreak& section = *line.m_pSection;
    const CPage& page = *column.m_pPage;
    if (!continuesOnPage(section, page)) return Stop::pageEnd;
    const bool isGrid = section.isVertical || (page.m_Setup.getRowCount() > 1 && !page.m_bDividedBySections);
    const bool hasRoom = !isGrid && page.m_Setup.getRowCount() < CPageSetup::kMaxRows;
    // Above a continuous section, columns end at one depth, even if it has the same.
    const CLine* above = m_row->getNextInList() ? m_row->getFirstLine() : nullptr;
    const bool isBalanced = section.kind == BreakKind::continuous && above && above != &line;
    if (!continuesInColumns(section, *m_row) || (isBalanced && hasRoom))
        return hasRoom && section.kind == BreakKind::continuous ? Stop::newColumns : Stop::pageEnd;
    const bool hasLines = column.getFirstLine() && column.getFirstLine() != &line;
    if (section.kind == BreakKind::column && hasLines) return Stop::columnEnd;
    m_state.section = line.m_pSection;
    if (section.firstPageNumber) m_state.shownNumber = section.firstPageNumber;
    return std::nullopt;
}

// A line that only ends the page needs no room: it would be alone on the next.
bool PageFlow::fits(const CLine& line, int32_t limit) const {
    return (line.endsWithPageBreak() && line.isBlank()) || getNeededBottom(line) <= limit;
}

// In word processors a line with several lines of spacing needs room for one.
int32_t PageFlow::getNeededBottom(const CLine& line) const {
    int64_t needed = int64_t{line.m_nAscent} + line.m_nDescent;
    if (m_document.m_bCompatLayout && !m_document.m_bFitWithoutSpacing) {
        const CParaAttr& attr = m_document.m_ParaAttrPool.get(line.m_nParaAttr);
        // The next paragraph may share the line below this one, but not if it is on the next page.
        const bool endsBox = line.m_bParaEnd && (attr.borderSides & kBorderBottom);
        const int64_t box = endsBox ? int64_t{attr.borderWidth} + attr.borderSpaceBottom : 0;
        needed = std::max(needed, line.m_nAscent + box + attr.getLineSpacingExtra(m_document, line) -
                                      getSpaceToNextLine(m_document, line));
    }
    return BoundedDepth(line.getTop() + needed);
}

void PageFlow::borrow(CLine& line, CFrame& column) {
    // A page that loses its last line is not laid out again, but may remain because of its floating frames.
    if (!line.getNextInList()) m_pass.noteChange(line.getPage(), line.getFrame()->m_rcFrame);
    m_disturbedNext |= m_lender && m_lender != line.getFrame();
    m_lender = line.getFrame();
    m_borrowed.push_back({&line, line.m_nBaseline});
    if (!column.getLineList()) column.createContent();
    column.getLineList()->append(line.getOwnerList()->unlink(line));
}

}  // namespace kx
