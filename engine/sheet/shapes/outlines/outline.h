// The outlines of the preset shapes on sheets. Those of XLS files, which measure their adjust values in a
// square, are the tables of this folder; those of XLSX files are the presets of DrawingML
// (engine/shape/preset).
#pragma once

#include "engine/shape/geometry/shape_adjusts.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx::sheet {

// In a frame of this size. Without paths for a type that has none.
ShapeOutline outlineOfType(int32_t shapeType, const ShapeAdjusts& adjusts, double width, double height);
// Line callouts whose box is no part of their line.
bool isCalloutWithoutBorder(int32_t shapeType);
// The bounds of the whole ellipse of an XLS file's arc in a frame of this size.
ShapeRect ellipseOfArc(const ShapeAdjusts& adjusts, double width, double height);
// The inverse: the frame of the arc, within an ellipse of this size.
ShapeRect sectorOfArc(const ShapeAdjusts& adjusts, double width, double height);

}  // namespace kx::sheet
