// Draws text-effect shapes (types 136 to 175): text warped to the shape, with its fill and line.
#pragma once

#include "engine/shape/geometry/shape_tools.h"

namespace kx {

// Returns false if the text has no visible characters.
bool renderTextEffect(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                      const ShapePictures& pictures, ShapePass pass);

}  // namespace kx
