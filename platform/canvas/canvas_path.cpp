/*
 * Builds an outline from two lists that grow side by side: verbs, and the points that those verbs
 * consume in the same order. Whole paths and rectangles are appended the same way, and the
 * finished outline can be measured or recognised as an upright rectangle. A verb has to bring its
 * exact number of points, or the verbs behind it would be matched with the wrong ones.
 */
#include "platform/canvas/canvas_path.h"

#include <algorithm>

namespace kx {

void CanvasPath::cubicTo(double x1, double y1, double x2, double y2, double x, double y) {
    m_verbs.push_back(Verb::cubic);
    m_points.insert(m_points.end(), {{x1, y1}, {x2, y2}, {x, y}});
}

void CanvasPath::addRect(const CanvasRect& rect) {
    moveTo(rect.left, rect.top);
    lineTo(rect.right, rect.top);
    lineTo(rect.right, rect.bottom);
    lineTo(rect.left, rect.bottom);
    close();
}

// The fill rule of `other` is not taken over.
void CanvasPath::addPath(const CanvasPath& other) {
    m_verbs.insert(m_verbs.end(), other.m_verbs.begin(), other.m_verbs.end());
    m_points.insert(m_points.end(), other.m_points.begin(), other.m_points.end());
}

CanvasRect CanvasPath::bounds() const {
    // minmax needs at least one element.
    if (m_points.empty()) return {};
    auto [left, right] = std::ranges::minmax(m_points, {}, &CanvasPoint::x);
    auto [top, bottom] = std::ranges::minmax(m_points, {}, &CanvasPoint::y);
    return {left.x, top.y, right.x, bottom.y};
}

std::optional<CanvasRect> CanvasPath::asRect() const {
    const bool closes = !m_verbs.empty() && m_verbs.back() == Verb::close;
    const size_t count = m_points.size();
    const bool returns = count == 5 && m_points[4].x == m_points[0].x && m_points[4].y == m_points[0].y;
    // `closes` adds one: move, three lines and close are 5 verbs for 4 points. A fifth point is
    // accepted if it repeats the first.
    if ((count != 4 && !returns) || m_verbs.size() != count + closes || m_verbs[0] != Verb::move) return {};
    if (std::count(m_verbs.begin(), m_verbs.end(), Verb::line) != static_cast<ptrdiff_t>(count) - 1)
        return {};

    const auto& p = m_points;
    // Either the first side is level or it is upright; the others then have to alternate.
    const bool startsLevel = p[0].y == p[1].y && p[1].x == p[2].x && p[2].y == p[3].y && p[3].x == p[0].x;
    const bool startsUpright = p[0].x == p[1].x && p[1].y == p[2].y && p[2].x == p[3].x && p[3].y == p[0].y;
    return startsLevel || startsUpright ? std::optional(bounds()) : std::nullopt;
}

}  // namespace kx
