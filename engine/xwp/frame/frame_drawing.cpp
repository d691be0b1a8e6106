/*
 * Finds the pixels that may be painted and changes the painter's turn or clip for a limited time.
 * TurnedPainter and ClipScope alter state that all users of the painter share, and restore the
 * earlier values when destroyed, so nested scopes must end in reverse order. The repaint test and
 * ClipScope both start from getPaintArea.
 */
#include "engine/xwp/frame/frame_drawing.h"

#include <algorithm>
#include <utility>

#include "engine/paint/raster_painter.h"

namespace kx {

VxRect FrameDrawing::getPaintArea() const {
    const VxRect& clip = painter.getClipRect();
    // A degenerate clip stands for the whole bitmap.
    return clip.isDegenerate() ? VxRect(0, 0, painter.width(), painter.height()) : clip;
}

bool FrameDrawing::isRectInRepaintArea(const VxRect& pixels) const {
    const VxRect area = getPaintArea();
    return pixels.left < area.right && pixels.right >= area.left && pixels.top < area.bottom &&
           pixels.bottom >= area.top;
}

static FlipMode getFlipCode(bool flipH, bool flipV) {
    if (flipH) return flipV ? FlipMode::both : FlipMode::horizontal;
    return flipV ? FlipMode::vertical : FlipMode::none;
}

TurnedPainter::TurnedPainter(RasterPainter& painter, int32_t degrees, bool flipH, bool flipV)
    : m_painter(painter),
      m_rotationBefore(std::exchange(painter.state.rotation, degrees % 360)),
      m_flipBefore(std::exchange(painter.state.flip, getFlipCode(flipH, flipV))) {}

TurnedPainter::~TurnedPainter() {
    m_painter.state.rotation = m_rotationBefore;
    m_painter.state.flip = m_flipBefore;
}

ClipScope::ClipScope(const FrameDrawing& drawing, const VxRect& pixels)
    : m_painter(drawing.painter), m_before(m_painter.getClipRect()) {
    const VxRect area = drawing.getPaintArea();
    const VxRect left(std::max(area.left, pixels.left), std::max(area.top, pixels.top),
                      std::min(area.right, pixels.right), std::min(area.bottom, pixels.bottom));
    m_isOpen = left.left < left.right && left.top < left.bottom;
    // An empty intersection must not be set, as getPaintArea would take it for the whole bitmap.
    if (m_isOpen) m_painter.setClipRect(left);
}

ClipScope::~ClipScope() { m_painter.setClipRect(m_before); }

}  // namespace kx
