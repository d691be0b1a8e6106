// Frames at their place in the text.
//
// A frame that belongs to the text hangs at an anchor, a character whose code is the frame's id, and knows
// the line and index of that character. These operations change both sides together, and the indexes of the
// other frames that hang in the same line: use them, or rebindAnchors after changing a line's characters by
// hand.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CLine;
class CWpDocument;

// Inserts the anchor of an inline frame into the text below the frame. Nothing happens where there is none.
void attachAnchor(CFrame& frame);
// Moves or inserts it at a place. False without a line.
bool attachAnchorAt(CFrame& frame, CLine* line, int32_t index);
// Takes the anchor out of the text. The frame stays among the document's.
void detachAnchor(CFrame& frame);

// Tells every frame that hangs in the line where its anchor is now.
void rebindAnchors(CWpDocument& document, CLine& line);

// Whether the line is worth searching for anchors: it says that it has some, or was not composed yet.
bool mayHoldAnchors(const CLine& line);

}  // namespace kx
