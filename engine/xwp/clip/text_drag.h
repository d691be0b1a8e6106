// Dragging the selected text to another place. Until it is dropped, a second caret shows where it would go;
// an inline frame that is dragged has one too. Points are pixels of the view.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;

// Starts one where the point lies on the selected text, and sets the edit state.
bool beginTextDrag(CWpDocument& document, VxPoint point);
// Scrolls where the point is at the view's edge.
void trackDropTarget(CWpDocument& document, VxPoint point);
// False, and nothing changed, without a target and for one that cannot take the text.
bool dropSelection(CWpDocument& document);
void eraseDropCaret(CWpDocument& document);

// Empty without a target.
VxRect getDropCaretRect(const CWpDocument& document);

}  // namespace kx
