// The geometry of moving, resizing and rotating frames, in twips of the page. Without undo and layout.
//
// While a handle is dragged, the opposite side or corner is fixed; with FrameHandle::none the centre is. A
// negative size means that the frame is mirrored across that side.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CFrameRefList;
enum class FrameHandle : int8_t;

FrameHandle OppositeHandle(FrameHandle handle);
bool IsCornerHandle(FrameHandle handle);

// The unrotated rectangle of the new size that, after rotation, has the same fixed side as the old one.
// Mirrored for a negative size.
VxRect rotatedResizeRect(const VxRect& rect, int32_t degrees, FrameHandle fixed, VxPoint size);
// The new size when the finger is at this point.
VxPoint sizeFromDragPoint(const VxRect& rect, int32_t degrees, FrameHandle fixed, VxPoint point);
// The smallest size of these proportions (height to width) that covers the given one.
VxPoint keepAspect(VxPoint size, float ratio);
// Whether the turned rectangle reaches beyond the area by more than the tolerance.
bool rotatedFrameLeavesArea(VxRect rect, int32_t degrees, const VxRect& area, int32_t tolerance = 0);
// Limits the offset so that every frame, with its rotation, stays within the area.
VxPoint clampMoveOffset(const CFrameRefList& frames, VxPoint offset, const VxRect& area);

// Moves the rectangle so that its top left corner is on the grid, or moves only the sides at a handle. Grid
// lines that would move it off a page of this size are not used.
VxRect snapToGrid(const VxRect& rect, int32_t step, VxPoint pageSize);
VxRect snapToGrid(const VxRect& rect, int32_t step, VxPoint pageSize, FrameHandle moved);

// Gives a frame a rectangle, which may be mirrored. The members of a group are scaled with it. A text box no
// longer adapts its width to the text.
void reshapeFrame(CFrame& frame, const VxRect& rect);
// The members of a group are rotated about its centre.
void turnFrame(CFrame& frame, int32_t degrees);

}  // namespace kx
