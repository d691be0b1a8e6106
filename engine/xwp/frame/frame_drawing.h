// What frames and their parts need to draw themselves: the painter, and how the page lies on its bitmap.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class RasterPainter;

struct CDrawParams {
    int32_t dpiX = 300;
    int32_t dpiY = 300;
    int32_t zoom = 100;  // percent
    // Pixels.
    VxPoint pageOrigin;
    VxPoint scroll;

    // A place on the page; without the page's origin, one among pages that all begin at 0.
    VxPoint toView(VxPoint twips, bool withPageOrigin = true) const {
        VxPoint pixels(TwipsToPixels(twips.x, dpiX, zoom), TwipsToPixels(twips.y, dpiY, zoom));
        if (withPageOrigin) pixels += pageOrigin;
        return pixels -= scroll;
    }
    VxRect toView(const VxRect& twips, bool withPageOrigin = true) const {
        return {toView(twips.topLeft(), withPageOrigin),
                toView(VxPoint(twips.right, twips.bottom), withPageOrigin)};
    }
};

struct FrameDrawing {
    RasterPainter& painter;
    CDrawParams view;
};

}  // namespace kx
