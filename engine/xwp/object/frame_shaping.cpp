/*
 * Computes where frames end up when they are moved, resized, rotated or snapped to a grid, and
 * applies such a result to a frame. In a resize, sizeFromDragPoint turns a finger position into a
 * size, rotatedResizeRect turns that into a rectangle, and reshapeFrame gives it to the frame.
 * Mirroring travels along as a negative size and then as a rectangle with swapped sides, until
 * reshapeFrame replaces it by flips. Groups are handled by recursion into their members.
 */
#include "engine/xwp/object/frame_shaping.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_room.h"

namespace kx {

namespace {

// The side of the centre on which a handle is: -1, 0 or 1 along each axis.
VxPoint SideOf(FrameHandle handle) {
    using enum FrameHandle;
    const bool isLeft = handle == left || handle == topLeft || handle == bottomLeft;
    const bool isRight = handle == right || handle == topRight || handle == bottomRight;
    const bool isTop = handle == top || handle == topLeft || handle == topRight;
    const bool isBottom = handle == bottom || handle == bottomLeft || handle == bottomRight;
    return {isRight - isLeft, isBottom - isTop};
}

// For 100 to 300 and a new size of 100, the start is 100 with the left side fixed, 200 with the
// right one fixed, and 150 with the centre fixed.
int32_t StartOfResized(int32_t start, int32_t end, int32_t fixedSide, int32_t size) {
    return fixedSide < 0 ? start : fixedSide > 0 ? end - size : start + (end - start - size) / 2;
}

// Negative once the finger has crossed the fixed side: for 100 to 300 with the left side fixed, a
// finger at 80 gives -20. An axis without a fixed side keeps its size.
int32_t SizeUpTo(int32_t start, int32_t end, int32_t fixedSide, int32_t finger) {
    return fixedSide < 0 ? finger - start : fixedSide > 0 ? end - finger : end - start;
}

// A frame that is already outside of the area is not moved back, but cannot move further out.
int32_t ClampShift(int32_t shift, int32_t start, int32_t end, int32_t low, int32_t high) {
    // The lower limit is at most 0 and the upper one at least 0, so the range is valid even for a
    // frame larger than the area, which then cannot move at all.
    return std::clamp(shift, std::min(low - start, 0), std::max(high - end, 0));
}

// With a step of 100, a place of 130 shifts by -30 and one of 170 by 30, or by -70 if the far edge
// would pass the limit. A tie goes up. The step must not be 0.
int32_t SnapShift(int32_t place, int32_t farEdge, int32_t step, int32_t limit) {
    if (place < 1 || place % step == 0) return 0;
    const int32_t down = place % step, up = step - down;
    return down < up || farEdge + up > limit ? -down : up;
}

}  // namespace

FrameHandle OppositeHandle(FrameHandle handle) {
    using enum FrameHandle;
    constexpr FrameHandle kPairs[][2] = {
        {left, right}, {top, bottom}, {topLeft, bottomRight}, {topRight, bottomLeft}};
    for (const auto& [one, other] : kPairs) {
        if (handle == one || handle == other) return handle == one ? other : one;
    }
    // The rotation handle ends here too, and for the callers this means a fixed centre.
    return none;
}

bool IsCornerHandle(FrameHandle handle) { return SideOf(handle).x != 0 && SideOf(handle).y != 0; }

VxRect rotatedResizeRect(const VxRect& rect, int32_t degrees, FrameHandle fixed, VxPoint size) {
    const VxPoint side = SideOf(fixed);
    const VxPoint corner(StartOfResized(rect.left, rect.right, side.x, size.x),
                         StartOfResized(rect.top, rect.bottom, side.y, size.y));
    VxRect resized(corner, VxPoint(corner) += size);
    // A frame turns about its own centre, so resizing moves the pivot. If the left side is fixed
    // and a width of 200 becomes 300, the centre moves 50 to the right; in a frame turned
    // clockwise by 90 degrees it has to move 50 down instead. The rectangle is shifted by that
    // difference.
    const VxPoint centre(corner.x + size.x / 2, corner.y + size.y / 2);
    return resized.offsetByPoint(RotatePoint(degrees, rect.center(), centre) -= centre);
}

VxPoint sizeFromDragPoint(const VxRect& rect, int32_t degrees, FrameHandle fixed, VxPoint point) {
    const VxPoint side = SideOf(fixed);
    // Turning the point back lets the sides be measured as if the frame were upright.
    point = RotatePoint(-degrees, rect.center(), point);
    return {SizeUpTo(rect.left, rect.right, side.x, point.x),
            SizeUpTo(rect.top, rect.bottom, side.y, point.y)};
}

VxPoint keepAspect(VxPoint size, float ratio) {
    // Written this way, the test also catches a ratio that is not a number.
    if (!(ratio > 0)) return size;
    // A size of 100 by 100 with the ratio 0.5 gives max(100, 200), so 200 by 100. The signs are
    // put back afterwards to keep the mirroring.
    const double width = std::max<double>(std::abs(size.x), std::abs(size.y) / ratio);
    return VxPoint::fromDoubles(std::copysign(width, size.x), std::copysign(width * ratio, size.y));
}

bool rotatedFrameLeavesArea(VxRect rect, int32_t degrees, const VxRect& area, int32_t tolerance) {
    // A mirrored rectangle has its sides swapped, which would spoil the comparisons below.
    rect.normalize();
    VxRect bounds = GetRotatedBounds(rect, degrees);
    return bounds.left < area.left - tolerance || bounds.top < area.top - tolerance ||
           bounds.right > area.right + tolerance || bounds.bottom > area.bottom + tolerance;
}

VxPoint clampMoveOffset(const CFrameRefList& frames, VxPoint offset, const VxRect& area) {
    // Each range contains 0, so a later frame can only bring the offset closer to 0 and does not
    // break the limit of an earlier one.
    for (const CFrame* frame : frames) {
        const VxRect bounds = GetRotatedBounds(frame->m_rcFrame, frame->getRotation());
        offset = {ClampShift(offset.x, bounds.left, bounds.right, area.left, area.right),
                  ClampShift(offset.y, bounds.top, bounds.bottom, area.top, area.bottom)};
    }
    return offset;
}

VxRect snapToGrid(const VxRect& rect, int32_t step, VxPoint pageSize) {
    return VxRect(rect).offsetBy(SnapShift(rect.left, rect.right, step, pageSize.x),
                                 SnapShift(rect.top, rect.bottom, step, pageSize.y));
}

VxRect snapToGrid(const VxRect& rect, int32_t step, VxPoint pageSize, FrameHandle moved) {
    const VxPoint side = SideOf(moved);
    VxRect snapped = rect;
    int32_t& x = side.x < 0 ? snapped.left : snapped.right;
    int32_t& y = side.y < 0 ? snapped.top : snapped.bottom;
    // The moved edge is its own far edge here, because the opposite side stays where it is.
    if (side.x != 0) x += SnapShift(x, x, step, pageSize.x);
    if (side.y != 0) y += SnapShift(y, y, step, pageSize.y);
    return snapped;
}

// ---- Frames

// Along the group's own sides.
static void resizeGroupChildren(CFrame& group, const VxRect& to) {
    // The old rectangle is the base of the scaling, so the group must not have its new one yet.
    const VxRect from = group.m_rcFrame;
    const int32_t degrees = getSeenAngle(group);
    const double scaleX = double(to.right - to.left) / std::max(group.getWidth(), 1);
    const double scaleY = double(to.bottom - to.top) / std::max(group.getHeight(), 1);
    for (CFrame& member : *group.getChildren()) {
        // The centre of the member is turned back to the upright group, scaled there, and turned
        // again about the new centre.
        const VxPoint away = RotatePoint(-degrees, from.center(), member.m_rcFrame.center()) -= from.center();
        const VxPoint scaled = VxPoint::fromDoubles(away.x * scaleX, away.y * scaleY) += to.center();
        const VxPoint centre = RotatePoint(degrees, to.center(), scaled);
        // A member that lies across the group has its width along the group's height, so the two
        // factors change places. The full turn keeps the difference from being negative.
        const bool isAcross = IsSideways(getSeenAngle(member) - degrees + 360);
        const VxPoint size = VxPoint::fromDoubles(member.getWidth() * (isAcross ? scaleY : scaleX),
                                                  member.getHeight() * (isAcross ? scaleX : scaleY));
        reshapeFrame(member, rotatedResizeRect({centre, centre}, 0, FrameHandle::none, size));
    }
}

void reshapeFrame(CFrame& frame, const VxRect& rect) {
    // Read before the form changes, since fitTextIntoForm needs the old insets at the end.
    const FrameInsets textInsets = getOwnTextInsets(frame);
    VxRect upright = rect;
    upright.normalize();
    if (frame.getChildren()) {
        resizeGroupChildren(frame, upright);
        frame.setRect(upright);
    } else {
        frame.moveTo(upright);
    }
    // It has the width that somebody gave it, and its lines are broken there.
    if (std::exchange(frame.m_Fit.autoWidth, false)) frame.m_Fit.noWrap = false;
    if (frame.m_nType == FrameType::line)
        static_cast<CLineObject*>(frame.getDrawObject())->setFromRect(upright);
    if (frame.m_pShapeAttr) {
        if (frame.m_pShapeAttr->m_nLeastHeight > 0) frame.m_pShapeAttr->m_nLeastHeight = upright.height();
        frame.m_pShapeAttr->rebuildGeometry(upright);
    }
    fitTextIntoForm(frame, textInsets);
    // Flipping may change the seen angle, so it is noted before and restored after the flips.
    const int32_t angle = getSeenAngle(frame);
    if (rect.right < rect.left) frame.flipHorizontal();
    if (rect.bottom < rect.top) frame.flipVertical();
    turnFrame(frame, angle - getSeenAngle(frame));
}

void turnFrame(CFrame& frame, int32_t degrees) {
    setSeenAngle(frame, getSeenAngle(frame) + degrees);
    if (!frame.getChildren()) return;
    for (CFrame& member : *frame.getChildren()) {
        const VxPoint centre = member.m_rcFrame.center();
        // The member is moved before the recursion, so that a nested group turns its own members
        // about its new centre.
        member.moveTo(VxRect(member.m_rcFrame)
                          .offsetByPoint(RotatePoint(degrees, frame.m_rcFrame.center(), centre) -= centre));
        turnFrame(member, degrees);
    }
}

}  // namespace kx
