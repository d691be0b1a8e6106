// The members of a group that was read from a file, brought to their places on the page.
//
// Files give them in a space of the group's own, which ends where the members end and is stretched to the
// group's box. Each group may also be turned and mirrored, with all that is in it, and stand in another
// group.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;

// Call it once, for the outermost group, when all are read. Every frame gets its own place, size, angle and
// mirror image; boxes are upright from then on (CDrawAttr::m_bUprightBox).
void placeGroupMembers(CFrame& group);

// Makes the groups around a frame large enough for it.
void growGroupParents(const CFrame& frame);

// How wide the lines are that stand out of a group.
int32_t getGroupLineWidth(const CFrame& group);

}  // namespace kx
