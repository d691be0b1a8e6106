// Makes drawing objects by their shape type.
#pragma once

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

// Filled white with a thin black line (a picture has neither), and not in a list yet. Null for a type that
// has no outline, and for charts, which chart code creates.
std::unique_ptr<xlsShapeBase> ShapeFactory(int32_t shapeType, xlsSheet& sheet);

}  // namespace kx::sheet
