/*
 * Tests points against a region's rectangles, an empty region containing none, and derives header
 * distances from margins.
 */
#include "engine/xwp/model/small_records.h"

#include <algorithm>

#include "engine/xwp/model/page_setup.h"

namespace kx {

bool CHitRegion::contains(int32_t x, int32_t y) const {
    return std::any_of(m_Rects.begin(), m_Rects.end(), [&](const VxRect& rect) {
        return rect.left <= x && x < rect.right && rect.top <= y && y < rect.bottom;
    });
}

// A margin below 10 mm gives a negative distance.
void CHeaderFooterSettings::setFromMargin(int32_t margin) {
    m_nDistance = WrapSub(margin, MillimetresToTwips(10));
}

}  // namespace kx
