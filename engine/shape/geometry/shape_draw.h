// Draws shapes with their fill, outline and picture. The state of the painter is restored afterwards, and the
// functions do not yield. Shadows are drawn separately: shape_shadow.h.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
class RasterPainter;
struct ShapeItem;

// The position of a shape on the bitmap, which replaces its own box. The zoom determines the size of lines
// and shadows.
struct ShapePlace {
    VxRect box;  // pixels, before rotation
    int32_t dpi = 96;
    int32_t zoom = 100;  // percent

    // Converts a box on a page whose corner is at `offset`.
    static ShapePlace onPage(const VxRect& twips, int32_t dpi, int32_t zoom, VxPoint offset = {});
};

// The pictures of a shape; null for none. Encoded pictures are decoded at the displayed size.
struct ShapePictures {
    EngineBitmap* fill = nullptr;
    EngineBitmap* frame = nullptr;  // the picture of a picture frame
};

void DrawShape(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
               const ShapePictures& pictures = {});

}  // namespace kx
