// Moves a frame with its members, its cells and the frames anchored in its text, but for those at a fixed
// place on the page. Nothing is laid out.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CFrameList;
class CPage;
class CTextCharArray;
class CWpDocument;

void moveFrameBy(const CWpDocument& document, CPage* page, CFrame& frame, int32_t dx, int32_t dy);
void moveFrameTo(CWpDocument& document, CPage* page, CFrame& frame, VxPoint topLeft);
// Moves a floating frame to the place that its anchor and its offsets define.
void reanchorFrame(CWpDocument& document, CFrame& frame);

// Moves the frames that are anchored at these characters from the document to another list. False when there
// are none.
bool moveAnchoredFrames(CWpDocument& document, const CTextCharArray& cells, CFrameList& target);
// Destroys the frames that are anchored in the text of a frame, at any depth. Call it before the frame is
// destroyed: tracked places in it move to the start of the document.
void removeAnchoredFrames(CWpDocument& document, CFrame& frame);

}  // namespace kx
