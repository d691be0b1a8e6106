// Writes fills, lines, shadows and 3-D effects as the properties of a shape: the exact inverse of
// apply_looks.h.
#pragma once

#include "engine/office/art/property_table.h"

namespace kx {
class CPresetShape;
struct CFillAttr;
struct CShapeAttr;
struct ImageAttributes;
struct ShapeLineFormat;
}  // namespace kx

namespace kx::art {

// `blip` is the index of its pattern or picture. Without one a pattern is replaced by its colour, and a
// picture by no fill.
void WriteFillProperties(CShapePropTable& table, const CFillAttr& fill, uint32_t blip = 0,
                         bool isTiled = false);
void WriteLineProperties(CShapePropTable& table, const ShapeLineFormat& line);
void WriteShadowProperties(CShapePropTable& table, const CShapeAttr& shadow);
// The perspective, the extruded object and its scene.
void Write3DProperties(CShapePropTable& table, const CPresetShape& shape);
// Cropping, brightness, contrast and similar attributes.
void WritePictureAttributes(CShapePropTable& table, const ImageAttributes& look);
// Effects without a property in the format. A picture with any of them is stored with the effects applied.
bool HasDrawnEffects(const ImageAttributes& look);

}  // namespace kx::art
