// Draws shapes with their fill, outline and picture. The painter is afterwards as it was, also when a picture
// cannot be decoded, and no other task runs meanwhile. Their shadows are drawn apart: shape_shadow.h.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
class RasterPainter;
struct ShapeItem;

// Where the shape goes on the bitmap, whatever its own box says. Lines and shadows are as large as the zoom
// makes them.
struct ShapePlace {
    VxRect box;  // pixels, before the shape is turned
    int32_t dpi = 96;
    int32_t zoom = 100;  // percent

    // Of a box on a page whose corner is at `offset`.
    static ShapePlace onPage(const VxRect& twips, int32_t dpi, int32_t zoom, VxPoint offset = {});
};

// Null for none. Encoded pictures are decoded at the size that they are shown at.
struct ShapePictures {
    EngineBitmap* fill = nullptr;
    EngineBitmap* frame = nullptr;  // of a picture frame
};

void DrawShape(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
               const ShapePictures& pictures = {});

}  // namespace kx
