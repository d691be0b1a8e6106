// Draws shapes with their fill, outline, picture and shadow.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
class RasterPainter;
class ShapeGeometry;

// The shape fills this box before it is turned. Lines are as wide as the zoom makes them.
struct ShapePlace {
    VxRect box;  // pixels
    int32_t dpi = 96;
    int32_t zoom = 100;  // percent
};

// Null for none.
struct ShapePictures {
    EngineBitmap* fill = nullptr;
    EngineBitmap* frame = nullptr;  // of a picture frame
};

enum class ShapePass : uint8_t { shape, shadow };

// The painter is afterwards as it was.
void DrawShape(RasterPainter& painter, ShapeGeometry& shape, const ShapePlace& place,
               const ShapePictures& pictures, ShapePass pass);

}  // namespace kx
