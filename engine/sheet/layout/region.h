// A region made of rectangles, for painting, clipping and hit tests. Right and bottom are exclusive here.
#pragma once

#include <span>
#include <vector>

#include "engine/common/geometry.h"

namespace kx::sheet {

class xlsRegion {
public:
    xlsRegion() = default;
    explicit xlsRegion(const VxRect& rect) { set(rect); }

    bool isEmpty() const { return m_rects.empty(); }
    // Sorted in bands of equal top and bottom, each from left to right. Adjacent rectangles are joined where
    // possible.
    std::span<const VxRect> rects() const { return m_rects; }
    // All 0 for an empty region.
    VxRect bounds() const;
    bool contains(VxPoint point) const;

    void clear() { m_rects.clear(); }
    void set(const VxRect& rect);
    void offset(int32_t dx, int32_t dy);
    void unite(const xlsRegion& other);
    void subtract(const xlsRegion& other);
    void intersect(const xlsRegion& other);
    void exclusiveOr(const xlsRegion& other);
    void unite(const VxRect& rect) { unite(xlsRegion(rect)); }
    void subtract(const VxRect& rect) { subtract(xlsRegion(rect)); }

    friend bool operator==(const xlsRegion&, const xlsRegion&) = default;

private:
    void combine(const xlsRegion& other, bool (*keeps)(bool inThis, bool inOther));

    std::vector<VxRect> m_rects;
};

}  // namespace kx::sheet
