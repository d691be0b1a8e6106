// Frames in groups: their places when a file was read, and the size of the groups.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"
#include "engine/shape/geometry/group_transform.h"

namespace kx {

class CFrame;

// Brings the members of a group that was read from a file to their places on the page (group_transform.h).
// Call it once, for the outermost group, when all members are read. The boxes must be as in the file;
// m_bUprightBox of the drawings says of which kind they are. Afterwards all are upright.
void placeGroupChildren(CFrame& group);
// The way back, for files: where a frame is within its group, which is upright there and has its own angle. A
// frame in no group is where it is on the page. The group itself is never mirrored: its members are.
ShapePose getPoseInGroup(const CFrame& frame);

// Grows the groups around a frame that was moved or resized. A side of the group that the frame defined
// before follows it, so the group may shrink there.
void growGroupParents(const CFrame& frame, const VxRect& before);

// The widest outline among the members at the edges of a group.
int32_t getGroupLineWidth(const CFrame& group);

}  // namespace kx
