// Outlines of shapes (shape_outline.h) on their way to the painter, and as plain polygons.
#pragma once

#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

class RasterPainter;
struct ShapeItem;

// The points of a path, stretched from the shape's own size over a box of pixels.
std::vector<ShapePoint> toDevicePoints(const ShapeItem& shape, const OutlinePath& path, const VxRect& box);

// Adds the path to what the painter has recorded. `points` are where its points go. Straight edges end on
// whole pixels, so that they are sharp; curves are exact.
void buildShapePath(RasterPainter& painter, const OutlinePath& path, std::vector<ShapePoint> points);

// What is filled of the shape, as polygons in twips from the top left corner of its box, turned as the shape
// is; all of its lines when nothing is. Curves become lines. Figures that are only drawn onto others are left
// out.
std::vector<std::vector<VxPoint>> getOutlinePoints(const ShapeItem& shape);

// Whether most points of the figure lie inside the polygon.
bool liesWithin(std::span<const VxPoint> figure, std::span<const VxPoint> polygon);

}  // namespace kx
