/*
 * Widens the bounds of a drawing by its visible stroke: width 20 with arrow extents 60 and 90 adds
 * 110 on each side.
 */
#include "engine/xwp/frame/draw_object.h"

#include <algorithm>

namespace kx {

CDrawObject::CDrawObject() = default;
CDrawObject::CDrawObject(const CDrawObject&) = default;
CDrawObject::~CDrawObject() = default;

void CDrawObject::addExtent(VxRect& bounds) const {
    if (!m_Stroke.isVisible()) return;
    const int32_t reach =
        WrapAdd(m_Stroke.width, std::max(ArrowExtent(m_Stroke.start), ArrowExtent(m_Stroke.end)));
    bounds.inflate(reach, reach);
}

}  // namespace kx
