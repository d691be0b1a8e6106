// Frames in groups: their places when a file was read, and the size of the groups.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;

// Brings the members of a group that was read from a file to their places on the page (group_transform.h).
// Call it once, for the outermost group, when all are read, with every box as the file has it: m_bUprightBox
// of the drawings tells which kind that is. Afterwards all are upright.
void placeGroupChildren(CFrame& group);

// Makes the groups around a frame that has changed large enough for it. A side that it made goes along.
void growGroupParents(const CFrame& frame, const VxRect& before);

// How wide the lines are that stand out of a group.
int32_t getGroupLineWidth(const CFrame& group);

}  // namespace kx
