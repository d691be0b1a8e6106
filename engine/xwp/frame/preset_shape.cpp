/*
 * Copies preset shapes and converts their text rectangle into insets for a frame of a given size.
 */
#include "engine/xwp/frame/preset_shape.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx {

std::unique_ptr<CDrawObject> CPresetShape::clone() const { return std::make_unique<CPresetShape>(*this); }

FrameInsets CPresetShape::getTextInsets(int32_t width, int32_t height) const {
    // The extent, at least 1 to avoid dividing by zero, is stretched over the frame. Text from 100
    // to 900 of 1000 leaves 200 on both sides of a width of 2000.
    const double scaleX = 1.0 * width / std::max(m_rcExtent.right - m_rcExtent.left, 1);
    const double scaleY = 1.0 * height / std::max(m_rcExtent.bottom - m_rcExtent.top, 1);
    return {ToInt((m_rcText.left - m_rcExtent.left) * scaleX),
            ToInt((m_rcText.top - m_rcExtent.top) * scaleY),
            width - ToInt((m_rcText.right - m_rcExtent.left) * scaleX),
            height - ToInt((m_rcText.bottom - m_rcExtent.top) * scaleY)};
}

}  // namespace kx
