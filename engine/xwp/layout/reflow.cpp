/*
 * Finds out which text a change affects and how far the layout must go, then has it laid out. Body
 * text in the document's paged list goes to PageFlow and other body text to FlowEndlessly; a
 * change inside a frame climbs through cells, groups and anchors until it reaches body text or an
 * outermost frame. The changes of a run are gathered in a LayoutPass and reported at its end.
 * m_nRelayoutPage is the first page whose layout is still pending, 0 for none: edits stop short of
 * it where they can, and layoutPendingUpTo moves it on.
 */
#include "engine/xwp/layout/reflow.h"

#include <algorithm>
#include <string>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/layout/footnote_flow.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/page_flow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/tracked_place.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/page_number.h"

namespace kx {

namespace {

constexpr int kMaxNesting = 100;  // in a damaged file a frame may be anchored in itself

bool IsPaginated(const CWpDocument& document, const CPage* page) {
    return page && page->m_pOwnerList == &document.m_Pages;
}

// The table of a cell, or the outermost group of a member.
CFrame* GetWhole(const CFrame& frame) {
    // A cell yields its table before any group is considered. A caller that climbs asks again with
    // the table's frame, and so finds the group around it.
    if (frame.m_pCell) return frame.m_pCell->getTableFrame();
    return frame.getOwnerList() ? frame.getOwnerList()->getGroup() : nullptr;
}

// Also marks the line after them, and returns it.
CLine& MarkDirty(CLine& first, const CLine& last) {
    CLine* line = &first;
    // For lines A, B, C with A and B as the range, C is marked as well and returned. If the range
    // ends the text, its last line is returned; if the last line is never met, everything to the
    // end of the text is marked.
    for (bool isBehind = false;;) {
        line->m_bNeedsLayout = true;
        CLine* next = isBehind ? nullptr : line->getNextLine();
        if (!next) return *line;
        isBehind = line == &last;
        line = next;
    }
}

// ---- One endless column: the continuous view, and master pages

CLine& FindStartLine(const CWpDocument& document, CLine& changed) {
    constexpr int kLinesBack = 8;  // whose breaks may depend on the line
    CLine* line = &changed;
    for (int back = 0; CLine* previous = line->getPrevInList(); ++back) {
        // Without frames in the document, a change in the 12th line of a paragraph starts the
        // layout at the 4th. With frames it goes back to the start of the paragraph, as an
        // anchored object may affect all of it. Lines that still need layout are included in
        // either case, even across paragraphs.
        const bool isInParagraph =
            !previous->m_bParaEnd && (back < kLinesBack || !document.m_Frames.isEmpty());
        if (!isInParagraph && !previous->m_bNeedsLayout) break;
        line = previous;
    }
    return *line;
}

void ExtendPage(CWpDocument& document, CFrame& column, const CLine& last) {
    CPage* page = column.m_pPage;
    if (!page || page->m_pOwnerList != &document.m_AltPages) return;
    // The page only grows. If the last line ends at 1250 in a column 1000 deep, both the column
    // and the page gain 250, which keeps the margin below the column.
    const int32_t missing = BoundedDepth(getLineBottom(column, last)) - FrameAxes(column).depth;
    if (missing > 0) {
        column.m_rcFrame.bottom = WrapAdd(column.m_rcFrame.bottom, missing);
        page->m_Size.height = WrapAdd(page->m_Size.height, missing);
    }
    document.observer().onPagesRenumbered(document.m_AltPages, 1);
}

CLine* FlowEndlessly(LayoutPass& pass, CLine& changed, const CLocation& goal, int32_t bottom) {
    CWpDocument& document = pass.document;
    CFrame& column = *changed.getFrame();
    // The column was fetched from the changed line first, because from here on lines may be merged
    // or removed. The result is the first line left for later, or null when nothing remains to be
    // done.
    CLine* line = &FindStartLine(document, changed);

    std::vector<CWrapRect> obstacles;
    collectWrapObstacles(document, column, line, obstacles);
    for (const CFrame* frame : findLooseObstacles(document)) {
        if (frame->m_pPage == column.m_pPage) obstacles.push_back(GetWrapObstacle(*frame));
    }
    // The endless page may have thousands; those above the first line are no obstacles.
    const CLine* above = line->getPrevInList();
    // The partition moves the obstacles still ahead to the back of the vector. The filler gets
    // just these, and those above stay behind to be joined with the filler's own list for the
    // page's m_WrapRects. In vertical text all count as ahead, since the test compares tops and
    // bottoms.
    const auto ahead = std::ranges::stable_partition(obstacles, [&](const CWrapRect& obstacle) {
        return above && !column.m_bVerticalText &&
               obstacle.rect.bottom <= WrapAdd(column.m_rcFrame.top, above->getTop());
    });
    FrameFiller filler(pass, column, {ahead.begin(), ahead.end()});
    obstacles.erase(ahead.begin(), ahead.end());
    // While an object placed in this run reaches below the line, lines further down may still have
    // to give way to it, so the layout must not stop early.
    auto endsAbove = [&](const CLine& at) {
        return std::ranges::all_of(filler.getPlacedObstacles(), [&](const CFrame* frame) {
            return GetWrapObstacle(*frame).rect.bottom <= WrapAdd(column.m_rcFrame.top, at.getTop());
        });
    };

    const CLine* last = nullptr;
    // An edit goes no further than the loader has come.
    const bool leavesTail = bottom == 0 && !document.m_bTailComposed;
    // The places of unchanged lines may depend on an object before them, which an edit may have removed.
    int32_t unchanged = 0;
    for (bool hasPassed = false; (line = removeEmptyLinesFrom(line)) && line->getFrame() == &column;) {
        unchanged = filler.place(*line) == FrameFiller::Placed::unchanged ? unchanged + 1 : 0;
        last = std::exchange(line, line->getNextInList());
        // Stopping early takes all of this: the goal was passed, enough lines in a row kept their
        // places, the next line is clean, and no placed object reaches further down. One changed
        // line sets the count back to 0.
        if (hasPassed && unchanged > kLinesWithObjects && line && !line->m_bNeedsLayout && endsAbove(*last))
            return nullptr;
        hasPassed |= goal.line == last;
        if (hasPassed && leavesTail && line && line->m_bParaStart && !line->isPlaced()) break;
        // The line that crosses the limit is still placed. With the column's top at 100 and a
        // limit of 1000, a baseline of 880 gives 980 and goes on, and one of 920 gives 1020 and
        // stops.
        if (line && bottom > 0 && WrapAdd(column.m_rcFrame.top, last->m_nBaseline) > bottom) break;
    }
    if (line && line->getFrame() != &column) line = nullptr;
    // The mark makes a later run lay out the rest, even if its first line looks unchanged.
    if (line) line->m_bNeedsLayout = true;

    if (column.m_pPage) {
        column.m_pPage->m_WrapRects = {};
        obstacles.insert(obstacles.end(), filler.getObstacles().begin(), filler.getObstacles().end());
        for (const CWrapRect& obstacle : obstacles) column.m_pPage->m_WrapRects.append(obstacle);
    }
    document.m_bTailComposed = !line;
    column.getLineList()->noteLastComposed(line ? line->getPrevInList() : nullptr);
    if (last) ExtendPage(document, column, *last);
    return line;
}

// ---- The document's own text

// A frame in the way of its whole paragraph may be new, and that may begin on an earlier page.
CLine& FindFirstAffected(const CWpDocument& document, CLine& first, const CLine& last) {
    for (CLine* line = &first; line && !document.m_Frames.isEmpty(); line = line->getNextLine()) {
        const bool isObstructed =
            mayHoldAnchors(*line) && std::ranges::any_of(line->m_Chars, [&](const CTextChar& at) {
                const CFrame* frame = at.getAnchoredFrame(&document);
                return frame && IsWrapObstacle(*frame);
            });
        if (isObstructed) return *first.getParaFirstLine();
        // Later paragraphs need no look: they begin behind the first line, so the layout reaches
        // their starts anyway.
        if (line == &last || line->m_bParaEnd) break;
    }
    return first;
}

CLine* FlowBody(LayoutPass& pass, CLine& first, CLine& last, FlowGoal goal, int32_t bottom = 0) {
    // The layout can remove or merge lines, so the goal is held as a tracked place and not as a
    // bare pointer to the line.
    const TrackedPlace place({&last, 0});
    if (!IsPaginated(pass.document, first.getPage())) {
        CFrame& column = *first.getFrame();
        // The footnotes are placed below the column only when no text is left over, because its
        // end is not known before.
        CLine* rest = FlowEndlessly(pass, first, place, bottom);
        if (!rest && pass.document.m_FootnoteSettings.noteCount > 0) {
            placeFootnotesBelow(pass, column);
            pass.document.observer().onPagesRenumbered(pass.document.m_AltPages, 1);
        }
        return rest;
    }
    goal.place = &place;
    return PageFlow(pass, goal).run(*FindFirstAffected(pass.document, first, last).getPage());
}

// While the loader has pages pending, an edit goes no further than the page behind it.
template <typename Flow>
void FlowAfterEdit(CWpDocument& document, const CPage* page, Flow flow) {
    FlowGoal goal{.placeBeforeLimit = true};
    if (document.m_nRelayoutPage > 0 && page) {
        // With page 10 pending, an edit on page 3 may run up to page 9, and one on page 9 up to
        // page 10, so that text pushed off the edited page finds its place. If lines are left
        // over, their page becomes the pending one; otherwise the pending page stays as it was.
        goal.lastPage = std::max(document.m_nRelayoutPage - 1, page->m_nPageNumber + 1);
    }
    if (const CLine* rest = flow(goal)) document.m_nRelayoutPage = rest->getPage()->m_nPageNumber;
}

void FlowEditedLines(LayoutPass& pass, CLine& first, CLine& last) {
    FlowAfterEdit(pass.document, last.getPage(),
                  [&](FlowGoal goal) { return FlowBody(pass, first, last, goal); });
}

void FlowEditedPages(LayoutPass& pass, CPage& first, int32_t last) {
    if (!IsPaginated(pass.document, &first)) {
        if (first.getFirstLine()) FlowBody(pass, *first.getFirstLine(), *first.getLastLine(), {});
        return;
    }
    if (first.m_pColumns->isEmpty()) return;
    FlowAfterEdit(pass.document, first.m_pOwnerList->getPage(last), [&](FlowGoal goal) {
        // Keeps the layout going up to this page even when an earlier one turns out to begin as
        // before.
        goal.page = last;
        return PageFlow(pass, goal).run(first);
    });
}

// ---- From a frame outwards

void FlowAroundOutermost(LayoutPass& pass, CFrame& frame) {
    layOutContent(pass, frame);
    CPage* page = frame.m_pPage;
    if (!page || !page->m_pOwnerList) return;
    const bool isFurniture = frame.m_nType == FrameType::header || frame.m_nType == FrameType::footer;
    const std::vector<CPage*> sharing =
        isFurniture ? shareHeaderFooter(pass.document, frame) : std::vector<CPage*>();
    for (CPage* other : sharing) pass.noteChange(other, {0, 0, other->m_Size.width, other->m_Size.height});
    if (!sharing.empty()) {
        // A shared header may have a new height on all its pages, so the body is laid out from
        // page 1. With page 10 pending it stops at 9, as the rest will be laid out later anyway.
        // With none pending, or page 1, it goes to the last page.
        const int32_t pending = pass.document.m_nRelayoutPage;
        FlowEditedPages(pass, *page->m_pOwnerList->getPage(1),
                        pending > 1 ? pending - 1 : page->m_pOwnerList->getCount());
    } else if (isFurniture || frame.m_nType == FrameType::noteArea || IsWrapObstacle(frame)) {
        // Other frames leave the body text as it is, so their own layout was enough.
        FlowEditedPages(pass, *page, page->m_nPageNumber);
    }
}

// A frame with members or cells is laid out together with them.
void FlowAround(LayoutPass& pass, CFrame& inner) {
    // For text in a cell of an inline table, the climb goes from the cell to the table, to the
    // line that anchors it, and to the body column, where the layout starts at that line. Cells
    // and members go to their whole first, since the whole is what has a place in the text. If the
    // nesting limit is reached, nothing is laid out.
    CFrame* frame = &inner;
    for (int depth = 0; depth < kMaxNesting; ++depth) {
        CLine* anchor = frame->m_pAnchorLine;
        if (CFrame* whole = GetWhole(*frame)) {
            frame = whole;
        } else if (anchor && anchor->getFrame()) {
            // The size of the object may have changed, and the line would be taken for clean
            // without the mark.
            anchor->m_bNeedsLayout = true;
            frame = anchor->getFrame();
            if (frame->m_nType == FrameType::body) return FlowEditedLines(pass, *anchor, *anchor);
        } else {
            return FlowAroundOutermost(pass, *frame);
        }
    }
}

// The text of a frame that is no column has changed.
void RefitFrame(LayoutPass& pass, CFrame& frame) {
    const bool hasNotes = pass.document.m_FootnoteSettings.noteCount > 0;
    // The short way: if refitCell can deal with the change, a table in body text, or in no text at
    // all, needs nothing more. A table inside another frame's text still goes outwards, because
    // that frame may have to change too. With footnotes in the document the short way is not
    // taken.
    if (frame.m_pCell && !hasNotes && refitCell(pass, *frame.m_pCell)) {
        const CFrame* holder = findEnclosingTextFrame(*frame.m_pCell->getTable());
        if (!holder || holder->m_nType == FrameType::body) return;
    }
    FlowAround(pass, frame);
}

bool NeedsLayout(const CFrame& frame) {
    const CLineList* lines = frame.getLineList();
    const int32_t length = lines ? FrameAxes(frame).length : 0;
    for (const CLine* line = lines ? lines->getFirst() : nullptr; line; line = line->getNextInList()) {
        // The lines before this one are clean, so an unplaced line further down is text that an
        // earlier layout left over, and no reason for a new one. Only an unplaced first line with
        // characters counts.
        if (!line->isPlaced()) return !line->getPrevInList() && !line->m_Chars.isEmpty();
        // A line composed for a length of 400 is outdated once the frame has 380. A recorded
        // length of 0 is not compared.
        if (line->m_bNeedsLayout || (line->m_nComposedFor != 0 && line->m_nComposedFor != length))
            return true;
    }
    return false;
}

void LayOutAlone(LayoutPass& pass, CFrame& frame) {
    // A cell or table is laid out as a whole table. If the table stands inline in a line, that
    // line depends on its size, so the change is carried outwards instead.
    CFrame* table = frame.m_pCell ? frame.m_pCell->getTableFrame() : frame.getTable() ? &frame : nullptr;
    if (table && table->isInline() && table->m_pAnchorLine) return RefitFrame(pass, frame);
    if (frame.m_nType == FrameType::body || frame.m_nType == FrameType::noteArea) {
        if (frame.m_pPage) FlowEditedPages(pass, *frame.m_pPage, frame.m_pPage->m_nPageNumber);
    } else {
        layOutContent(pass, table ? *table : frame);
    }
}

// ---- The number of pages, which headers and footers may show

bool ShowsPageCount(const CWpDocument& document, const CFrame& furniture) {
    const auto holdsCount = [](const CFrame& frame) {
        const CLineList* lines = frame.getLineList();
        return lines && std::ranges::any_of(*lines, [](const CLine& line) {
                   return std::ranges::any_of(line.m_Chars, [](const CTextChar& cell) {
                       return cell.code == kPageCount && IsFieldResultChar(cell) &&
                              (cell.getSubKind() & kPageNumberText);
                   });
               });
    };
    return holdsCount(furniture) ||
           std::ranges::any_of(furniture.getHeldFrames(document),
                               [&](const CFrame* held) { return holdsCount(*held); });
}

// While pages are still to come, only the room for the number matters.
bool IsShownCountOutdated(const CWpDocument& document) {
    const int32_t shown = document.m_PageNumbering->m_nShownCount, count = document.m_Pages.getCount();
    const bool isFinal = document.m_nRelayoutPage == 0 && (document.m_bFullyRead || !document.m_pDocFilter);
    // While pages are still coming, 12 shown for 57 is good enough, but 99 for 100 is not, as the
    // number needs another digit. Once the count is final, any difference matters.
    return isFinal ? count != shown : std::to_string(count).size() != std::to_string(shown).size();
}

// Headers and footers that become higher may need one more page.
void UpdatePageCount(LayoutPass& pass) {
    constexpr int kMaxTries = 3;
    CWpDocument& document = pass.document;
    // Laying out the headers can change the count that they show. If 9 becomes 10 and the wider
    // number makes a header higher, the text may run on to page 11, which takes another round. The
    // limit on tries ends cases that would never settle.
    for (int tries = 0; tries < kMaxTries && !document.m_bContinuousView && IsShownCountOutdated(document);
         ++tries) {
        document.m_PageNumbering->m_nShownCount = document.m_Pages.getCount();
        for (int32_t number = 1; CPage* page = document.m_Pages.getPage(number); ++number) {
            // Pages from here on get their layout later. The value is read again for each page,
            // because FlowEditedPages may change it; 0 never matches, so then all pages are
            // visited.
            if (number == document.m_nRelayoutPage) break;
            bool isResized = false;
            for (CFrame* frame : {page->getHeaderFrame(), page->getFooterFrame()}) {
                if (!frame || !ShowsPageCount(document, *frame)) continue;
                const VxRect before = frame->m_rcFrame;
                layOutContent(pass, *frame);
                isResized |= frame->m_rcFrame != before;
            }
            if (isResized) FlowEditedPages(pass, *page, number);
        }
    }
}

// The page count is brought up to date before the report, so that changes in headers and footers
// go into the same one.
template <typename Work>
void RunPass(CWpDocument& document, Work work) {
    LayoutPass pass(document);
    work(pass);
    UpdatePageCount(pass);
    pass.reportChanges();
}

}  // namespace

// Marks the given range, or, for a frame other than a column, all text from the first line on.
// Body text without a last line is not marked; the pass is told by its flag instead. With
// skipClean nothing is marked, and lines count by the marks they already have. The page limit
// serves paged text and the bottom limit the endless column. The returned line is the first beyond
// the limit; m_nRelayoutPage is not set from it, so the caller must keep track of the rest.
CLine* reflowFrom(CWpDocument& document, CLine* first, CLine* last, ReflowLimits limits) {
    CFrame* frame = first ? first->getFrame() : nullptr;
    if (!frame) return nullptr;
    const bool isBody = frame->m_nType == FrameType::body;
    CLine* end = last ? last : first;
    if (!limits.skipClean && (last || !isBody))
        end = &MarkDirty(*first, last ? *last : *first->getLastLineOfFlow());

    LayoutPass pass(document, isBody && !last && !limits.skipClean);
    CLine* rest = nullptr;
    if (isBody) {
        rest = FlowBody(pass, *first, *end, {.lastPage = limits.page}, limits.bottom);
    } else {
        LayOutAlone(pass, *frame);
    }
    // With text left over the number of pages is not settled yet.
    if (!rest) UpdatePageCount(pass);
    pass.reportChanges();
    return rest;
}

void reflowRange(CWpDocument& document, CLine* first, CLine* last) {
    CFrame* frame = first ? first->getFrame() : nullptr;
    if (!frame) return;
    CLine& end = MarkDirty(*first, last ? *last : *first);
    RunPass(document, [&](LayoutPass& pass) {
        if (frame->m_nType == FrameType::body) return FlowEditedLines(pass, *first, end);
        if (frame->m_nType == FrameType::noteArea && frame->m_pPage && end.getPage()) {
            // A note may continue on later pages, so the layout covers the pages from its first
            // line to its last.
            return FlowEditedPages(pass, *frame->m_pPage, end.getPage()->m_nPageNumber);
        }
        RefitFrame(pass, *frame);
    });
}

void reflowFrameText(CWpDocument& document, CFrame& frame) {
    std::vector<CFrame*> frames = frame.getHeldFrames(document);
    frames.push_back(&frame);
    // Cells and members have line lists of their own, and without their marks they would pass for
    // clean.
    for (const CFrame* held : frames) {
        if (!held->getLineList()) continue;
        for (CLine& line : *held->getLineList()) line.m_bNeedsLayout = true;
    }
    RunPass(document, [&](LayoutPass& pass) { LayOutAlone(pass, frame); });
}

void layoutFrameContent(CWpDocument& document, CFrame& frame) {
    // Notes whose first line has no place would look to NeedsLayout like text that was never laid
    // out, and would start a new layout with each call.
    const bool isParked =
        frame.m_nType == FrameType::noteArea && frame.getFirstLine() && !frame.getFirstLine()->isPlaced();
    bool isNeeded = !isParked && NeedsLayout(frame);
    if (frame.getTable() || frame.getChildren()) {
        isNeeded = std::ranges::any_of(frame.getHeldFrames(document),
                                       [](const CFrame* held) { return NeedsLayout(*held); });
    }
    if (isNeeded) RunPass(document, [&](LayoutPass& pass) { LayOutAlone(pass, frame); });
}

void reflowAroundFrame(CWpDocument& document, CFrame& frame) {
    RunPass(document, [&](LayoutPass& pass) {
        // It may have been an obstacle until now.
        CPage* page =
            !frame.m_pAnchorLine && !GetWhole(frame) && !IsWrapObstacle(frame) ? frame.m_pPage : nullptr;
        FlowAround(pass, frame);
        // FlowAround leaves the body alone for a frame that is no obstacle. If the page's
        // m_WrapRects still lists its id, the text was laid out around it and must now take the
        // room back.
        if (page && page->m_WrapRects.findById(frame.getId()) >= 0)
            FlowEditedPages(pass, *page, page->m_nPageNumber);
    });
}

void relayoutPageBody(CWpDocument& document, CPage& page) {
    RunPass(document, [&](LayoutPass& pass) { FlowEditedPages(pass, page, page.m_nPageNumber); });
}

void layoutPendingUpTo(CWpDocument& document, int32_t page) {
    const int32_t pending = document.m_nRelayoutPage;
    if (pending == 0 || pending > page || document.m_bContinuousView) return;
    RunPass(document, [&](LayoutPass& pass) {
        // The pending number may lie beyond the last page, for instance after pages were removed.
        CPage* first = document.m_Pages.getPage(std::min(pending, document.m_Pages.getCount()));
        const bool hasText = first && !first->m_pColumns->isEmpty();
        const CLine* rest = hasText ? PageFlow(pass, {.page = page, .lastPage = page}).run(*first) : nullptr;
        // With page 4 pending and 6 asked for out of 20, a leftover line gives its own page, and
        // no leftover gives 7. When the last page is reached without leftovers, the result is 0.
        document.m_nRelayoutPage = rest                                 ? rest->getPage()->m_nPageNumber
                                   : page < document.m_Pages.getCount() ? page + 1
                                                                        : 0;
    });
    // Tested after the pass and not inside it, because the update of the page count may lay out
    // pages again and leave a new one pending.
    if (document.m_nRelayoutPage == 0) document.m_bLayoutComplete = true;
}

void layoutDocument(CWpDocument& document) {
    reflowFrom(document, getFirstLine(document));
    LayoutPass pass(document, true);
    for (const auto& page : document.getActivePages()) {
        for (CFrame& frame : *page->m_pPageFrames) layOutContent(pass, frame);
    }
    for (const CFrameList* frames : {&document.m_Frames, &document.m_MasterFrames}) {
        for (CFrame& frame : *frames) {
            // Frames with an anchor are skipped here, as they belong to the layout of the text
            // that holds them.
            if (frame.m_pPage && !frame.m_pAnchorLine) layOutContent(pass, frame);
        }
    }
    pass.reportChanges();
}

bool composeLine(CWpDocument& document, CLine& line) {
    const CLine* previous = line.getPrevInList();
    CFrame* frame = line.getFrame();
    // The line's top is computed from what stands before it, so the previous line must have its
    // place already.
    if (!frame || line.m_Chars.isEmpty() || (previous && !previous->isPlaced())) return false;

    std::vector<CWrapRect> obstacles;
    if (frame->m_nType == FrameType::body && frame->m_pPage) {
        obstacles.assign(frame->m_pPage->m_WrapRects.begin(), frame->m_pPage->m_WrapRects.end());
    }
    // The page keeps its rectangles in its own coordinates, while the composer works along the
    // lines. The vector is a copy, so the page's list stays as it is.
    for (CWrapRect& obstacle : obstacles) obstacle.rect = FrameAxes(*frame).toLines(obstacle.rect);
    CharMetrics metrics(document);
    CLineComposer(document, metrics).compose(line, computeLineTop(document, *frame, line), obstacles);
    return true;
}

bool isFramePlaced(const CFrame& inner) {
    const CFrame* frame = &inner;
    for (int depth = 0; frame && frame->m_pPage && depth < kMaxNesting; ++depth) {
        const CLine* anchor = frame->m_pAnchorLine;
        const CFrame* whole = GetWhole(*frame);
        if (!whole && !anchor) return true;
        // Each anchor on the way out must be placed, clean, and on the page that the frame names.
        // If the anchor has moved to page 4 and the frame still names page 3, the frame does not
        // count as placed. The same goes for frames without a page and for nesting beyond the
        // limit.
        if (!whole && (!anchor->isPlaced() || anchor->m_bNeedsLayout || anchor->getPage() != frame->m_pPage))
            return false;
        frame = whole ? whole : anchor->getFrame();
    }
    return false;
}

}  // namespace kx
