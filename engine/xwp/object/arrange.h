// The z-order and grouping of the selected floating frames. For the common rules of these commands see
// object_commands.h.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// ---- Not for inline frames and frames with text wrap. In a text document the text is a layer, too: below
// the lowest frame in front of it comes the highest frame behind it.

bool bringToFront(CWpDocument& document);
bool sendToBack(CWpDocument& document);
// Moves past the next overlapping frame.
bool bringForward(CWpDocument& document);
bool sendBackward(CWpDocument& document);

// At least two frames, which keep their order. The group gets the z-order position of the last selected one.
bool groupSelection(CWpDocument& document);
// Replaces each selected group by its members.
bool ungroupSelection(CWpDocument& document);

}  // namespace kx
