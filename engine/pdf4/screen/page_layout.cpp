/*
 * Turns page sizes in base units into pixel positions for the current settings. shownSize() turns
 * and scales a page, or uses its reflow length, and placePages() adds the results up in m_starts,
 * from which the position queries read. So m_starts has to be rebuilt after a change of settings,
 * page sizes or reflow lengths, before a position is asked for. Pages are measured late, and a
 * newly measured size can move the pages behind it.
 */
#include "engine/pdf4/screen/page_layout.h"

namespace kx::pdf {

namespace {

constexpr int32_t kGap = 5;
constexpr int32_t kLongest = 1 << 28;  // of a document, in pixels

}  // namespace

// m_smallest is initialised by calling m_sizeOf, so m_sizeOf has to be declared before it. The
// separate placePages() is needed because measurePages() places nothing if all pages it measures
// are as large as the first.
PdfPageLayout::PdfPageLayout(int32_t pageCount, std::function<PixelSize(int32_t)> sizeOf,
                             const LayoutSettings& settings)
    : m_sizeOf(std::move(sizeOf)), m_settings(settings), m_smallest(m_sizeOf(1)), m_largest(m_smallest) {
    constexpr int32_t kMeasuredAtOnce = 10;
    m_pages.assign(pageCount, {m_smallest});
    measurePages({1, kMeasuredAtOnce});
    placePages();
}

void PdfPageLayout::setSettings(const LayoutSettings& settings) {
    m_settings = settings;
    // A reflow length holds for one layout only. With 0, shownSize() gives the page its least size
    // until a new length is set.
    for (PageMeasure& page : m_pages) page.reflowLength = 0;
    placePages();
}

bool PdfPageLayout::measurePages(PageSpan pages) {
    bool hasChanged = false;
    for (int32_t number = std::max(pages.first, 1); number <= std::min(pages.last, pageCount()); ++number) {
        PageMeasure& page = m_pages[number - 1];
        // Because of this flag a second call for the same pages returns false. Callers that answer
        // a move by measuring again rely on that to come to an end.
        if (std::exchange(page.isMeasured, true)) continue;
        const PixelSize size = m_sizeOf(number);
        hasChanged |= std::exchange(page.size, size) != size;
        m_smallest = {std::min(m_smallest.width, size.width), std::min(m_smallest.height, size.height)};
        m_largest = {std::max(m_largest.width, size.width), std::max(m_largest.height, size.height)};
    }
    if (hasChanged) placePages();
    return hasChanged;
}

bool PdfPageLayout::setReflowLength(int32_t page, int32_t length) {
    const PixelSize before = shownSize(page);
    m_pages[page - 1].reflowLength = length;
    // shownSize() applies a minimum, and side by side it rounds up to whole views, so a new length
    // may move nothing.
    if (shownSize(page) == before) return false;
    placePages();
    return true;
}

void PdfPageLayout::placePages() {
    const int32_t between = along(gap());
    // Pages 100 and 200 long with a gap of 5 give the starts 5, 110 and 315, one entry more than
    // there are pages. Since page lengths are limited too, capping each start keeps the next sum
    // within int32_t.
    m_starts.assign(1, between);
    for (int32_t page = 1; page <= pageCount(); ++page) {
        const PixelSize size = shownSize(page);
        m_starts.push_back(std::min(m_starts.back() + along({size.width, size.height}) + between, kLongest));
    }
}

// ---- Sizes

PixelSize PdfPageLayout::turned(PixelSize size) const {
    return m_settings.rotation % 180 == 0 ? size : PixelSize{size.height, size.width};
}

PixelSize PdfPageLayout::scaled(PixelSize size) const {
    const auto side = [&](int32_t length) {
        // The tiny addend lifts a product that floating point left just below a whole number, such
        // as 99.9999999, over it. The lower limit keeps later divisions by a side from meeting
        // zero.
        return std::clamp(ToInt(length * m_settings.resolution() / kBaseDpi + 1e-6), 1, kLongest);
    };
    return {side(size.width), side(size.height)};
}

PixelSize PdfPageLayout::shownSize(int32_t number) const {
    const PageMeasure& page = m_pages[number - 1];
    const PixelSize view = m_settings.view;
    if (!m_settings.isReflowed) return scaled(turned(page.size));
    const int32_t length = std::min(page.reflowLength, kLongest);
    if (isStacked()) return {view.width, std::max({length, view.height - 2 * gap().y, 1})};
    // Rounded up to whole views: in a view 800 wide, a length of 1700 gives 2400, and 0 gives 800.
    return {std::max((length + view.width - 1) / view.width, 1) * view.width, view.height};
}

double PdfPageLayout::zoomToFit(int32_t room, int32_t side) const {
    // The resolution at which the side fills the room between two gaps. Dividing it by the
    // resolution at 1 percent, 0.6912 for a screen of 96 dpi, turns it into a zoom in percent.
    const double resolution = std::max(room - 2 * kGap, 1) * double{kBaseDpi} / side;
    return resolution / LayoutSettings{.screenDpi = m_settings.screenDpi, .zoom = 1}.resolution();
}

double PdfPageLayout::zoomToFit(PixelSize room) const {
    const PixelSize largest = turned(m_largest);
    return std::min(zoomToFit(room.width, largest.width), zoomToFit(room.height, largest.height));
}

double PdfPageLayout::fitZoom(ZoomFit fit) const {
    const auto [width, height] = m_settings.view;
    const PixelSize largest = turned(m_largest);
    switch (fit) {
        case ZoomFit::width:
            return zoomToFit(width, largest.width);
        case ZoomFit::height:
            return zoomToFit(height, largest.height);
        case ZoomFit::portrait:
            // Views of 800 x 600 and 600 x 800 both count as 600 x 800, so turning the device
            // keeps the zoom.
            return zoomToFit({std::min(width, height), std::max(width, height)});
        case ZoomFit::page:
            break;
    }
    return fitPageZoom();
}

VxPoint PdfPageLayout::gap() const {
    const bool isPageAtATime = m_settings.arrangement.isPageAtATime;
    if (m_settings.isReflowed) return {0, isPageAtATime ? 0 : kGap};
    if (!isPageAtATime) return {kGap, kGap};
    // Wide enough to hide the neighbours of a centred page.
    constexpr int32_t kLeast = 40, kShadow = 4;
    const PixelSize smallest = scaled(turned(m_smallest));
    const auto wide = [&](int32_t room, int32_t side) {
        // A page 500 wide, centred in a view of 800, leaves 150 on each side, and a gap of 154
        // puts its neighbour beyond the edge. The smallest page decides because it leaves the most
        // room.
        return std::max(kLeast, (room - side) / 2 + kShadow);
    };
    return isStacked() ? VxPoint(kGap, wide(m_settings.view.height, smallest.height))
                       : VxPoint(wide(m_settings.view.width, smallest.width), kGap);
}

PixelSize PdfPageLayout::documentExtent() const {
    const PixelSize view = m_settings.view, largest = scaled(turned(m_largest));
    const PixelSize across =
        m_settings.isReflowed ? view : PixelSize{largest.width + 2 * kGap, largest.height + 2 * kGap};
    return isStacked() ? PixelSize{across.width, m_starts.back()} : PixelSize{m_starts.back(), across.height};
}

// ---- Positions

int32_t PdfPageLayout::alignedIn(int32_t room, int32_t width) const {
    if (m_settings.alignment == Alignment::centre) return (room - width) / 2;
    return m_settings.alignment == Alignment::start ? gap().x : room - width - gap().x;
}

Box PdfPageLayout::pageRect(int32_t page) const {
    const PixelSize size = shownSize(page), extent = documentExtent();
    const int32_t x = isStacked() ? alignedIn(std::max(extent.width, m_settings.view.width), size.width)
                                  : m_starts[page - 1];
    const int32_t y = isStacked() ? m_starts[page - 1]
                                  : (std::max(extent.height, m_settings.view.height) - size.height) / 2;
    return {x, y, x + size.width, y + size.height};
}

CanvasMatrix PdfPageLayout::pageToDocument(int32_t page) const {
    const Box rect = pageRect(page);
    if (m_settings.isReflowed) return {1, 0, double(rect.x0), 0, 1, double(rect.y0)};
    const int32_t rotation = m_settings.rotation;
    // The rectangle is turned back because the page is scaled before it is rotated. Scaling to the
    // rounded pixel size makes the page fill its rectangle exactly.
    const PixelSize base = m_pages[page - 1].size, shown = turned({rect.width(), rect.height()});
    CanvasMatrix matrix(double(shown.width) / base.width, 0, 0, 0, double(shown.height) / base.height, 0);
    if (rotation != 0) matrix.postRotate(rotation);
    // Rotation about the origin takes the page to negative x at 90 degrees, negative y at 270 and
    // both at 180. In those directions the far edge of the rectangle is the right offset.
    matrix.postTranslate(rotation == 90 || rotation == 180 ? rect.x1 : rect.x0,
                         rotation >= 180 ? rect.y1 : rect.y0);
    return matrix;
}

int32_t PdfPageLayout::pageAtPoint(VxPoint point) const {
    // The number of starts at or before the point is the page number. Half a gap is added so that
    // a point in a gap goes to the nearer page: if page 1 ends at 105 and page 2 starts at 110,
    // 107 gives 1 and 108 gives 2.
    const auto next = std::ranges::upper_bound(m_starts, int64_t{along(point)} + along(gap()) / 2);
    return std::clamp(static_cast<int32_t>(next - m_starts.begin()), 1, pageCount());
}

int32_t PdfPageLayout::pageAtCentre(VxPoint scroll) const {
    const VxPoint view(m_settings.view.width, m_settings.view.height);
    if (along(scroll) <= along(gap())) return 1;
    if (along(scroll) >= m_starts.back() - along(view) - along(gap())) return pageCount();
    return pageAtPoint({scroll.x + view.x / 2, scroll.y + view.y / 2});
}

PageSpan PdfPageLayout::visiblePages(VxPoint scroll) const {
    const VxPoint end(scroll.x + m_settings.view.width, scroll.y + m_settings.view.height);
    PageSpan pages{pageAtPoint(scroll), pageAtPoint(end)};
    const Box first = pageRect(pages.first);
    // pageAtPoint() may name a page that lies just outside the view, with only its gap showing.
    // Such pages are dropped, but one page always remains.
    if (pages.first < pages.last && along({first.x1, first.y1}) <= along(scroll)) ++pages.first;
    if (pages.first < pages.last && m_starts[pages.last - 1] >= along(end)) --pages.last;
    return pages;
}

Box PdfPageLayout::scrollRange(int32_t currentPage) const {
    const PixelSize view = m_settings.view, extent = documentExtent();
    if (!m_settings.arrangement.isPageAtATime && pageCount() > 1)
        return {0, 0, std::max(extent.width - view.width, 0), std::max(extent.height - view.height, 0)};
    const Box page = pageRect(currentPage).inflated(m_settings.isReflowed ? 0 : kGap);
    const auto range = [](int32_t start, int32_t end, int32_t room) {
        const int32_t spare = room - (end - start);
        // Equal limits hold a small page in the middle: 95 to 705 in a room of 800 gives 0 and 0.
        // A larger one, 0 to 1000, can scroll from 0 to 200.
        return spare >= 0 ? std::pair(start - spare / 2, start - spare / 2) : std::pair(start, end - room);
    };
    // alignedIn() has already placed the page relative to the width of the view; centring it here
    // would undo the alignment.
    const bool keepsSide =
        isStacked() && m_settings.alignment != Alignment::centre && extent.width <= view.width;
    const auto [left, right] = keepsSide ? std::pair(0, 0) : range(page.x0, page.x1, view.width);
    const auto [top, bottom] = range(page.y0, page.y1, view.height);
    return {left, top, right, bottom};
}

}  // namespace kx::pdf
