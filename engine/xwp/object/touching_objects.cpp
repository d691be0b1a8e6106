#include "engine/xwp/object/touching_objects.h"

#include <algorithm>
#include <vector>

#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/object/frame_shaping.h"
#include "engine/xwp/object/object_commands.h"

namespace kx {

namespace {

VxRect SeenBox(const CFrame& frame) {
    return getBoxAroundWords(frame).value_or(GetRotatedBounds(frame.m_rcFrame, getSeenAngle(frame)));
}

VxRect BoxAround(const std::vector<CFrame*>& frames) {
    VxRect box = SeenBox(*frames.front());
    for (const CFrame* frame : frames) box.unite(SeenBox(*frame));
    return box;
}

// Moves all that touch the first one, or each other, out of the others.
std::vector<CFrame*> TakeTouching(std::vector<CFrame*>& others) {
    std::vector<CFrame*> touching{others.front()};
    others.erase(others.begin());
    for (size_t next = 0; next < touching.size(); ++next) {
        const VxRect box = SeenBox(*touching[next]);
        const auto apart = std::stable_partition(others.begin(), others.end(), [&](const CFrame* other) {
            return !SeenBox(*other).intersects(box);
        });
        touching.insert(touching.end(), apart, others.end());
        others.erase(apart, others.end());
    }
    return touching;
}

CFrame& Group(CWpDocument& document, const std::vector<CFrame*>& members) {
    CFrameList& frames = *members.front()->getOwnerList();
    std::vector<CFrame*> fromBelow;
    for (CFrame& frame : frames)
        if (std::ranges::count(members, &frame) > 0) fromBelow.push_back(&frame);
    std::unique_ptr<CFrame> group = createBareFrame(document, FrameType::group, BoxAround(members));
    group->m_pShapeAttr->m_bUprightBox = true;
    group->setPage(members.front()->m_pPage, kAllParts);
    CFrame& added = *frames.insertAfter(fromBelow.back(), std::move(group));
    for (CFrame* member : fromBelow) {
        member->m_nInlineMode = CFrame::kFloating;
        if (const auto words = getBoxAroundWords(*member)) reshapeFrame(*member, *words);
        added.getChildren()->append(frames.unlink(*member));
    }
    return added;
}

}  // namespace

void groupTouchingObjects(CWpDocument& document, CTextCharArray& anchors, int32_t widest) {
    std::vector<CFrame*> objects;
    for (const CTextChar& anchor : anchors)
        if (CFrame* frame = anchor.getAnchoredFrame(&document); frame && !frame->getTable())
            objects.push_back(frame);
    while (!objects.empty()) {
        const std::vector<CFrame*> touching = TakeTouching(objects);
        if (touching.size() == 1 || BoxAround(touching).width() > widest) continue;
        const int32_t first = touching.front()->getId();
        const int32_t group = Group(document, touching).getId();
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
