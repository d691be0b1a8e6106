/*
 * Keeps the scroll position and zoom of a document's view, and converts between twips on a page
 * and pixels in the view. The scroll position is stored in pixels, so a change of zoom has to
 * carry it over through twips. Methods that move the view work out a pixel position, often limit
 * it with clampScroll, and end in setScrollPixels, which updates the visible page range and then
 * calls the listener. The conversions use the current zoom, scroll position and page origin, so a
 * converted point is valid only until one of these changes.
 */
#include "engine/xwp/view/cmd_engine.h"

#include <algorithm>

#include "engine/common/memory/heap.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/note_object_types.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

// The vertical resolution copies the horizontal one, which works because m_nResX is declared
// first. Until the caller sets m_szView, the view counts as large as the screen.
CCmdEngine::CCmdEngine(CWpDocument& document)
    : m_nResX(GetScreenDpi()),
      m_nResY(m_nResX),
      m_szView(GetScreenWidth(), GetScreenHeight()),
      m_pDoc(&document) {}

void CCmdEngine::notify() {
    if (m_pListener) m_pListener->onViewChanged();
}

// ---- Zoom and scroll position

void CCmdEngine::setZoom(int32_t percent, bool relayout) {
    if (percent == m_nZoom || percent < 1) return;
    // Must be read before m_nZoom changes, because it converts the scroll pixels with the old
    // zoom. At 96 dpi, 96 pixels at 100% are 1440 twips, which become 192 pixels at 200%.
    const VxPoint origin = getViewOrg();
    m_nZoom = percent;
    if (relayout) {
        for (const CPageList* pages : {&m_pDoc->m_Pages, &m_pDoc->m_MasterPages, &m_pDoc->m_AltPages}) {
            for (const auto& page : *pages) page->m_bPrepared = false;
        }
    }
    setViewOrg(origin.x, origin.y);
}

ZoomMode CCmdEngine::getZoomMode() const {
    return ZoomMode{GetPackedOption(m_ViewOptions, PackedOptions::kZoomMode)};
}
void CCmdEngine::setZoomMode(ZoomMode mode) {
    SetPackedOption(m_ViewOptions, PackedOptions::kZoomMode, mode);
}

void CCmdEngine::setScrollPixels(int32_t x, int32_t y) {
    m_ptScroll = {x, y};
    // The visible range is updated first, so that the listener already finds the pages of the new
    // position.
    syncPageTable();
    notify();
}

void CCmdEngine::setViewOrg(int32_t x, int32_t y) {
    const VxPoint pixels = lengthToScreen({x, y});
    setScrollPixels(pixels.x, pixels.y);
}

static int32_t ClampAxis(int32_t position, int32_t start, int32_t end, int32_t view) {
    const int32_t room = WrapSub(WrapSub(end, start), view);
    // Negative room means that the document is smaller than the view: with start 0, end 600 and
    // view 1000, room is -400 and the result -200, which leaves 200 pixels free on both sides.
    return room < 0 ? start + room / 2 : std::clamp(position, start, start + room);
}

VxPoint CCmdEngine::clampScroll(VxPoint scroll) const {
    VxPoint start, end = m_szDoc;
    // When the text width fills the view, the side margins count as beyond the document, except
    // for a strip as wide as the page gap.
    if (getZoomMode() == kFitTextWidth && !m_pDoc->m_bContinuousView) {
        start.x = std::max(m_nMinLeftMargin - GetWpSettings().pageGap.x, 0);
        end.x -= std::max(m_nMinRightMargin - GetWpSettings().pageGap.x, 0);
    }
    start = lengthToScreen(start);
    end = lengthToScreen(end);
    // The endless page is stretched to at least the view's size, so a small one stays at the start
    // instead of being centred.
    if (m_pDoc->m_bContinuousView) end = {std::max(end.x, m_szView.x), std::max(end.y, m_szView.y)};
    return {ClampAxis(scroll.x, start.x, end.x, m_szView.x), ClampAxis(scroll.y, start.y, end.y, m_szView.y)};
}

void CCmdEngine::clampViewOrigin() {
    const VxPoint clamped = clampScroll(m_ptScroll);
    setScrollPixels(clamped.x, clamped.y);
}

void CCmdEngine::gotoPage(int32_t page) {
    if (page < 1 || page > m_pDoc->getActivePages().getCount()) return;
    setCurPageNum(page);
    // Set directly, without notice, since clampViewOrigin passes the final position on. After
    // clamping, the top of a last short page may lie below the view's top.
    m_ptScroll.y = m_nLayoutMode == LayoutMode::singlePage ? 0 : lengthToScreenY(getPageTop(page));
    clampViewOrigin();
}

bool CCmdEngine::centerPageInView() {
    const VxRect page = pageRectToScreenByNumber(m_nCurPage, {{0, 0}, getPageSize(m_nCurPage)});
    const VxPoint room(m_szView.x - (page.right - page.left), m_szView.y - (page.bottom - page.top));
    if (room.x < 0 && room.y < 0) return false;
    // Moves the page's corner to half the free room. With page.left 30 and room 200, the scroll
    // position changes by -70 and the page then starts at 100.
    setScrollPixels(m_ptScroll.x + (room.x >= 0 ? page.left - room.x / 2 : 0),
                    m_ptScroll.y + (room.y >= 0 ? page.top - room.y / 2 : 0));
    return true;
}

void CCmdEngine::scrollToPoint(int32_t x, int32_t y) {
    const VxPoint point = lengthToScreen({x, y});
    VxPoint scroll = m_ptScroll;
    if (point.x < scroll.x || point.x > scroll.x + m_szView.x) scroll.x = point.x;
    if (point.y < scroll.y || point.y > scroll.y + m_szView.y) scroll.y = point.y;
    // Compared only after clamping, so a point near the document's end that cannot get any closer
    // to the corner causes no repaint.
    scroll = clampScroll(scroll);
    if (scroll == m_ptScroll) return;
    setScrollPixels(scroll.x, scroll.y);
    m_nRepaint = Repaint::wholeView;
    invalidateView(*m_pDoc);
}

void CCmdEngine::scrollToPart(const CPage& page, const VxRect& part) {
    constexpr int32_t kRoom = 10;
    // A part that starts outside the page is replaced by the nearest point on it. The inner max
    // keeps the upper bound from falling below 0, which std::clamp does not permit.
    const VxPoint onPage(std::clamp(part.left, 0, std::max(page.m_Size.width, 0)),
                         std::clamp(part.top, 0, std::max(page.m_Size.height, 0)));
    // Remembered before gotoPage, which changes the visible range. The corner is converted after
    // it, since it depends on the new scroll position.
    const bool isPageSeen = isPageVisible(page.m_nPageNumber);
    if (!isPageSeen) gotoPage(page.m_nPageNumber);
    const VxPoint corner = docToScreenPoint(&page, onPage);
    const bool isInView = corner.x >= 0 && corner.y >= 0 && corner.x < m_szView.x && corner.y < m_szView.y;
    if (isPageSeen && isInView) return;
    const VxPoint scroll = clampScroll({m_ptScroll.x + corner.x - kRoom, m_ptScroll.y + corner.y - kRoom});
    setScrollPixels(scroll.x, scroll.y);
    invalidateView(*m_pDoc);
}

void CCmdEngine::scrollToFrame(const CFrame& frame) {
    if (frame.m_pPage) scrollToPart(*frame.m_pPage, frame.m_rcFrame);
}

void CCmdEngine::scrollToFirstTextFrame() {
    constexpr int32_t kMargin = 100;
    const CLine* first = m_pDoc->m_bContinuousView ? nullptr : getFirstLine(*m_pDoc);
    if (!first) return;
    const CFrame& frame = *first->getFrame();
    VxRect withMargin = frame.m_rcFrame;
    withMargin.inflateSides(kMargin, kMargin, 0, 0);
    const VxRect text = docToScreenRect(frame.m_pPage, withMargin);
    setScrollPixels(m_ptScroll.x + (text.left > 0 && text.width() > m_szView.x ? text.left : 0),
                    m_ptScroll.y + (text.top > 0 && text.height() > m_szView.y ? text.top : 0));
}

// ---- Memory

void CCmdEngine::purgeFarPageCaches(Purge when) {
    if (when == Purge::whenShortOfMemory && !EngineHeapIsShort()) return;
    // Below 100% one more page is kept on either side: with pages 3 to 4 visible, 2 to 5 keep
    // their caches. Frames without a page count as far.
    const int32_t reach = m_nZoom < 100 ? 1 : 0;
    const auto isFar = [&](const CPage* page) {
        return !page || page->m_nPageNumber < m_nFirstVisiblePage - reach ||
               page->m_nPageNumber > m_nLastVisiblePage + reach;
    };
    for (CFrame& frame : m_pDoc->m_Frames) {
        // The endless page counts as visible as a whole, so the frame's own place decides there.
        const bool isOutOfSight = m_pDoc->m_bContinuousView &&
                                  classifyRectAgainstView(frame.m_pPage, frame.m_rcFrame) != ViewSide::inside;
        if (isFar(frame.m_pPage) || isOutOfSight) frame.releaseCachedImages();
    }
    for (const auto& page : m_pDoc->m_Pages) {
        if (!isFar(page.get())) continue;
        page->releaseOverlays(CacheRelease::bitmapAndSource);
        page->setCachedImage(nullptr);
        page->setCachedImage2(nullptr);
        page->m_bPrepared = false;
    }
}

// ---- Conversions

static int32_t NumberOf(const CPage* page) { return page ? page->m_nPageNumber : 1; }

VxPoint CCmdEngine::lengthToScreen(VxPoint twips) const {
    return {TwipsToPixels(twips.x, m_nResX, m_nZoom), TwipsToPixels(twips.y, m_nResY, m_nZoom)};
}

VxPoint CCmdEngine::screenToLength(VxPoint pixels) const {
    return {PixelsToTwips(pixels.x, m_nResX, m_nZoom), PixelsToTwips(pixels.y, m_nResY, m_nZoom)};
}

CDrawParams CCmdEngine::fillDrawParams(const CPage* page) const {
    return {m_nResX, m_nResY, m_nZoom, lengthToScreen(getPageOrigin(NumberOf(page))), m_ptScroll};
}

VxPoint CCmdEngine::docToScreenPoint(const CPage* page, VxPoint point) const {
    return fillDrawParams(page).toView(point);
}

VxRect CCmdEngine::docToScreenRect(const CPage* page, const VxRect& rect) const {
    return pageRectToScreenByNumber(NumberOf(page), rect);
}

VxRect CCmdEngine::pageRectToScreenByNumber(int32_t page, const VxRect& rect) const {
    return CDrawParams{m_nResX, m_nResY, m_nZoom, lengthToScreen(getPageOrigin(page)), m_ptScroll}.toView(
        rect);
}

VxRect CCmdEngine::pageRectToScreen(const CPage* page, const VxRect& rect) const {
    // The size is converted on its own and then moved to the converted corner, so that rounding
    // cannot make it vary by a pixel with the position.
    VxRect pixels({0, 0}, lengthToScreen({WrapSub(rect.right, rect.left), WrapSub(rect.bottom, rect.top)}));
    return pixels.offsetByPoint(docToScreenPoint(page, rect.topLeft()));
}

VxRect CCmdEngine::getPageScreenRect(const CPage& page) const {
    return docToScreenRect(&page, {0, 0, page.m_Size.width, page.m_Size.height});
}

VxPoint CCmdEngine::screenToPagePoint(const CPage* page, VxPoint point) const {
    // The page corner's pixel position, which includes the scrolling, is subtracted before
    // converting to twips. The parameter is a copy, so the caller's point is unchanged.
    return screenToLength(point -= docToScreenPoint(page, {}));
}

VxRect CCmdEngine::screenToPageRect(const CPage* page, const VxRect& rect) const {
    return {screenToPagePoint(page, rect.topLeft()), screenToPagePoint(page, {rect.right, rect.bottom})};
}

ViewSide CCmdEngine::classifyRectAgainstView(const CPage* page, const VxRect& rect) const {
    // The view is converted to the page's twips, and touching an edge still counts as inside.
    // Above and below are tested first, so a rectangle beyond a corner is never reported as left
    // or right.
    const VxRect view = screenToPageRect(page, getViewRect());
    if (rect.bottom < view.top) return ViewSide::above;
    if (rect.top > view.bottom) return ViewSide::below;
    if (rect.right < view.left) return ViewSide::left;
    return rect.left > view.right ? ViewSide::right : ViewSide::inside;
}

// ---- Note objects

void CCmdEngine::setResizeDisabled(int32_t type) {
    if (IsNoteObjectType(type)) m_aResizeDisabled.set(type);
}
void CCmdEngine::setRotateDisabled(int32_t type) {
    if (IsNoteObjectType(type)) m_aRotateDisabled.set(type);
}
bool CCmdEngine::isResizeAllowed(int32_t type) const {
    // The type is checked first because indexing a bitset does not check its range.
    return !IsNoteObjectType(type) || !m_aResizeDisabled[type];
}
bool CCmdEngine::isRotateAllowed(int32_t type) const {
    return !IsNoteObjectType(type) || !m_aRotateDisabled[type];
}

}  // namespace kx
