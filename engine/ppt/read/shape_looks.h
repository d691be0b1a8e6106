// Converts the properties of an OfficeArt shape to the outline, fill, line and effects of a slide's shape.
#pragma once

#include "engine/ppt/model/shape.h"
#include "engine/ppt/read/slide_context.h"

namespace kx::ppt {

// Includes the properties inherited from its master shape, if it has one, and resolves scheme colours.
art::CShapePropTable readShapeProperties(const art::COfficeArtShape& shape,
                                         const art::COfficeArtShape* master, const ColorScheme& scheme);

ShapeFillFormat readFill(const art::CShapePropTable& table, int32_t shapeType, const PptSourceFile& document);
// The shape's type must be set.
void convertShapeProperties(const art::CShapePropTable& table, const PptSourceFile& document,
                            SlideShape& shape);
// Everything except the paragraphs.
ShapeTextFormat readTextBox(const art::CShapePropTable& table);

}  // namespace kx::ppt
