/*
 * Converts the poses of grouped frames between file and page, and keeps the box of a group around
 * its members. Placing goes down from the outermost group and hands the transform of each level to
 * the next, while growing climbs from a frame to the groups around it. PoseOf reads a pose from
 * the box and the drawing, and SetPose writes it back and marks the drawing as upright, so a
 * member must be read before it is written.
 */
#include "engine/xwp/frame/group_geometry.h"

#include <algorithm>

#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"

namespace kx {

static ShapePose PoseOf(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    // Without a drawing there is neither angle nor flip, and the box is the whole pose.
    if (!object) return ShapePose::ofBox(frame.m_rcFrame);
    return ShapePose::fromFile(frame.m_rcFrame, object->m_bUprightBox, frame.getRotation(), object->m_bFlipH,
                               object->m_bFlipV);
}

static void SetPose(CFrame& frame, const ShapePose& pose) {
    const VxRect rect = pose.rect();
    // The offsets follow the corner of the box, so the difference is taken before setRect changes
    // it.
    frame.m_nPosX = WrapAdd(frame.m_nPosX, WrapSub(rect.left, frame.m_rcFrame.left));
    frame.m_nPosY = WrapAdd(frame.m_nPosY, WrapSub(rect.top, frame.m_rcFrame.top));
    frame.setRect(rect, true);
    CDrawObject* object = frame.getDrawObject();
    if (!object) return;
    object->m_nRotation = pose.degrees;
    object->m_bFlipH = pose.flipH;
    object->m_bFlipV = pose.flipV;
    object->m_bUprightBox = true;
}

// The members have been mapped to the box of the group as it was read.
static void PlaceMembers(CFrame& group, const GroupTransform* outer) {
    const CFrameList* members = group.getChildren();
    if (!members) return;
    const GroupTransform transform(PoseOf(group), ShapePose::ofBox(group.m_rcFrame), outer);
    for (CFrame& member : *members) {
        const ShapePose pose = PoseOf(member);
        // The members of a nested group are placed while it still has its pose from the file,
        // since their transform is built from that. Only then does the group get its own new pose.
        PlaceMembers(member, &transform);
        SetPose(member, transform.apply(pose));
    }
}

void placeGroupChildren(CFrame& group) {
    PlaceMembers(group, nullptr);
    // The group keeps its pose, but its box is now written as an upright one. It comes last,
    // because its members were placed by the old box.
    SetPose(group, PoseOf(group));
}

ShapePose getPoseInGroup(const CFrame& frame) {
    ShapePose pose = PoseOf(frame);
    const CFrame* group = frame.getOwnerList() ? frame.getOwnerList()->getGroup() : nullptr;
    if (const int32_t angle = group ? getSeenAngle(*group) : 0) {
        ShapePose turnedBack = PoseOf(*group);
        // The group is turned back around its own box without any flip: seen at 90 degrees, it
        // gets a turn of 270.
        turnedBack.degrees = 360 - angle;
        turnedBack.flipH = turnedBack.flipV = false;
        pose = GroupTransform(turnedBack, turnedBack, nullptr).apply(pose);
    }
    if (frame.m_nType != FrameType::group) return pose;
    // The flips of a group are dropped here, so a single one has to be expressed by the angle: 30
    // becomes 330.
    if (pose.flipH != pose.flipV) pose.degrees = (360 - pose.degrees) % 360;
    pose.flipH = pose.flipV = false;
    return pose;
}

void growGroupParents(const CFrame& frame, const VxRect& before) {
    CFrame* group = frame.getOwnerList() ? frame.getOwnerList()->getGroup() : nullptr;
    if (!group) return;
    const VxRect old = group->m_rcFrame, members = group->getChildren()->getUnionRect();
    VxRect rect = old;
    rect.unite(frame.m_rcFrame);
    for (int32_t VxRect::*side : {&VxRect::left, &VxRect::top, &VxRect::right, &VxRect::bottom}) {
        // If group and frame both ended at 500 on the right, and the frame now ends at 400 and
        // another member at 450, the group shrinks to 450. Had the frame ended at 480 before, the
        // side would stay at 500.
        if (before.*side == old.*side) rect.*side = members.*side;
    }
    if (rect == old) return;
    group->setRect(rect);
    // For the next group outwards, this one is now the frame that was changed, with its old box as
    // the one before.
    growGroupParents(*group, old);
}

int32_t getGroupLineWidth(const CFrame& group) {
    const CFrameList* members = group.getChildren();
    if (!members) return 0;
    const VxRect& outer = group.m_rcFrame;
    int32_t widest = 0;
    for (const CFrame& member : *members) {
        const VxRect& rect = member.m_rcFrame;
        const bool isOutermost = rect.left == outer.left || rect.top == outer.top ||
                                 rect.right == outer.right || rect.bottom == outer.bottom;
        if (isOutermost && member.m_pShapeAttr)
            widest = std::max(widest, member.m_pShapeAttr->m_Stroke.width);
    }
    return widest > 100 ? widest - 100 : widest;
}

}  // namespace kx
