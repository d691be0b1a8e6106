// Drag and drop of the selected text. A second caret shows the drop position; it is also used for inline
// frames. Points are pixels of the view.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;

// Starts dragging if the point is on the selected text, and sets the edit state.
bool beginTextDrag(CWpDocument& document, VxPoint point);
// Scrolls if the point is at the view's edge.
void trackDropTarget(CWpDocument& document, VxPoint point);
// False, and nothing is changed, without a valid target.
bool dropSelection(CWpDocument& document);
void eraseDropCaret(CWpDocument& document);

// Empty without a target.
VxRect getDropCaretRect(const CWpDocument& document);

}  // namespace kx
