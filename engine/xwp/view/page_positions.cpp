// The part of CCmdEngine that places the pages and finds the visible ones.
#include <algorithm>
#include <ranges>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

// The coordinates are compared separately, so the result can join the width of one argument with
// the height of the other.
static VxPoint Largest(VxPoint a, VxPoint b) { return {std::max(a.x, b.x), std::max(a.y, b.y)}; }

VxPoint CCmdEngine::getPageSize(int32_t number) const {
    const CPage* page = m_pDoc->getActivePages().getPage(number);
    return page ? VxPoint(page->m_Size.width, page->m_Size.height) : m_pDoc->m_szSlide;
}

// ---- Origins

VxPoint CCmdEngine::getPageOrigin(int32_t page) const {
    // A number out of range gets the place of the first page. This needs at least one entry, which
    // updatePagePositions keeps even for a document without pages.
    return m_PagePositions[page >= 1 && page <= std::ssize(m_PagePositions) ? page - 1 : 0].origin;
}

void CCmdEngine::setPageOrigin(int32_t page, VxPoint origin) {
    if (page >= 1 && page <= std::ssize(m_PagePositions)) m_PagePositions[page - 1].origin = origin;
}

// Follows the page before it.
VxPoint CCmdEngine::placePage(int32_t page) const {
    // Reads the entry of the page before, so positions must be filled in ascending order.
    if (m_pDoc->m_bContinuousView) return {};
    if (m_nLayoutMode == LayoutMode::singlePage) return m_bSlideShow ? VxPoint() : GetWpSettings().pageGap;
    if (page == 1) return {};
    // In the two-page view an even page stands to the right of its odd neighbour, at the same top.
    if (m_pDoc->m_bTwoPageView && page % 2 == 0) return {getPageSize(page - 1).x, getPageTop(page - 1)};
    // The extent is a running maximum, so page 3 of a two-page view starts below the taller of
    // pages 1 and 2.
    return {0, m_PagePositions[page - 2].extent.y};
}

// Recomputes the entries from fromPage to the end and relies on those before it being right. Lists
// other than the active one are ignored.
void CCmdEngine::updatePagePositions(const CPageList& pages, int32_t fromPage) {
    if (&pages != &m_pDoc->getActivePages()) return;
    const auto known = static_cast<int32_t>(m_PagePositions.size());
    m_PagePositions.resize(std::max(pages.getCount(), 1));
    const bool keepsPlaces = m_nLayoutMode == LayoutMode::continuous &&
                             GetPackedOption(m_ViewOptions, PackedOptions::kKeepPagePosition);

    // Starts no later than the last known entry: with 3 known entries and fromPage 8 it begins at
    // 3, so that the new entries 4 to 7 are filled too.
    for (int32_t number = std::clamp(fromPage, 1, known); number <= pages.getCount(); ++number) {
        const CPageSetup& setup = pages.getPage(number)->m_Setup;
        // In the continuous layout with kKeepPagePosition, origins set through setPageOrigin
        // survive, while extents and margins are still recomputed.
        const VxPoint origin = keepsPlaces ? getPageOrigin(number) : placePage(number);
        // The extent is the far corner of the page: an origin of y 500 and a height of 800 give
        // 1300.
        PagePosition place{origin, getPageSize(number) += origin, setup.marginLeft, setup.marginRight};
        // Carrying the maximum and the minimum forward makes the last entry sum up the whole
        // document, and keeps extent.y ascending for the binary search in syncPageTable.
        if (number > 1) {
            const PagePosition& before = m_PagePositions[number - 2];
            place.extent = Largest(place.extent, before.extent);
            place.minLeftMargin = std::min(place.minLeftMargin, before.minLeftMargin);
            place.minRightMargin = std::min(place.minRightMargin, before.minRightMargin);
        }
        m_PagePositions[number - 1] = place;
    }
}

// The order matters: the extent is read from the last position, and the visible pages are searched
// in the positions.
void CCmdEngine::updatePages() {
    updatePagePositions(m_pDoc->getActivePages(), 1);
    updateDocumentExtent();
    syncPageTable();
}

// ---- Extent

VxPoint CCmdEngine::getFramesExtent() const {
    VxPoint extent;
    for (const CFrame& frame : m_pDoc->m_Frames) {
        VxRect bounds;
        frame.getBoundingRect(bounds, BoundsMode::drawn);
        extent = Largest(extent, {bounds.right, bounds.bottom});
    }
    return extent;
}

// The endless page ends with its content, but fills the view at least.
VxPoint CCmdEngine::getLongPageExtent(const CPage& page) const {
    // The height of the view is the lower bound; text, notes and frames below can only enlarge it.
    VxPoint extent(page.m_Size.width, screenToLengthY(m_szView.y));
    const CFrame* column = page.m_pColumns->getLast();
    const CLineList* text = column ? column->getLineList() : nullptr;
    if (const CLine* last = text ? text->getLastComposed() : nullptr) {
        // The bottom of the last composed line in the last column: a frame top of 100, a baseline
        // of 2000 and a descent of 60 give 2160, to which the bottom margin is added.
        const int32_t bottom = last->getFrame()->m_rcFrame.top + last->m_nBaseline + last->m_nDescent;
        extent.y = std::max(extent.y, WrapAdd(bottom, page.m_Setup.marginBottom));
    }
    // The note area counts only once its first line has been placed.
    const CFrame* notes = page.getNoteAreaFrame();
    if (notes && notes->getFirstLine() && notes->getFirstLine()->isPlaced())
        extent.y = std::max(extent.y, WrapAdd(notes->m_rcFrame.bottom, page.m_Setup.marginBottom));
    return Largest(extent, getFramesExtent());
}

void CCmdEngine::updateDocumentExtent() {
    const CPageList& pages = m_pDoc->getActivePages();
    if (pages.getCount() == 0) return;
    // Starting at the last page is enough: after growth updatePagePositions steps back to the last
    // known entry, and after shrinking the remaining entries don't depend on those cut off.
    if (pages.getCount() != std::ssize(m_PagePositions)) updatePagePositions(pages, pages.getCount());
    const PagePosition& last = m_PagePositions.back();
    m_nMinLeftMargin = last.minLeftMargin;
    m_nMinRightMargin = last.minRightMargin;

    if (m_pDoc->m_bContinuousView) {
        m_szDoc = getLongPageExtent(*pages.getPage(1));
    } else if (m_nLayoutMode == LayoutMode::singlePage || m_bSlideShow) {
        const VxPoint gap = m_bSlideShow ? VxPoint() : GetWpSettings().pageGap;
        m_szDoc = getPageSize(std::min(m_nCurPage, pages.getCount()));
        // The gap lies on both sides of the single page, hence twice.
        m_szDoc.offset(2 * gap.x, 2 * gap.y);
    } else {
        m_szDoc = last.extent;
    }
}

// ---- Visible pages

void CCmdEngine::syncPageTable() {
    const int32_t count = m_pDoc->getActivePages().getCount();
    if (count != std::ssize(m_PagePositions)) updateDocumentExtent();
    if (m_pDoc->m_bContinuousView || m_nLayoutMode == LayoutMode::singlePage) {
        // These layouts show one page, so the current page is the visible one and scrolling
        // doesn't matter.
        m_nFirstVisiblePage = m_nLastVisiblePage = std::clamp(m_nCurPage, 1, std::max(count, 1));
        return;
    }
    const int32_t top = getViewOrg().y, bottom = screenToLayout(m_szView).y;
    // Counts the leading entries that satisfy the condition, by binary search. The entries must
    // therefore be ordered so that those that satisfy it come first.
    const auto countWhile = [&](auto holds) {
        return static_cast<int32_t>(std::ranges::partition_point(m_PagePositions, holds) -
                                    m_PagePositions.begin());
    };
    // With pages ending at 1000, 2000 and 3000, a top of 1000 and a bottom of 2500, one page lies
    // above and three have begun, so pages 2 to 3 are visible.
    const int32_t above = countWhile([&](const PagePosition& page) { return page.extent.y <= top; });
    m_nFirstVisiblePage = std::clamp(above + 1, 1, std::max(count, 1));
    const int32_t begun = countWhile([&](const PagePosition& page) { return page.origin.y <= bottom; });
    // Without pages the last one is 0 and the first is 1, which leaves loops over the visible
    // pages empty.
    m_nLastVisiblePage = std::min(std::max(begun, m_nFirstVisiblePage), count);
}

int32_t CCmdEngine::getMostVisiblePage() const {
    const auto seenHeight = [this](int32_t page) {
        const VxRect rect = pageRectToScreenByNumber(page, {{0, 0}, getPageSize(page)});
        // Only the height counts. It is negative for a page outside the view.
        return std::min(rect.bottom, m_szView.y) - std::max(rect.top, 0);
    };
    int32_t best = isPageVisible(m_nCurPage) ? m_nCurPage : m_nFirstVisiblePage;
    int32_t bestHeight = seenHeight(best);
    for (int32_t page = m_nFirstVisiblePage; page <= m_nLastVisiblePage; ++page) {
        // Another page must show at least two pixels more than the best so far, so the current
        // page wins ties: against 400 pixels, 401 is not enough and 402 is.
        if (const int32_t height = seenHeight(page); height > bestHeight + 1) {
            best = page;
            bestHeight = height;
        }
    }
    return best;
}

CPage* CCmdEngine::pageAtScreenPoint(VxPoint point) const {
    const CPageList& pages = m_pDoc->getActivePages();
    if (m_pDoc->m_bContinuousView || m_nLayoutMode == LayoutMode::singlePage)
        return pages.getPage(m_nFirstVisiblePage);
    const int32_t last = std::min(m_nLastVisiblePage, pages.getCount());
    for (int32_t number = m_nFirstVisiblePage; number <= last; ++number) {
        CPage* page = pages.getPage(number);
        const VxRect rect = getPageScreenRect(*page);
        // The right and bottom edges are excluded, so a point on a shared edge belongs to one
        // page. A point between pages finds none.
        if (rect.left <= point.x && point.x < rect.right && rect.top <= point.y && point.y < rect.bottom)
            return page;
    }
    return nullptr;
}

// ---- The current page

void CCmdEngine::setCurPageNum(int32_t page) {
    // The new number is stored before the steps below, because both of them read m_nCurPage. An
    // unchanged number notifies nobody.
    if (std::exchange(m_nCurPage, page) == page) return;
    if (m_nLayoutMode == LayoutMode::singlePage) {
        updateDocumentExtent();
        syncPageTable();
    }
    notify();
}

// The number of the page with the selected object or the caret; 0 without either.
int32_t CCmdEngine::getFocusPage() const {
    const CFrame* frame = m_pDoc->m_ObjectSelection.getFirstFrame();
    if (!frame) frame = m_pDoc->observer().caretFrame();
    const CPage* page = frame ? frame->m_pPage : nullptr;
    // A page from a list other than the active one counts as no focus, since its number would mean
    // a different page here.
    return page && page->m_pOwnerList == &m_pDoc->getActivePages() ? page->m_nPageNumber : 0;
}

// Also stores the number it finds, and so can notify. With the caret on page 2 and pages 5 to 6 in
// view, PageBy::view gives 5, or the page under the reference point, while another value of `by`
// gives 2. A visible page set by chooseCurPage comes before the caret for PageBy::view.
int32_t CCmdEngine::getCurrentPageNumber(PageBy by) {
    const bool byView = by == PageBy::view;
    const bool isChosen = m_bCurPageByArea && isPageVisible(m_nCurPage);
    int32_t page = byView && isChosen ? m_nCurPage : getFocusPage();
    if (page == 0) page = m_nCurPage;
    if (!isPageVisible(page) && (byView || page != getFocusPage())) {
        const std::optional<VxPoint>& touched = GetWpSettings().referencePoint;
        const CPage* under = touched ? pageAtScreenPoint(*touched) : nullptr;
        page = under ? under->m_nPageNumber : m_nFirstVisiblePage;
    }
    // Without pages the number is 1.
    setCurPageNum(std::clamp(page, 1, std::max(m_pDoc->getActivePages().getCount(), 1)));
    return m_nCurPage;
}

CPage* CCmdEngine::getCurrentPage(PageBy by) {
    return m_pDoc->getActivePages().getPage(getCurrentPageNumber(by));
}

void CCmdEngine::chooseCurPage(int32_t page) {
    setCurPageNum(page);
    // Lets the chosen page win over the caret in getCurrentPageNumber, but just while it is
    // visible.
    m_bCurPageByArea = true;
}

void CCmdEngine::setCurPageFromCaret() {
    returnToFocus();
    // Without a focus page the current number stays as it is.
    if (const int32_t page = getFocusPage()) setCurPageNum(page);
}

}  // namespace kx
