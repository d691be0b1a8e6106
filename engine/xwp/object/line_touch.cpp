/*
 * Decides whether a touch hits a drawing, by one of three tests that isNearDrawing picks. Lines
 * and open shapes are measured against their outline, pen strokes kept as polygon objects against
 * their points, and other frames against their turned box. The first two bring the touched point
 * into the drawing's coordinates instead of moving the drawing.
 */
#include "engine/xwp/object/line_touch.h"

#include <algorithm>
#include <vector>

#include "engine/shape/geometry/shape_path.h"
#include "engine/xwp/drawing/outline_geometry.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"

namespace kx {

static bool IsOpenOutline(const CPresetShape& shape, const VxRect& box) {
    // These tests come first because they need no outline to be built.
    if (std::holds_alternative<std::monostate>(shape.m_Geometry) || shape.m_Fill.isVisible()) return false;
    const ShapeItem item = shape.toShapeItem(box);
    // One closed path is enough to give the shape an inside.
    return std::ranges::none_of(item.geometry.outline().paths, [](const OutlinePath& path) {
        return std::ranges::find(path.commands, PathCommand::close) != path.commands.end();
    });
}

bool isLineOrStroke(const CFrame& frame) {
    const CPresetShape* shape = frame.m_pShapeAttr.get();
    // Text rules out an open outline, but a line stays a line with it.
    return shape && !frame.m_bPictureFrame &&
           (shape->isLine() || (frame.isPlainTextEmpty() && IsOpenOutline(*shape, frame.m_rcFrame)));
}

// The outline is that before the shape is mirrored.
static bool IsNearOutline(const CPresetShape& shape, const VxRect& box, VxPoint point, int32_t reach) {
    const ShapeItem item = shape.toShapeItem(box);
    const VxPoint centre = box.center();
    // Mirrors the point about the centre: with that at 100, 130 becomes 70.
    if (shape.m_bFlipH) point.x = WrapSub(centre.x, WrapSub(point.x, centre.x));
    if (shape.m_bFlipV) point.y = WrapSub(centre.y, WrapSub(point.y, centre.y));
    // Outline points count from the corner of the item's box, not of the page.
    point -= item.box.topLeft();
    return std::ranges::any_of(getOutlinePoints(item), [&](const std::vector<VxPoint>& line) {
        return IsPointNearPolyline(line, point, reach);
    });
}

bool isNearDrawing(const CFrame& frame, VxPoint point, int32_t reach) {
    if (isLineOrStroke(frame)) return IsNearOutline(*frame.m_pShapeAttr, frame.m_rcFrame, point, reach);
    const int32_t angle = getSeenAngle(frame);
    const VxPoint centre = frame.m_rcFrame.center();
    // A thick stroke is hit across its whole width: with a reach of 40 and a width of 150, 75
    // counts.
    if (const auto* stroke = dynamic_cast<const CPolygonObject*>(frame.getDrawObject()))
        return IsPointNearPolyline(stroke->scaleToRect(frame.m_rcFrame), RotatePoint(-angle, centre, point),
                                   std::max(reach, stroke->m_Stroke.width / 2));
    VxRect box = frame.m_rcFrame;
    box.inflate(reach, reach);
    return IsPointInRotatedRect(point, box, angle, centre);
}

}  // namespace kx
