// Draws the text of text-effect shapes as warped outlines.
//
// One renderer draws one shape: call setup, then draw the shadow, if there is one, and the text. Rotation and
// mirroring are those of the painter's state.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/shape/text_effect/text_outline.h"

namespace kx {

class RasterPainter;
struct ShapeItem;

class ShapeTextRenderer {
public:
    // Fits the text of the shape, which must outlive the renderer, to a box of pixels. Returns false if it
    // has no outline.
    bool setup(const VxRect& box, const ShapeItem& shape, int32_t dpi, int32_t zoom);
    // Uses the pen and brush of the painter.
    void draw(RasterPainter& painter) const;
    // Uses the colours of the shadow.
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
