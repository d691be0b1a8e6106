// Loads, draws and shows the strip of pages.

#include <algorithm>

#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/paint/raster_painter.h"
#include "engine/viewer/draw/marks.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/open/page_store.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/reflow/reflow_page.h"
#include "engine/viewer/strip/page_entry_list.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/page_preparation.h"
#include "engine/viewer/view/page_rects.h"
#include "engine/viewer/view/page_shadow.h"
#include "engine/viewer/view/tile_render.h"
#include "engine/viewer/view/transforms.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/view_senders.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// ---- Finding missing pages

PageView PageLayoutView::viewOf(const LayoutPageEntry& entry) const {
    // A copy, so questions about a neighbouring page leave the page and number in the context
    // itself as they are.
    PageView view = m_context;
    view.page = entry.content;
    view.currentPage = entry.page;
    return view;
}

// An entry without content has to be loaded. One with content is judged by the view: with
// kSingleBitmap set it needs work until its reflow is current, and without it a page that was
// reflowed has to be loaded anew.
bool PageLayoutView::needsPage(const LayoutPageEntry& entry) const {
    if (!entry.content) return true;
    const PageView view = viewOf(entry);
    return view.hasFlag(PageView::kSingleBitmap) ? !IsReflowCurrent(view) : WasReflowed(view);
}

// Without content there is nothing to draw. An entry that renderEntry gave up on at this zoom is
// passed over, but another zoom gives it a new chance. Otherwise tiles are wanted when the present
// ones belong to another zoom or leave part of the window open.
bool PageLayoutView::needsDrawing(const LayoutPageEntry& entry, const VxRect& window) const {
    if (!entry.content || entry.undrawableAt == m_context.zoom) return false;
    return entry.tiles.grid().zoom != m_context.zoom || !entry.tiles.isComplete(entry.rect, window);
}

// Null when no page meeting the window has to be loaded or reflowed, which ends the loop in
// renderVisible.
PageLayoutView::Entry PageLayoutView::findEntryToLoad(const VxRect& window) const {
    const auto entries = m_strip->meeting(window);
    const auto found =
        std::ranges::find_if(entries, [this](const Entry& entry) { return needsPage(*entry); });
    return found == entries.end() ? nullptr : *found;
}

// Pages in the scroll direction come first.
PageLayoutView::Entry PageLayoutView::findEntryToRender(const VxRect& window) const {
    auto entries = m_strip->meeting(window);
    // The order is turned round for the area around the screen; pages on the screen itself keep
    // the order of the strip whatever the travel.
    if (window != screenRect() && m_context.travel.y > 0) std::ranges::reverse(entries);
    const auto found =
        std::ranges::find_if(entries, [&](const Entry& entry) { return needsDrawing(*entry, window); });
    return found == entries.end() ? nullptr : *found;
}

// ---- Pages

namespace {

// Restores the user's current page after loading, which makes each loaded page the current one. Works even if
// loading is cancelled.
class CurrentPageKept {
public:
    explicit CurrentPageKept(EngineContext& context) : m_context(context), m_page(context.currentPage) {}
    // The page count is read here and not in the constructor, since loading may change it. If page
    // 9 was kept and the document now has 7 pages, page 7 becomes current.
    ~CurrentPageKept() { m_context.currentPage = std::min(m_page, Globals().document.pageCount); }
    CurrentPageKept(const CurrentPageKept&) = delete;
    CurrentPageKept& operator=(const CurrentPageKept&) = delete;

private:
    EngineContext& m_context;
    int32_t m_page;
};

}  // namespace

// Reflows a page that is already there when the view is a reflow, and otherwise loads it. The
// result is false when the document could not give the page; the strip is rearranged even then.
bool PageLayoutView::loadEntryPage(LayoutPageEntry& entry) {
    bool isThere = true;
    {
        const CurrentPageKept kept(m_context);
        if (entry.content && m_context.hasFlag(PageView::kSingleBitmap)) {
            // The reflow takes its page and number from the context, so both are set first.
            m_context.page = entry.content;
            m_context.currentPage = entry.page;
            ReflowShownPage(m_context);
        } else {
            isThere = LoadDocumentPage(m_context, entry.page);
        }
    }
    // Must come after the block above: by then the user's page number is back, and both the new
    // arrangement and the comparison below depend on it.
    rearrange();
    if (entry.page == m_context.currentPage) ShowNotedLine(m_context);
    return isThere;
}

// Makes the context show the user's page, loading it if needed. False means that the page could
// not be loaded or that the context has no current page afterwards.
bool PageLayoutView::prepareCurrentPage() {
    const Entry entry = currentEntry();
    if (!entry || !entry->isPlaced()) refresh(m_context.scroll);
    bindContextToEntry();
    // Looked up again, because refresh may have changed the strip since the first lookup.
    const Entry current = currentEntry();
    if (current && needsPage(*current) && !loadEntryPage(*current)) return false;
    return m_context.hasCurrentPage();
}

// ---- Drawing

namespace {

// Whether the error is not caused by the page, so that drawing must stop.
bool EndsDrawing(const EngineError& error) { return error.code() == kJobCancelled; }

}  // namespace

// Fits the tile cache to the present zoom and sizes, drops tiles outside the prefetch area, then
// draws what the window lacks. False tells the caller to stop drawing; true lets it go on to the
// next page.
bool PageLayoutView::renderEntry(LayoutPageEntry& entry, const VxRect& window, bool wholeTiles) {
    const VxRect screen = screenRect();
    const PageTileCache::Grid grid{m_context.zoom, SizeOf(entry.rect), SizeOf(screen)};
    entry.tiles.relayout(grid, entry.rect, screen, prefetchRect());
    entry.tiles.releaseOutside(entry.rect, prefetchRect());
    try {
        return RenderTiles(viewOf(entry), entry.tiles,
                           {.page = entry.rect,
                            .screen = screen,
                            .window = window,
                            .wholeTiles = wholeTiles,
                            .travel = m_context.travel});
    } catch (const EngineError& error) {
        if (EndsDrawing(error)) throw;
        if (error.code() == kErrorOutOfMemory) return false;  // retried by the next request
        // Remembering the zoom keeps needsDrawing from choosing this page again. Without it the
        // loops in renderVisible, which search anew after each page, would get the same failing
        // page for ever.
        entry.undrawableAt = m_context.zoom;
        return true;
    }
}

// Gives the pages around the screen their thumbnails, then draws the current page alone, and of it
// just what the screen shows.
void PageLayoutView::renderCurrentPage(const EngineMessage& request) {
    queueVisible(request);
    const Entry entry = currentEntry();
    if (entry && needsDrawing(*entry, screenRect())) renderEntry(*entry, screenRect());
}

// Works from the most to the least urgent: load the pages in the prefetch area, report the current
// page, draw the screen, then draw the surroundings. A false from renderEntry ends the whole pass.
void PageLayoutView::renderVisible(const EngineMessage& request) {
    const VxRect screen = screenRect(), area = prefetchRect();
    while (const Entry entry = findEntryToLoad(area)) {
        // A page that still needs loading after the attempt would be found again by the next
        // search, so the loop has to end here.
        if (!loadEntryPage(*entry) || needsPage(*entry)) break;
    }
    reportCurrentPage(request);
    while (const Entry entry = findEntryToRender(screen)) {
        if (!renderEntry(*entry, screen)) return;
        SendZoomPreview(request);
    }
    while (const Entry entry = findEntryToRender(area)) {
        if (!renderEntry(*entry, area)) return;
    }
}

// During a movement only the visible part is drawn, so that it stays smooth. Complex pages are drawn by the
// job afterwards, and show their thumbnails until then.
void PageLayoutView::renderSeen(const EngineMessage& request) {
    // Pages are loaded and drawn here only when the prefetch area is no larger than the screen;
    // otherwise this stops at the thumbnails.
    if (prefetchRect() != screenRect()) return queueVisible(request);
    const NoYield noYield;
    const VxRect screen = screenRect();
    try {
        for (const Entry& entry : m_strip->meeting(screen)) {
            if (needsPage(*entry)) loadEntryPage(*entry);
            if (needsDrawing(*entry, screen) && !renderEntry(*entry, screen, false)) return;
        }
    } catch (const EngineError&) {
        // Retried by the job after the movement.
    }
}

// Goes through the whole strip, because an entry off the screen can still hold tiles.
void PageLayoutView::invalidateSheetTiles() {
    for (const Entry& entry : m_strip->entries()) entry->tiles.markNotReady();
}

// ---- Thumbnails

// Shows the page's thumbnail until the page itself is drawn.
void PageLayoutView::prepareThumbnailTiles(LayoutPageEntry& entry) const {
    // Pictures that are already there are kept, so a thumbnail never replaces a drawn page. The
    // entry must have its place, as the width of its rectangle is the divisor below.
    if (entry.tiles.hasPictures() || !entry.isPlaced()) return;
    auto picture = NewBitmapFromStore(m_context, entry.page);
    if (!picture) return;
    // The zoom at which the page would be as wide as the thumbnail: at zoom 100, a thumbnail 200
    // wide for a page 800 wide gives 100 * 200 / 800 = 25.
    const int32_t zoom = MulDivRound(m_context.zoom, picture->width(), SizeOf(entry.rect).x);
    entry.tiles = PageTileCache::fromPageImage(std::move(*picture), zoom);
}

void PageLayoutView::queueVisible(const EngineMessage& request) {
    if (SkipThumbnailPlaceholders(m_context, request)) return;
    for (const Entry& entry : m_strip->meeting(prefetchRect())) prepareThumbnailTiles(*entry);
}

// Stores thumbnails of the pages in the prefetch area that have content; it loads none for this.
// Then the fitted copy is filled from the store, unless it already has pixels.
void PageLayoutView::makeThumbnails() {
    if (!ThumbnailsInUse(m_context)) return;
    for (const Entry& entry : m_strip->meeting(prefetchRect())) {
        if (entry->content) RenderPageToStore(m_context, entry->content, entry->page);
    }
    EngineBitmap& copy = m_context.buffers.fittedCopy;
    if (copy.hasPixels()) return;
    if (auto picture = NewBitmapFromStore(m_context, m_context.currentPage)) copy = std::move(*picture);
}

// ---- Composing the screen

namespace {

// Draws the line between two pages in the reflow view.
void DrawPageSeparator(EngineBitmap& screen, const VxRect& gap, int32_t angle, ViewSize view) {
    // Declared before the painter that selects it, so that it is destroyed after the painter.
    RasterPen pen(kPenLongDash, 1, Globals().properties.outlineColor);
    RasterPainter painter;
    if (!painter.attachBitmap(&screen)) return;
    painter.selectPen(&pen);
    // A gap from 500 to 520 gets its line at 510. The rectangle has no height, so after a quarter
    // turn it becomes a vertical line.
    const int32_t middle = (gap.top + gap.bottom) / 2;
    const VxRect line = RotateRectForView({gap.left, middle, gap.right, middle}, angle, view);
    painter.drawLine(line.left, line.top, line.right, line.bottom);
}

}  // namespace

// Nothing is drawn when the page covers the screen, since none of its edges can be seen then.
// Rectangles are unrotated up to here and are turned just before drawing.
void PageLayoutView::paintPageFrame(EngineBitmap& screen, const VxRect& page) const {
    const VxPoint size = screenSize();
    const ViewSize view{size.x, size.y};
    if (Globals().containerOperation || page.contains(screenRect())) return;
    if (m_context.hasFlag(PageView::kSingleBitmap)) {
        const VxRect gap(page.left, page.bottom, page.right, page.bottom + gapAtZoom());
        DrawPageSeparator(screen, gap, m_context.rotation, view);
    } else {
        DrawPageShadow(screen, RotateRectForView(page, m_context.rotation, view));
    }
}

// Puts the screen together from tiles that exist already and loads nothing. Null means that there
// is no screen bitmap.
EngineBitmap* PageLayoutView::paint() {
    EngineBitmap* screen = EnsureScreenBitmap(m_context);
    if (!screen) return nullptr;
    const auto seen = m_strip->meeting(screenRect());
    // The background goes first, as pages and frames are painted over it. It is left out when the
    // first page alone covers the screen.
    if (seen.empty() || !seen.front()->rect.contains(screenRect())) FillPageBackground(m_context, *screen);
    for (const Entry& entry : seen) {
        entry->tiles.paint(*screen, entry->rect, m_context.rotation);
        paintPageFrame(*screen, entry->rect);
    }
    return screen;
}

}  // namespace kx
