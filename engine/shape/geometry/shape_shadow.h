// Draws the shadows of shapes. These functions must be called before the shape is drawn; they do nothing if
// it has no shadow, and restore the state of the painter.
#pragma once

#include "engine/shape/geometry/shape_draw.h"

namespace kx {

// The factor between the scale and origin in files and those in ShapeShadowFormat.
constexpr double kShadowFactorScale = 2.5;

// For slides and other pages of objects: an offset copy in the colour of the shadow.
void DrawShapeShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                     const ShapePictures& pictures = {});

// For the word processor: depending on type and style an offset, double, skewed or perspective shadow, or an
// embossed edge.
void drawShadowStyle(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place);

}  // namespace kx
