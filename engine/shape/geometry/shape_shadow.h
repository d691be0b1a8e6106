// The shadows of the word processor's shapes, which fall as their style says: beside the shape, twice,
// skewed, in perspective, or as an embossed edge.
#pragma once

namespace kx {

class RasterPainter;
struct ShapeItem;
struct ShapePlace;

// Call it before the shape is drawn. The painter is afterwards as it was.
void drawShadowStyle(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place);

}  // namespace kx
