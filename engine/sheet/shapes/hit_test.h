// Whether a point lies on a drawing object, or a finger there reaches it (xlsShapeBase::kHitTolerance).
// Frames and points are pixels, the point as it is seen. Without `inside` only the edges count.
#pragma once

#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

bool hitTestFrameEdge(const xlsShapeBase& shape, const SheetRect& frame, VxPoint point, bool inside);
bool hitTestOutline(const xlsShapeBase& shape, const SheetRect& frame, VxPoint point, bool inside);

}  // namespace kx::sheet
