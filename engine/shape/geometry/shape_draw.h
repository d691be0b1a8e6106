// Draws shapes with their fill, outline and picture. The painter is afterwards as it was, also when a picture
// cannot be decoded, and no other task runs meanwhile.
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
};

// Null for none. Those that are still encoded are decoded as large as they are seen.
struct ShapePictures {
    EngineBitmap* fill = nullptr;
    EngineBitmap* frame = nullptr;  // of a picture frame
};

void DrawShape(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
               const ShapePictures& pictures = {});

// Its shadow, if it has one: a copy of its form in the shadow's colour, beside it. Call it first.
void DrawShapeShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                     const ShapePictures& pictures = {});

}  // namespace kx
