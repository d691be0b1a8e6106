// Converts the properties of a shape to the word processor's fills, lines, shadows and 3-D effects. Missing
// properties get the default of the format.
#pragma once

#include <cstdint>

#include "engine/image/bitmap/image_attributes.h"
#include "engine/office/art/property_table.h"
#include "engine/office/art/shape_codes.h"

namespace kx {
class CPresetShape;
struct CDrawAttr;
struct CFillAttr;
struct CStrokeAttr;
}  // namespace kx

namespace kx::art {

// As 0x00BBGGRR. An OfficeArtCOLORREF may refer to another colour of the shape, made darker or lighter.
uint32_t ResolveColor(const CShapePropTable& table, Property id);

// For a pattern or a picture it sets only the kind, since these need the blip (apply_shape.h).
void ApplyFillProperties(const CShapePropTable& table, int32_t shapeType, CFillAttr& fill);
void ApplyLineProperties(const CShapePropTable& table, int32_t shapeType, CStrokeAttr& line);
void ApplyShadowProperties(const CShapePropTable& table, CDrawAttr& target);
// The perspective, the extruded object and its scene.
void Apply3DProperties(const CShapePropTable& table, CPresetShape& target);

ImageAttributes ReadPictureAttributes(const CShapePropTable& table);
// The lines of a text effect, separated as in the model.
std::u16string ReadEffectText(const CShapePropTable& table);
Arrowhead ReadArrowhead(const CShapePropTable& table, const ArrowProperties& ids);
// Arrowhead::size. Width and length are 0 to 2.
uint8_t ArrowSizeCode(uint32_t width, uint32_t length);

}  // namespace kx::art
