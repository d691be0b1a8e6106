// The effects of PageTransition, and the canvas that they draw on.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/paint/clip_region.h"

namespace kx {

// The area of the slide on the display. Coordinates are relative to the slide, rectangles exclude their right
// and bottom edges, and drawing is clipped to the slide.
class TransitionCanvas {
public:
    // The bitmaps must be RGB 565, have the same size, and outlive the canvas.
    TransitionCanvas(PixelBlock& target, VxPoint origin, const PixelBlock& newPage, PixelBlock& oldPage)
        : newPage(newPage), oldPage(oldPage), m_target(target), m_origin(origin) {}

    const PixelBlock& newPage;
    PixelBlock& oldPage;
    // The order of pieces for effects with a random order; created by the first frame.
    std::vector<int32_t> order;

    int32_t width() const { return newPage.width; }
    int32_t height() const { return newPage.height; }
    VxRect bounds() const { return newPage.bounds(); }

    // Draws a part of the new page at its final position.
    void reveal(const VxRect& part) { show(newPage, {}, part); }
    void reveal(ClipRegion& region);
    // Draws a bitmap moved by `shift`, clipped to the rectangle.
    void show(const PixelBlock& picture, VxPoint shift, const VxRect& within);
    // `alpha` is out of 255.
    void blendIn(uint8_t alpha);
    void darken(uint8_t alpha);

private:
    PixelBlock& m_target;
    VxPoint m_origin;
};

struct TransitionEffect {
    uint32_t code;
    int32_t (*countFrames)(PixelSize page);
    // The first frame is 0. After the last one the whole new page is drawn.
    void (*drawFrame)(TransitionCanvas& canvas, int32_t frame);
    uint32_t interval = 0;  // the minimum time between two frames, in microseconds
};
extern const std::span<const TransitionEffect> kCopyEffects;
extern const std::span<const TransitionEffect> kShapeEffects;

template <int32_t count>
int32_t Frames(PixelSize) {
    return count;
}

}  // namespace kx
