/*
 * Moves a view over the pages of a PDF by changing the scroll position, the current page and the
 * layout settings of the screen object. Zoom, size, rotation and reflow changes go through
 * changeSettings, which notes the place that is seen, applies the change and then restores that
 * place. Jumps go through showTarget, which stores a target in m_pendingTarget if it needs the
 * page's text; applyPendingTarget resolves it later, usually from `draw`. scrollBy drops a stored
 * target, so the order of these calls matters. Page steps set the final position at once and hand
 * the distance covered to the animator.
 */
#include "engine/pdf4/view/pdf_view.h"

#include <cmath>
#include <numeric>

namespace kx::pdf {

namespace {

// The distance of a jump target from the corner of the view.
constexpr int32_t kTargetMargin = 96;

// Uses Box::from, so that a point becomes whole coordinates in the same way as the corner of a
// mapped rectangle.
VxPoint Nearest(CanvasPoint point) { return Box::from({point.x, point.y}).corner(); }
VxPoint Scaled(VxPoint point, double factor) { return Nearest({point.x * factor, point.y * factor}); }

}  // namespace

PdfView::PdfView(PdfPageRenderer& renderer, PixelSize size, int32_t screenDpi)
    : m_renderer(renderer), m_screen(renderer, {.view = size, .screenDpi = screenDpi}) {
    // changeSettings keeps the centre in place, not the start of the page, so the jump to page 1
    // has to follow.
    setZoom(ZoomFit::page);
    goToPage(1);
}

// With scroll (0, 1000), the screen point (50, 200) is the document point (50, 1200), which
// decides the page. If pages are shown one at a time, the current page is taken wherever the point
// lies.
PagePoint PdfView::screenToPagePoint(VxPoint point) const {
    VxPoint inDocument = point;
    inDocument += m_screen.scroll();
    const int32_t page = isPageAtATime() ? getCurrentPage() : m_screen.layout().pageAtPoint(inDocument);
    return {page, screenToPagePoint(page, point)};
}

VxPoint PdfView::screenToPagePoint(int32_t page, VxPoint point) const {
    const CanvasMatrix toPage = m_screen.pageToScreenMatrix(page).inverse().value_or(CanvasMatrix());
    return Nearest(toPage.map({double(point.x), double(point.y)}));
}

// The result is not cut to the page: if the margin above the page is seen, y0 is negative.
// changeSettings relies on this.
Box PdfView::seenPart(int32_t page) const {
    const CanvasMatrix toPage = m_screen.pageToScreenMatrix(page).inverse().value_or(CanvasMatrix());
    return Box::from(toPage.mapRect({0, 0, double(settings().view.width), double(settings().view.height)}));
}

PagePoint PdfView::seenFirst() const {
    const int32_t page = isPageAtATime() ? getCurrentPage() : m_screen.visiblePages().first;
    return {page, seenPart(page).corner()};
}

Box PdfView::pageRectToScreen(int32_t page, const Box& rect) const {
    return Box::from(m_screen.pageToScreenMatrix(page).mapRect(rect.toRect()));
}

// ---- How the pages are shown

double PdfView::minimumZoom() const {
    // The limit to kLargestZoom keeps the bounds of std::clamp in resolveZoom in order. If a tiny
    // page fits at 650, the minimum becomes 400.
    return settings().isReflowed ? kLeastReflowZoom : std::min(m_screen.layout().fitPageZoom(), kLargestZoom);
}

// A fit is taken from the layout as it is now, so the layout must already have its new settings. A
// number is limited: with a minimum of 30, 500 becomes 400 and 10 becomes 30.
double PdfView::resolveZoom(Zoom zoom) const {
    if (const auto* fit = std::get_if<ZoomFit>(&zoom)) return m_screen.layout().fitZoom(*fit);
    return std::clamp(std::get<double>(zoom), minimumZoom(), kLargestZoom);
}

// Keeps the content at the focus in place. Reflowed text has another layout, so there the first line that is
// seen stays at the top.
template <typename Change>
void PdfView::changeSettings(std::optional<VxPoint> focus, Change change) {
    const auto centre = [&] { return VxPoint(settings().view.width / 2, settings().view.height / 2); };
    if (m_animator.isSliding()) m_animator.stop();
    const bool wasReflowed = settings().isReflowed;
    // These places are read through the old layout, so this must come before setSettings.
    const PagePoint kept = screenToPagePoint(focus.value_or(centre())), top = seenFirst();
    const int32_t page = getCurrentPage();
    ViewTarget firstLine{.page = top.page, .isAtTop = true};
    // The top word is kept as a text range, because it can be found again in another layout. If
    // the text is not cached, or the word is the first of the page, the target stays the start of
    // the page.
    if (const auto& text = m_renderer.cache().find(top.page).text; wasReflowed && text) {
        const PdfTextRange word = text->wordAt(top.point, TextSpace::reflow);
        if (word.start > 0) firstLine.place = word;
    } else if (!wasReflowed && top.point.y > 0) {
        firstLine.place = top.point;
    }

    LayoutSettings changed = settings();
    change(changed);
    m_screen.setSettings(changed);
    // The new settings are applied before this, because a fit depends on them, for example on a
    // new view width. m_pageZoom is not changed in reflow mode, so this also restores the page
    // zoom after leaving it.
    if (!changed.isReflowed) {
        changed.zoom = resolveZoom(m_pageZoom);
        m_screen.setSettings(changed);
    }
    // A jump that is still waiting for its text goes before what is seen now, because the view has
    // not reached its place yet.
    if (wasReflowed || changed.isReflowed) return showTarget(m_pendingTarget.value_or(firstLine));
    // Puts the kept point back under the focus: if it is now at (900, 2400) in the document and
    // the focus is (400, 600), the scroll position becomes (500, 1800).
    const VxPoint place = Nearest(
        m_screen.layout().pageToDocument(kept.page).map({double(kept.point.x), double(kept.point.y)}));
    m_screen.setScroll({place.x - focus.value_or(centre()).x, place.y - focus.value_or(centre()).y});
    // If several small pages are visible, the page in the centre may differ from the current one.
    if (!focus && kept.page != page) showTarget({page});
    // Even a zero scroll has effects: it limits the position to the scroll range, and makes the
    // page at the centre current if the old one is out of sight.
    if (!isPageAtATime() && !m_screen.visiblePages().contains(page)) scrollBy({});
}

// Stores the zoom for pages unresolved, so that a fit remains a fit when the view's size or
// rotation changes. In reflow mode a number changes the text zoom alone, and a fit is ignored.
void PdfView::setZoom(Zoom zoom, std::optional<VxPoint> focus) {
    m_zoomBeforeTurn.reset();
    if (!settings().isReflowed)
        m_pageZoom = zoom;
    else if (std::holds_alternative<ZoomFit>(zoom))
        return;
    changeSettings(focus, [&](LayoutSettings& settings) {
        if (settings.isReflowed)
            settings.zoom = std::clamp(std::get<double>(zoom), kLeastReflowZoom, kLargestReflowZoom);
    });
}

void PdfView::pinch(VxPoint first, VxPoint second) {
    const double distance = std::hypot(double(first.x) - second.x, double(first.y) - second.y);
    // Otherwise the next line could divide by zero.
    if (distance == 0) return;
    // The scale stays that of the first call: at zoom 100 with the fingers 200 pixels apart it is
    // 0.5, so a distance of 300 gives 150. Zooms cut off at a limit therefore add no error to
    // later ones.
    if (!m_pinchScale) m_pinchScale = currentZoom() / distance;
    setZoom(*m_pinchScale * distance,
            VxPoint(std::midpoint(first.x, second.x), std::midpoint(first.y, second.y)));
}

void PdfView::zoomToRect(const Box& part) {
    const PixelSize view = settings().view;
    // The smaller ratio lets the whole part fit: 400 x 300 in a view of 800 x 1200 gives 2 and 4,
    // so the zoom doubles. An empty part counts as one pixel wide or high.
    const double scale = std::min(double(view.width) / std::max(part.width(), 1),
                                  double(view.height) / std::max(part.height(), 1));
    setZoom(currentZoom() * scale, part.centre());
    // setZoom has kept the centre of the part where it was on the screen; this moves it to the
    // centre of the view.
    scrollBy({part.centre().x - view.width / 2, part.centre().y - view.height / 2});
}

void PdfView::resize(PixelSize size) {
    if (size == settings().view) return;
    // Stops other animations too, while changeSettings stops just a slide.
    m_animator.stop();
    changeSettings(VxPoint(), [&](LayoutSettings& settings) { settings.view = size; });
    if (!m_pendingTarget) scrollBy({});  // that would forget the place
}

// Reads the orientation from the view's size, so `resize` must come first. In landscape format it
// does nothing if the pages already fill the width or more; in portrait format, if no zoom was
// saved.
void PdfView::followTurn() {
    const bool isWide = settings().view.width > settings().view.height;
    if (settings().isReflowed) return;
    if (isWide ? resolveZoom(ZoomFit::width) <= currentZoom() : !m_zoomBeforeTurn) return;
    const Zoom before = m_pageZoom;
    setZoom(isWide ? ZoomFit::width : *m_zoomBeforeTurn, VxPoint());
    scrollBy({});
    // Must follow setZoom, which clears this field. The saved value is m_pageZoom, not the
    // resolved percentage, so a fit comes back as a fit.
    if (isWide) m_zoomBeforeTurn = before;
}

void PdfView::setRotation(int32_t degrees) {
    if (degrees != settings().rotation)
        changeSettings({}, [&](LayoutSettings& settings) { settings.rotation = degrees; });
}

void PdfView::setArrangement(Arrangement arrangement) {
    // changeSettings may make another page current, so the page is noted first. The jump then goes
    // to its start, and the place within the page is not kept.
    const int32_t page = getCurrentPage();
    changeSettings({}, [&](LayoutSettings& settings) { settings.arrangement = arrangement; });
    goToPage(page);
}

void PdfView::setAlignment(Alignment alignment) {
    changeSettings({}, [&](LayoutSettings& settings) { settings.alignment = alignment; });
}

// Leaves m_pageZoom alone, so that leaveReflowMode can return to it.
void PdfView::enterReflowMode(double zoom) {
    changeSettings({}, [&](LayoutSettings& settings) {
        settings.isReflowed = true;
        settings.zoom = std::clamp(zoom, kLeastReflowZoom, kLargestReflowZoom);
    });
}

void PdfView::leaveReflowMode() {
    if (settings().isReflowed)
        changeSettings({}, [](LayoutSettings& settings) { settings.isReflowed = false; });
}

// ---- Position

VxPoint PdfView::scrollBy(VxPoint distance) {
    // Limits the distance before the addition, so that a huge value does not overflow int32_t.
    constexpr int32_t kFarthest = 1 << 29;
    if (m_animator.isSliding()) m_animator.stop();
    const VxPoint before = m_screen.scroll();
    const Box range = m_screen.layout().scrollRange(getCurrentPage());
    const VxPoint after(
        std::clamp(before.x + std::clamp(distance.x, -kFarthest, kFarthest), range.x0, range.x1),
        std::clamp(before.y + std::clamp(distance.y, -kFarthest, kFarthest), range.y0, range.y1));
    // A scroll replaces a waiting jump. Code that wants to keep the jump must not scroll, as in
    // `resize`.
    m_pendingTarget.reset();
    m_screen.setScroll(after);
    // Without a real movement a visible current page stays current, even if another one is at the
    // centre.
    if (!isPageAtATime() && (after != before || !m_screen.visiblePages().contains(getCurrentPage())))
        m_screen.setCurrentPage(m_screen.layout().pageAtCentre(m_screen.scroll()));
    // With 40 pixels left to the edge, a request for 100 returns 40.
    return {after.x - before.x, after.y - before.y};
}

VxPoint PdfView::dragBy(VxPoint distance, Time now) {
    // The finger that has turned the page is often still moving.
    if (m_animator.isSliding()) return {};
    m_animator.stop();
    // A turn uses up the whole distance; turnPage refuses while the page can still scroll that
    // way.
    return turnPage(distance, now) ? distance : scrollBy(distance);
}

// One direction with room is enough, so a diagonal movement passes if either part of it can
// scroll. The edge is compared with the scroll position plus the lag.
bool PdfView::canScroll(VxPoint way) const {
    const Box range = m_screen.layout().scrollRange(getCurrentPage());
    VxPoint at = m_screen.scroll();
    at += m_screen.lag();
    return (way.x < 0 && at.x > range.x0) || (way.x > 0 && at.x < range.x1) ||
           (way.y < 0 && at.y > range.y0) || (way.y > 0 && at.y < range.y1);
}

// For stacked pages (30, 80) gives (0, 80), but (50, 50) gives zero, because neither part is
// larger.
VxPoint PdfView::pagingPart(VxPoint way) const {
    const bool isStacked = settings().arrangement.isStacked;
    const double along = isStacked ? way.y : way.x, across = isStacked ? way.x : way.y;
    if (!isPageAtATime() || std::fabs(along) <= std::fabs(across)) return {};
    return isStacked ? VxPoint(0, way.y) : VxPoint(way.x, 0);
}

bool PdfView::turnPage(VxPoint way, Time now) {
    constexpr Time kLeastPause{500};

    way = pagingPart(way);
    if (way == VxPoint() || canScroll(way) || (m_lastTurn && now - *m_lastTurn < kLeastPause)) return false;
    if (!pageStep(way.x > 0 || way.y > 0, now)) return false;
    // Set after a successful step, so that a refused turn does not start the pause again.
    m_lastTurn = now;
    return true;
}

void PdfView::scrollToPart(int32_t page, const Box& part, VxPoint margin) {
    const VxPoint place = Box::from(m_screen.layout().pageToDocument(page).mapRect(part.toRect())).corner();
    const PixelSize view = settings().view;
    // Reflowed columns are as wide as the view, and must not be cut.
    const int32_t left = m_screen.layout().pageRect(page).x0;
    // The integer division finds the start of the column: with a view 400 wide, x0 = 950 gives 950
    // / 400 * 400 = 800.
    const int32_t x = settings().isReflowed ? left + part.x0 / view.width * view.width
                                            : place.x - std::min(margin.x, view.width / 3);
    // The margin takes at most a third of the view, so that the part stays in sight in a small
    // one: at a height of 240, a margin of 96 becomes 80.
    m_screen.setScroll({x, place.y - std::min(margin.y, view.height / 3)});
}

void PdfView::goToPageWithTarget(const ViewTarget& target) {
    if (target.page < 1 || target.page > getPageCount()) return;
    m_animator.stop();
    showTarget(target);
}

void PdfView::showTarget(const ViewTarget& target) {
    m_screen.setCurrentPage(target.page);
    // A page that has only just been measured may be larger than all others.
    LayoutSettings fitted = settings();
    if (!fitted.isReflowed && std::holds_alternative<ZoomFit>(m_pageZoom)) {
        fitted.zoom = resolveZoom(m_pageZoom);
        if (fitted.zoom != currentZoom()) m_screen.setSettings(fitted);
    }
    // Read after the zoom was fitted, since that can move the page.
    const Box rect = m_screen.layout().pageRect(target.page);
    const VxPoint gap = isPageAtATime() ? VxPoint(kTargetMargin, kTargetMargin) : m_screen.layout().gap();
    // The end of a page puts the far corner of the view one gap beyond it: with y1 = 3000, a gap
    // of 10 and a height of 1200, y is 1810.
    const VxPoint start =
        std::holds_alternative<ViewTarget::End>(target.place)
            ? VxPoint(rect.x1 + gap.x - settings().view.width, rect.y1 + gap.y - settings().view.height)
            : VxPoint(rect.x0 - gap.x, rect.y0 - gap.y);
    // A jump moves along the page sequence; the position across it is kept unless scrollToPart
    // changes it below.
    m_screen.setScroll(settings().arrangement.isStacked ? VxPoint(m_screen.scroll().x, start.y)
                                                        : VxPoint(start.x, m_screen.scroll().y));

    m_pendingTarget.reset();
    if (std::holds_alternative<ViewTarget::Start>(target.place)) return;
    // These places cannot be found without the page's text. Until applyPendingTarget has it, the
    // view stays at the start of the page, or at its end for an End target.
    if (settings().isReflowed || std::holds_alternative<PdfTextRange>(target.place)) {
        m_pendingTarget = target;
    } else if (const auto* point = std::get_if<VxPoint>(&target.place)) {
        scrollToPart(target.page, {point->x, point->y, point->x, point->y}, {kTargetMargin, kTargetMargin});
    } else if (const auto* box = std::get_if<Box>(&target.place)) {
        scrollToPart(target.page, *box, {kTargetMargin, kTargetMargin});
    }
}

void PdfView::applyPendingTarget() {
    if (!m_pendingTarget) return;
    const int32_t page = m_pendingTarget->page;
    const std::shared_ptr<PdfTextPage> text = m_screen.textOf(page);
    // The target may have changed during the call to textOf, so it is checked again.
    if (!m_pendingTarget || m_pendingTarget->page != page) return;  // the user has moved on
    // A copy is needed, because showTarget resets m_pendingTarget while it still reads its
    // argument.
    const ViewTarget target = *m_pendingTarget;
    showTarget(target);
    // showTarget has stored the same target again. If it stayed, needsDrawing would remain true
    // and later draws would repeat the jump.
    m_pendingTarget.reset();

    std::vector<LineRect> rects;
    if (const auto* range = std::get_if<PdfTextRange>(&target.place)) {
        rects = text->rectsForRange(*range, textSpace());
    } else if (const auto* point = std::get_if<VxPoint>(&target.place)) {
        rects = text->rectsForRange(text->positionBelow(*point), textSpace());
    } else if (const auto* box = std::get_if<Box>(&target.place)) {
        rects = text->selectRects({box, 1}, textSpace());
        // A box without text can still mark an image, which then gives the place in the reflowed
        // layout.
        if (const PdfTextBlock* image = rects.empty() ? text->imageInRect(*box) : nullptr)
            rects = {{image->reflowBox}};
    }
    if (rects.empty()) {
        // Only the margin of that page was seen.
        const bool isBelowText = target.isAtTop && std::holds_alternative<VxPoint>(target.place);
        // If the kept point was below the last line, reading goes on at the next page. A page
        // without text stays, as does the last page.
        if (isBelowText && !text->getText().empty() && page < getPageCount()) showTarget({page + 1});
        return;
    }
    // A jump to text on an unreflowed page leaves up to 192 pixels above the line; scrollToPart
    // may reduce this to a third of the view.
    const int32_t above = settings().isReflowed || target.isAtTop ? 0 : 2 * kTargetMargin;
    scrollToPart(page, rects.front().box, {2 * kTargetMargin, above});
}

VxPoint PdfView::startOf(int32_t page) const {
    VxPoint start = m_screen.layout().pageRect(page).corner();
    start -= m_screen.layout().gap();
    return settings().arrangement.isStacked ? VxPoint(0, start.y) : VxPoint(start.x, 0);
}

// The current page may begin below the top of the view, so this goes back to the one that begins
// at or before it. With scroll y = 1500 and pages starting at 900 and 2000, the offset is 600 on
// the first of them. If the zoom is 150 but the user's own is 100, it is stored as 400.
ViewPlace PdfView::place() const {
    const VxPoint scroll = m_screen.scroll();
    const auto beginsLater = [&](int32_t page) {
        return settings().arrangement.isStacked ? startOf(page).y > scroll.y : startOf(page).x > scroll.x;
    };
    int32_t page = getCurrentPage();
    while (!isPageAtATime() && page > 1 && beginsLater(page)) --page;
    const VxPoint start = startOf(page);
    const double zoom = m_zoomBeforeTurn ? resolveZoom(*m_zoomBeforeTurn) : currentZoom();
    return {page,
            Scaled({std::max(scroll.x - start.x, 0), std::max(scroll.y - start.y, 0)}, zoom / currentZoom()),
            zoom, settings().isReflowed};
}

void PdfView::goToPlace(const ViewPlace& place) {
    const int32_t page = std::clamp(place.page, 1, getPageCount());
    // Measures the page first, because it may determine the minimum zoom.
    goToPage(page);
    setZoom(place.zoom);
    // setZoom has kept the centre of the view, so the start of the page must be found again before
    // the offset is added.
    goToPage(page);
    // An offset measured in the other mode means nothing in this layout, so the view stays at the
    // start of the page.
    if (place.isReflowed != settings().isReflowed) return;
    VxPoint scroll = startOf(page);
    // The zoom may have been limited: an offset of 300 saved at 200 becomes 150 at 100.
    m_screen.setScroll(scroll += Scaled(place.offset, currentZoom() / place.zoom));
    if (place.offset.y != 0 && !isPageAtATime())
        m_screen.setCurrentPage(m_screen.layout().pageAtCentre(m_screen.scroll()));
}

// Records the place as it is now, so it must be called before the jump.
void PdfView::pushHistory() {
    if (m_history) m_history->push_back(place());
}

// ---- Animations

void PdfView::fling(VxPoint velocity, Time now) {
    if (m_animator.isSliding()) return;
    const VxPoint along = pagingPart(velocity);
    // If the movement is too slow, or the turn is refused, the velocity goes to an ordinary fling.
    const bool turns =
        std::hypot(along.x, along.y) >= Fling::kTurningSpeed &&
        (isPagingReflow() ? swipeReflow(along.x > 0 || along.y > 0, now) : turnPage(along, now));
    if (!turns) m_animator.fling(velocity, now);
}

VxPoint PdfView::placeOnPage() const {
    VxPoint place = m_screen.scroll();
    return place -= m_screen.layout().pageRect(getCurrentPage()).corner();
}

bool PdfView::pageStep(bool forward, Time now) {
    m_animator.stop();
    return stepFrom(placeOnPage(), forward, now);
}

// The finger has already moved the view, and what it has uncovered is not read yet. So the step begins at the
// screen that the finger has left.
bool PdfView::swipeReflow(bool forward, Time now) {
    m_animator.stop();
    const std::optional<ReflowSegments> segments = m_screen.reflowSegments();
    const VxPoint place = placeOnPage();
    return stepFrom(segments && forward ? segments->screenAt(place) : place, forward, now);
}

bool PdfView::stepFrom(VxPoint onPage, bool forward, Time now) {
    const std::optional<ReflowSegments> segments = m_screen.reflowSegments();
    if (std::optional<VxPoint> next = !segments ? std::nullopt
                                      : forward ? segments->nextSegmentAfter(onPage)
                                                : segments->segmentBefore(onPage)) {
        // The distance starts at the real position, not at onPage, which may be the screen that a
        // swipe has left. The view moves at once, and the animator gets the distance actually
        // covered.
        m_animator.scroll(scrollBy(*next -= placeOnPage()), now);
        return true;
    }
    const int32_t page = getCurrentPage() + (forward ? 1 : -1);
    if (page < 1 || page > getPageCount()) return false;
    // Going back leads to the end of the previous page, so that reading continues backwards
    // without a gap.
    bringPageIntoView(forward ? ViewTarget{page} : ViewTarget{page, ViewTarget::End()}, now);
    return true;
}

void PdfView::bringPageIntoView(const ViewTarget& target, Time now) {
    // Pages move when their neighbours are measured, so the distance is computed relative to the old page.
    const int32_t left = getCurrentPage();
    VxPoint distance = pageRectToScreen(left, {}).corner();
    showTarget(target);
    // With cached text the final place is known before the distance is computed. Otherwise the
    // target waits for `draw`, which leaves it alone during the slide.
    if (m_renderer.cache().find(target.page).text) applyPendingTarget();
    m_animator.scroll(distance -= pageRectToScreen(left, {}).corner(), now);
}

void PdfView::doubleTapZoom(VxPoint point, Time now) {
    constexpr double kActualSize = 100;
    if (settings().isReflowed) return;
    // Rounded, so that 99.7 counts as 100 and a double tap leads back to the whole page.
    const bool isSmaller = std::round(currentZoom()) < kActualSize;
    m_animator.animateZoom(isSmaller ? Zoom(kActualSize) : Zoom(ZoomFit::page), point, now);
}

// ---- Background work

void PdfView::draw() {
    // Comes before drawing, because the jump can change which pages are visible; during a slide it
    // would move the view under the animation.
    if (!m_animator.isSliding()) applyPendingTarget();
    m_screen.drawVisiblePages();
    refillPageCache();
}

void PdfView::refillPageCache() {
    using Kind = PdfPageRequest::Kind;
    constexpr double kLargestThumbnail = 1'200'000;  // pixels

    const PageSpan visible = m_screen.visiblePages();
    const auto requestThumbnail = [&](int32_t page) {
        if (settings().isReflowed || page < 1 || page > getPageCount()) return;
        const Box rect = m_screen.layout().pageRect(page);
        // The root spreads the reduction over both sides: 2000 x 2400 is four times the limit, so
        // the scale is 0.5 and the size 1000 x 1200. Smaller pages are not enlarged.
        const double scale = std::min(std::sqrt(kLargestThumbnail / double(rect.area())), 1.0);
        PixelSize size{std::max(ToInt(rect.width() * scale), 1), std::max(ToInt(rect.height() * scale), 1)};
        // The layout's rectangle is that of the turned page, so at 90 or 270 degrees width and
        // height change places.
        if (settings().rotation % 180 != 0) std::swap(size.width, size.height);
        // A thumbnail smaller than the page on the screen is only a placeholder, so an existing one is good
        // enough.
        if (scale == 1 || !m_renderer.cache().find(page).thumbnail)
            m_renderer.enqueueRequest({Kind::thumbnail, page, size});
    };
    // Drops the earlier page render before new requests are queued, visible pages first and then
    // their neighbours.
    m_renderer.cancelPageRender();
    for (int32_t page = visible.first; page <= visible.last; ++page) {
        m_renderer.enqueueRequest({Kind::text, page});
        requestThumbnail(page);
    }
    // The next page comes before the previous one. In reflow mode its text is requested instead of
    // a rendered page.
    for (const int32_t page : {visible.last + 1, visible.first - 1}) {
        m_renderer.enqueueRequest({settings().isReflowed ? Kind::text : Kind::page, page});
        requestThumbnail(page);
    }
}

}  // namespace kx::pdf
