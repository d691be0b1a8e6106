// From the properties of an OfficeArt shape to the form and the looks of a slide's shape.
#pragma once

#include "engine/ppt/model/shape.h"
#include "engine/ppt/read/slide_context.h"

namespace kx::ppt {

constexpr bool IsBooleanSet(art::Property id) { return (static_cast<uint16_t>(id) & 0x3F) == 0x3F; }

// With what it leaves to its master shape, where it has one, and with the colours of the scheme.
art::CShapePropTable readShapeProperties(const art::COfficeArtShape& shape,
                                         const art::COfficeArtShape* master, const ColorScheme& scheme);

ShapeFillFormat readFill(const art::CShapePropTable& table, int32_t shapeType,
                         const PptSourceFile& document);
// The shape has its type.
void convertShapeProperties(const art::CShapePropTable& table, const PptSourceFile& document,
                            SlideShape& shape);
// All but its paragraphs.
ShapeTextFormat readTextBox(const art::CShapePropTable& table);

}  // namespace kx::ppt
