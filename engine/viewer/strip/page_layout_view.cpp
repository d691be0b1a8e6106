/*
 * Switches the view between single pages and one continuous strip, and keeps the strip in step
 * with the zoom, scroll position and current page in the context. Movements of the strip go
 * through arrange(), which places one page, lets the strip derive its neighbours, and then copies
 * the current page's content and scroll position back to the context. The page sizes and the gap
 * come from measure(), which depends on m_context.zoom, so a new zoom must be stored before
 * arrange() is called. Entries may be released by each arrangement, so the methods look them up
 * again by page number.
 */
#include "engine/viewer/strip/page_layout_view.h"

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/reflow/top_text.h"
#include "engine/viewer/strip/page_entry_list.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/job_control.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/turned_view.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// Checked on entering the strip and again by refresh(), because the answer can change while the
// strip is shown. Only a count of exactly 1 is refused here, so a count of 0 passes.
bool CanShowContinuousLayout() {
    const DocumentType type = GetDocumentType();
    return type != DocumentType::xls && type != DocumentType::slideShow && !IsPdfDocument() &&
           Globals().document.pageCount != 1 && !Globals().containerOperation;
}

PageLayoutView::PageLayoutView(EngineContext& context)
    : m_context(context), m_strip(std::make_unique<PageEntryList>()) {}
PageLayoutView::~PageLayoutView() = default;

// ---- The mode

int32_t PageLayoutView::setMode(int32_t mode) {
    // Values other than 1 count as single pages.
    const bool continuous = mode == 1;
    if (continuous == m_isContinuous) return kSameMode;
    if (m_context.kind != DocumentKind::pages) return kOtherKind;
    // Tested before the general check, which would also refuse a single page but with the less
    // specific kNotPossible.
    if (continuous && Globals().document.pageCount == 1) return kOnePage;
    if (continuous && !CanShowContinuousLayout()) return kNotPossible;
    // Comes after the refusals, so that a refused request does not interrupt drawing, and before
    // the tiles and buffers change owner or size.
    AbortRenderJobs();
    if (continuous) {
        const VxPoint size = PageSizeAtZoom(m_context, m_context.zoom, m_context.currentPage);
        enterWithRect(PageRectFromScroll(m_context.scroll, size), m_context.zoom);
    } else {
        leaveContinuous();
    }
    return 1;
}

void ApplySlideLayoutMode(EngineContext& context) {
    const bool isSlides = GetFileFormat() == FileFormat::ppt || GetFileFormat() == FileFormat::pptx;
    // The comparison gives 1 or 0, which are the two modes. A refusal by setMode, for example for
    // a file with one slide, leaves the layout as it is.
    if (isSlides && !context.hasFlag(PageView::kSingleBitmap))
        context.layout->setMode(Globals().landscape == 0);
}

void PageLayoutView::enterWithRect(const VxRect& pageRect, int32_t oldZoom) {
    // Creates the entry of the current page, so the lookup on the next line finds it. It has no
    // position until pageRect is stored.
    reset(m_context.currentPage, 1);
    const Entry entry = currentEntry();
    entry->content = m_context.page;
    entry->rect = pageRect;
    // Moves the tiles that are already drawn into the strip and leaves an empty cache in the
    // context. leaveContinuous() moves them back.
    if (m_context.tiles) entry->tiles = std::exchange(*m_context.tiles, {});
    AllocateViewBuffers(m_context, GetScreenWidth(), GetScreenHeight());
    ClearFittedCopy(m_context);
    // pageRect was measured at oldZoom, so the context returns to that zoom for a moment.
    // zoomAboutPoint() then scales from it to the wanted zoom, or to the fitting zoom if that is
    // larger.
    const int32_t zoom = std::exchange(m_context.zoom, oldZoom);
    zoomAboutPoint(pageRect.center(), std::max(zoom, fitZoom()));
    // The new zoom and the limits of the strip can move the current page off the screen; it is
    // then shown from its beginning.
    if (!isCurrentPageSeen()) refresh();
    UpdateZoomRange(m_context);
}

void PageLayoutView::leaveContinuous() {
    // The content, scroll position and tiles must be taken from the entry before removeAll() drops
    // it. Without an entry the context keeps the values it has.
    if (const Entry entry = currentEntry()) {
        bindContextToEntry();
        if (m_context.tiles) *m_context.tiles = std::move(entry->tiles);
    }
    m_strip->removeAll();
    m_isContinuous = false;
    AllocateViewBuffers(m_context, GetScreenWidth(), GetScreenHeight());
    UpdateZoomRange(m_context);
    ScrollView(m_context, 0, 0);
}

void PageLayoutView::refresh(std::optional<VxPoint> scroll) {
    m_context.zoomCentre = {-1, -1};
    if (!m_isContinuous) return;
    if (!CanShowContinuousLayout()) return leaveContinuous();
    // A scroll position counts how far the page's corner lies beyond that of the screen, so the
    // sign changes: a scroll of {0, 500} puts the corner at {0, -500}.
    if (scroll) arrange(m_context.currentPage, {-scroll->x, -scroll->y});
    // Otherwise the requested position did not leave the page visible, for example because it lies
    // past the page's end, and the page is placed at its beginning below.
    if (scroll && isCurrentPageSeen()) return;
    const VxPoint start = PageScreenRect(sizeOf(m_context.currentPage), screenSize()).topLeft();
    arrange(m_context.currentPage, {start.x, measure().edgeGap});
}

// ---- Dimensions

VxPoint PageLayoutView::screenSize() const { return ScreenSizeOf(m_context); }

VxRect PageLayoutView::screenRect() const { return RectAt({}, screenSize()); }

VxRect PageLayoutView::prefetchRect() const {
    const bool isSingleBitmap = m_context.hasFlag(PageView::kSingleBitmap);
    const VxPoint screen = screenSize();
    VxRect area = screenRect();
    // The larger area keeps neighbouring pages ready for scrolling. In the other cases the area is
    // just the screen, and the strip releases pages that leave it.
    if (IsSheetCanvas() && !isSingleBitmap) area.inflate(screen.x, screen.y);
    return area;
}

int32_t PageLayoutView::fitZoom() const {
    constexpr int32_t kCaptionRoom = 23;

    if (m_context.hasFlag(PageView::kSingleBitmap)) return PageView::kSingleBitmapFitZoom;
    // Callers rely on 0 for an unknown size: std::max(zoom, fitZoom()) then keeps the zoom, and
    // gapAtZoom() divides with DivOrZero.
    if (!m_largestPage.isKnown()) return 0;
    const int32_t margin = 2 * Globals().properties.pageMargin +
                           (m_context.hasFlag(PageView::kCaptionTicker) ? kCaptionRoom : 0);
    // The zoom at which one side fills the screen without the margin. With a screen side of 480, a
    // margin of 20 and a page side of 920 pixels at zoom 100, it is 46000 / 920 = 50.
    const auto fit = [&](int32_t screen, int32_t twips) {
        const int32_t page = EvenUp(TwipsToPixels(twips, m_context.dpi, 100));
        return DivOrZero(100 * (screen - margin), page);
    };
    const VxPoint screen = screenSize();
    // The smaller value makes both sides fit. The lower limit of 1 covers a margin larger than the
    // screen, which would give a negative zoom.
    return std::max(std::min(fit(screen.x, m_largestPage.width), fit(screen.y, m_largestPage.height)), 1);
}

// Limits the gap, so that it cannot fill the whole screen.
int32_t PageLayoutView::gapAtZoom() const {
    const int32_t gap = std::max(3 * Globals().properties.pageEdgeWidth, 8);
    const int32_t fit = fitZoom();
    // The gap grows with the page: 12 pixels at a fitting zoom of 50 become 24 at zoom 100. While
    // the fitting zoom is 0, the gap is 0 too.
    return std::min(DivOrZero(gap * m_context.zoom, fit), screenSize().y / 2);
}

VxPoint PageLayoutView::sizeOf(int32_t page) const {
    const VxPoint size = m_context.hasFlag(PageView::kSingleBitmap)
                             ? laidOutSizeOf(page)
                             : PageSizeAtZoom(m_context, m_context.zoom, page);
    // An unknown size is replaced by that of the screen, because an entry with an empty rectangle
    // counts as not placed.
    return size.x > 0 && size.y > 0 ? size : screenSize();
}

// The size of a page in the reflow view, from its layout or its old tiles. For other pages the length is not
// known yet.
VxPoint PageLayoutView::laidOutSizeOf(int32_t page) const {
    const Entry entry = m_strip->find(page);
    if (!entry) return {};
    // Content that is loaded but not yet reflowed has no valid length, so the old tiles are used
    // for it as well.
    if (entry->content && WasReflowed(viewOf(*entry))) {
        const PageView view = viewOf(*entry);
        return {PageWidthAtZoom(view, view.zoom), PageHeightAtZoom(view, view.zoom)};
    }
    const PageTileCache::Grid& grid = entry->tiles.grid();
    // Scales the size from the zoom of the tiles to the present one: a width of 600 at zoom 100
    // becomes 900 at zoom 150.
    return {EvenUp(MulDivRound(grid.pageSize.x, m_context.zoom, grid.zoom)),
            EvenUp(MulDivRound(grid.pageSize.y, m_context.zoom, grid.zoom))};
}

StripMeasure PageLayoutView::measure() const {
    const bool isSingleBitmap = m_context.hasFlag(PageView::kSingleBitmap);
    const int32_t gap = gapAtZoom();
    // The gap is fixed here, but sizeOf reads the zoom when it is called. So take a new measure
    // after each change of zoom, and do not keep one longer than this object, which the lambda
    // refers to.
    return {.screen = screenSize(),
            .kept = prefetchRect(),
            .pageCount = Globals().document.pageCount,
            .gap = gap,
            .edgeGap = !isSingleBitmap && m_context.zoom == fitZoom() ? gap / 2 : 0,
            .alignsLeft = isSingleBitmap,
            .sizeOf = [this](int32_t page) { return sizeOf(page); }};
}

// ---- Positions

VxPoint PageLayoutView::centredPosition(VxPoint pageSize, VxPoint screenSize) {
    // A static function has no m_context, so the global context is used. If there is none, the
    // flag counts as not set.
    const EngineContext* context = GetEngineContext();
    const bool isSingleBitmap = context && context->hasFlag(PageView::kSingleBitmap);
    const VxPoint shift = ShadowShift();
    // Negative for a page larger than the screen: a width of 600 on a screen of 400 gives -100.
    // The shadow shift is added only on an axis with free space.
    VxPoint position((screenSize.x - pageSize.x) / 2, (screenSize.y - pageSize.y) / 2);
    if (pageSize.x < screenSize.x) position.x += shift.x;
    if (pageSize.y < screenSize.y) position.y += shift.y;
    if (isSingleBitmap || IsSheetCanvas()) position.y = 0;
    return position;
}

VxRect PageLayoutView::findLayoutPageRect(int32_t page) const {
    if (m_isContinuous) {
        const Entry entry = m_strip->find(page);
        return entry ? entry->rect : VxRect();
    }
    if (page != m_context.currentPage) return {};
    const VxPoint size = PageSizeAtZoom(m_context, m_context.zoom, page), screen = screenSize();
    VxPoint corner = centredPosition(size, screen);
    // Each axis is decided separately. A page that is wider but lower than the screen follows the
    // scroll position horizontally and keeps its fixed position vertically.
    if (size.x >= screen.x) corner.x = -m_context.scroll.x;
    if (size.y >= screen.y) corner.y = -m_context.scroll.y;
    return RectAt(corner, size);
}

VxPoint PageLayoutView::clampScrollDelta(VxPoint delta) const {
    return m_strip->clampDelta(delta, measure());
}

PageLayoutView::ScrollInfo PageLayoutView::virtualScrollInfo() const {
    const auto seen = m_strip->meeting(screenRect());
    if (seen.empty()) return {};
    // The size that stands for all pages comes from the first visible page with content, else from
    // the recorded size of the first visible page, else from the largest page.
    const auto read =
        std::ranges::find_if(seen, [](const Entry& entry) { return entry->content != nullptr; });
    const PageInfo* info = m_context.pages.find(seen.front()->page);
    PageSize size = m_largestPage;
    if (read != seen.end())
        size = {(*read)->content->m_Header.m_nExtentX, (*read)->content->m_Header.m_nExtentY};
    else if (info && info->size.isKnown())
        size = info->size;
    for (const Entry& entry : seen) {
        if (const PageInfo* known = m_context.pages.find(entry->page))
            size.width = std::max(size.width, known->size.width);
    }
    const auto heightOf = [&](int32_t pages) {
        // Multiplied as double, since the height of a page times a large page count may exceed 32
        // bits.
        return ToInt(1.0 * TwipsToPixels(size.height, m_context.dpi, m_context.zoom) * pages);
    };
    const LayoutPageEntry& first = *seen.front();
    // The pages before the first visible one count with the common height, and gaps are left out.
    // With a height of 1000 and page 3 starting at -250, the vertical position is 250 + 2000 =
    // 2250.
    return {
        .position = {std::max(0, -first.rect.left), std::max(0, -first.rect.top) + heightOf(first.page - 1)},
        .size = {TwipsToPixels(size.width, m_context.dpi, m_context.zoom),
                 heightOf(Globals().document.pageCount)}};
}

bool PageLayoutView::isFirstPageFitted() const {
    if (m_strip->isEmpty()) return false;
    const VxPoint screen = screenSize();
    const int32_t gap = gapAtZoom();
    const VxPoint inner(screen.x - 2 * gap, screen.y - 2 * gap);
    const LayoutPageEntry& first = *m_strip->entries().front();
    // The page must reach past the border of one gap around the screen; a strip visible at the
    // very edge is not enough.
    if (!HasInside(Overlap(first.rect, {gap, gap, screen.x - gap, screen.y - gap}))) return false;
    const VxPoint size = SizeOf(first.rect);
    // One side must fill the screen to within the gaps while the other is not shorter than that.
    // On a screen of 400 x 600 with a gap of 10, pages of 390 x 700 and 500 x 590 count as fitted,
    // but 300 x 590 does not.
    if (inner.x <= size.x && size.x <= screen.x && size.y >= inner.y) return true;
    return inner.y <= size.y && size.y <= screen.y && size.x > screen.x;
}

// ---- Pages near the screen

void PageLayoutView::reset(int32_t page, int32_t mode) {
    m_isContinuous = mode == 1;
    m_strip->removeAll();
    m_largestPage = {};
    for (int32_t known = 1; known <= m_context.pages.count(); ++known)
        updateLargestPage(m_context.pages.find(known)->size);
    // The page counts as reported already, so reportCurrentPage() stays silent until another one
    // becomes current.
    m_reportedPage = page;
    if (m_isContinuous) m_strip->beginWith(page);
}

namespace {

// The position of a page after a change of its size, so that the same part stays visible.
VxPoint CornerOfResized(const VxRect& place, VxPoint size, VxPoint screen) {
    // Works on one axis. A visible start stays in place, and an end at or above the middle keeps
    // its place too. Otherwise the point at the middle is kept: from -300 to 700 with the middle
    // at 200 and a new length of 2000, the start becomes 200 - 500 * 2000 / 1000 = -800. The
    // divisor is positive there, because the start is negative and the end lies beyond the middle.
    const auto start = [](int32_t first, int32_t last, int32_t newLength, int32_t middle) {
        if (first >= 0) return first;
        if (last <= middle) return last - newLength;
        return middle - MulDivRound(middle - first, newLength, last - first);
    };
    return {start(place.left, place.right, size.x, screen.x / 2),
            start(place.top, place.bottom, size.y, screen.y / 2)};
}

}  // namespace

void PageLayoutView::setEntryPageObject(int32_t page, std::shared_ptr<MemoPage> content) {
    const Entry entry = m_strip->find(page);
    if (!entry) return;
    entry->content = std::move(content);
    // New content gets a new attempt at drawing, even at the zoom where the old one failed.
    entry->undrawableAt = 0;
}

void PageLayoutView::releasePageObject(int32_t page) {
    const Entry entry = m_strip->find(page);
    if (!entry || !entry->content) return;
    // The context shares the content of the current page and would otherwise keep it alive.
    if (m_context.page == entry->content) m_context.page.reset();
    entry->content.reset();
}

MemoPage* PageLayoutView::findPage(int32_t page) const {
    const Entry entry = m_strip->find(page);
    // The entry keeps ownership, so the pointer must not be used after a call that may release the
    // entry or its content, such as arrange().
    return entry ? entry->content.get() : nullptr;
}

void PageLayoutView::forEachPage(const std::function<void(int32_t page, MemoPage& content)>& visit) const {
    for (const Entry& entry : m_strip->entries()) {
        if (entry->content) visit(entry->page, *entry->content);
    }
}

void PageLayoutView::updateLargestPage(PageSize size) {
    // Width and height grow separately and may come from different pages. Only reset() makes them
    // smaller.
    m_largestPage = {std::max(m_largestPage.width, size.width), std::max(m_largestPage.height, size.height)};
}

void PageLayoutView::resizeEntryHeight(int32_t page, VxPoint size) {
    const Entry entry = m_strip->find(page);
    // The new size serves to detect a change and to choose the corner. The strip itself gets the
    // size through sizeOf(), so the page's own layout must be up to date before this call.
    if (entry && entry->isPlaced() && SizeOf(entry->rect) != size)
        arrange(page, CornerOfResized(entry->rect, size, screenSize()));
}

size_t PageLayoutView::tileBytes() const {
    size_t bytes = 0;
    for (const Entry& entry : m_strip->entries()) bytes += entry->tiles.bitmapBytes();
    return bytes;
}

// ---- The current page

PageLayoutView::Entry PageLayoutView::currentEntry() const { return m_strip->find(m_context.currentPage); }

bool PageLayoutView::isCurrentPageSeen() const {
    const Entry entry = currentEntry();
    return entry && HasInside(Overlap(entry->rect, screenRect()));
}

void PageLayoutView::bindContextToEntry() {
    const Entry entry = currentEntry();
    if (!entry) return;
    m_context.page = entry->content;
    // A page that starts inside the screen has the scroll position 0 on that axis: a corner at
    // {-120, 40} gives {120, 0}.
    m_context.scroll = {std::max(0, -entry->rect.left), std::max(0, -entry->rect.top)};
    UpdateCurrentPageSize(m_context);
}

void PageLayoutView::updateCurrentPage() {
    Entry best;
    double mostSeen = 0;
    const VxRect screen = screenRect();
    for (const Entry& entry : m_strip->meeting(screen)) {
        // A fraction, not a number of pixels: 200 of 400 visible rows win over 300 of 1000. On a
        // tie the earlier page stays.
        const double seen =
            static_cast<double>(SizeOf(Overlap(entry->rect, screen)).y) / SizeOf(entry->rect).y;
        if (best && (m_context.hasFlag(PageView::kSingleBitmap) || seen <= mostSeen)) continue;
        best = entry;
        mostSeen = seen;
    }
    // With no page visible, best is null and the present current page is only bound again.
    makeCurrent(best);
}

void PageLayoutView::makeCurrent(const Entry& entry) {
    if (entry && entry->page != m_context.currentPage) {
        m_context.currentPage = entry->page;
        ClearFittedCopy(m_context);
    }
    bindContextToEntry();
}

void PageLayoutView::chooseFirstSeenPage() {
    const std::vector<Entry> seen = m_strip->meeting(screenRect());
    for (const Entry& entry : seen) {
        // HeightAboveScreen() reads the context, so the page must become current before its text
        // can be tested. A page without content is accepted untested.
        makeCurrent(entry);
        if (!entry->content || FindTopText(*entry->content, HeightAboveScreen(m_context))) return;
    }
    // No visible page has text below the top of the screen, so the first one is taken instead of
    // the last one tried.
    if (!seen.empty()) makeCurrent(seen.front());
}

// ---- Moving the strip

void PageLayoutView::arrange(int32_t page, VxPoint corner) {
    if (m_context.zoom < 1 || m_strip->isEmpty()) return;
    m_strip->arrange(page, corner, measure());
    // The strip may have corrected the requested corner, so the scroll position is read back from
    // the entry. If the current page has lost its entry, the context keeps its old values.
    bindContextToEntry();
}

// Updates the layout when a loaded page is larger or smaller than expected.
void PageLayoutView::rearrange() {
    const Entry entry = currentEntry();
    if (!entry || !entry->isPlaced()) return;
    // The current page serves as the fixed point, so a corrected size moves its neighbours rather
    // than the part being read.
    arrange(entry->page, CornerOfResized(entry->rect, sizeOf(entry->page), screenSize()));
    if (!isCurrentPageSeen()) updateCurrentPage();
}

void PageLayoutView::zoomAboutPoint(VxPoint point, int32_t zoom) {
    const Entry entry = m_strip->entryAt(point);
    if (!entry) return;
    VxPoint corner = entry->rect.topLeft();
    // Stored before arrange(), which needs the sizes at the new zoom. If the strip has no entry,
    // the method has already returned and the zoom is unchanged.
    const int32_t before = std::exchange(m_context.zoom, zoom);
    // Keeps the same part of the page under the point: with the point at 200 and the corner at
    // 100, doubling the zoom puts the corner at 0. An old zoom of 0 gives no factor, so the corner
    // stays.
    if (before > 0) ScalePointAboutUniform(point, corner, static_cast<double>(zoom) / before);
    arrange(entry->page, corner);
}

void PageLayoutView::scrollBy(VxPoint delta) {
    if (m_strip->isEmpty()) return;
    const LayoutPageEntry& first = *m_strip->entries().front();
    // Moving the first entry moves the whole strip, because the other positions are derived from
    // it. A positive delta moves the pages up and to the left.
    arrange(first.page, {first.rect.left - delta.x, first.rect.top - delta.y});
}

}  // namespace kx
