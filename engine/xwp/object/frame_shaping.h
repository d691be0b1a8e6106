// The geometry of moving, resizing and turning frames, in twips of the page. Nothing here records or lays
// out.
//
// While a handle is dragged, the opposite side or corner stays where it is; with FrameHandle::none the centre
// does. A negative size means that the frame is mirrored across that side.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CFrameRefList;
enum class FrameHandle : int8_t;

FrameHandle OppositeHandle(FrameHandle handle);
bool IsCornerHandle(FrameHandle handle);

// The upright rectangle of that size which, turned by the angle, keeps the fixed side of the old one.
// Mirrored for a negative size.
VxRect rotatedResizeRect(const VxRect& rect, int32_t degrees, FrameHandle fixed, VxPoint size);
// The size that a finger at this point asks for.
VxPoint sizeFromDragPoint(const VxRect& rect, int32_t degrees, FrameHandle fixed, VxPoint point);
// The smallest size of these proportions (height to width) that covers the given one.
VxPoint keepAspect(VxPoint size, float ratio);
// Whether the turned rectangle reaches beyond the area by more than the tolerance.
bool rotatedFrameLeavesArea(VxRect rect, int32_t degrees, const VxRect& area, int32_t tolerance = 0);
// As much of the offset as keeps every frame, turned as it is, within the area.
VxPoint clampMoveOffset(const CFrameRefList& frames, VxPoint offset, const VxRect& area);

// Shifts the rectangle so that its top left corner lies on the grid, or moves only the sides of a handle
// there. It never goes up to a line that would take it off a page of this size.
VxRect snapToGrid(const VxRect& rect, int32_t step, VxPoint pageSize);
VxRect snapToGrid(const VxRect& rect, int32_t step, VxPoint pageSize, FrameHandle moved);

// Gives a frame a rectangle, which may be mirrored. The members of a group are scaled with it.
void reshapeFrame(CFrame& frame, const VxRect& rect);
// The members of a group go round its centre.
void turnFrame(CFrame& frame, int32_t degrees);

}  // namespace kx
