// Draws the text of text-effect shapes as outlines that are bent into the shape's form.
//
// One renderer draws one shape: set it up, then draw the shadow, if there is one, and the text.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/common/geometry.h"

namespace kx {

class RasterPainter;
struct ShapeItem;
class TextEffectPainter;

class ShapeTextRenderer {
public:
    ShapeTextRenderer();
    ~ShapeTextRenderer();

    // Lays the text of the shape out in a box of the painter, in pixels. False when it has no outline.
    bool setup(RasterPainter& painter, const VxRect& box, const ShapeItem& shape, int32_t dpi, int32_t zoom);
    // With the painter's pen and brush.
    bool draw(RasterPainter& painter, bool isShadow);

private:
    std::unique_ptr<TextEffectPainter> m_effectPainter;
};

}  // namespace kx
