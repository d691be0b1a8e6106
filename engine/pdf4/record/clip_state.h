// How the clip of a page narrows while it is recorded. Level rectangles cost nothing; only other outlines are
// kept as paths.
#pragma once

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

// The matrix leads from the path to base units.
void ClipToPath(ItemClip& clip, CanvasPath path, const CanvasMatrix& matrix);
void ClipToStroke(ItemClip& clip, CanvasPath path, const CanvasMatrix& matrix, StrokeStyle stroke);

bool IsSameClip(const ItemClip& a, const ItemClip& b);

}  // namespace kx::pdf
