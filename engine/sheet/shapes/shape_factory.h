// Makes drawing objects by their shape type.
#pragma once

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

// White with a thin black line, in no list yet; a picture has neither. Null for a type that has no outline,
// and for charts, which their own code makes.
std::unique_ptr<xlsShapeBase> ShapeFactory(int32_t shapeType, xlsSheet& sheet);

}  // namespace kx::sheet
