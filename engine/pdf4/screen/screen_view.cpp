#include "engine/pdf4/screen/screen_view.h"

#include <cstring>

#include "engine/image/bitmap/pixel_copy.h"
#include "engine/pdf4/items/short_memory.h"

namespace kx::pdf {

namespace {

constexpr uint32_t kBackground = 0xFF888888;
constexpr uint32_t kShadow = 0xFF444444;

VxRect Moved(const VxRect& rect, VxPoint by) {
    return {rect.left + by.x, rect.top + by.y, rect.right + by.x, rect.bottom + by.y};
}

void CopyPixels(PixelBlock& target, const VxRect& area, const PixelBlock& source, VxPoint sourceCorner) {
    const int32_t rows = area.bottom - area.top;
    // When the rows move down, the last one has to be copied first, or rows would be overwritten
    // before they are read. memmove takes care of overlap within a row.
    const bool isFromBelow = sourceCorner.y < area.top;  // the two may be one picture
    for (int32_t i = 0; i < rows; ++i) {
        const int32_t row = isFromBelow ? rows - 1 - i : i;
        std::memmove(target.row16(area.top + row) + area.left,
                     source.row16(sourceCorner.y + row) + sourceCorner.x,
                     sizeof(uint16_t) * (area.right - area.left));
    }
}

}  // namespace

PdfScreenView::PdfScreenView(PdfPageRenderer& renderer, const LayoutSettings& settings)
    : m_renderer(renderer),
      m_layout(
          renderer.file().getPageCount(),
          [&file = renderer.file()](int32_t page) { return file.pageSizeAtResolution(page, kBaseDpi); },
          settings),
      m_canvas(NewScreenPixels(settings.view)) {
    // The callback holds a pointer to this view, so the view must stay where it is for as long as
    // the callback can be called.
    m_renderer.onPreview = [this](int32_t page) { invalidate(screenRectOf(page)); };
    invalidate();
}

// ---- Where the view is

CanvasMatrix PdfScreenView::pageToScreenMatrix(int32_t page) const {
    CanvasMatrix matrix = m_layout.pageToDocument(page);
    matrix.postTranslate(-m_scroll.x, -m_scroll.y);
    return matrix;
}

VxRect PdfScreenView::screenRectOf(int32_t page) const {
    const Box rect = m_layout.pageRect(page);
    return Moved({rect.x0, rect.y0, rect.x1, rect.y1}, {-m_scroll.x, -m_scroll.y});
}

void PdfScreenView::setSettings(const LayoutSettings& settings) {
    // The canvas is replaced only if the size differs. Its old pixels are useless after any change
    // of settings, hence the full invalidation below.
    if (settings.view != m_canvas.target()->size()) m_canvas = Canvas(NewScreenPixels(settings.view));
    m_layout.setSettings(settings);
    invalidate();
}

// `change` returns whether pages have moved.
template <typename Change>
void PdfScreenView::keepPlace(Change change) {
    // Scrolls by as much as the current page has moved, so that the reader sees the same spot: if
    // the page goes from 1000 to 1200, a scroll position of 1100 becomes 1300.
    const Box before = m_layout.pageRect(m_currentPage);
    if (!change()) return;
    const Box after = m_layout.pageRect(m_currentPage);
    // Has to come before setScroll(): with the whole screen dirty, shiftContent() doesn't copy
    // pixels that are wrong anyway.
    invalidate();
    setScroll({m_scroll.x + after.x0 - before.x0, m_scroll.y + after.y0 - before.y0});
}

void PdfScreenView::setCurrentPage(int32_t page) {
    constexpr int32_t kMeasuredAround = 2;
    m_currentPage = std::clamp(page, 1, m_layout.pageCount());
    // The neighbours are measured before the renderer is told what is visible, since their real
    // sizes may move the pages.
    keepPlace([&] {
        return m_layout.measurePages({m_currentPage - kMeasuredAround, m_currentPage + kMeasuredAround});
    });
    m_renderer.setView(m_currentPage, visiblePages());
}

VxPoint PdfScreenView::clampScroll(VxPoint scroll) const {
    // The limits apply to the sum of scroll position and lag, so the lag is taken off both ends.
    const Box range = m_layout.scrollRange(m_currentPage);
    return {std::clamp(scroll.x, range.x0 - m_lag.x, range.x1 - m_lag.x),
            std::clamp(scroll.y, range.y0 - m_lag.y, range.y1 - m_lag.y)};
}

void PdfScreenView::setLag(VxPoint lag) {
    const VxPoint before = std::exchange(m_lag, lag);
    // Keeps the sum of scroll position and lag, apart from clamping: at position 100, a change of
    // lag from 0 to 30 leads to 70. m_lag is already replaced here because clampScroll() reads it.
    setScroll({m_scroll.x + before.x - lag.x, m_scroll.y + before.y - lag.y});
}

void PdfScreenView::setScroll(VxPoint scroll) {
    scroll = clampScroll(scroll);
    // The content moves against the scroll direction: from 100 to 130 it is shifted by -30.
    if (scroll != m_scroll) shiftContent({m_scroll.x - scroll.x, m_scroll.y - scroll.y});
    m_scroll = scroll;
    // Needs the new m_scroll to know the visible pages. If measuring moves them, this calls
    // setScroll() again, which ends because a page is measured only once.
    keepPlace([&] { return m_layout.measurePages(visiblePages()); });
    m_renderer.setView(m_currentPage, visiblePages());
}

void PdfScreenView::shiftContent(VxPoint by) {
    ++m_generation;
    // The part of the old content that stays on the screen, in its new place. In a view 600 high
    // shifted by -30 these are rows 0 to 570, copied from row 30 on, and rows 570 to 600 become
    // dirty.
    const VxRect kept = Overlap(Moved(bounds(), by), bounds());
    if (!HasInside(kept) || (m_dirty.size() == 1 && m_dirty.front() == bounds())) return invalidate();
    CopyPixels(*m_canvas.target(), kept, *m_canvas.target(), {kept.left - by.x, kept.top - by.y});
    // Dirty and unfinished areas travel with the pixels they describe. The list is emptied first
    // because invalidate() adds to it during the loop.
    for (const VxRect& area : std::exchange(m_dirty, {})) invalidate(Moved(area, by));
    for (Unfinished& part : m_unfinished) part.area = Overlap(Moved(part.area, by), bounds());
    std::erase_if(m_unfinished, [](const Unfinished& part) { return !HasInside(part.area); });
    for (const VxRect& uncovered : Outside(bounds(), kept)) invalidate(uncovered);
}

void PdfScreenView::invalidate() {
    ++m_generation;
    m_dirty = {bounds()};
    m_unfinished.clear();
}

// Leaves m_generation alone: nothing has moved, so a drawing in progress still fits its place. Too
// many areas are replaced by the whole screen.
void PdfScreenView::invalidate(const VxRect& area) {
    constexpr size_t kMostAreas = 8;
    if (const VxRect seen = Overlap(area, bounds()); HasInside(seen)) m_dirty.push_back(seen);
    if (m_dirty.size() > kMostAreas) m_dirty = {bounds()};
}

// ---- Reflow

ReflowOptions PdfScreenView::reflowOptions() const {
    using Flow = ReflowOptions::Flow;
    const Arrangement arrangement = settings().arrangement;
    return {.view = settings().view,
            .resolution = settings().resolution(),
            .screenDpi = settings().screenDpi,
            .flow = !arrangement.isStacked      ? Flow::screenBeside
                    : arrangement.isPageAtATime ? Flow::screenBelow
                                                : Flow::endless};
}

std::shared_ptr<PdfTextPage> PdfScreenView::textOf(int32_t page) {
    std::shared_ptr<PdfTextPage> text = m_renderer.buildTextPage(page);
    if (!settings().isReflowed) return text;
    const ReflowedPage& reflowed = *text->reflow(reflowOptions());
    // When paging down screen by screen, the page must be long enough for its last screen to start
    // at the top of the view: if that starts at 1140 in a view of 600, the length is 1740.
    const int32_t length = reflowed.options.flow == ReflowOptions::Flow::screenBelow
                               ? ReflowSegments(reflowed).lastSegment().y + settings().view.height
                               : reflowed.length;
    keepPlace([&] { return m_layout.setReflowLength(page, length); });
    return text;
}

std::optional<ReflowSegments> PdfScreenView::reflowSegments() const {
    const std::shared_ptr<PdfTextPage>& text = m_renderer.cache().find(m_currentPage).text;
    if (!settings().isReflowed || !text) return {};
    return ReflowSegments(*text->reflow(reflowOptions()));
}

void PdfScreenView::layOut(PdfTextPage& text) const {
    if (settings().isReflowed) text.reflow(reflowOptions());
}

// ---- Painting

const PixelBlockPtr& PdfScreenView::picture() {
    if (settings().isReflowed) {
        // The visible pages are computed anew in each turn, because textOf() may change the length
        // of a page and thereby scroll.
        for (int32_t page = visiblePages().first; page <= visiblePages().last; ++page)
            if (m_renderer.cache().find(page).text) textOf(page);
    }
    // Taking the list first leaves areas that are invalidated during painting for the next call.
    for (const VxRect& area : std::exchange(m_dirty, {})) paintArea(area);
    const PageSpan visible = visiblePages();
    std::erase_if(m_unfinished, [&](const Unfinished& part) { return !visible.contains(part.page); });
    // The shadow of a page may be visible without the page.
    for (int32_t page = std::max(visible.first - 1, 1);
         page <= std::min(visible.last + 1, m_layout.pageCount()); ++page)
        drawPageFrame(page);
    return m_canvas.target();
}

void PdfScreenView::paintArea(const VxRect& area) {
    m_canvas.drawRect(ToCanvasRect(area), {.color = kBackground});
    const PageSpan visible = visiblePages();
    for (int32_t page = visible.first; page <= visible.last; ++page) {
        const CanvasSave saved(m_canvas);
        // Clipping keeps a page from painting over its neighbours or outside the dirty area, and
        // the clip bounds are also what is noted as unfinished.
        m_canvas.clipPixels(Overlap(area, screenRectOf(page)));
        if (!HasInside(m_canvas.clipBounds())) continue;
        bool isDrawn = false;
        IfMemoryAllows("painting a PDF page", [&] { isDrawn = drawPage(page); });
        if (!isDrawn) addUnfinished({page, m_canvas.clipBounds()});
    }
}

bool PdfScreenView::drawPage(int32_t page) {
    constexpr size_t kLightPage = 2'000'000;  // bytes of its display list

    PdfPageDrawer& drawer = m_renderer.getPageDrawer();
    const PdfPageEntry& entry = m_renderer.cache().find(page);
    const RenderContext context = drawer.contextFor(m_canvas, pageToScreenMatrix(page));
    if (settings().isReflowed) {
        m_canvas.drawColor(drawer.colours.paper);
        // A layout made with other options, such as another zoom, would not fit, so only the paper
        // is shown until textOf() has renewed it.
        const bool isLaidOut =
            entry.text && entry.text->reflowed() && entry.text->reflowed()->options == reflowOptions();
        if (isLaidOut) entry.text->reflowed()->draw(context);
        return isLaidOut;
    }

    const VxRect rect = screenRectOf(page), seen = m_canvas.clipBounds();
    const PixelSize size{rect.right - rect.left, rect.bottom - rect.top};
    // Equal size is not enough, because a page turned by 180 degrees has the same size as an
    // upright one.
    if (entry.thumbnail && entry.thumbnail->size() == size && settings().rotation == 0) {
        CopyPixels(*m_canvas.target(), seen, *entry.thumbnail, {seen.left - rect.left, seen.top - rect.top});
        return true;
    }
    if (entry.recorded && entry.recorded->bytes <= kLightPage && !(m_isHurried && entry.thumbnail)) {
        drawer.draw(*entry.recorded, context);
        return true;
    }
    drawPageBase(page, context);
    return false;
}

void PdfScreenView::drawPageBase(int32_t page, const RenderContext& context) {
    const PixelBlockPtr standIn = m_renderer.getThumbnailForDrawing(page);
    if (!standIn) return m_canvas.drawColor(context.colours.paper);
    const PixelSize base = m_renderer.file().pageSizeAtResolution(page, kBaseDpi);
    m_canvas.setMatrix(context.matrix);
    m_canvas.drawBitmapRect(standIn, standIn->bounds(), {0, 0, double(base.width), double(base.height)});
}

void PdfScreenView::drawPageFrame(int32_t page) {
    // The gap is zero for reflowed pages shown one at a time, which leaves no room for a frame.
    if (m_layout.gap() == VxPoint()) return;
    const auto [x0, y0, x1, y1] = screenRectOf(page);
    const auto draw = [&](std::initializer_list<VxRect> lines, uint32_t colour) {
        for (const VxRect& line : lines) m_canvas.drawRect(ToCanvasRect(line), {.color = colour});
    };
    draw({{x0, y0, x1, y0 + 1}, {x0, y0, x0 + 1, y1}, {x1, y0, x1 + 1, y1 + 1}, {x0, y1, x1, y1 + 1}},
         page == m_currentPage ? kBlack : kShadow);
    draw({{x0 - 1, y0 + 3, x0, y1 + 2},
          {x1 + 1, y0 + 3, x1 + 2, y1 + 2},
          {x0, y1 + 1, x1 + 1, y1 + 3},
          {x0 + 1, y1 + 3, x1, y1 + 4}},
         kShadow);
}

// Strips that were scrolled into view one after the other are drawn together.
void PdfScreenView::addUnfinished(const Unfinished& part) {
    constexpr size_t kMostParts = 8;
    constexpr int64_t kSlack = 8;  // the joined area may be larger by an eighth

    const auto sizeOf = [](const VxRect& area) {
        return (int64_t{area.right} - area.left) * (area.bottom - area.top);
    };
    for (Unfinished& known : m_unfinished) {
        VxRect both = known.area;
        both.unite(part.area);
        const int64_t apart = sizeOf(known.area) + sizeOf(part.area);
        // Two adjoining strips of 800 x 30 have 48000 pixels together and joined, so they merge. A
        // strip along the side and one along the bottom would span mostly finished pixels and stay
        // apart.
        if (known.page != part.page || sizeOf(both) > apart + apart / kSlack) continue;
        known.area = both;
        return;
    }
    m_unfinished.push_back(part);
    if (m_unfinished.size() <= kMostParts) return;
    // With too many parts, those of this page give way to one that covers all of the page on the
    // screen.
    std::erase_if(m_unfinished, [&](const Unfinished& known) { return known.page == part.page; });
    m_unfinished.push_back({part.page, Overlap(screenRectOf(part.page), bounds())});
}

void PdfScreenView::drawVisiblePages() {
    m_isHurried = false;
    // The picture() after each turn also redraws the page frames, which the pieces copied by
    // finish() may have covered.
    for (picture(); !m_unfinished.empty(); picture()) {
        const auto current = std::ranges::find(m_unfinished, m_currentPage, &Unfinished::page);
        // This has to be a copy, as finish() calls picture(), which can change m_unfinished.
        const Unfinished next = current == m_unfinished.end() ? m_unfinished.front() : *current;
        if (settings().isReflowed) {
            textOf(next.page);
            // Clears m_unfinished and has everything repainted with the new layout; the loop ends
            // once the visible pages are laid out.
            invalidate();
            continue;
        }
        const uint32_t generation = m_generation;
        if (!IfMemoryAllows("drawing a PDF page", [&] { finish(next); })) m_renderer.noteShortage();
        if (generation != m_generation) return;
        std::erase(m_unfinished, next);
    }
}

// Draws into a separate bitmap, because the screen may be shown or scrolled while this yields. Piece by
// piece: a large screen takes a good part of the memory. Without room for one, the app has to wait.
void PdfScreenView::finish(const Unfinished& part) {
    constexpr int32_t kPiecePixels = 1 << 20;

    // Taken before recordPage(): if the view changes during that call, part.area no longer fits
    // and the loop doesn't start.
    const uint32_t generation = m_generation;
    const std::shared_ptr<const RecordedPage> recorded = m_renderer.recordPage(part.page);
    const auto [left, top, right, bottom] = part.area;
    // About a million pixels a piece: 546 rows at a width of 1920, and at least one row however
    // wide the area is.
    const int32_t rows = std::max(kPiecePixels / (right - left), 1);
    for (int32_t y = top; y < bottom && generation == m_generation; y += rows) {
        const VxRect piece(left, y, right, std::min(y + rows, bottom));
        const PixelBlockPtr aside = DibCreateEngine(right - left, piece.bottom - y);
        Canvas canvas(aside ? aside : m_canvas.target());
        CanvasMatrix matrix = pageToScreenMatrix(part.page);
        if (aside)
            matrix.postTranslate(-left, -y);
        else
            canvas.clipPixels(piece);
        PdfPageDrawer& drawer = m_renderer.getPageDrawer();
        drawer.draw(*recorded, drawer.contextFor(canvas, matrix, aside != nullptr));
        // The piece was drawn for a position that is no longer valid, so it must not reach the
        // screen.
        if (generation != m_generation) return;
        picture();
        if (aside) CopyPixels(*m_canvas.target(), piece, *aside, {});
    }
}

}  // namespace kx::pdf
