// Draws pictures turned, mirrored and clipped by any combination of rectangles, which needs the canvas. For
// upright drawing see stretch_draw.h: it gives the same pixels.
//
// A blitter serves for a few draws into one target of 16 or 32 bits. It answers false, and draws nothing, for
// sizes of 0, for sources that it doesn't support and when memory is short.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas.h"

namespace kx {

// A negative size leads left or up from the corner. When that is so on one side alone, of source and
// destination, the picture is mirrored.
struct BlitRect {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;
};

class RasterBlitter {
public:
    struct Clip {
        VxRect rect;  // ends before its right and bottom
        ClipOperation operation = ClipOperation::intersect;
    };

    // False for null.
    bool attachDib(PixelBlockPtr target);
    void addClip(const Clip& clip) { m_clips.push_back(clip); }
    // Degrees, clockwise about the centre of what is drawn.
    void setAngle(int32_t angle) { m_angle = angle; }

    // 16 and 32 bits, and with a mask 8 bits too.
    static bool supports(int32_t bitCount, bool hasMask);

    // Draws a rectangle of the source, cut to what the source has, over the whole destination.
    bool stretchClamped(const BlitRect& to, const PixelBlockPtr& source, const BlitRect& from,
                        const PixelBlockPtr& mask = nullptr);
    // At its own size.
    bool copy(int32_t x, int32_t y, const PixelBlockPtr& source, const BlitRect& from,
              const PixelBlockPtr& mask = nullptr);
    // Covers the rectangle, or all of the target, with tiles of the source.
    bool fillWithBitmap(const PixelBlockPtr& source, const VxRect* rect = nullptr);

private:
    Canvas prepareCanvas(const VxRect& drawn, bool mirrorX, bool mirrorY) const;

    PixelBlockPtr m_target;
    std::vector<Clip> m_clips;
    int32_t m_angle = 0;
};

// A 32-bit picture of this part of the source, with the mask as its opacity. Null when the part has no inside
// in both, and when memory is short.
PixelBlockPtr PremultiplyWithMask(const PixelBlock& source, const PixelBlock& mask, const VxRect& part);

}  // namespace kx
