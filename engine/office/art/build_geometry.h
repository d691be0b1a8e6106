// Writes an outline as the vertices and segments of a shape: the inverse of apply_geometry.h.
#pragma once

#include "engine/office/art/property_table.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx::art {

// The outline is that of a shape of this size, in twips. Points after the 65,535 that an array can have are
// left out.
void WriteCustomGeometry(CShapePropTable& table, const ShapeOutline& outline, int32_t width, int32_t height);

// For a preset with such an outline. Without it other programs place the text by the usual outline of its
// type.
void WriteTextRectangle(CShapePropTable& table, const ShapeRect& text);

}  // namespace kx::art
