#include "engine/xwp/frame/group_geometry.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/common/maths.h"
#include "engine/xwp/frame/draw_object.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/preset_shape.h"
#include "engine/xwp/frame/rotation.h"

namespace kx {

namespace {

struct Place {
    double x = 0;
    double y = 0;
};

// Turned first, mirrored then.
struct Pose {
    int32_t degrees = 0;
    bool flipH = false;
    bool flipV = false;

    static Pose of(const CFrame& frame) {
        const CDrawObject* object = frame.getDrawObject();
        return object ? Pose{frame.getRotation(), object->m_bFlipH, object->m_bFlipV} : Pose();
    }
    // The pose within something that has a pose itself: a mirror image turns the other way round.
    Pose within(const Pose& outer) const {
        const int32_t turned = flipH == flipV ? degrees + outer.degrees : degrees - outer.degrees;
        return {((turned % 360) + 360) % 360, flipH != outer.flipH, flipV != outer.flipV};
    }
};

// What a group does to all that is in it.
struct Turn {
    Place centre;
    Pose pose;

    Place apply(Place place) const {
        const double radians = DegToRad(pose.degrees);
        const double sine = SinApprox(radians), cosine = CosApprox(radians);
        const double dx = place.x - centre.x, dy = place.y - centre.y;
        const double x = dx * cosine - dy * sine, y = dx * sine + dy * cosine;
        return {centre.x + (pose.flipH ? -x : x), centre.y + (pose.flipV ? -y : y)};
    }
};

struct Box {
    Place centre;
    double width = 0;
    double height = 0;

    static Box of(const VxRect& rect) {
        const double left = rect.left, top = rect.top, right = rect.right, bottom = rect.bottom;
        return {{(left + right) / 2, (top + bottom) / 2}, right - left, bottom - top};
    }
    Place topLeft() const { return {centre.x - width / 2, centre.y - height / 2}; }
    VxRect toRect() const {
        const Place corner = topLeft();
        const int32_t left = ToInt(RoundHalfAwayD(corner.x)), top = ToInt(RoundHalfAwayD(corner.y));
        return {left, top, WrapAdd(left, ToInt(RoundHalfAwayD(width))),
                WrapAdd(top, ToInt(RoundHalfAwayD(height)))};
    }
};

bool HasUprightBox(const CFrame& frame) {
    const CDrawObject* object = frame.getDrawObject();
    return !object || object->m_bUprightBox;
}

// The box that the frame covers where it lies, to the nearest quarter turn.
VxRect SeenRect(const CFrame& frame) {
    return HasUprightBox(frame) && IsSideways(frame.getRotation()) ? TurnByQuarter(frame.m_rcFrame)
                                                                   : frame.m_rcFrame;
}

Box UprightBox(const CFrame& frame) {
    Box box = Box::of(SeenRect(frame));
    if (IsSideways(frame.getRotation())) std::swap(box.width, box.height);
    return box;
}

class GroupPlacer {
public:
    // `box` is the group's own, as if no group were turned.
    void placeMembers(const CFrame& group, const Box& box) {
        const CFrameList* members = group.getChildren();
        if (!members || members->isEmpty()) return;
        m_turns.push_back({box.centre, Pose::of(group)});
        const Box space = Box::of(getSpace(group));
        const double scaleX = box.width / std::max(space.width, 1.0);
        const double scaleY = box.height / std::max(space.height, 1.0);
        for (CFrame& member : *members) {
            Box seen = Box::of(SeenRect(member));
            const Place origin = space.topLeft(), corner = box.topLeft();
            seen.centre = {corner.x + (seen.centre.x - origin.x) * scaleX,
                           corner.y + (seen.centre.y - origin.y) * scaleY};
            seen.width *= scaleX;
            seen.height *= scaleY;
            if (IsSideways(member.getRotation())) std::swap(seen.width, seen.height);
            placeMembers(member, seen);
            finish(member, seen);
        }
        m_turns.pop_back();
    }

    void finish(CFrame& frame, Box box) const {
        Pose pose = Pose::of(frame);
        for (auto turn = m_turns.rbegin(); turn != m_turns.rend(); ++turn) {
            box.centre = turn->apply(box.centre);
            pose = pose.within(turn->pose);
        }
        const VxRect rect = box.toRect();
        frame.m_nPosX = WrapAdd(frame.m_nPosX, WrapSub(rect.left, frame.m_rcFrame.left));
        frame.m_nPosY = WrapAdd(frame.m_nPosY, WrapSub(rect.top, frame.m_rcFrame.top));
        frame.setRect(rect);
        if (CDrawObject* object = frame.getDrawObject()) {
            object->m_nRotation = pose.degrees;
            object->m_bFlipH = pose.flipH;
            object->m_bFlipV = pose.flipV;
            object->m_bUprightBox = true;
        }
    }

private:
    static VxRect getSpace(const CFrame& group) {
        // Files with upright boxes have the members where the group is, unless it lies on its side.
        const CDrawObject* object = group.getDrawObject();
        if (object && object->m_bUprightBox && !IsSideways(group.getRotation())) return group.m_rcFrame;
        const CFrameList& members = *group.getChildren();
        VxRect space = SeenRect(*members.getFirst());
        for (const CFrame& member : members) space.unite(SeenRect(member));
        return space;
    }

    std::vector<Turn> m_turns;  // by the groups around, outermost first
};

}  // namespace

void placeGroupMembers(CFrame& group) {
    GroupPlacer placer;
    const Box box = UprightBox(group);
    placer.placeMembers(group, box);
    placer.finish(group, box);
}

void growGroupParents(const CFrame& frame) {
    CFrame* group = frame.getOwnerList() ? frame.getOwnerList()->getGroup() : nullptr;
    if (!group) return;
    VxRect both = group->m_rcFrame;
    both.unite(frame.m_rcFrame);
    if (both == group->m_rcFrame) return;
    group->setRect(both);
    growGroupParents(*group);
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
        if (isOutermost && member.m_pShape) widest = std::max(widest, member.m_pShape->m_Stroke.width);
    }
    return widest > 100 ? widest - 100 : widest;
}

}  // namespace kx
