// Draws text-effect shapes (types 136 to 175): text that is bent into the shape's form, with its fill and
// line.
#pragma once

#include "engine/shape/geometry/shape_tools.h"

namespace kx {

// False when the text has nothing to be seen.
bool renderTextEffect(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
                      const ShapePictures& pictures, ShapePass pass);

}  // namespace kx
