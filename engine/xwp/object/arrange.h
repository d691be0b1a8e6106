// Which of the floating frames lies above which, and which belong together. Commands on the selected frames,
// as in object_commands.h.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// ---- Not for frames that text flows around or that are in it. In a text document the text is a layer
// too: below the lowest frame before it comes the highest behind it.

bool bringToFront(CWpDocument& document);
bool sendToBack(CWpDocument& document);
// Past the next frame that overlaps.
bool bringForward(CWpDocument& document);
bool sendBackward(CWpDocument& document);

// Two or more, which keep their order. The group takes the place of the last selected one.
bool groupSelection(CWpDocument& document);
// The members take the place of each selected group.
bool ungroupSelection(CWpDocument& document);

}  // namespace kx
