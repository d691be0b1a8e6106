// The preset shapes of XLS files as those of DrawingML, which measure otherwise and in a few cases lie
// otherwise in their frame.
#pragma once

#include "engine/sheet/shapes/shape_base.h"

namespace kx::xlsx::writer {

// A copy of the object that is the nearest preset of DrawingML. Null for one that needs no
// change, and where none is near.
std::unique_ptr<sheet::xlsShapeBase> InDrawingUnits(const sheet::xlsShapeBase& object);

}  // namespace kx::xlsx::writer
