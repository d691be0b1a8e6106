// Draws scaled pictures into an RGB 565 block, through their masks.
//
// Shrinking averages the source pixels, enlarging interpolates between them. Clipping does not change the
// remaining pixels. Rectangles exclude their right and bottom edges; sizes below 1 draw nothing. Masks have
// the size of their picture.
#pragma once

#include <cstdint>
#include <utility>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

// Draws `part` of the source scaled to `image`, clipped to `clip`.
void DibStretchDraw(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                    const VxRect& part, const PixelBlock* mask = nullptr);
// The same with the whole source.
void DibDrawScaled(PixelBlock& target, const VxRect& image, const VxRect& clip, const PixelBlock& source,
                   const PixelBlock* mask = nullptr);

// The same with up to two clip rectangles, of which either may be null. Their common area is drawn only once.
void DibDrawScaledClip2(PixelBlock& target, const VxRect& image, const VxRect* clip1, const VxRect* clip2,
                        const PixelBlock& source, const PixelBlock* mask = nullptr);

// While one exists, these functions take the nearest pixels, in a tenth of the time. For the pictures that
// are seen while fingers zoom, and for nothing that is kept. No other task may run meanwhile.
class RoughScaling {
public:
    // Off: for what is made to be kept meanwhile.
    explicit RoughScaling(bool isOn = true) : m_before(std::exchange(s_isOn, isOn)) {}
    ~RoughScaling() { s_isOn = m_before; }
    RoughScaling(const RoughScaling&) = delete;
    RoughScaling& operator=(const RoughScaling&) = delete;

    static bool isOn() { return s_isOn; }

private:
    static inline bool s_isOn = false;
    const bool m_before;
};

}  // namespace kx
