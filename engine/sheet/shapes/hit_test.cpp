/*
 * Turns the point back into the unrotated frame with toLocal, then measures its distance to the
 * frame or to the outline's line segments. Both tests allow the same tolerance.
 */
#include "engine/sheet/shapes/hit_test.h"

#include <cmath>

#include "engine/common/finger_reach.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/shape/geometry/shape_path.h"

namespace kx::sheet {

namespace {

int32_t Tolerance() { return FingerReach(xlsShapeBase::kHitTolerance); }

bool hitTestSegment(VxPoint from, VxPoint to, VxPoint point) {
    // The factor 1.0 makes these doubles before the subtraction, so distant points cannot
    // overflow.
    const double dx = 1.0 * to.x - from.x, dy = 1.0 * to.y - from.y;
    const double x = 1.0 * point.x - from.x, y = 1.0 * point.y - from.y;
    // The nearest place on the segment, as a fraction of its length. From (0, 0) to (10, 0), the
    // point (14, 3) gives 1.4, limited to 1, and so a distance of 5. A segment without length
    // would divide by zero.
    const double along = from == to ? 0 : std::clamp((x * dx + y * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - along * dx, y - along * dy) <= Tolerance();
}

}  // namespace

bool hitTestFrameEdge(const xlsShapeBase& shape, const SheetRect& frame, VxPoint point, bool inside) {
    const auto [x, y] = shape.toLocal(frame, point);
    SheetRect outer = frame, inner = frame;
    outer.inflate(Tolerance(), Tolerance());
    inner.inflate(-Tolerance() - 1, -Tolerance() - 1);
    return outer.containsPoint(x, y) && (inside || !inner.containsPoint(x, y));
}

bool hitTestOutline(const xlsShapeBase& shape, const SheetRect& frame, VxPoint point, bool inside) {
    VxPoint local = shape.toLocal(frame, point);
    // Outlines start at 0, 0, not at the frame's corner.
    local -= {frame.x, frame.y};
    ShapeItem item(shape.kind);
    item.geometry = shape.buildOutline(frame.width, frame.height);
    const bool isClosed = std::ranges::any_of(item.geometry.outline().paths, [](const OutlinePath& path) {
        return path.stroked && std::ranges::count(path.commands, PathCommand::close) > 0;
    });
    for (const std::vector<VxPoint>& figure : getOutlinePoints(item)) {
        // With `inside`, a point within any one figure is enough.
        if (inside && liesWithin({&local, 1}, figure)) return true;
        if (isClosed && hitTestSegment(figure.back(), figure.front(), local)) return true;
        for (size_t i = 1; i < figure.size(); ++i) {
            if (hitTestSegment(figure[i - 1], figure[i], local)) return true;
        }
    }
    return false;
}

}  // namespace kx::sheet
