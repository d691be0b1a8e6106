/*
 * Reduces a path to the lines whose bounding boxes touch the visible area, widened by the reach of
 * the pen. The area is first brought into the coordinates of the path, so that the points can be
 * compared without transforming each of them.
 */
#include "engine/paint/raster/visible_lines.h"

#include <algorithm>
#include <array>

namespace kx {

agg::rect_d BoundsBefore(const agg::trans_affine* turn, const VxRect& area, double margin) {
    std::array<double, 4> x = {double(area.left), double(area.right), double(area.left), double(area.right)};
    std::array<double, 4> y = {double(area.top), double(area.top), double(area.bottom), double(area.bottom)};
    // All four corners are needed, because under a rotation any of them can become an extreme.
    for (size_t i = 0; turn && i < 4; ++i) turn->inverse_transform(&x[i], &y[i]);
    return {std::ranges::min(x) - margin, std::ranges::min(y) - margin, std::ranges::max(x) + margin,
            std::ranges::max(y) + margin};
}

static bool IsNear(const agg::rect_d& area, PointD from, PointD to) {
    return std::max(from.x, to.x) >= area.x1 && std::min(from.x, to.x) <= area.x2 &&
           std::max(from.y, to.y) >= area.y1 && std::min(from.y, to.y) <= area.y2;
}

PaintPath VisibleLines(PaintPath& path, const VxRect& visible, double reach, const agg::trans_affine* turn) {
    const agg::rect_d area = BoundsBefore(turn, visible, reach);
    PaintPath kept;
    PointD at(0, 0), next(0, 0);
    bool isDrawing = false;  // the last line that was kept ends at `at`
    path.rewind(0);
    for (unsigned command = path.vertex(&next.x, &next.y); !agg::is_stop(command);
         command = path.vertex(&next.x, &next.y)) {
        // One closed figure is enough to return the whole path, including its open lines.
        if (agg::is_end_poly(command)) return path;
        const bool isKept = !agg::is_move_to(command) && IsNear(area, at, next);
        // After a gap the kept line needs its own start, or it would be joined to the last one
        // kept.
        if (isKept && !isDrawing) kept.move_to(at.x, at.y);
        if (isKept) kept.line_to(next.x, next.y);
        isDrawing = isKept;
        at = next;
    }
    return kept;
}

}  // namespace kx
