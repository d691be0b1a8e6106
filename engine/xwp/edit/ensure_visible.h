// Scrolling the view to where the user works. Nothing happens in a document without a view.
#pragma once

#include <cstdint>

namespace kx {

class CLocation;
class CWpDocument;

// Where a line that is out of sight ends up.
enum class Reveal : uint8_t {
    nearest,     // at the nearer edge; after a jump a little below the top
    atTop,       // after a move up
    atBottom,    // after a move down
    upperThird,  // as room for a keyboard
};

// Pending layout is done as far as the place needs it.
void ensureVisible(CWpDocument& document, const CLocation& place, Reveal how = Reveal::nearest);
// Shows the caret, and scrolls to it or to the moving end of the selection.
void revealCaret(CWpDocument& document, Reveal how = Reveal::nearest);

// After the view's size has changed.
void keepCaretInView(CWpDocument& document);
// After a zoom: the caret, or the one selected frame.
void keepFocusInViewAfterZoom(CWpDocument& document);
// Scrolls to the caret and answers 0; without one, answers the view's row of the selected frame's bottom.
int32_t revealFocus(CWpDocument& document);

}  // namespace kx
