#include "engine/shape/geometry/text_effect.h"

#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/shape/text_effect/shape_text_renderer.h"

namespace kx {

void renderTextEffect(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                      const ShapePictures& pictures, ShapePass pass) {
    const ShapeTools tools(painter, shape, place, pictures, pass);
    try {
        ShapeTextRenderer renderer;
        if (renderer.setup(painter, place.box, shape, place.dpi, place.zoom) &&
            renderer.draw(painter, pass == ShapePass::shadow))
            return;
    } catch (const EngineError&) {
        NoteCaughtError("text effect");
    }
    Status().error = kStatusPictureFailed;
}

}  // namespace kx
