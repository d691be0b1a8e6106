// Draws pictures rotated, mirrored and clipped by any combination of rectangles, using Canvas. For unrotated
// drawing use stretch_draw.h, which produces the same pixels.
//
// A blitter draws into one target of 16 or 32 bits. The functions return false, and draw nothing, for sizes
// of 0, for unsupported sources, and if memory is short.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"
#include "platform/canvas/canvas.h"

namespace kx {

// A negative size extends to the left or up from the corner. If only one of source and destination is
// negative in a direction, the picture is mirrored.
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
    // In degrees, clockwise about the centre of the destination.
    void setAngle(int32_t angle) { m_angle = angle; }

    // 16 and 32 bits, and with a mask 8 bits too.
    static bool supports(int32_t bitCount, bool hasMask);

    // Clips the rectangle to the source, and stretches it over the whole destination.
    bool stretchClamped(const BlitRect& to, const PixelBlockPtr& source, const BlitRect& from,
                        const PixelBlockPtr& mask = nullptr);
    // At its own size.
    bool copy(int32_t x, int32_t y, const PixelBlockPtr& source, const BlitRect& from,
              const PixelBlockPtr& mask = nullptr);
    // Fills the rectangle, or the whole target, with tiles of the source.
    bool fillWithBitmap(const PixelBlockPtr& source, const VxRect* rect = nullptr);

private:
    Canvas prepareCanvas(const VxRect& drawn, bool mirrorX, bool mirrorY) const;

    PixelBlockPtr m_target;
    std::vector<Clip> m_clips;
    int32_t m_angle = 0;
};

// Returns a 32-bit picture of this part of the source, with the mask as its opacity. Null if the part is
// outside of either, or if memory is short.
PixelBlockPtr PremultiplyWithMask(const PixelBlock& source, const PixelBlock& mask, const VxRect& part);

}  // namespace kx
