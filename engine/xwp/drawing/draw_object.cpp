/*
 * Works out how far touches and strokes reach beyond the frame of a drawing, for the derived
 * classes and their callers.
 */
#include "engine/xwp/drawing/draw_object.h"

#include <algorithm>

namespace kx {

CDrawObject::CDrawObject() = default;
CDrawObject::CDrawObject(const CDrawObject&) = default;
CDrawObject::~CDrawObject() = default;

int32_t CDrawObject::getHitDistance() const {
    constexpr int32_t kFingerReach = 500;
    // Thin lines stay easy to touch; a width above 1000 extends the reach, so 1200 gives 600.
    return std::max(m_Stroke.width / 2, kFingerReach);
}

bool CDrawObject::hitTestBounds(int32_t x, int32_t y, VxRect frame) const {
    frame.inflate(getHitDistance(), getHitDistance());
    return frame.left <= x && x < frame.right && frame.top <= y && y < frame.bottom;
}

void CDrawObject::inflateRectForStroke(VxRect& bounds) const {
    if (!m_Stroke.isVisible()) return;
    const int32_t reach =
        WrapAdd(m_Stroke.width, std::max(ArrowExtent(m_Stroke.start), ArrowExtent(m_Stroke.end)));
    bounds.inflate(reach, reach);
}

}  // namespace kx
