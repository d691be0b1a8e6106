// Intersects the current clip while a page is recorded. Axis-aligned rectangles only reduce the clip box;
// other outlines are kept as paths.
#pragma once

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

// The matrix converts the units of the path to base units.
void ClipToPath(ItemClip& clip, CanvasPath path, const CanvasMatrix& matrix);
void ClipToStroke(ItemClip& clip, CanvasPath path, const CanvasMatrix& matrix, StrokeStyle stroke);

bool IsSameClip(const ItemClip& a, const ItemClip& b);

}  // namespace kx::pdf
