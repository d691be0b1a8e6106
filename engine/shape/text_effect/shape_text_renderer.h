// Draws the text of text-effect shapes as outlines that are bent into the shape's form.
//
// One renderer draws one shape: set it up, then draw the shadow, if there is one, and the text. The painter's
// state turns and mirrors both.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/shape/text_effect/text_outline.h"

namespace kx {

class RasterPainter;
struct ShapeItem;

class ShapeTextRenderer {
public:
    // Fits the text of the shape, which must outlive the renderer, into a box of pixels. False when it has no
    // outline.
    bool setup(const VxRect& box, const ShapeItem& shape, int32_t dpi, int32_t zoom);
    // With the painter's pen and brush.
    void draw(RasterPainter& painter) const;
    // In the shadow's colours.
    void drawShadow(RasterPainter& painter) const;

private:
    template <typename Map>
    void recordPath(RasterPainter& painter, Map map) const;
    template <typename Map>
    void fillCopy(RasterPainter& painter, uint32_t color, Map map) const;
    void fillCopyAt(RasterPainter& painter, uint32_t color, VxPoint twips) const;
    OutlinePoint projectShadow(OutlinePoint point) const;

    const ShapeItem* m_shape = nullptr;
    TextOutline m_outline;  // in pixels of the painter
    VxRect m_box;
    double m_pixelsPerTwip = 0;
};

}  // namespace kx
