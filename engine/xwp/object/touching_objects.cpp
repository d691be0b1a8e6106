/*
 * Judges nearness by the upright boxes around objects as they are seen, rotation included, and
 * gathers objects into sets that hang together. Grouping uses these sets with a distance of zero,
 * puts a group frame in the place of each set that is not too wide, and then rewrites the list of
 * anchors to match.
 */
#include "engine/xwp/object/touching_objects.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"

namespace kx {

static VxRect SeenBox(const CFrame& frame) { return GetRotatedBounds(frame.m_rcFrame, getSeenAngle(frame)); }

static bool AreNear(VxRect one, VxRect other, int32_t distance) {
    one.inflate(distance, distance);
    other.inflate(1, 1);  // a straight line has no area
    return one.intersects(other);
}

bool areNear(const CFrame& one, const CFrame& other, int32_t distance) {
    return AreNear(SeenBox(one), SeenBox(other), distance);
}

std::vector<std::vector<CFrame*>> splitByNearness(const std::vector<CFrame*>& objects, int32_t distance) {
    std::vector<std::pair<CFrame*, VxRect>> rest;
    for (CFrame* object : objects) rest.emplace_back(object, SeenBox(*object));
    std::vector<std::vector<CFrame*>> sets;
    while (!rest.empty()) {
        std::vector near{rest.front()};
        rest.erase(rest.begin());
        // The set grows while it is walked, so neighbours of neighbours are reached: if A is near
        // B and B near C, all three end up together even when A and C are far apart.
        for (size_t next = 0; next < near.size(); ++next) {
            const VxRect box = near[next].second;
            // The stable order keeps the first object of each set the earliest in the input. Those
            // found leave the rest at once, so no object gets into two sets.
            const auto found = std::stable_partition(rest.begin(), rest.end(), [&](const auto& other) {
                return !AreNear(box, other.second, distance);
            });
            near.insert(near.end(), found, rest.end());
            rest.erase(found, rest.end());
        }
        for (std::vector<CFrame*>& set = sets.emplace_back(); const auto& [object, box] : near)
            set.push_back(object);
    }
    return sets;
}

// The list must not be empty, as its first box starts the union.
VxRect getBoxAround(const std::vector<CFrame*>& objects) {
    VxRect box = SeenBox(*objects.front());
    for (const CFrame* object : objects) box.unite(SeenBox(*object));
    return box;
}

static CFrame& Group(CWpDocument& document, const std::vector<CFrame*>& members) {
    CFrameList& frames = *members.front()->getOwnerList();
    std::vector<CFrame*> fromBelow;
    // Walks the owner's list rather than the members, to get them in their stacking order.
    for (CFrame& frame : frames)
        if (std::ranges::count(members, &frame) > 0) fromBelow.push_back(&frame);
    std::unique_ptr<CFrame> group = createBareFrame(document, FrameType::group, getBoxAround(members));
    group->m_pShapeAttr->m_bUprightBox = true;
    group->setPage(document, members.front()->m_pPage, kAllParts);
    // The group goes right above its topmost member, and must be inserted while that member is
    // still in the list. Appending from below then keeps the order inside.
    CFrame& added = *frames.insertAfter(fromBelow.back(), std::move(group));
    for (CFrame* member : fromBelow) {
        member->m_nInlineMode = CFrame::kFloating;
        added.getChildren()->append(frames.unlink(*member));
    }
    return added;
}

void groupTouchingObjects(CWpDocument& document, CTextCharArray& anchors, int32_t widest) {
    std::vector<CFrame*> objects;
    for (const CTextChar& anchor : anchors)
        if (CFrame* frame = anchor.getAnchoredFrame(&document); frame && !frame->getTable())
            objects.push_back(frame);
    for (const std::vector<CFrame*>& touching : splitByNearness(objects, 0)) {
        // A lone object needs no group, and a set that is too wide keeps its separate anchors.
        if (touching.size() == 1 || getBoxAround(touching).width() > widest) continue;
        const int32_t first = touching.front()->getId();
        const int32_t group = Group(document, touching).getId();
        // Runs backwards because removing an entry shifts those after it. With anchors 7, 9, 12
        // and a set of 7 and 12, the entry 12 goes and 7 becomes the group's id.
        for (int32_t at = anchors.getCount() - 1; at >= 0; --at) {
            const int32_t id = anchors.getAt(at)->code;
            if (id == first)
                anchors.getAt(at)->code = group;
            else if (std::ranges::count(touching, id, &CFrame::getId) > 0)
                anchors.removeAt(at);
        }
    }
}

}  // namespace kx
