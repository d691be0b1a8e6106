// Which frames are selected (CWpDocument::m_ObjectSelection), and which a touch means. Points are pixels of
// the view.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CWpDocument;
enum class FrameHandle : int8_t;

// Ends text editing. While the user picks several objects, the frame joins them; else it is selected alone.
void selectFrame(CWpDocument& document, CFrame& frame);
// Adds it to the selection and scrolls to it, unless some of it is seen. Cells and page frames are not
// selected.
void showFrame(CWpDocument& document, CFrame& frame);

// A point of the frame's page. The tolerance, in twips, counts for frames that are hit on their rectangle.
bool hitFrame(const CFrame& frame, VxPoint point, int32_t tolerance);
// The topmost object there: one before the text, else one in it, else one behind it where no text covers it.
// A table is hit just before its left edge. Null for none.
CFrame* objectFrameAtScreenPoint(CWpDocument& document, VxPoint point);
CFrame* selectedFrameAtPoint(CWpDocument& document, VxPoint point);

struct HandleInfo {
    CFrame* frame = nullptr;  // null when no selected frame has a handle there
    FrameHandle handle{};
};
HandleInfo getHandleInfo(CWpDocument& document, VxPoint point);

// Selects the object there. False when there is none, or when the tap is meant for its text: inside a text
// box that has text, the caret, or is selected already.
bool tapObjects(CWpDocument& document, VxPoint point);

}  // namespace kx
