/*
 * Renders one frame to PNG at 192 dpi, zoomed down towards a longest side of 2048 pixels when it
 * is larger.
 */
#include "engine/xwp/export/drawn_frame.h"

#include <algorithm>

#include "engine/common/lengths.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/frame_draw.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/frame_turns.h"

namespace kx {

DrawnFrame DrawFrameAlone(CFrame& frame) {
    constexpr int32_t kDpi = 192, kLongestSide = 2048;
    const VxRect covered = getExtentAlone(frame);
    const int32_t pixels = TwipsToPixels(std::max(covered.width(), covered.height()), kDpi, 100);
    // In percent: 4096 pixels give 50, sizes from 1 to 2048 give 100, and a size of 0 gives 1
    // instead of 0.
    const int32_t zoom = std::max(100 * std::min(pixels, kLongestSide) / std::max(pixels, 1), 1);
    EngineBitmap picture;
    if (!renderToImage(frame, {kDpi, kDpi, zoom}, picture)) return {{}, frame.m_rcFrame};
    return {PixelsToPngPicture(picture), covered, frame.getChildren() ? 0 : getSeenAngle(frame)};
}

}  // namespace kx
