/*
 * Places a member of nested, rotated and mirrored groups on the page. The constructor stretches
 * the group's own box through the outer groups, so a single `stretch` covers the scaling of every
 * level. `apply` then turns the result about the centre of this group and of each one around it,
 * from the inside out.
 */
#include "engine/shape/geometry/group_transform.h"

#include <utility>

#include "engine/common/maths.h"

namespace kx {

bool IsSideways(int32_t degrees) {
    const int32_t half = (degrees % 180 + 180) % 180;
    return half >= 45 && half < 135;
}

ShapePose ShapePose::fromFile(const VxRect& box, bool isUpright, int32_t degrees, bool flipH, bool flipV) {
    const double left = box.left, top = box.top, right = box.right, bottom = box.bottom;
    ShapePose pose{(left + right) / 2, (top + bottom) / 2, right - left, bottom - top, degrees, flipH, flipV};
    // The stored box is already turned, so its sides change places about the same centre: 100 by
    // 40 at 90 degrees is 40 by 100 before the rotation.
    if (!isUpright && IsSideways(degrees)) std::swap(pose.width, pose.height);
    return pose;
}

ShapePose ShapePose::fromDrawingMl(double left, double top, double width, double height, int32_t degrees,
                                   bool flipH, bool flipV) {
    // Mirroring before a turn equals the opposite turn before mirroring, so a single flip negates
    // the angle: 30 with `flipH` becomes 330. Two flips are a half turn, which leaves its sign
    // alone.
    const int32_t turn = flipH != flipV ? -(degrees % 360) : degrees % 360;
    return {left + width / 2, top + height / 2, width, height, (turn + 360) % 360, flipH, flipV};
}

VxRect ShapePose::rect() const {
    auto round = [](double value) { return ToInt(RoundHalfAwayD(value)); };
    const int32_t left = round(x - width / 2), top = round(y - height / 2);
    return {left, top, WrapAdd(left, round(width)), WrapAdd(top, round(height))};
}

// `m_group` has to be initialised before the scales, which use its stretched size. An empty member
// space gives a scale of 1 instead of a division by zero.
GroupTransform::GroupTransform(const ShapePose& group, const ShapePose& memberSpace,
                               const GroupTransform* outer)
    : m_outer(outer),
      m_group(outer ? outer->stretch(group) : group),
      m_x(memberSpace.x),
      m_y(memberSpace.y),
      m_scaleX(memberSpace.width > 0 ? m_group.width / memberSpace.width : 1),
      m_scaleY(memberSpace.height > 0 ? m_group.height / memberSpace.height : 1) {}

ShapePose GroupTransform::stretch(const ShapePose& member) const {
    ShapePose pose = member;
    pose.x = m_group.x + (member.x - m_x) * m_scaleX;
    pose.y = m_group.y + (member.y - m_y) * m_scaleY;
    // As it is seen: at 45 degrees the mirror image is on the other side of the limit.
    const bool isSideways = IsSideways(member.flipH != member.flipV ? -member.degrees : member.degrees);
    pose.width *= isSideways ? m_scaleY : m_scaleX;
    pose.height *= isSideways ? m_scaleX : m_scaleY;
    return pose;
}

void GroupTransform::turn(ShapePose& pose) const {
    const double radians = DegToRad(m_group.degrees);
    const double sine = SinApprox(radians), cosine = CosApprox(radians);
    const double dx = pose.x - m_group.x, dy = pose.y - m_group.y;
    const double x = dx * cosine - dy * sine, y = dx * sine + dy * cosine;
    pose.x = m_group.x + (m_group.flipH ? -x : x);
    pose.y = m_group.y + (m_group.flipV ? -y : y);

    // A mirror image turns the other way round.
    const bool isMirrored = pose.flipH != pose.flipV;
    const int32_t degrees = pose.degrees + (isMirrored ? -m_group.degrees : m_group.degrees);
    pose.degrees = (degrees % 360 + 360) % 360;
    pose.flipH = pose.flipH != m_group.flipH;
    pose.flipV = pose.flipV != m_group.flipV;
}

ShapePose GroupTransform::apply(const ShapePose& member) const {
    ShapePose pose = stretch(member);
    // The centres in `m_group` are stretched but not turned, so the innermost group must turn
    // first.
    for (const GroupTransform* group = this; group; group = group->m_outer) group->turn(pose);
    return pose;
}

}  // namespace kx
