/*
 * Scrolls the view so that the caret, a selection or a part of a page can be seen, and answers
 * what is in view now. ensureVisible is the core: it lays out pending pages up to the place, goes
 * to the page in single-page mode, converts the caret's box to view pixels and scrolls by the
 * distances computed for each axis. The reveal functions choose the place and a Reveal value that
 * says where it should end up. Distances are in pixels of the view, positive to the right and
 * down, and 0 means that no scrolling is needed.
 */
#include "engine/xwp/edit/ensure_visible.h"

#include <algorithm>
#include <optional>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selection_geometry.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

constexpr int32_t kRoomAfterJump = MillimetresToTwips(20);
constexpr int32_t kRoomBesideText = 100;

void ScrollBy(CCmdEngine& view, VxPoint distance) {
    if (distance == VxPoint{0, 0}) return;
    // Compared after clamping: at the edge of the document a wanted distance may come to nothing,
    // and then no repaint is requested.
    const VxPoint scroll = view.clampScroll(distance += view.getScrollPixels());
    if (scroll == view.getScrollPixels()) return;
    view.setScrollPixels(scroll.x, scroll.y);
    view.m_nRepaint = Repaint::wholeView;
    invalidateView(view.getDocument());
}

// Layout may push the place on to a later page, so its page is looked up again after each round.
// The loop ends when the place is no longer pending, or when a round leaves m_nRelayoutPage
// unchanged, which prevents an endless loop.
void LayOutUpTo(CWpDocument& document, const TrackedPlace& place) {
    const auto pendingPage = [&]() -> const CPage* {
        const CLine* line = place.line ? &lineInBody(*place.line) : nullptr;
        const CPage* page = line ? line->getPage() : nullptr;
        const int32_t pending = document.m_nRelayoutPage;
        // A line without a position is pending whatever its page; a placed one only if its page is
        // at or behind the first page still to be laid out. 0 means that nothing is pending.
        return page && pending > 0 && (!line->isPlaced() || page->m_nPageNumber >= pending) ? page : nullptr;
    };
    for (int32_t before = 0; document.m_nRelayoutPage != before;) {
        const CPage* page = pendingPage();
        if (!page) return;
        before = document.m_nRelayoutPage;
        layoutPendingUpTo(document, page->m_nPageNumber + 1);
    }
}

// Take a view 900 high, a line from 2000 to 2040 and a margin of 150 for kRoomAfterJump. The line
// is 1100 away, more than two line heights, so it is far. atBottom gives 1140 and puts the line on
// the lower edge, upperThird gives 1700 and puts its top at 300, and afterJump gives 1850 and puts
// its top at 150. A near line is, by default, only brought to the closest edge.
int32_t VerticalDistance(const CCmdEngine& view, const VxRect& line, Reveal how) {
    constexpr int32_t kNearLines = 2;
    const int32_t height = view.m_szView.y;
    if (line.top >= 0 && line.bottom <= height) return 0;
    if (line.height() > height) return line.top + line.height() / 2 - height;
    // The gap between the view and the line; it is negative while part of the line is still
    // visible, which therefore never counts as far.
    const int32_t way = std::max(-line.bottom, line.top - height);
    const bool isFar = way > kNearLines * line.height();
    if (isFar && how == Reveal::atBottom) return line.bottom - height;
    if (how == Reveal::upperThird && line.top >= 0)
        return 3 * line.height() > height ? line.top : line.top - height / 3;
    if (how == Reveal::afterJump || (isFar && how != Reveal::atTop))
        return line.top - std::min(view.lengthToScreenY(kRoomAfterJump), height / 3);
    return line.top < 0 ? line.top : line.bottom - height;
}

// Leaves a third of the view free for further typing, but does not scroll far beyond a column that fills the
// view.
int32_t HorizontalDistance(const CCmdEngine& view, const VxRect& caret, const CFrame& frame) {
    const int32_t width = view.m_szView.x;
    if (caret.left >= 0 && caret.right < width) return 0;
    // In a view 900 wide, a caret at -30 gives -330 and ends up at 300; one whose right side is at
    // 950 gives 350 and ends up at 600.
    const int32_t distance = caret.left < 0 ? caret.left - width / 3 : caret.right - width + width / 3;
    const VxRect text = view.docToScreenRect(frame.m_pPage, frame.m_rcFrame);
    if (frame.m_nType != FrameType::body || text.width() <= width) return distance;
    const int32_t room = view.lengthToScreen({kRoomBesideText, 0}).x;
    // The bounds cannot cross, as clamp requires, because the text is wider than the view here.
    // With text from -50 to 1000, a view 900 wide and a room of 10, the -330 from a caret at -30
    // becomes -60.
    return std::clamp(distance, std::min(text.left, caret.left) - room,
                      std::max(text.right, caret.right) + room - width);
}

VxRect ScreenRectOf(const CCmdEngine& view, const CFrame& frame) {
    return view.docToScreenRect(frame.m_pPage, frame.m_rcFrame);
}

// In the tables that this line holds. Null when none begins in view.
CLine* FirstCellLineInView(const CWpDocument& document, const CLine& holder) {
    CLine* first = nullptr;
    const auto take = [&](CLine* line) {
        // Cells stand side by side, so the topmost candidate wins, not the first one found; on a
        // tie the earlier cell stays.
        if (line && (!first || topInView(document, *line) < topInView(document, *first))) first = line;
    };
    for (const CTextChar& c : holder.m_Chars) {
        const CFrame* frame = c.getAnchoredFrame(&document);
        const CTable* table = frame && frame->isInline() ? frame->getTable() : nullptr;
        if (!table) continue;
        for (const CFrame* cell : table->getCellFrames()) {
            CLine* line = cell->getFirstLine();
            // Lines above the view are passed over, but a table nested in one of them may reach
            // into the view, so each is searched as well.
            for (; line && topInView(document, *line) < 0; line = line->getNextInList())
                take(FirstCellLineInView(document, *line));
            take(line);
        }
    }
    return first;
}

}  // namespace

// For a line in a table or another anchored frame, this is the body line that holds its anchor. A
// line without such an anchor is returned itself.
const CLine& lineInBody(const CLine& line) {
    CLocation anchor;
    return findAnchoringBodyFrame(*line.getFrame(), &anchor) && anchor.line ? *anchor.line : line;
}

// Adds the line's top to that of its frame to get a place on the page; the x of 0 has no effect on
// the result. Negative means that the line begins above the view. Needs a view.
int32_t topInView(const CWpDocument& document, const CLine& line) {
    const int32_t top = WrapAdd(line.getFrame()->m_rcFrame.top, line.getTop());
    return document.m_CmdEngine->docToScreenPoint(line.getPage(), {0, top}).y;
}

void ensureVisible(CWpDocument& document, const CLocation& wanted, Reveal how) {
    CCmdEngine* view = document.m_CmdEngine.get();
    if (!view || view->m_szView.x <= 0 || view->m_szView.y <= 0 || GetWpSettings().viewRefreshSuspended)
        return;
    // Layout can change lines while it runs, so the place is tracked, and its line is checked
    // again afterwards.
    const TrackedPlace place(wanted);
    LayOutUpTo(document, place);
    const std::optional<PageRect> box =
        place.line ? getCaretBox(place, place.line->getHeight(document)) : std::nullopt;
    if (!box) return;

    const int32_t page = box->page->m_nPageNumber;
    if (view->m_nLayoutMode == LayoutMode::singlePage && page != view->getCurPageNum()) {
        // Has to happen before the conversion to view pixels below, which depends on what the view
        // shows.
        view->gotoPage(page);
        invalidateView(document);
    }
    const VxRect rect = view->docToScreenRect(box->page, box->rect);
    ScrollBy(*view,
             {HorizontalDistance(*view, rect, *place.line->getFrame()), VerticalDistance(*view, rect, how)});
}

void revealCaret(CWpDocument& document, Reveal how) {
    CCaret* caret = document.m_Caret.get();
    if (!caret || !caret->isInText()) return;
    if (document.m_CmdEngine) document.m_CmdEngine->returnToFocus();
    document.m_Editor->m_Pointer.glide = {};  // which would run away from it
    caret->show();
    ensureVisible(document, caret->getLocation(), how);
}

// The start is revealed last, so it wins when the selection is too long to be seen as a whole.
void revealSelection(CWpDocument& document) {
    revealCaret(document, Reveal::afterJump);
    if (document.m_Caret && document.m_Caret->hasSelection())
        ensureVisible(document, document.m_Caret->getRange().start);
}

// Needs a view. The part must lie wholly inside; one that is cut off by an edge does not count.
bool isInView(const CWpDocument& document, const CPage& page, const VxRect& part) {
    const CCmdEngine& view = *document.m_CmdEngine;
    return view.isPageVisible(page.m_nPageNumber) &&
           view.classifyRectAgainstView(&page, part) == ViewSide::inside;
}

void revealPart(CWpDocument& document, const CPage& page, const VxRect& part) {
    if (isInView(document, page, part)) return;
    document.m_CmdEngine->scrollToPart(page, part);
    document.m_CmdEngine->chooseCurPage(page.m_nPageNumber);
}

// Null only for a page without lines. If all placed lines begin above the view, the last of them
// is returned.
CLine* firstLineInView(const CWpDocument& document, const CPage& page) {
    CLine* line = page.getFirstLine();
    while (line && topInView(document, *line) < 0) {
        // A table row that begins above the view can still have cell lines in it, and these come
        // before the next body line.
        if (CLine* cell = FirstCellLineInView(document, *line)) return cell;
        CLine* next = line->getNextLine();
        if (!next || !next->isPlaced()) break;
        line = next;
    }
    return line;
}

bool isFocusInView(const CWpDocument& document) {
    const CCmdEngine* view = document.m_CmdEngine.get();
    const CCaret* caret = document.m_Caret.get();
    if (!view || !caret) return false;
    if (caret->isInText()) {
        const CPage* page = caret->getPage();
        // For the caret it is enough to be partly visible, whereas a selected frame must be wholly
        // in view.
        return page && view->isPageVisible(page->m_nPageNumber) &&
               getCaretRect(*caret).intersects(view->getViewRect());
    }
    return std::ranges::any_of(document.m_ObjectSelection, [&](const CFrame* frame) {
        return frame->m_pPage && isInView(document, *frame->m_pPage, frame->m_rcFrame);
    });
}

void keepCaretInView(CWpDocument& document) { revealCaret(document); }

void keepFocusInViewAfterZoom(CWpDocument& document) {
    CCmdEngine* view = document.m_CmdEngine.get();
    if (!view || !document.m_Caret) return;
    if (document.m_Caret->isInText()) return revealCaret(document, Reveal::upperThird);
    if (document.m_ObjectSelection.getCount() != 1) return;
    const VxRect rect = ScreenRectOf(*view, *document.m_ObjectSelection.getFirstFrame());
    const int32_t height = view->m_szView.y;
    if (rect.height() <= height) {
        // Centres the frame: in a view 900 high, a frame 300 high whose top is at 1000 gives 700,
        // so its top ends up at 300.
        ScrollBy(*view, {0, rect.top - (height - rect.height()) / 2});
    } else if (rect.bottom < 0 || rect.top > height) {
        // A frame higher than the view is moved only if none of it is visible. From above, its
        // lower edge goes to the bottom of the view; from below, its top goes to the top.
        ScrollBy(*view, {0, rect.bottom < 0 ? rect.bottom - height : rect.top});
    }
}

// Scrolls only for a caret in text, and then returns 0. For a selected frame it leaves the view
// alone and returns the frame's lower edge in view pixels, so that the caller can act on it.
int32_t revealFocus(CWpDocument& document) {
    if (document.m_Caret && document.m_Caret->isInText()) {
        revealCaret(document, Reveal::upperThird);
        return 0;
    }
    const CFrame* frame = document.m_ObjectSelection.getFirstFrame();
    return frame && document.m_CmdEngine ? ScreenRectOf(*document.m_CmdEngine, *frame).bottom : 0;
}

}  // namespace kx
