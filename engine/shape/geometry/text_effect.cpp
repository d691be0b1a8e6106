#include "engine/shape/geometry/text_effect.h"

#include "engine/shape/text_effect/shape_text_renderer.h"

namespace kx {

bool renderTextEffect(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                      const ShapePictures& pictures, ShapePass pass) {
    ShapeTextRenderer renderer;
    if (!renderer.setup(place.box, shape, place.dpi, place.zoom)) return false;
    ShapeTools tools(painter, shape, place, pictures, pass);
    // Half of the line width is inside the letters, and would fill thin ones, as parallel lines would.
    tools.pen.width = tools.pen.effectiveWidth = std::max(tools.pen.width / 2, 1);
    tools.pen.kind = LineKind::single;
    if (pass == ShapePass::shadow) {
        renderer.drawShadow(painter);
    } else {
        renderer.draw(painter);
    }
    return true;
}

}  // namespace kx
