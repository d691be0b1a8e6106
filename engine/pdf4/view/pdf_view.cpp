#include "engine/pdf4/view/pdf_view.h"

#include <cmath>

namespace kx::pdf {

namespace {

// How far from the corner of the view a place is shown that the user has asked for.
constexpr int32_t kTargetMargin = 96;

VxPoint Nearest(CanvasPoint point) { return Box::from({point.x, point.y}).corner(); }

}  // namespace

PdfView::PdfView(PdfPageRenderer& renderer, PixelSize size, int32_t screenDpi)
    : m_renderer(renderer), m_screen(renderer, {.view = size, .screenDpi = screenDpi}) {
    setZoom(ZoomFit::page);
    goToPage(1);
}

PagePoint PdfView::screenToPagePoint(VxPoint point) const {
    VxPoint inDocument = point;
    const int32_t page = m_screen.layout().pageAtPoint(inDocument += m_screen.scroll());
    const CanvasMatrix toPage = m_screen.pageToScreenMatrix(page).inverse().value_or(CanvasMatrix());
    return {page, Nearest(toPage.map({double(point.x), double(point.y)}))};
}

Box PdfView::pageRectToScreen(int32_t page, const Box& rect) const {
    return Box::from(m_screen.pageToScreenMatrix(page).mapRect(rect.toRect()));
}

// ---- How the pages are shown

double PdfView::minimumZoom() const {
    return settings().isReflowed ? kLeastReflowZoom
                                 : std::min(m_screen.layout().fitZoom(ZoomFit::page), kLargestZoom);
}

double PdfView::percentOf(Zoom zoom) const {
    if (const auto* fit = std::get_if<ZoomFit>(&zoom)) return m_screen.layout().fitZoom(*fit);
    return std::clamp(std::get<double>(zoom), minimumZoom(), kLargestZoom);
}

// Keeps the place on the page that is at the focus. Reflowed text moves by itself, so there the first line in
// view is kept instead.
template <typename Change>
void PdfView::changeSettings(std::optional<VxPoint> focus, Change change) {
    const auto centre = [&] { return VxPoint(settings().view.width / 2, settings().view.height / 2); };
    const bool wasReflowed = settings().isReflowed;
    const PagePoint kept = screenToPagePoint(wasReflowed ? VxPoint() : focus.value_or(centre()));
    const int32_t page = currentPage();
    ViewTarget firstLine{page};
    if (const auto& text = m_renderer.cache().find(page).text; wasReflowed && text && kept.page == page) {
        const PdfTextRange word = text->wordAt(kept.point, TextSpace::reflow);
        if (word.start > 0) firstLine.place = word;
    }

    LayoutSettings changed = settings();
    change(changed);
    m_screen.setSettings(changed);
    if (!changed.isReflowed) {
        changed.zoom = percentOf(m_pageZoom);
        m_screen.setSettings(changed);
    }
    if (wasReflowed || changed.isReflowed) return goTo(m_pendingTarget.value_or(firstLine));
    const VxPoint place = Nearest(
        m_screen.layout().pageToDocument(kept.page).map({double(kept.point.x), double(kept.point.y)}));
    m_screen.setScroll({place.x - focus.value_or(centre()).x, place.y - focus.value_or(centre()).y});
    if (!m_screen.visiblePages().contains(page)) scrollBy({});
}

void PdfView::setZoom(Zoom zoom, std::optional<VxPoint> focus) {
    if (!settings().isReflowed)
        m_pageZoom = zoom;
    else if (std::holds_alternative<ZoomFit>(zoom))
        return;
    changeSettings(focus, [&](LayoutSettings& settings) {
        if (settings.isReflowed)
            settings.zoom = std::clamp(std::get<double>(zoom), kLeastReflowZoom, kLargestReflowZoom);
    });
}

void PdfView::zoomToRect(const Box& part) {
    const PixelSize view = settings().view;
    const double scale = std::min(double(view.width) / std::max(part.width(), 1),
                                  double(view.height) / std::max(part.height(), 1));
    setZoom(currentZoom() * scale, part.centre());
    scrollBy({part.centre().x - view.width / 2, part.centre().y - view.height / 2});
}

void PdfView::resize(PixelSize size) {
    if (size != settings().view) changeSettings({}, [&](LayoutSettings& settings) { settings.view = size; });
}

void PdfView::setRotation(int32_t degrees) {
    if (degrees != settings().rotation)
        changeSettings({}, [&](LayoutSettings& settings) { settings.rotation = degrees; });
}

void PdfView::setArrangement(Arrangement arrangement) {
    const int32_t page = currentPage();
    changeSettings({}, [&](LayoutSettings& settings) { settings.arrangement = arrangement; });
    goToPage(page);
}

void PdfView::enterReflowMode(double zoom) {
    constexpr double kUsualZoom = 70;
    changeSettings({}, [&](LayoutSettings& settings) {
        settings.isReflowed = true;
        settings.zoom = zoom > kLeastReflowZoom ? std::min(zoom, kLargestReflowZoom) : kUsualZoom;
    });
}

void PdfView::leaveReflowMode() {
    if (settings().isReflowed)
        changeSettings({}, [](LayoutSettings& settings) { settings.isReflowed = false; });
}

// ---- Where the view is

VxPoint PdfView::scrollBy(VxPoint distance) {
    constexpr int32_t kFarthest = 1 << 29;
    const VxPoint before = m_screen.scroll();
    const Box range = m_screen.layout().scrollRange(currentPage());
    const VxPoint after(
        std::clamp(before.x + std::clamp(distance.x, -kFarthest, kFarthest), range.x0, range.x1),
        std::clamp(before.y + std::clamp(distance.y, -kFarthest, kFarthest), range.y0, range.y1));
    m_pendingTarget.reset();
    m_screen.setScroll(after);
    if (!isPageAtATime() && (after != before || !m_screen.visiblePages().contains(currentPage())))
        m_screen.setCurrentPage(m_screen.layout().pageAtCentre(m_screen.scroll()));
    return {after.x - before.x, after.y - before.y};
}

VxPoint PdfView::dragBy(VxPoint distance, Time now) {
    return turnPage(distance, now) ? distance : scrollBy(distance);
}

bool PdfView::canScroll(VxPoint way) const {
    const Box range = m_screen.layout().scrollRange(currentPage());
    const VxPoint at = m_screen.scroll();
    return (way.x < 0 && at.x > range.x0) || (way.x > 0 && at.x < range.x1) ||
           (way.y < 0 && at.y > range.y0) || (way.y > 0 && at.y < range.y1);
}

bool PdfView::turnPage(VxPoint way, Time now) {
    constexpr Time kLeastPause{500};

    const bool isStacked = settings().arrangement.isStacked;
    const double along = isStacked ? way.y : way.x, across = isStacked ? way.x : way.y;
    const int32_t page = currentPage() + (along > 0 ? 1 : -1);
    const bool isAtEdge = !canScroll(isStacked ? VxPoint(0, way.y) : VxPoint(way.x, 0));
    if (!isPageAtATime() || std::fabs(along) <= std::fabs(across) || !isAtEdge || page < 1 ||
        page > pageCount())
        return false;
    if (m_lastTurn && now - *m_lastTurn < kLeastPause) return false;
    m_lastTurn = now;
    goTo(along > 0 ? ViewTarget{page} : ViewTarget{page, ViewTarget::End()});
    return true;
}

void PdfView::scrollToPagePoint(int32_t page, VxPoint point, int32_t margin) {
    const VxPoint place =
        Nearest(m_screen.layout().pageToDocument(page).map({double(point.x), double(point.y)}));
    const PixelSize view = settings().view;
    // Reflowed columns are as wide as the view, and must not be cut.
    const int32_t left = m_screen.layout().pageRect(page).x0;
    const int32_t x = settings().isReflowed ? left + point.x / view.width * view.width
                                            : place.x - std::min(margin, view.width / 3);
    m_screen.setScroll({x, place.y - std::min(margin, view.height / 3)});
}

void PdfView::goTo(const ViewTarget& target) {
    if (target.page < 1 || target.page > pageCount()) return;
    m_scroller.reset();
    m_screen.setCurrentPage(target.page);
    // A page that was measured only now may be larger than all before.
    if (LayoutSettings fitted = settings();
        !fitted.isReflowed && std::holds_alternative<ZoomFit>(m_pageZoom)) {
        fitted.zoom = percentOf(m_pageZoom);
        if (fitted.zoom != currentZoom()) m_screen.setSettings(fitted);
    }
    const Box rect = m_screen.layout().pageRect(target.page);
    const VxPoint gap = isPageAtATime() ? VxPoint(kTargetMargin, kTargetMargin) : m_screen.layout().gap();
    const VxPoint start =
        std::holds_alternative<ViewTarget::End>(target.place)
            ? VxPoint(rect.x1 + gap.x - settings().view.width, rect.y1 + gap.y - settings().view.height)
            : VxPoint(rect.x0 - gap.x, rect.y0 - gap.y);
    m_screen.setScroll(settings().arrangement.isStacked ? VxPoint(m_screen.scroll().x, start.y)
                                                        : VxPoint(start.x, m_screen.scroll().y));

    m_pendingTarget.reset();
    if (std::holds_alternative<ViewTarget::Start>(target.place)) return;
    if (settings().isReflowed || std::holds_alternative<PdfTextRange>(target.place)) {
        m_pendingTarget = target;
    } else if (const auto* point = std::get_if<VxPoint>(&target.place)) {
        scrollToPagePoint(target.page, *point, kTargetMargin);
    } else if (const auto* box = std::get_if<Box>(&target.place)) {
        scrollToPagePoint(target.page, box->corner(), kTargetMargin);
    }
}

void PdfView::applyPendingTarget() {
    if (!m_pendingTarget) return;
    const int32_t page = m_pendingTarget->page;
    const std::shared_ptr<PdfTextPage> text = m_screen.textOf(page);
    if (!m_pendingTarget || m_pendingTarget->page != page) return;  // the user has moved on
    const ViewTarget target = *m_pendingTarget;
    goTo(target);
    m_pendingTarget.reset();

    std::vector<LineRect> rects;
    if (const auto* range = std::get_if<PdfTextRange>(&target.place)) {
        rects = text->rectsForRange(*range, textSpace());
    } else if (const auto* point = std::get_if<VxPoint>(&target.place)) {
        rects = text->rectsForRange(text->positionBelow(*point), textSpace());
    } else if (const auto* box = std::get_if<Box>(&target.place)) {
        rects = text->selectRects({box, 1}, textSpace());
        if (const PdfTextBlock* image = rects.empty() ? text->imageInRect(*box) : nullptr)
            rects = {{image->reflowBox}};
    }
    if (!rects.empty())
        scrollToPagePoint(page, rects.front().box.corner(), settings().isReflowed ? 0 : 2 * kTargetMargin);
}

// ---- Animations

void PdfView::fling(VxPoint velocity, Time now) {
    constexpr double kTurningSpeed = 500;
    stopAnimation();
    if (std::hypot(velocity.x, velocity.y) < kTurningSpeed || !turnPage(velocity, now))
        m_scroller = Scroller::fling(velocity, now);
}

void PdfView::doubleTapZoom(VxPoint point, Time now) {
    constexpr double kActualSize = 100;
    if (settings().isReflowed) return;
    stopAnimation();
    m_zoomAnimation = {currentZoom(),
                       std::round(currentZoom()) < kActualSize ? Zoom(kActualSize) : Zoom(ZoomFit::page),
                       point, now};
}

void PdfView::stepAnimation(Time now) {
    if (m_scroller) {
        const VxPoint step = m_scroller->advance(now);
        const bool isStopped = step != VxPoint() && !canScroll(step);
        scrollBy(step);
        if (isStopped || m_scroller->isFinished()) m_scroller.reset();
    } else if (const std::optional<ZoomAnimation> animation = m_zoomAnimation) {
        const double progress = ZoomProgress(now - animation->start);
        setZoom(progress < 1 ? Zoom(std::lerp(animation->from, percentOf(animation->to), progress))
                             : animation->to,
                animation->focus);
        m_screen.setHurried(progress < 1);
        if (progress >= 1) m_zoomAnimation.reset();
    }
}

void PdfView::stopAnimation() {
    m_scroller.reset();
    m_zoomAnimation.reset();
}

// ---- Work for a task

void PdfView::draw() {
    applyPendingTarget();
    m_screen.drawVisiblePages();
    requestNeighbours();
}

void PdfView::requestNeighbours() {
    using Kind = PageRequest::Kind;
    constexpr double kLargestThumbnail = 1'200'000;  // pixels

    const PageSpan visible = m_screen.visiblePages();
    const auto requestThumbnail = [&](int32_t page) {
        if (settings().isReflowed || page < 1 || page > pageCount()) return;
        const Box rect = m_screen.layout().pageRect(page);
        const double scale = std::min(std::sqrt(kLargestThumbnail / double(rect.area())), 1.0);
        PixelSize size{std::max(ToInt(rect.width() * scale), 1), std::max(ToInt(rect.height() * scale), 1)};
        if (settings().rotation % 180 != 0) std::swap(size.width, size.height);
        // One that is smaller than the page on the screen only ever stands in, and any such will do.
        if (scale == 1 || !m_renderer.cache().find(page).thumbnail)
            m_renderer.enqueueRequest({Kind::thumbnail, page, size});
    };
    m_renderer.cancelPageRender();
    for (int32_t page = visible.first; page <= visible.last; ++page) {
        m_renderer.enqueueRequest({Kind::text, page});
        requestThumbnail(page);
    }
    for (const int32_t page : {visible.last + 1, visible.first - 1}) {
        m_renderer.enqueueRequest({settings().isReflowed ? Kind::text : Kind::page, page});
        requestThumbnail(page);
    }
}

}  // namespace kx::pdf
