// Divides lines into dashes, but only their visible parts, because files may contain lines of any length. If
// there would be hundreds of thousands of dashes, the line is solid.
#pragma once

#include <agg_trans_affine.h>

#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/paint/paint_path.h"

namespace kx {

// Returns the dashes as separate lines. `pattern` has the lengths of dash, gap, dash, gap..., and restarts
// with each figure at the offset `phase`. `visible` is the visible part of the page; `turn` (may be null)
// converts the path to the page.
PaintPath CutIntoDashes(PaintPath& path, std::span<const double> pattern, const VxRect& visible,
                        const agg::trans_affine* turn, double phase = 0);

}  // namespace kx
