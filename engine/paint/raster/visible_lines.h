// Leaves out what cannot be seen of long lines, because computing the outline of a line costs much more than
// looking where it is. What remains has the same pixels.
#pragma once

#include <agg_trans_affine.h>

#include "engine/common/geometry.h"
#include "engine/paint/paint_path.h"

namespace kx {

// The bounds of an area of the page in the coordinates before the transform (null for none).
agg::rect_d BoundsBefore(const agg::trans_affine* turn, const VxRect& area, double margin);

// The parts of the path's open lines near the visible area. `reach` is how far the pen paints beyond the
// line. Closed figures stay whole.
PaintPath VisibleLines(PaintPath& path, const VxRect& visible, double reach, const agg::trans_affine* turn);

}  // namespace kx
