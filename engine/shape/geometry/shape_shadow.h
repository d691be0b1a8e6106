// Draws the shadows of shapes. These functions must be called before the shape is drawn; they do nothing if
// it has no shadow, and restore the state of the painter.
#pragma once

#include "engine/common/numbers.h"
#include "engine/shape/geometry/shape_draw.h"

namespace kx {

struct ShapeShadowFormat;

// The factor between the scale and origin in files and those in ShapeShadowFormat.
constexpr double kShadowFactorScale = 2.5;
inline int32_t ToShadowFactor(double factor) { return ToInt(factor * 65536 * kShadowFactorScale); }

// How much larger a shadow is than its shape, and how far it leans: to the right for each step down, and down for each
// step to the right. Their origin is the point that both have in common, from the centre of the shape in parts of its
// size. One in perspective has none of this.
struct ShadowScale {
    double x = 1;
    double y = 1;
    double slantX = 0;
    double slantY = 0;
    double originX = 0;
    double originY = 0;

    friend bool operator==(const ShadowScale&, const ShadowScale&) = default;
};
ShadowScale ScaleOf(const ShapeShadowFormat& shadow);

// For slides and other pages of objects: an offset copy in the colour of the shadow, scaled and slanted.
void DrawShapeShadow(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                     const ShapePictures& pictures = {});

// For the word processor: depending on type and style an offset, double, skewed or perspective shadow, or an
// embossed edge.
void drawShadowStyle(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place);

}  // namespace kx
