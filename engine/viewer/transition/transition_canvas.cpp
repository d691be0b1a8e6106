/*
 * Draws into the area of the display bitmap that the slide occupies, by copying, masking, blending
 * or darkening. Callers give positions relative to the slide, and each method adds the origin when
 * it writes.
 */
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/viewer/transition/transition_effect.h"

namespace kx {

void TransitionCanvas::show(const PixelBlock& picture, VxPoint shift, const VxRect& within) {
    const VxRect part = Overlap(Overlap(within, bounds()), picture.bounds().offsetBy(shift.x, shift.y));
    if (!HasInside(part)) return;
    // Subtracting the shift turns a slide position into one in the picture: with a shift of -150,
    // column 0 shows the picture's column 150.
    DibCopyRect(m_target, m_origin.x + part.left, m_origin.y + part.top, picture, part.left - shift.x,
                part.top - shift.y, part.right - part.left, part.bottom - part.top);
}

void TransitionCanvas::reveal(ClipRegion& region) {
    // The mask is only read.
    auto* mask = const_cast<uint8_t*>(region.buildMask());
    if (!mask) return;
    DibMaskedCopy(m_target, m_origin.x, m_origin.y, newPage, 0, 0, width(), height(),
                  *DibOverPixels(mask, width(), height(), 8));
}

void TransitionCanvas::blendIn(uint8_t alpha) {
    // The loop writes to the rows directly, so the area must first be clipped to both bitmaps.
    // Without an overlap there is no area, and the loop does not run.
    const auto area =
        CopyArea{m_origin.x, m_origin.y, 0, 0, width(), height()}.clipped(m_target.size(), newPage.size());
    for (int32_t y = 0; area && y < area->height; ++y) {
        const uint16_t* from = newPage.row16(area->srcY + y) + area->srcX;
        uint16_t* to = m_target.row16(area->y + y) + area->x;
        for (int32_t x = 0; x < area->width; ++x) to[x] = BlendPixel565(to[x], 255 - alpha, from[x]);
    }
}

void TransitionCanvas::darken(uint8_t alpha) {
    DibFillRect(m_target, m_origin.x, m_origin.y, width(), height(), 0, alpha);
}

}  // namespace kx
