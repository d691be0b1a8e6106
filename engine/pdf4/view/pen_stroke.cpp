#include "engine/pdf4/view/pen_stroke.h"

namespace kx::pdf {

void PenStroke::addPoint(VxPoint point, bool isLast) {
    if (std::exchange(m_isFinished, isLast)) release();
    if (m_points.empty()) {
        m_page = m_view.getCurrentPage();
        m_space = m_view.textSpace();
    }
    m_points.push_back(m_view.screenToPagePoint(m_page, point));
    if (isLast) finish();
}

void PenStroke::finish() {
    constexpr int32_t kLeastSide = 9;
    constexpr VxPoint kStar[] = {{-2, -3}, {5, -5}, {0, 5}, {-5, -5}, {2, 0}};

    const auto [left, right] = std::ranges::minmax(m_points, {}, &VxPoint::x);
    const auto [top, bottom] = std::ranges::minmax(m_points, {}, &VxPoint::y);
    const Box bounds{left.x, top.y, right.x, bottom.y};
    if (bounds.width() >= kLeastSide || bounds.height() >= kLeastSide) return;
    m_points.clear();
    for (VxPoint offset : kStar) m_points.push_back(offset += bounds.centre());
}

// Even-odd rule: counts the edges to the right of the point.
bool PenStroke::encloses(VxPoint point) const {
    bool isInside = false;
    for (size_t i = 0; i < m_points.size(); ++i) {
        const VxPoint a = m_points[i], b = m_points[(i + 1) % m_points.size()];
        if ((a.y > point.y) != (b.y > point.y))
            isInside ^= point.x < a.x + double(b.x - a.x) * (point.y - a.y) / (b.y - a.y);
    }
    return isInside;
}

void PenStroke::draw(Canvas& canvas) const {
    if (m_points.empty() || m_space != m_view.textSpace()) return;
    CanvasPath path;
    path.moveTo(m_points.front().x, m_points.front().y);
    for (const VxPoint point : std::span(m_points).subspan(1)) path.lineTo(point.x, point.y);
    const double scale = m_space == TextSpace::page ? 1 : m_view.settings().resolution() / kBaseDpi;
    const CanvasSave saved(canvas);
    canvas.setMatrix(m_view.screen().pageToScreenMatrix(m_page));
    canvas.drawPath(path, {.color = m_pen.colour,
                           .style = CanvasPaint::Style::stroke,
                           .strokeWidth = m_pen.width * scale,
                           .cap = CanvasPaint::Cap::round,
                           .join = CanvasPaint::Join::round});
}

}  // namespace kx::pdf
