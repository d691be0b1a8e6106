// Converts the outlines of shapes (shape_outline.h) to painter paths and polygons.
#pragma once

#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

class RasterPainter;
struct ShapeItem;

// The points of a path, scaled from the size of the shape to a box of pixels. What is filled is at least a
// pixel wide and high, so that thin bars are seen.
std::vector<ShapePoint> toDevicePoints(const ShapeItem& shape, const OutlinePath& path, const VxRect& box);

// Adds the path, with the converted `points`, to the recorded path of the painter. Straight edges are rounded
// to whole pixels, so that they are sharp; curves and figures with finer edges are exact.
void buildShapePath(RasterPainter& painter, const OutlinePath& path, std::vector<ShapePoint> points);

// Returns the filled area of the shape as polygons, or all of its lines if nothing is filled. In twips from
// the top left corner of its box, including its rotation. Curves are converted to lines. Figures that are
// only drawn onto others are omitted.
std::vector<std::vector<VxPoint>> getOutlinePoints(const ShapeItem& shape);

// Whether most points of the figure are inside the polygon.
bool liesWithin(std::span<const VxPoint> figure, std::span<const VxPoint> polygon);

}  // namespace kx
