/*
 * Combines regions by cutting both into horizontal strips at their top and bottom edges and
 * merging the left and right edges strip by strip. The set operations differ only in the rule they
 * pass to combine. Its result joins equal neighbours, so equal areas have equal lists, on which
 * operator== relies.
 */
#include "engine/sheet/layout/region.h"

#include <algorithm>

namespace kx::sheet {

namespace {

using Keeps = bool (*)(bool, bool);
// The alternating start and end positions of the rectangles in one band.
using Edges = std::vector<int32_t>;

// The edges in the band that covers y. Removes the rectangles above from `rects`.
Edges EdgesAt(std::span<const VxRect>& rects, int32_t y) {
    while (!rects.empty() && rects.front().bottom <= y) rects = rects.subspan(1);
    // Successive calls need a rising y, because the rectangles dropped above do not come back. The
    // result is empty if no band covers y.
    Edges edges;
    for (size_t i = 0; i < rects.size() && rects[i].top <= y; ++i)
        edges.insert(edges.end(), {rects[i].left, rects[i].right});
    return edges;
}

// An odd number of passed edges means inside, and an edge is written only where the result
// changes: uniting {0, 10} and {10, 20} gives {0, 20}. `keeps` must be false outside both, or the
// last rectangle would stay open.
Edges Combined(const Edges& a, const Edges& b, Keeps keeps) {
    Edges edges;
    for (size_t inA = 0, inB = 0; inA < a.size() || inB < b.size();) {
        int32_t x = inB == b.size() || (inA < a.size() && a[inA] < b[inB]) ? a[inA] : b[inB];
        while (inA < a.size() && a[inA] == x) ++inA;
        while (inB < b.size() && b[inB] == x) ++inB;
        if (keeps(inA % 2, inB % 2) != (edges.size() % 2 == 1)) edges.push_back(x);
    }
    return edges;
}

}  // namespace

VxRect xlsRegion::bounds() const {
    if (isEmpty()) return {0, 0, 0, 0};
    return {std::ranges::min(m_rects, {}, &VxRect::left).left, m_rects.front().top,
            std::ranges::max(m_rects, {}, &VxRect::right).right, m_rects.back().bottom};
}

bool xlsRegion::contains(VxPoint point) const {
    return std::ranges::any_of(m_rects, [&](const VxRect& rect) {
        return point.x >= rect.left && point.x < rect.right && point.y >= rect.top && point.y < rect.bottom;
    });
}

void xlsRegion::set(const VxRect& rect) {
    // The condition serves as the count, so an empty or inverted rectangle gives an empty region.
    m_rects.assign(rect.left < rect.right && rect.top < rect.bottom, rect);
}

void xlsRegion::offset(int32_t dx, int32_t dy) {
    for (VxRect& rect : m_rects) rect.offset(dx, dy);
}

void xlsRegion::unite(const xlsRegion& other) {
    combine(other, [](bool a, bool b) { return a || b; });
}

void xlsRegion::subtract(const xlsRegion& other) {
    combine(other, [](bool a, bool b) { return a && !b; });
}

void xlsRegion::intersect(const xlsRegion& other) {
    combine(other, [](bool a, bool b) { return a && b; });
}

void xlsRegion::exclusiveOr(const xlsRegion& other) {
    combine(other, [](bool a, bool b) { return a != b; });
}

void xlsRegion::combine(const xlsRegion& other, Keeps keeps) {
    std::span<const VxRect> own = m_rects;
    std::span<const VxRect> others = other.m_rects;
    std::vector<int32_t> lines;
    for (std::span<const VxRect> rects : {own, others}) {
        for (const VxRect& rect : rects) lines.insert(lines.end(), {rect.top, rect.bottom});
    }
    std::ranges::sort(lines);
    lines.erase(std::ranges::unique(lines).begin(), lines.end());

    std::vector<VxRect> result;
    Edges above;
    for (size_t i = 1; i < lines.size(); ++i) {
        Edges edges = Combined(EdgesAt(own, lines[i - 1]), EdgesAt(others, lines[i - 1]), keeps);
        // The strip continues the band above, whose rectangles are extended. A gap leaves `above`
        // empty, so bands are not joined across it.
        if (edges == above) {
            for (VxRect& rect : std::span(result).last(edges.size() / 2)) rect.bottom = lines[i];
            continue;
        }
        for (size_t x = 0; x < edges.size(); x += 2)
            result.emplace_back(edges[x], lines[i - 1], edges[x + 1], lines[i]);
        above = std::move(edges);
    }
    // Replaced only now, because the spans point into m_rects, both of them when a region is
    // combined with itself.
    m_rects = std::move(result);
}

}  // namespace kx::sheet
