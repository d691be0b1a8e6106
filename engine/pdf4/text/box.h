// The rectangles of a page's text structure: integers, with y growing downward.
#pragma once

#include <algorithm>

#include "engine/common/geometry.h"
#include "platform/canvas/canvas_matrix.h"

namespace kx::pdf {

struct Box {
    int32_t x0 = 0;
    int32_t y0 = 0;
    int32_t x1 = 0;
    int32_t y1 = 0;

    // Rounds to the nearest units, limited so that sums of coordinates cannot overflow.
    static Box from(const CanvasRect& rect) {
        const auto whole = [](double value) { return std::clamp(ToInt(std::round(value)), -kFar, kFar); };
        return {whole(rect.left), whole(rect.top), whole(rect.right), whole(rect.bottom)};
    }
    CanvasRect toRect() const { return {double(x0), double(y0), double(x1), double(y1)}; }

    int32_t width() const { return x1 - x0; }
    int32_t height() const { return y1 - y0; }
    int64_t area() const { return int64_t{std::max(width(), 1)} * std::max(height(), 1); }
    VxPoint corner() const { return {x0, y0}; }
    VxPoint centre() const { return {(x0 + x1) / 2, (y0 + y1) / 2}; }

    // Edges included.
    bool contains(VxPoint point) const {
        return x0 <= point.x && point.x <= x1 && y0 <= point.y && point.y <= y1;
    }
    bool contains(const Box& other) const {
        return contains(other.corner()) && contains(VxPoint(other.x1, other.y1));
    }
    // Whether the horizontal ranges overlap; touching edges do not count.
    bool overlapsAcross(const Box& other) const { return x0 < other.x1 && other.x0 < x1; }
    bool overlaps(const Box& other) const { return overlapsAcross(other) && y0 < other.y1 && other.y0 < y1; }

    void unite(const Box& other) {
        *this = {std::min(x0, other.x0), std::min(y0, other.y0), std::max(x1, other.x1),
                 std::max(y1, other.y1)};
    }
    Box inflated(int32_t margin) const { return {x0 - margin, y0 - margin, x1 + margin, y1 + margin}; }

    friend bool operator==(const Box&, const Box&) = default;

private:
    static constexpr int32_t kFar = 1 << 28;
};

}  // namespace kx::pdf
