#include "engine/xwp/model/small_records.h"

#include <algorithm>
#include <array>

#include "engine/common/numbers.h"

namespace kx {

static constexpr int32_t MillimetresToTwips(int32_t millimetres) {
    return MulDivRound(millimetres, 14400, 254);
}

int32_t ArrowExtent(const ArrowHeads& arrows) {
    // Width and length in millimetres, for sizes 1 to 9.
    static constexpr std::array<std::array<int32_t, 2>, 9> kSizes{
        {{3, 3}, {3, 5}, {3, 10}, {5, 3}, {5, 5}, {5, 10}, {10, 3}, {10, 5}, {10, 10}}};
    if (arrows.startSize < 1 || arrows.startSize > kSizes.size()) return 0;
    auto [width, length] = kSizes[arrows.startSize - 1];
    return MillimetresToTwips(std::max(width, length));
}

bool CHitRegion::contains(int32_t x, int32_t y) const {
    return std::any_of(m_Rects.begin(), m_Rects.end(), [&](const VxRect& rect) {
        return rect.left <= x && x < rect.right && rect.top <= y && y < rect.bottom;
    });
}

void CHeaderFooterSettings::setFromMargin(int32_t margin) { m_nDistance = margin - MillimetresToTwips(10); }

}  // namespace kx
