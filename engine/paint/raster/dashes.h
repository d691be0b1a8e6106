// Dashed lines. Only the visible parts of a line are cut into dashes, for a file may hold lines of any
// length. Where there would be hundreds of thousands of them the line stays whole.
#pragma once

#include <agg_trans_affine.h>

#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/paint/paint_path.h"

namespace kx {

// The dashes of a path, each a line of its own. `pattern` holds the lengths of dash, gap, dash, gap..., and
// starts anew with each figure, `phase` after its beginning. `visible` is the part of the page that counts,
// `turn` (or null) leads there.
PaintPath CutIntoDashes(PaintPath& path, std::span<const double> pattern, const VxRect& visible,
                        const agg::trans_affine* turn, double phase = 0);

}  // namespace kx
