// The shadows of shapes. Call these before the shape is drawn; they do nothing for one without a shadow, and
// leave the painter as it was.
#pragma once

#include "engine/shape/geometry/shape_draw.h"

namespace kx {

// The scale and origin of a ShapeShadowFormat are this many times those of its file.
constexpr double kShadowFactorScale = 2.5;

// As slides and other pages of objects show it: a copy in the shadow's colour, beside the shape.
void DrawShapeShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                     const ShapePictures& pictures = {});

// As the word processor shows it: by its type and style beside the shape, twice, skewed, in perspective, or
// as an embossed edge.
void drawShadowStyle(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place);

}  // namespace kx
