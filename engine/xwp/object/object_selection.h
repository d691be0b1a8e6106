// Selects frames (CWpDocument::m_ObjectSelection), and finds the frame or handle at a point. Points are
// pixels of the view.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CWpDocument;
enum class FrameHandle : int8_t;

// Ends text editing. In multiple selection mode the frame is added to the selection; else only this frame is
// selected.
void selectFrame(CWpDocument& document, CFrame& frame);
// Cells and page frames are not selected.
void addToSelection(CWpDocument& document, CFrame& frame);
// The same, and scrolls to it, unless it is partly visible.
void showFrame(CWpDocument& document, CFrame& frame);

// `point` is on the frame's page. The tolerance, in twips, is only used for frames that are tested by their
// rectangle.
bool hitFrame(const CFrame& frame, VxPoint point, int32_t tolerance);
// The topmost object at a point, or null. Text under the finger hides those behind it and those that are only
// near the point, unless taps select nothing but objects. A table is hit just left of its edge.
CFrame* objectFrameAtScreenPoint(CWpDocument& document, VxPoint point);
CFrame* selectedFrameAtPoint(CWpDocument& document, VxPoint point);

// Whether there is nothing at a point but what is selected, and the room around it. A handle can cover
// something else.
bool isOnSelectionOnly(CWpDocument& document, VxPoint point);

struct HandleInfo {
    CFrame* frame = nullptr;  // null when no selected frame has a handle there
    FrameHandle handle{};
};
HandleInfo getHandleInfo(CWpDocument& document, VxPoint point);

// Selects the object at a point. False when there is none, or when the text of the object should handle the
// tap: inside a text box that has text, the caret, or is already selected.
bool tapObjects(CWpDocument& document, VxPoint point);

}  // namespace kx
