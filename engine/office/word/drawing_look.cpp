/*
 * Takes a snapshot of a frame and later tells whether the frame still looks the same apart from
 * its position, size and order relative to the text. A group holds a snapshot of each member, and
 * the comparison goes down through them recursively. Members have to keep their places in the
 * group, and their sizes must follow its scale.
 */
#include "engine/office/word/drawing_look.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/shape/geometry/group_transform.h"
#include "engine/xwp/export/frame_compare.h"

namespace kx::word {
namespace {

// A member is resized together with its group.
bool HasSizeInGroup(VxPoint was, const CFrame& member, VxPoint groupWas, const CFrame& group) {
    // If a group grows from 1000 to 2000 in width, a member that was 300 wide should now have 600,
    // and 590 to 610 is accepted.
    constexpr int32_t kMostRounding = 10;
    // A group that had no width or height is taken as 1, which avoids a division by zero.
    double scaleX = double(group.getWidth()) / std::max(groupWas.x, 1);
    double scaleY = double(group.getHeight()) / std::max(groupWas.y, 1);
    // For a member that lies sideways in its group, the group's horizontal scale acts on the
    // member's height.
    if (IsSideways(member.getRotation() - group.getRotation() + 360)) std::swap(scaleX, scaleY);
    const VxPoint size = VxPoint::fromDoubles(was.x * scaleX, was.y * scaleY);
    return std::abs(size.x - member.getWidth()) <= kMostRounding &&
           std::abs(size.y - member.getHeight()) <= kMostRounding;
}

}  // namespace

DrawingPlace::DrawingPlace(const CFrame& frame)
    : horizontal(frame.m_nHorzRelative),
      vertical(frame.m_nVertRelative),
      offset(frame.m_nPosX, frame.m_nPosY),
      size(frame.getWidth(), frame.getHeight()) {}

DrawingLook::DrawingLook(const CFrame& frame)
    : m_place(frame), m_frame(frame), m_picture(frame.getPictureAttr()) {
    // A clone, because edits to the frame's own drawing would otherwise change the snapshot too.
    if (const CDrawObject* drawing = frame.getDrawObject()) m_drawing = drawing->clone();
    if (const CFrameList* members = frame.getChildren())
        for (const CFrame& member : *members) m_members.emplace_back(member);
}

bool DrawingLook::isStillOf(const CFrame& frame) const {
    FrameProperties was = m_frame;
    // The current order is copied into the old properties, so a difference in it doesn't count.
    was.m_bBehindText = frame.m_bBehindText;
    if (!StandTheSame(was, frame)) return false;
    const auto isSameMember = [&](const DrawingLook& look, const CFrame& member) {
        return look.m_place.isSamePlace(DrawingPlace(member)) && look.isStillOf(member) &&
               HasSizeInGroup(look.m_place.size, member, m_place.size, frame);
    };
    // A member that was added, removed or put in another order makes the whole group different, as
    // both lists are compared pairwise to their ends.
    if (const CFrameList* members = frame.getChildren())
        return !m_members.empty() &&
               std::equal(m_members.begin(), m_members.end(), members->begin(), members->end(), isSameMember);
    const CDrawObject* drawing = frame.getDrawObject();
    return drawing && m_drawing && HaveSameLook(*m_drawing, *drawing, frame.m_bPictureFrame) &&
           m_picture == frame.getPictureAttr();
}

}  // namespace kx::word
