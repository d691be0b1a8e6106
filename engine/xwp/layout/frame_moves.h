// Moving a frame with all that it holds: members, cells, and what hangs in its text. Nothing is composed.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CFrameList;
class CPage;
class CTextCharArray;
class CWpDocument;

void moveFrameBy(CWpDocument& document, CPage* page, CFrame& frame, int32_t dx, int32_t dy);
void moveFrameTo(CWpDocument& document, CPage* page, CFrame& frame, VxPoint topLeft);
// A floating frame goes where its anchor and its offsets say.
void reanchorFrame(CWpDocument& document, CFrame& frame);

// The frames that hang at these characters leave the document for another list. False when there are none.
bool moveAnchoredFrames(CWpDocument& document, const CTextCharArray& cells, CFrameList& target);
// Destroys what hangs in the text of a frame, at any depth. For a frame that is about to go: tracked places
// in it go to the start of the document.
void removeAnchoredFrames(CWpDocument& document, CFrame& frame);

}  // namespace kx
